import type { PointerLayer } from '../core/input'
import { S } from '../core/state'
import { draw2d } from './frame'
import {
  endGesture,
  type MapPoint,
  type MapPress,
  panBy,
  pointOf,
  pressTool,
  strayed,
  takesMap,
} from './pointer'
import { zoomAt } from './view'

/** Pixels that a finger may stray and still tap. */
const TAP_SLACK = 10

/** Where the fingers on the map were last, by pointer id. */
const fingers = new Map<number, MapPoint>()

/** The press of a single finger until it strays. */
let tap: MapPress | undefined

function distance(a: MapPoint, b: MapPoint): number {
  return Math.hypot(a.sx - b.sx, a.sy - b.sy)
}

/** Zooms by how far two fingers moved apart, about the place between them. */
function pinch(from: MapPoint, to: MapPoint, other: MapPoint) {
  const before = distance(from, other)
  const factor = before && distance(to, other) / before
  if (factor) zoomAt((to.sx + other.sx) / 2, (to.sy + other.sy) / 2, factor)
}

function moveFinger(event: PointerEvent) {
  const from = fingers.get(event.pointerId)
  if (!from) return
  const to = pointOf(event)
  if (tap && !strayed(tap, to, TAP_SLACK)) return
  tap = undefined
  const others = [...fingers].filter(([id]) => id !== event.pointerId).map(([, at]) => at)
  if (!others.length) panBy(to.sx - from.sx, to.sy - from.sy)
  else if (others.length === 1) pinch(from, to, others[0])
  fingers.set(event.pointerId, to)
}

/** Lifting any finger ends the gesture; those that stay down do nothing more. */
function liftFinger(event: PointerEvent) {
  if (!fingers.has(event.pointerId)) return
  fingers.clear()
  S.fastPan = false
  const tapped = event.type === 'pointerup' ? tap : undefined
  tap = undefined
  if (tapped) {
    pressTool(tapped)
    endGesture(tapped)
  } else draw2d()
}

/** Fingers move and zoom the map with every tool; a tap is a press of the active one. */
export const mapTouch: PointerLayer = {
  press(event) {
    if (event.pointerType !== 'touch' || !takesMap(event)) return false
    const at = pointOf(event)
    tap = fingers.size ? undefined : { ...at, event }
    fingers.set(event.pointerId, at)
    S.fastPan = true
    return true
  },
}

export function startTouch() {
  window.addEventListener('pointermove', moveFinger)
  window.addEventListener('pointerup', liftFinger)
  window.addEventListener('pointercancel', liftFinger)
}
