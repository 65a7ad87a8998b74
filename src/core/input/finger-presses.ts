import { isFinger, slackOf } from './fingers'
import { take } from './input'

/** What is pressed as a whole: a finger may be lifted anywhere on it. */
const CONTROLS =
  'button, summary, a, label, [role="button"], input:not([type=range]), textarea, select'

interface Press {
  at: PointerEvent
  /** A control, or what else lies there. */
  thing: Element
  /** Browsers tell of the press themselves, by a click. */
  isTold: boolean
}

/** The presses of fingers that aren't over, by pointer id. */
const presses = new Map<number, Press>()

/** The finger whose press ended last without the browser. A click that it sends all the same is none. */
let over: number | undefined

/** The pointer that came down last. Older browsers don't tell whose click it is. */
let latest = -1

/** So many ms after the release of a finger it is clear whether it gets a click, a menu, or neither. */
const TELLING = 100

/** What scrolled last, and when. */
let scrolled: { target: EventTarget | null; time: number } | undefined
/** So many ms after it was heard of, a scroll still goes on. */
const GOING_ON = 100

/** The last click. Those that follow each other quickly are counted. */
let last: { thing: Element; time: number; count: number } | undefined
/** Between two clicks that are counted together, in ms. */
const QUICK = 300

function thingAt({ target }: Event): Element {
  const hit = target instanceof Element ? target : document.body
  return hit.closest(CONTROLS) ?? hit
}

/** A finger that comes down on a list in full swing stops it, and presses nothing there. */
function isStopping({ isPrimary, target, timeStamp }: PointerEvent): boolean {
  const isGoingOn = !!scrolled && timeStamp - scrolled.time < GOING_ON
  return isPrimary && isGoingOn && (scrolled!.target as Node).contains(target as Node)
}

function begin(event: PointerEvent) {
  latest = event.pointerId
  if (!isFinger(event)) return
  for (const press of presses.values()) press.isTold = false
  if (isStopping(event)) return
  presses.set(event.pointerId, { at: event, thing: thingAt(event), isTold: event.isPrimary })
}

/** What a finger is lifted from, if that is part of what it pressed. It may be a little beside it. */
function liftedFrom({ at, thing }: Press, event: PointerEvent): Element | undefined {
  const spot = new DOMRect(at.clientX - 1, at.clientY - 1, 2, 2)
  const box = thing.matches(CONTROLS) ? thing.getBoundingClientRect() : spot
  const x = Math.min(Math.max(event.clientX, box.left + 1), box.right - 1)
  const y = Math.min(Math.max(event.clientY, box.top + 1), box.bottom - 1)
  const isNear = Math.hypot(event.clientX - x, event.clientY - y) <= slackOf(event, 0)
  const hit = isNear && document.elementFromPoint(x, y)
  return hit && thing.contains(hit) ? hit : undefined
}

/** Presses a thing as browsers do it for a lone finger. */
function click({ at, thing }: Press, target: Element) {
  const { clientX, clientY, pointerId, pointerType } = at
  const isNext = last?.thing === thing && at.timeStamp - last.time < QUICK
  const detail = isNext ? last!.count + 1 : 1
  const how = { bubbles: true, cancelable: true, composed: true, clientX, clientY, detail }
  const takesFocus = target.dispatchEvent(new MouseEvent('mousedown', { ...how, buttons: 1 }))
  if (takesFocus && thing instanceof HTMLElement) thing.focus({ preventScroll: true })
  target.dispatchEvent(new MouseEvent('mouseup', how))
  target.dispatchEvent(new PointerEvent('click', { ...how, pointerId, pointerType }))
  if (thing instanceof HTMLSelectElement) thing.showPicker?.()
}

/** Leaves the click to the browser where it sends one. Ours comes as late: by then all have heard the release. */
function lift(event: PointerEvent) {
  const { pointerId } = event
  const press = presses.get(pointerId)
  if (!press) return
  const act = () => {
    if (!presses.has(pointerId)) return
    const target = !press.thing.matches(':disabled') && liftedFrom(press, event)
    // While the page is busy, the browser's click may still come.
    if (!target) return void presses.delete(pointerId)
    click(press, target)
    endPress(pointerId)
  }
  setTimeout(act, press.isTold ? TELLING : 0)
}

/** Nothing more comes of a press. */
function endPress(pointerId: number) {
  if (presses.delete(pointerId)) over = pointerId
}

/** What a lone finger has pressed by resting there became something else, such as a menu. */
export function endRest() {
  for (const [pointerId, { isTold }] of presses) if (isTold) endPress(pointerId)
}

function hearClick(event: MouseEvent) {
  const { pointerId = latest } = event as Partial<PointerEvent>
  // Keys press, too, without a count.
  const isPressed = event.isTrusted && event.detail > 0
  const isRepeated = isPressed && pointerId === over
  take(event, isRepeated)
  if (isRepeated) return
  if (isPressed) presses.delete(pointerId)
  last = { thing: thingAt(event), time: event.timeStamp, count: event.detail }
}

const noteScroll = ({ target, timeStamp }: Event) => {
  scrolled = { target, time: timeStamp }
}

/**
 * Lets all answer every finger. Browsers tell of a click only when a finger is alone on the screen from its
 * press to its release, doesn't rest there, and nothing scrolls on from a push before, wherever that is.
 */
export function startFingerPresses() {
  window.addEventListener('scroll', noteScroll, { capture: true, passive: true })
  window.addEventListener('pointerdown', begin, true)
  window.addEventListener('pointerup', lift)
  window.addEventListener('pointercancel', ({ pointerId }) => endPress(pointerId))
  window.addEventListener('click', hearClick, true)
}
