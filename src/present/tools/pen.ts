import { isFinger, slackOf } from '../../core/input/fingers'
import { holdPointer, type PointerHandler } from '../../core/input/input'
import { on } from '../../core/joints/announce'
import { $ } from '../../core/markup/element'
import { screenToPage } from '../../lesson/records/page-scale'
import { heldTool, hold, isOnPage } from './held'
import { beginStroke, extendStroke, type Stroke } from './ink'

/** Red, blue and black, in turn. */
const COLORS = ['#e53935', '#1e63d8', '#14181f']

let color = 0

/** Shows on the button what the pen will write with. */
function chooseColor(next: number) {
  color = next % COLORS.length
  $('teachPen').style.setProperty('--pen', COLORS[color])
}

/** Takes the pen; then its next colour; after the last one it is put away. */
export function stepPen() {
  if (heldTool() !== 'pen') return hold('pen')
  chooseColor(color + 1)
  if (!color) hold()
}

/** The stroke that is being written, and the pointer that writes it. */
let writing: { stroke: Stroke; pointer: number } | undefined

const isWriting = (event: Event) => heldTool() === 'pen' && isOnPage(event)

type Points = Stroke['points']

interface Resting {
  from: PointerEvent
  points: Points
  /** Another one has written since it came down. */
  isPassed: boolean
}

/** Fingers on the page that don't write yet, by pointer id. A palm that lies there never does. */
const resting = new Map<number, Resting>()

function write(pointer: number, points: Points) {
  const stroke = { color: COLORS[color], points }
  writing = { stroke, pointer }
  for (const finger of resting.values()) finger.isPassed = true
  resting.delete(pointer)
  beginStroke(stroke)
}

const placeOf = ({ clientX, clientY }: PointerEvent) => screenToPage(clientX, clientY)

/**
 * While the pen is held, presses on the page write and do nothing else, however long they rest. The
 * right button of a mouse still has the menu. Of several fingers the first that moves writes.
 */
export const penPointer: PointerHandler = {
  press(event) {
    if (!isWriting(event)) return false
    if (event.button !== 0) return true
    holdPointer($('teachInk'), event)
    if (event.isPrimary) resting.clear()
    const points = [placeOf(event)]
    if (isFinger(event)) resting.set(event.pointerId, { from: event, points, isPassed: !!writing })
    else if (!writing) write(event.pointerId, points)
    return true
  },
  double: isWriting,
  menu: (event) => isWriting(event) && (event as PointerEvent).pointerType !== 'mouse',
}

/** The browser sends one event a frame, and in it all places where the pen was meanwhile. */
function placesOf(event: PointerEvent): Points {
  const places = event.getCoalescedEvents()
  return (places.length ? places : [event]).map(placeOf)
}

function move(event: PointerEvent) {
  const { pointerId, clientX, clientY } = event
  if (pointerId === writing?.pointer) return extendStroke(writing.stroke, placesOf(event))
  const finger = resting.get(pointerId)
  if (!finger) return
  // What it does while another one writes counts for nothing.
  if (writing) return void Object.assign(finger, { from: event, points: [placeOf(event)] })
  finger.points.push(...placesOf(event))
  const { from, points } = finger
  const way = Math.hypot(clientX - from.clientX, clientY - from.clientY)
  if (way > slackOf(event, 0)) write(pointerId, points)
}

/** What was too short to tell a hand that rests from one that writes is written when it is lifted. */
function lift({ type, pointerId }: PointerEvent) {
  const finger = resting.get(pointerId)
  resting.delete(pointerId)
  if (finger && !finger.isPassed && type === 'pointerup') write(pointerId, finger.points)
  if (pointerId === writing?.pointer) writing = undefined
}

export function startPen() {
  const end = () => {
    writing = undefined
    resting.clear()
  }
  window.addEventListener('pointermove', move)
  window.addEventListener('pointerup', lift)
  window.addEventListener('pointercancel', lift)
  // What is written goes on no other page.
  for (const fact of ['page', 'mode'] as const) on(fact, end)
  chooseColor(0)
}
