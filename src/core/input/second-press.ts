import { take } from './input'

/** What is pressed once, however fast: a second press would open and close again, or add twice. */
const BUTTONS = 'button, summary, [role="button"]'

/** Marks buttons that are pressed several times in a row, such as undo and zoom. */
const REPEATING = '[data-repeats]'

const buttonAt = ({ target }: Event) => (target as Element | null)?.closest?.(BUTTONS)

/** The button of the first press. */
let first: Element | null | undefined

/** The last press on a button. */
let begun: PointerEvent | undefined
/** Presses that follow each other so quickly, in ms, and so near, in pixels, are a double one. */
const QUICK = 500
const NEAR = 8

/**
 * Whether a press is the second half of a double one, and counts for nothing: on a button that doesn't
 * repeat, or on what the first half has brought under the pointer, such as the ground around a new
 * dialog.
 */
function isSurplus(event: MouseEvent): boolean {
  const button = buttonAt(event)
  return event.detail > 1 && (button ? !button.matches(REPEATING) : !!first)
}

/**
 * The page hears the pointer itself, whose events aren't counted. A button that is gone at the second half
 * has left that to what lies there now.
 */
function ignoreOnPage(event: PointerEvent) {
  const button = buttonAt(event)
  const way = begun && Math.hypot(event.clientX - begun.clientX, event.clientY - begun.clientY)
  const isSecond = way !== undefined && way < NEAR && event.timeStamp - begun!.timeStamp < QUICK
  begun = button && !isSecond ? event : undefined
  if (isSecond && !button) event.stopImmediatePropagation()
}

/** The field that the first half has opened keeps the focus. */
function keepFocus(event: MouseEvent) {
  if (isSurplus(event)) event.preventDefault()
}

function ignoreSecond(event: MouseEvent) {
  if (event.detail < 2) first = buttonAt(event)
  take(event, isSurplus(event))
}

/** A double press on a button isn't one on what lies there now. */
function ignoreDouble(event: MouseEvent) {
  take(event, !!first && buttonAt(event) !== first)
}

export function startSecondPress() {
  window.addEventListener('pointerdown', ignoreOnPage, true)
  window.addEventListener('mousedown', keepFocus, true)
  window.addEventListener('click', ignoreSecond, true)
  window.addEventListener('dblclick', ignoreDouble, true)
}
