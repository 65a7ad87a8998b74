import { announce } from '../../core/joints/announce'
import { toast } from '../../core/windows/messages'
import { inPageOrder } from '../../lesson/page/deco-edit'
import { selectedObjects } from '../../lesson/page/selection'
import type { PageObject } from '../../lesson/records/objects'
import { slideDeco } from '../../lesson/records/state'
import { pushUndo } from '../../mapview/undo/history'
import { type Animation, EFFECTS, FIRST_DURATION, isAnimated } from './effects'
import { playEntrance, previewOf } from './entrances'

/** The selected objects that appear in class, in the order in which they do. */
export const selectedAnimated = () => inPageOrder(selectedObjects()).filter(isAnimated)

/** Makes one undo step of a change of animations. */
function change(objects: readonly PageObject[], edit: (object: PageObject, index: number) => void) {
  pushUndo()
  objects.forEach(edit)
  announce('steps')
}

/** Takes their animations away. False when they had none. */
export function removeAnimations(objects: readonly PageObject[]): boolean {
  const animated = objects.filter(isAnimated)
  if (!animated.length) return false
  change(animated, (object) => delete object.anim)
  return true
}

/** Several objects appear together: the first waits for a press, the others come with it. */
const startOf = (index: number, first = 'click') => (index ? 'with' : first)

/** Lets the selected objects appear with this effect. */
export function chooseEffect(fx: string) {
  const objects = inPageOrder(selectedObjects())
  if (!objects.length) return toast('先选中页面上的一个对象，再选动画效果', 2800)
  if (fx === 'none') {
    removeAnimations(objects)
    return toast('已去掉动画', 1800)
  }
  change(objects, (object, index) => {
    object.anim = { start: startOf(index), dur: FIRST_DURATION, ...object.anim, fx }
  })
  toast(`已添加「${EFFECTS[fx].label}」动画`, 1800)
}

/** Changes when the selected objects appear, or how long they take. */
function changeTiming(timing: (index: number) => Animation) {
  if (!selectedObjects().length) return toast('先选中页面上有动画的对象', 2200)
  const objects = selectedAnimated()
  if (!objects.length) return toast('先给这个对象选一个动画效果', 2200)
  change(objects, (object, index) => Object.assign(object.anim!, timing(index)))
}

export const chooseStart = (start: string) =>
  changeTiming((index) => ({ start: startOf(index, start) }))

export const chooseDuration = (dur: number) => changeTiming(() => ({ dur }))

export function clearPage() {
  const had = removeAnimations(slideDeco())
  toast(had ? '已清除本页动画' : '这一页没有动画', 1800)
}

/** Plays all animations of the page in one go. */
export function previewPage() {
  const entrances = previewOf(slideDeco())
  if (!entrances.length) return toast('这一页还没有动画', 2000)
  entrances.forEach(playEntrance)
  toast(`预览：${entrances.length} 个动画`, 1800)
}
