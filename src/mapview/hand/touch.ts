import { isFinger, slackOf } from '../../core/input/fingers'
import { giveUpPress, isFollowed, type PointerHandler } from '../../core/input/input'
import { $ } from '../../core/markup/element'
import { S } from '../../core/state/state'
import { draw2d } from '../view/frame'
import { zoomAt } from '../view/view'
import {
  dropGesture,
  isDrawnBy,
  type MapPoint,
  panBy,
  pointOf,
  takesHold,
  takesMap,
} from './pointer'

/** A finger on the page: where it came down, and what it did last. */
interface Touch {
  from: PointerEvent
  last: PointerEvent
}

/** By pointer id. Palms that rest there aren't among them. */
const onPage = new Map<number, Touch>()

function notePress(event: PointerEvent) {
  if (!isFinger(event)) return
  // The first finger of a touch: the system may have kept the end of the last one to itself.
  if (event.isPrimary) onPage.clear()
  if ($('desk').contains(event.target as Node))
    onPage.set(event.pointerId, { from: event, last: event })
}

/** The other fingers on the page, when a finger comes down there. */
export const fingersBefore = (event: PointerEvent): PointerEvent[] =>
  onPage.has(event.pointerId)
    ? [...onPage.values()].flatMap(({ last }) => (last.pointerId === event.pointerId ? [] : last))
    : []

/** So long what a finger begins may turn out to be the beginning of a pinch, in ms. */
const BEGINNING = 300

/**
 * What a finger is for that comes down beside others; `draws` tells whether a tool draws with one of them.
 * Both zoom, unless that has gone on for a while: then the new one is a palm that touches the board, or the
 * first one was, if it only rests there. Palms don't count until they are lifted.
 */
export function partOf(
  event: PointerEvent,
  draws: (finger: PointerEvent) => boolean,
): 'zoom' | 'draw' | 'rest' {
  const others = [...onPage.values()].filter(({ from }) => from.pointerId !== event.pointerId)
  const busy = others.find(({ last }) => isFollowed(last) || draws(last))
  if (!busy || event.timeStamp - busy.from.timeStamp < BEGINNING) return 'zoom'
  const { from, last } = busy
  const way = Math.hypot(last.clientX - from.clientX, last.clientY - from.clientY)
  const isResting = way < slackOf(from, 0)
  if (isResting && (takesHold() || !draws(last))) return 'zoom'
  onPage.delete((isResting ? from : event).pointerId)
  return isResting ? 'draw' : 'rest'
}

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
  const touch = onPage.get(event.pointerId)
  if (touch) touch.last = event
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
 * One finger does what the mouse does. A second one takes back what that has just begun, and both zoom the
 * map; the one that stays when the other lifts does nothing more.
 */
export const mapTouch: PointerHandler = {
  press(event) {
    if (!fingersBefore(event).length || !takesMap(event)) return false
    const part = partOf(event, isDrawnBy)
    if (part === 'rest') return true
    if (dropGesture()) draw2d()
    if (part === 'draw') return false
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
