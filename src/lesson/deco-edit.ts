import { announce } from '../core/announce'
import { toast } from '../core/messages'
import { pushUndo } from '../mapview/history'
import { clearAllSel } from '../mapview/tools'
import { decoCloneSafe } from './environments'
import { newObjectId, type PageObject } from './objects'
import { LESSON, slideDeco } from './state'

/** Selects an object of the page, or none. Whatever else was selected is so no longer. */
export function selectDeco(object?: PageObject) {
  if (object && object === LESSON.sel) return
  clearAllSel()
  if (!object) return
  LESSON.sel = object
  announce('selection')
}

/** Puts a new object on top of the page being edited and selects it, as one undo step. */
export function lessonAddDeco<O extends PageObject>(object: O): O {
  pushUndo()
  slideDeco().push(object)
  selectDeco(object)
  return object
}

export function removeDeco(object: PageObject) {
  const objects = slideDeco()
  if (!objects.includes(object)) return
  pushUndo()
  objects.splice(objects.indexOf(object), 1)
  selectDeco()
}

/** Draws an object above all others, or below them. */
export function moveDecoTo(end: 'top' | 'bottom', object: PageObject) {
  const objects = slideDeco()
  pushUndo()
  objects.splice(objects.indexOf(object), 1)
  if (end === 'top') objects.push(object)
  else objects.unshift(object)
}

/** Moves a new object right and down until no other one lies in just the same place. */
export function moveBeside(object: PageObject, step: number, limit: number) {
  const isHere = ({ x, y }: PageObject) =>
    Math.abs(x - object.x) < 0.001 && Math.abs(y - object.y) < 0.001
  while (slideDeco().some(isHere)) {
    const { x, y } = object
    object.x = Math.min(limit, x + step)
    object.y = Math.min(limit, y + step)
    if (object.x === x && object.y === y) return
  }
}

/** A copy with an id of its own. A page inside a page gets layers of its own. */
export function copyWithId<O extends PageObject>(object: O): O {
  return Object.assign(decoCloneSafe(object), { id: newObjectId() })
}

export function duplicateDeco(object: PageObject) {
  const copy = copyWithId(object)
  moveBeside(copy, 0.02, 0.95)
  lessonAddDeco(copy)
  toast('已复制一份（Ctrl+S 保存课堂项目）', 2200)
}
