import { isFinger, slackOf } from './fingers'
import { take } from './input'

/** What is pressed by a finger that is lifted there. */
const BUTTONS =
  'button, summary, a, label, [role="button"], input:is([type=checkbox], [type=radio], [type=color], [type=file])'

const buttonAt = ({ target }: Event) =>
  target instanceof Element ? target.closest<HTMLElement>(BUTTONS) : null

interface Press {
  at: PointerEvent
  button: HTMLElement | null
  /** Browsers tell of the press themselves, by a click. */
  isTold: boolean
}

/** The presses of the fingers that are on the screen, by pointer id. */
const presses = new Map<number, Press>()

/** Buttons whose press is over. A browser that tells of it all the same does so before the next press. */
const over = new Set<Element>()

/** The last click. Those that follow each other quickly are counted. */
let last: { button: Element | null; time: number; count: number } | undefined
/** Between two clicks that are counted together, in ms. */
const QUICK = 300

function begin(event: PointerEvent) {
  over.clear()
  if (!isFinger(event)) return
  if (event.isPrimary) presses.clear()
  for (const press of presses.values()) press.isTold = false
  presses.set(event.pointerId, { at: event, button: buttonAt(event), isTold: event.isPrimary })
}

/** What a finger is lifted from, if that is part of the button. It may be a little beside it. */
function liftedFrom(button: Element, event: PointerEvent): Element | undefined {
  const { left, right, top, bottom } = button.getBoundingClientRect()
  const x = Math.min(Math.max(event.clientX, left + 1), right - 1)
  const y = Math.min(Math.max(event.clientY, top + 1), bottom - 1)
  const isNear = Math.hypot(event.clientX - x, event.clientY - y) <= slackOf(event, 0)
  const hit = isNear && document.elementFromPoint(x, y)
  return hit && button.contains(hit) ? hit : undefined
}

/** Presses a button as browsers do it for a lone finger. */
function click({ at, button }: Press, target: Element) {
  const { clientX, clientY, pointerId, pointerType } = at
  const isNext = last?.button === button && at.timeStamp - last.time < QUICK
  const detail = isNext ? last!.count + 1 : 1
  const how = { bubbles: true, cancelable: true, composed: true, clientX, clientY, detail }
  const takesFocus = target.dispatchEvent(new MouseEvent('mousedown', { ...how, buttons: 1 }))
  if (takesFocus) button?.focus({ preventScroll: true })
  target.dispatchEvent(new MouseEvent('mouseup', how))
  target.dispatchEvent(new PointerEvent('click', { ...how, pointerId, pointerType }))
}

function lift(event: PointerEvent) {
  const press = presses.get(event.pointerId)
  presses.delete(event.pointerId)
  const { button, isTold } = press ?? {}
  if (isTold || !button || button.matches(':disabled')) return
  over.add(button)
  const target = liftedFrom(button, event)
  if (target) click(press!, target)
}

/** What became something else, such as a menu, presses nothing when the finger is lifted. */
function giveUp({ pointerId }: PointerEvent) {
  const button = presses.get(pointerId)?.button
  if (button) over.add(button)
  presses.delete(pointerId)
}

function hearClick(event: MouseEvent) {
  const button = buttonAt(event)
  const isRepeated = event.isTrusted && event.detail > 0 && !!button && over.has(button)
  take(event, isRepeated)
  if (!isRepeated) last = { button, time: event.timeStamp, count: event.detail }
}

/**
 * Lets buttons answer every finger. Browsers tell of a click only when a finger is alone on the screen from
 * its press to its release.
 */
export function startFingerPresses() {
  window.addEventListener('pointerdown', begin, true)
  window.addEventListener('pointerup', lift)
  window.addEventListener('pointercancel', giveUp)
  window.addEventListener('click', hearClick, true)
}
