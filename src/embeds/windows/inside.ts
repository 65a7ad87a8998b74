import { deb } from '../../core/basics/timing'
import { giveKeysToStage, holdPointer, type PointerHandler } from '../../core/input/input'
import { announce } from '../../core/joints/announce'
import { $, setAttr } from '../../core/markup/element'
import { S } from '../../core/state/state'
import { redrawObjects } from '../../lesson/page/draw-objects'
import { boxOf, isFixed, shownAt, turned } from '../../lesson/page/object-box'
import type { PageObject } from '../../lesson/records/objects'
import { pageScale, screenToPage } from '../../lesson/records/page-scale'
import { LESSON } from '../../lesson/records/state'
import { panBy, wheelFactor } from '../../mapview/hand/pointer'
import { fingersBefore, pinch } from '../../mapview/hand/touch'
import { zoomAt } from '../../mapview/view/view'
import { turnBy, wheelStep, zoomBy } from '../../terrain3d/pointer-3d'
import { contentOf } from './windows'

/** A pointer in a window: in screen pixels from its upper left corner, along its own sides. */
interface Point {
  sx: number
  sy: number
}

/** The window under the fingers, and where each of them was last, by pointer id. */
let held: { object: PageObject; fingers: Map<number, Point> } | undefined

function sizeOf(object: PageObject): [W: number, H: number] {
  const { w, h } = boxOf(object)
  return [w * pageScale(), h * pageScale()]
}

function pointIn(object: PageObject, event: MouseEvent): Point {
  const { x, y, w, h, turn } = boxOf(object)
  const [px, py] = screenToPage(event.clientX, event.clientY)
  const [dx, dy] = turned(px - x - w / 2, py - y - h / 2, -turn)
  return { sx: (dx + w / 2) * pageScale(), sy: (dy + h / 2) * pageScale() }
}

/** Lets a press move the map in a window until its release. False when the window has none. */
function takeMap(object: PageObject, event: PointerEvent): boolean {
  if (!contentOf(object)?.moveMap) return false
  if (held?.object !== object || !fingersBefore(event).length) held = { object, fingers: new Map() }
  held.fingers.set(event.pointerId, pointIn(object, event))
  holdPointer($('desk'), event)
  return true
}

/** Screen pixels at the edges of a window by which it is moved itself. */
const EDGE = 12
/** The grip of a window at its upper right: see the style sheet. */
const GRIP = 32

/** Whether a place is off the edges and the grip of a window. */
function isInside(object: PageObject, event: MouseEvent): boolean {
  const { sx, sy } = pointIn(object, event)
  const [W, H] = sizeOf(object)
  const isOnGrip = sx > W - GRIP && sy < GRIP
  return !isOnGrip && Math.min(sx, sy, W - sx, H - sy) >= EDGE
}

/** The first word on a press on a window while preparing: inside it is for the map. */
export const pressInside = (object: PageObject, event: PointerEvent) =>
  isInside(object, event) && takeMap(object, event)

function moveMap(event: PointerEvent) {
  const from = held?.fingers.get(event.pointerId)
  if (!held || !from) return showReach(event)
  const to = pointIn(held.object, event)
  const [other, third] = [...held.fingers.values()].filter((finger) => finger !== from)
  held.fingers.set(event.pointerId, to)
  if (third) return
  const [dx, dy] = [to.sx - from.sx, to.sy - from.sy]
  contentOf(held.object)?.moveMap?.(() => {
    if (!S.view3d) return other ? pinch(from, to, other) : panBy(dx, dy)
    if (!other) return turnBy(dx, dy)
    const [before, now] = [from, to].map(({ sx, sy }) => Math.hypot(sx - other.sx, sy - other.sy))
    if (before && now) zoomBy(before / now)
  })
}

/** Projects hold how a map in a window was left, and so does the picture of the page. */
function keepMap() {
  announce('edit')
  redrawObjects()
}

function release({ pointerId }: PointerEvent) {
  if (!held?.fingers.delete(pointerId) || held.fingers.size) return
  held = undefined
  keepMap()
}

/** The window with a map to move that is on top under the pointer. */
function mapAt({ target, clientX, clientY }: MouseEvent): PageObject | undefined {
  const isOnPage = LESSON.mode && target instanceof Element && $('pageWrap').contains(target)
  const object = isOnPage ? shownAt(...screenToPage(clientX, clientY)) : undefined
  return contentOf(object)?.moveMap && object
}

/** A finger that comes down beside one in a window zooms its map with it. */
export const windowTouch: PointerHandler = {
  press(event) {
    const isJoined = fingersBefore(event).some(({ pointerId }) => held?.fingers.has(pointerId))
    return isJoined && takeMap(held!.object, event)
  },
}

/**
 * In class a press on a window moves its map. While preparing, that is so where no object takes it: on
 * locked windows.
 */
export const windowPointer: PointerHandler = {
  press(event) {
    const object = event.button === 0 ? mapAt(event) : undefined
    if (!object) return false
    giveKeysToStage()
    return takeMap(object, event)
  },
}

const keepWheeled = deb(keepMap, 140)

function wheel(event: WheelEvent) {
  const object = mapAt(event)
  if (!object) return
  event.preventDefault()
  event.stopPropagation()
  if (!event.deltaY) return
  const { sx, sy } = pointIn(object, event)
  contentOf(object)?.moveMap?.(() => {
    if (S.view3d) zoomBy(wheelStep(event))
    else zoomAt(sx, sy, wheelFactor(event))
  })
  keepWheeled()
}

/** Lets the pointer tell where a press moves the map of a window. */
function showReach(event: PointerEvent) {
  if (event.buttons) return
  const object = mapAt(event)
  const moves = object && (LESSON.mode === 'teach' || isFixed(object) || isInside(object, event))
  setAttr($('desk'), 'data-inside', moves ? 1 : null)
}

export function startInside() {
  window.addEventListener('pointermove', moveMap)
  for (const end of ['pointerup', 'pointercancel'] as const) window.addEventListener(end, release)
  $('stage').addEventListener('wheel', wheel, { capture: true, passive: false })
}
