import { giveKeysToStage, take } from '../../core/input/input'
import { isInClass } from '../../core/state/mode'

/*
 * In class the keys are for the page, and presenters have no others. Only who types, or has come to a control
 * by Tab, needs them elsewhere.
 */

const elementAt = ({ target }: Event) => (target instanceof Element ? target : undefined)

/**
 * A press on the bar or on a button, as of a tool window, must not take the page keys away. A field that had
 * them gives them up, and what was typed in it counts.
 */
function keepPageKeys(event: MouseEvent) {
  if (!isInClass() || !elementAt(event)?.closest('#teachBar, #app button')) return
  event.preventDefault()
  giveKeysToStage()
}

/** What has a value that nobody types. */
const CONTROLS =
  '#app :is(select, [type=range], [type=color], [type=checkbox], [type=radio]):not(.dialog-mask *)'

/** The control that was pressed last, until somebody goes on by Tab. */
let pressed: Element | null | undefined

function notePress(event: PointerEvent) {
  const target = elementAt(event)
  pressed = target?.closest('label')?.control ?? target
}

/** Leads a key to the page that goes to a control because that was pressed, or that turns pages. */
function leadToPage(event: KeyboardEvent) {
  if (event.key === 'Tab') pressed = undefined
  const control = elementAt(event)
  const isLeft = control === pressed
  const turnsPage = event.key === 'PageDown' || event.key === 'PageUp'
  if (!isInClass() || !control?.matches(CONTROLS) || !(isLeft || turnsPage)) return
  take(event, true)
  if (isLeft) giveKeysToStage()
  document.body.dispatchEvent(new KeyboardEvent('keydown', event))
}

export function startPageKeys() {
  window.addEventListener('mousedown', keepPageKeys)
  window.addEventListener('pointerdown', notePress, true)
  window.addEventListener('keydown', leadToPage, true)
  // What was typed is on its way: the next key turns a page.
  window.addEventListener('submit', () => isInClass() && giveKeysToStage())
}
