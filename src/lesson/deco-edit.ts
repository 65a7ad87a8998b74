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

/** Moves a copy right and down of where it was taken, by a part of the page. */
export function moveBeside(copy: PageObject, step: number, limit: number) {
  copy.x = Math.min(limit, copy.x + step)
  copy.y = Math.min(limit, copy.y + step)
}

/** Adds a new object where it is seen: not just on top of the one that was inserted before. */
export function insertDeco(object: PageObject) {
  const isHere = ({ x, y }: PageObject) =>
    Math.abs(x - object.x) < 0.001 && Math.abs(y - object.y) < 0.001
  while (object.x < 0.9 && slideDeco().some(isHere)) moveBeside(object, 0.03, 0.9)
  lessonAddDeco(object)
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
