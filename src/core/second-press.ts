import { take } from './input'

/** What is pressed once, however fast: a second press would open and close again, or add twice. */
const BUTTONS = 'button, summary, [role="button"]'

/** Marks buttons that are pressed several times in a row, such as undo and zoom. */
const REPEATING = '[data-repeats]'

const buttonAt = ({ target }: Event) => (target as Element | null)?.closest?.(BUTTONS)

/** The button of the first press. */
let first: Element | null | undefined

/**
 * Lets the second half of a double press count only where it repeats. It also counts for nothing
 * on what the first half has brought under the pointer, such as the ground around a new dialog.
 */
function ignoreSecond(event: MouseEvent) {
  const button = buttonAt(event)
  if (event.detail > 1) take(event, button ? !button.matches(REPEATING) : !!first)
  else first = button
}

/** A double press on a button isn't one on what lies there now. */
function ignoreDouble(event: MouseEvent) {
  take(event, !!first && buttonAt(event) !== first)
}

export function startSecondPress() {
  window.addEventListener('click', ignoreSecond, true)
  window.addEventListener('dblclick', ignoreDouble, true)
}
