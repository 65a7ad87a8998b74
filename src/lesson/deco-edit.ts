import { announce } from '../core/announce'
import { toast } from '../core/messages'
import { clamp } from '../core/numbers'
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
function copyOf<O extends PageObject>(object: O): O {
  return Object.assign(decoCloneSafe(object), { id: newObjectId() })
}

export function duplicateDeco(object: PageObject) {
  const copy = copyOf(object)
  moveBeside(copy, 0.02, 0.95)
  lessonAddDeco(copy)
  toast('已复制一份（Ctrl+S 保存课堂项目）', 2200)
}

/** The copied object, as it was then. It serves all pages until the next copy. */
let clipboard: PageObject | undefined

export const hasCopiedDeco = () => !!clipboard

const TYPE_NAMES: Partial<Record<PageObject['type'], string>> = { shape: '形状', img: '图片' }

/** What an object is called in messages: the beginning of its text, or its type. */
function nameOf(object: PageObject): string {
  if (object.type !== 'text') return TYPE_NAMES[object.type] ?? '对象'
  const [line] = object.text.trim().split('\n')
  return (line.length > 12 ? `${line.slice(0, 12)}…` : line) || '文字'
}

export function copyDeco(object: PageObject) {
  clipboard = decoCloneSafe(object)
  toast(`已复制「${nameOf(object)}」—— 到其他页右键粘贴，或 Ctrl+V`, 2600)
}

/**
 * Adds the copied object to the page being edited: around a place in page fractions, else where it
 * was, or beside what already lies there.
 */
export function pasteDeco(at?: { x: number; y: number }) {
  if (!clipboard) return
  const copy = copyOf(clipboard)
  if (at) {
    copy.x = clamp(at.x - copy.w / 2, 0, 0.9)
    copy.y = clamp(at.y - copy.h / 2, 0, 0.9)
  } else moveBeside(copy, 0.03, 0.9)
  lessonAddDeco(copy)
  toast('已粘贴', 1600)
}
