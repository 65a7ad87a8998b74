import { announce } from '../../core/joints/announce'
import { toast } from '../../core/windows/messages'
import { inPageOrder } from '../../lesson/page/edit-objects'
import { selectedObjects } from '../../lesson/page/selection'
import { newId, type PageObject } from '../../lesson/records/objects'
import { slideObjects } from '../../lesson/records/state'
import { pushUndo } from '../../mapview/undo/history'
import { EFFECTS, FIRST_DURATION, isAnimated, startOf } from './effects'
import { playEntrance, previewOf } from './entrances'

/** The selected objects that appear in class, in the order in which they do. */
export const selectedAnimated = () => inPageOrder(selectedObjects()).filter(isAnimated)

/** Makes one undo step of a change of animations. */
function change(edit: () => void) {
  pushUndo()
  edit()
  announce('steps')
}

/** Takes their animations away. False when they had none. */
export function removeAnimations(objects: readonly PageObject[]): boolean {
  const animated = objects.filter(isAnimated)
  if (!animated.length) return false
  change(() => {
    for (const object of animated) delete object.anim
  })
  return true
}

/** Has objects appear together, whatever is put between them. One by itself goes with none. */
function join(objects: readonly PageObject[], start: string, set = newId('a')) {
  for (const { anim } of objects) {
    Object.assign(anim!, { start, set })
    if (objects.length < 2) delete anim!.set
  }
}

/** Lets the selected objects appear with this effect. Those that had one keep their turn. */
export function chooseEffect(fx: string) {
  const objects = inPageOrder(selectedObjects())
  if (!objects.length) return toast('先选中页面上的一个对象，再选动画效果', 2800)
  if (fx === 'none') {
    removeAnimations(objects)
    return toast('已去掉动画', 1800)
  }
  const [first] = objects
  const joining = objects.filter((object) => object === first || !isAnimated(object))
  const isNew = objects.some(({ anim }) => anim?.fx !== fx)
  if (isNew) {
    change(() => {
      for (const object of objects) {
        object.anim = { start: 'click', dur: FIRST_DURATION, ...object.anim, fx }
      }
      if (joining.length > 1) join(joining, startOf(first), first.anim!.set)
    })
  }
  toast(`已添加「${EFFECTS[fx].label}」动画`, 1800)
}

/** Changes when the selected objects appear, or how long they take. */
function changeTiming(edit: (objects: readonly PageObject[]) => void) {
  if (!selectedObjects().length) return toast('先选中页面上有动画的对象', 2200)
  const objects = selectedAnimated()
  if (!objects.length) return toast('先给这个对象选一个动画效果', 2200)
  change(() => edit(objects))
}

export const chooseStart = (start: string) => changeTiming((objects) => join(objects, start))

export const chooseDuration = (dur: number) =>
  changeTiming((objects) => {
    for (const { anim } of objects) anim!.dur = dur
  })

/** The wrapper by which a new group appears together, also when its objects had a press each before. */
export const withOneEntrance =
  (below: (objects: readonly PageObject[]) => void) => (objects: readonly PageObject[]) => {
    below(objects)
    const animated = inPageOrder(objects).filter(isAnimated)
    if (animated.length > 1) join(animated, startOf(animated[0]))
  }

/** The wrapper by which copies appear together, and not with what they were copied from. */
export const withOwnSets =
  (below: (objects: readonly PageObject[]) => PageObject[]) => (objects: readonly PageObject[]) => {
    const sets = new Map<string, string>()
    const copies = below(objects)
    for (const { anim } of copies) {
      if (!anim?.set) continue
      if (!sets.has(anim.set)) sets.set(anim.set, newId('a'))
      anim.set = sets.get(anim.set)
    }
    return copies
  }

export function clearPage() {
  const had = removeAnimations(slideObjects())
  toast(had ? '已清除本页动画' : '这一页没有动画', 1800)
}

/** Plays all animations of the page in one go. */
export function previewPage() {
  const entrances = previewOf(slideObjects())
  if (!entrances.length) return toast('这一页还没有动画', 2000)
  entrances.forEach(playEntrance)
  toast(`预览：${entrances.length} 个动画`, 1800)
}
