import type { PointerLayer } from '../../core/input/input'
import { S } from '../../core/state/state'
import { draw2d } from '../view/frame'
import { zoomAt } from '../view/view'
import { dropGesture, type MapPoint, panBy, pointOf, pressTool, takesMap } from './pointer'

/** Where the fingers on the map were last, by pointer id. */
const fingers = new Map<number, MapPoint>()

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
  const from = fingers.get(event.pointerId)
  if (!from) return
  const to = pointOf(event)
  const [other, third] = [...fingers].filter(([id]) => id !== event.pointerId)
  if (other && !third) pinch(from, to, other[1])
  fingers.set(event.pointerId, to)
}

function liftFinger(event: PointerEvent) {
  const wasPinch = fingers.size > 1
  if (!fingers.delete(event.pointerId) || !wasPinch) return
  S.fastPan = false
  draw2d()
}

/**
 * One finger does what the mouse does. A second one gives that up and zooms; the one that stays when
 * the other lifts does nothing more.
 */
export const mapTouch: PointerLayer = {
  press(event) {
    if (event.pointerType !== 'touch' || !takesMap(event)) return false
    // The first finger of a touch: the system may have kept the end of the last one to itself.
    if (event.isPrimary) fingers.clear()
    const at = pointOf(event)
    fingers.set(event.pointerId, at)
    if (fingers.size === 1) pressTool({ ...at, event })
    else {
      if (dropGesture()) draw2d()
      S.fastPan = true
    }
    return true
  },
}

export function startTouch() {
  window.addEventListener('pointermove', moveFinger)
  window.addEventListener('pointerup', liftFinger)
  window.addEventListener('pointercancel', liftFinger)
}
