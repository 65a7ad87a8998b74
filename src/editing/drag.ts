import { on } from '../core/announce'
import { $ } from '../core/element'
import type { KeyLayer } from '../core/input'
import { holdPointer, holdsCtrl } from '../core/input'
import { commitGesture, takeGesture } from '../lesson/deck-history'
import { boxOf, type Corner, type ObjectBox, putBox } from '../lesson/deco-box'
import { decoRedraw } from '../lesson/deco-layer'
import type { PageObject } from '../lesson/objects'
import { PAGE_H, PAGE_W, pageScale, screenToPage } from '../lesson/page-scale'
import type { MapSnapshot } from '../mapview/undo-map'
import { setGuides } from './marks'
import { moveBox, resizeBox } from './moves'

type Place = Pick<PageObject, 'x' | 'y' | 'w' | 'h'>

/** An object that the pointer moves, or resizes by a corner. */
interface Drag {
  object: PageObject
  corner?: Corner
  /** The press, in page pixels. */
  px: number
  py: number
  /** The object at the press: in page fractions, and its box in page pixels. */
  start: Place
  box: ObjectBox
  keepsRatio: boolean
  /** The state before the first change. A press that only selects has none. */
  before?: MapSnapshot
}

let drag: Drag | undefined

/** Whether an object is being moved or resized; heavy work waits until that is over. */
export function isDecoDragged(): boolean {
  return !!drag?.before
}

const placeOf = ({ x, y, w, h }: PageObject): Place => ({ x, y, w, h })

/** Takes hold of an object, by a corner or as a whole, until the release. */
export function startDrag(event: PointerEvent, object: PageObject, corner?: Corner) {
  const [px, py] = screenToPage(event.clientX, event.clientY)
  const isPicture = object.type === 'img' && object.lockAspect !== false
  const keepsRatio = isPicture || holdsCtrl(event)
  drag = { object, corner, px, py, start: placeOf(object), box: boxOf(object), keepsRatio }
  holdPointer($('desk'), event)
}

/** Screen pixels that the pointer may stray before a press becomes a drag. */
const SLACK = 3
/** Screen pixels from which the lines of the page draw an object. */
const SNAP = 7

function moveObject({ object, start }: Drag, dx: number, dy: number) {
  const place = {
    x: start.x * PAGE_W,
    y: start.y * PAGE_H,
    w: start.w * PAGE_W,
    h: start.h * PAGE_H,
  }
  const { across, down } = moveBox(place, dx, dy, SNAP / pageScale())
  object.x = across.at / PAGE_W
  object.y = down.at / PAGE_H
  setGuides(across.guide, down.guide)
}

function followPointer(event: PointerEvent) {
  if (!drag) return
  const [px, py] = screenToPage(event.clientX, event.clientY)
  const [dx, dy] = [px - drag.px, py - drag.py]
  if (!drag.before && Math.hypot(dx, dy) * pageScale() < SLACK) return
  drag.before ??= takeGesture()
  const { object, corner, box } = drag
  if (corner) {
    putBox(object, resizeBox(box, corner, dx, dy, drag.keepsRatio || holdsCtrl(event)))
  } else moveObject(drag, dx, dy)
  decoRedraw()
}

/** A change in page fractions too small to be one. */
const NO_CHANGE = 0.0008

function endDrag() {
  if (!drag) return
  const { object, start, before } = drag
  forgetDrag()
  const sides = ['x', 'y', 'w', 'h'] as const
  const isChanged = sides.some((side) => Math.abs(object[side] - start[side]) > NO_CHANGE)
  if (before && isChanged) commitGesture(before)
  decoRedraw()
}

/** Puts the object back to where it was taken. */
function dropDrag() {
  if (drag) Object.assign(drag.object, drag.start)
  endDrag()
}

function forgetDrag() {
  drag = undefined
  setGuides()
}

/** While an object is dragged, Escape puts it back and no other key does anything. */
export const dragKeys: KeyLayer = {
  inFields: true,
  key(event) {
    if (!isDecoDragged()) return false
    if (event.key === 'Escape') dropDrag()
    return true
  },
}

export function startDecoDrag() {
  window.addEventListener('pointermove', followPointer)
  window.addEventListener('pointerup', endDrag)
  window.addEventListener('pointercancel', dropDrag)
  // The objects of another page, or those that an undo brought back, are others.
  for (const fact of ['page', 'mode'] as const) on(fact, forgetDrag)
}
