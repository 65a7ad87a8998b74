import { on } from '../core/joints/announce'
import { $, setAttr, setText } from '../core/markup/element'
import { findRoom } from '../core/windows/free-place'
import { placeBeside } from '../core/windows/movable'
import { isInEditor } from '../lesson/page/draw-objects'
import { boxOf } from '../lesson/page/object-box'
import { lessonSel, selectedObjects } from '../lesson/page/selection'
import type { PageObject, TextObject } from '../lesson/records/objects'
import { pageScale, pageToScreen } from '../lesson/records/page-scale'
import { LESSON } from '../lesson/records/state'
import { textLook } from '../objects/text/text-lines'

/** The place that an object takes on the screen, as it is turned. */
function placeOnScreen(object: PageObject): DOMRect {
  const { x, y, w, h, turn } = boxOf(object)
  const angle = (turn * Math.PI) / 180
  const [cos, sin] = [Math.abs(Math.cos(angle)), Math.abs(Math.sin(angle))]
  const [width, height] = [w * cos + h * sin, w * sin + h * cos]
  const [left, top] = pageToScreen(x + (w - width) / 2, y + (h - height) / 2)
  return new DOMRect(left, top, width * pageScale(), height * pageScale())
}

/** Whether the bar, for want of room beside a text, lies on letters that are being written. */
function isOnLetters(object: PageObject, { left, right }: DOMRect): boolean {
  if (!isInEditor(object)) return false
  const bar = $('miniBar').getBoundingClientRect()
  const margin = textLook(object as TextObject).padding * pageScale()
  return bar.left < right - margin && bar.right > left + margin
}

function show(bar: HTMLElement, isShown: boolean) {
  if (bar.hidden === isShown) bar.hidden = !isShown
}

/** Shows what belongs to the selection: a bar beside a single object, one for several. */
function showBars() {
  const object = LESSON.mode === 'prep' ? lessonSel() : undefined
  const count = object ? selectedObjects().length : 0
  const isAlone = !!object && count === 1
  show($('miniBar'), isAlone)
  show($('severalBar'), count > 1)
  setAttr($('toast'), 'data-raised', count > 1 ? '' : null)
  if (isAlone) {
    const place = placeOnScreen(object)
    placeBeside($('miniBar'), place)
    // A window that lies there would hide it.
    findRoom($('miniBar'), $('stage'))
    $('miniBar').classList.toggle('on-letters', isOnLetters(object, place))
  }
  if (count > 1) setText($('severalCount'), `${count} 个`)
}

/** The wrapper by which the bars follow the selection. */
export const thenBars = (below: () => void) => () => {
  below()
  showBars()
}

export function startBars() {
  on('windows', showBars)
}
