import { operation } from '../../core/joints/operation'
import { toast } from '../../core/windows/messages'
import { pushUndo } from '../../mapview/undo/history'
import { copyObject } from '../records/environments'
import { newObjectId, type PageObject } from '../records/objects'
import { LESSON, slideObjects } from '../records/state'
import { bind, groupsOf } from './groups'
import { selectObjects } from './selection'

/**
 * Whatever is done here to several objects is one undo step. They keep the order in which they lie
 * on the page.
 */

/** Those of the objects that are on the page being edited, lowest first. */
export function inPageOrder(objects: readonly PageObject[]): PageObject[] {
  return slideObjects().filter((object) => objects.includes(object))
}

/** Whether these can't be added because a page inside a page holds no further ones. Says so. */
export function refusesPages(objects: readonly Pick<PageObject, 'type'>[]): boolean {
  const refuses = !!LESSON.sub && objects.some(({ type }) => type === 'page')
  if (refuses) toast('页中页里不能再插页中页（只允许一层）', 3200, true)
  return refuses
}

/** Puts new objects on top of the page being edited and selects them. */
export function addObjects(objects: readonly PageObject[]) {
  pushUndo()
  slideObjects().push(...objects)
  selectObjects(objects)
}

export function addObject<O extends PageObject>(object: O): O {
  addObjects([object])
  return object
}

/** Puts others in place of the objects of the page. */
function putObjects(objects: readonly PageObject[]) {
  pushUndo()
  slideObjects().splice(0, slideObjects().length, ...objects)
}

/** Puts a new object in place of others, where the lowest of them lay, and selects it. */
export function replaceObjects(others: readonly PageObject[], object: PageObject) {
  const at = slideObjects().findIndex((other) => others.includes(other))
  const rest = without(others)
  putObjects([...rest.slice(0, at), object, ...rest.slice(at)])
  selectObjects([object])
}

const without = (objects: readonly PageObject[]) =>
  slideObjects().filter((object) => !objects.includes(object))

export function removeObjects(objects: readonly PageObject[]) {
  const rest = without(objects)
  if (rest.length === slideObjects().length) return
  const count = slideObjects().length - rest.length
  putObjects(rest)
  selectObjects([])
  toast(`已删除 ${count} 个对象`, 2000)
}

/** The list with these objects one place nearer to its end, as far as others lie there. */
function movedOn(list: readonly PageObject[], objects: readonly PageObject[]): PageObject[] {
  const order = [...list]
  for (let at = order.length - 2; at >= 0; at--) {
    const [object, next] = [order[at], order[at + 1]]
    if (objects.includes(object) && !objects.includes(next)) order.splice(at, 2, next, object)
  }
  return order
}

export type Level = 'top' | 'up' | 'down' | 'bottom'

/** Draws objects above all others or below them, or one layer higher or lower. */
export function moveObjectsTo(level: Level, objects: readonly PageObject[]) {
  const list = slideObjects()
  const order = {
    top: () => [...without(objects), ...inPageOrder(objects)],
    up: () => movedOn(list, objects),
    down: () => movedOn([...list].reverse(), objects).reverse(),
    bottom: () => [...inPageOrder(objects), ...without(objects)],
  }[level]()
  if (order.some((object, index) => object !== list[index])) putObjects(order)
  else toast(level === 'top' || level === 'up' ? '已经是最上层' : '已经是最下层', 1600)
}

/**
 * Moves copies right and down of where they were taken, by a part of the page. None of them goes
 * beyond the limit.
 */
export function moveBeside(copies: readonly PageObject[], step: number, limit: number) {
  for (const side of ['x', 'y'] as const) {
    const way = Math.min(step, limit - Math.max(...copies.map((copy) => copy[side])))
    for (const copy of copies) copy[side] += way
  }
}

/** Adds new objects where they are seen: not just on top of those that were inserted before. */
export function insertObjects(...objects: PageObject[]) {
  const isCovering = (object: PageObject) =>
    slideObjects().some(
      ({ x, y }) => Math.abs(x - object.x) < 0.001 && Math.abs(y - object.y) < 0.001,
    )
  const hasRoom = () => objects.every(({ x }) => x < 0.9)
  while (hasRoom() && objects.every(isCovering)) moveBeside(objects, 0.03, 0.9)
  addObjects(objects)
}

/** Copies with ids and groups of their own. A page inside a page gets layers of its own. */
export const copyObjects = operation((objects: readonly PageObject[]): PageObject[] => {
  const copies = objects.map((object) => Object.assign(copyObject(object), { id: newObjectId() }))
  groupsOf(copies).forEach(bind)
  return copies
})

export function duplicateObjects(objects: readonly PageObject[]) {
  const copies = copyObjects(inPageOrder(objects))
  moveBeside(copies, 0.02, 0.95)
  addObjects(copies)
  toast(`已复制 ${copies.length} 个对象（Ctrl+S 保存课堂项目）`, 2400)
}
