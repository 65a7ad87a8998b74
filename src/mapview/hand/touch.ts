import { isFinger } from '../../core/input/fingers'
import { giveUpPress, type PointerLayer } from '../../core/input/input'
import { $ } from '../../core/markup/element'
import { S } from '../../core/state/state'
import { draw2d } from '../view/frame'
import { zoomAt } from '../view/view'
import { dropGesture, type MapPoint, panBy, pointOf, takesMap } from './pointer'

/** What each finger on the page did last, by pointer id. */
const onPage = new Map<number, PointerEvent>()

function notePress(event: PointerEvent) {
  if (!isFinger(event)) return
  // The first finger of a touch: the system may have kept the end of the last one to itself.
  if (event.isPrimary) onPage.clear()
  if ($('desk').contains(event.target as Node)) onPage.set(event.pointerId, event)
}

/** The other fingers on the page, when a finger comes down there. */
export const fingersBefore = (event: PointerEvent): PointerEvent[] =>
  onPage.has(event.pointerId)
    ? [...onPage.values()].filter(({ pointerId }) => pointerId !== event.pointerId)
    : []

/** The fingers that zoom from now on, when one comes down beside others. What these began is taken back. */
export function joinFingers(event: PointerEvent): PointerEvent[] {
  const before = fingersBefore(event)
  for (const finger of before) giveUpPress(finger)
  return [...before, event]
}

/** Where the fingers that zoom the map were last, by pointer id. */
const zooming = new Map<number, MapPoint>()

type Finger = Pick<MapPoint, 'sx' | 'sy'>

function distance(a: Finger, b: Finger): number {
  return Math.hypot(a.sx - b.sx, a.sy - b.sy)
}

/** Keeps the ground under two fingers, one of which has moved. */
export function pinch(from: Finger, to: Finger, other: Finger) {
  panBy((to.sx - from.sx) / 2, (to.sy - from.sy) / 2)
  const before = distance(from, other)
  const factor = before && distance(to, other) / before
  if (factor) zoomAt((to.sx + other.sx) / 2, (to.sy + other.sy) / 2, factor)
}

function moveFinger(event: PointerEvent) {
  if (onPage.has(event.pointerId)) onPage.set(event.pointerId, event)
  const from = zooming.get(event.pointerId)
  if (!from) return
  const to = pointOf(event)
  const [other, third] = [...zooming].filter(([id]) => id !== event.pointerId)
  if (other && !third) pinch(from, to, other[1])
  zooming.set(event.pointerId, to)
}

function liftFinger({ pointerId }: PointerEvent) {
  onPage.delete(pointerId)
  if (!zooming.delete(pointerId)) return
  S.fastPan = false
  draw2d()
}

/**
 * One finger does what the mouse does. A second one takes that back, whatever it was, and both zoom the
 * map; the one that stays when the other lifts does nothing more.
 */
export const mapTouch: PointerLayer = {
  press(event) {
    if (!fingersBefore(event).length || !takesMap(event)) return false
    if (dropGesture()) draw2d()
    zooming.clear()
    for (const finger of joinFingers(event)) zooming.set(finger.pointerId, pointOf(finger))
    S.fastPan = true
    return true
  },
}

export function startTouch() {
  window.addEventListener('pointerdown', notePress, true)
  window.addEventListener('pointermove', moveFinger)
  window.addEventListener('pointerup', liftFinger)
  window.addEventListener('pointercancel', liftFinger)
}
