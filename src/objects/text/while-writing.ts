import { giveKeysToStage, isLetter, take } from '../../core/input/input'
import { findCommand } from '../../core/joints/commands'
import type { Wrapper } from '../../core/joints/operation'
import { amidTyping, commitTextInput, pauseTextInput } from '../../mapview/tools/text-input'

/**
 * What is written, on the page or beside it, stays open while it is formatted. A button leaves the keys with
 * the text; a field or list has them until something is chosen there.
 */

const COLUMN_TEXT = 'textarea[data-field]'
const PAGE_TEXT = '#txtInput.on-page'
const TEXTS = `${PAGE_TEXT}, ${COLUMN_TEXT}`

/**
 * Markup says what else leaves a text open: `data-writes-on` whatever it has, `data-writes-on="between"` only the
 * ground between its buttons.
 */
const WRITES_ON = '[data-writes-on=""]'
/** A press on the ground there is none elsewhere. */
const PANELS = '[data-writes-on], .bar, .rb-drop'
const FIELDS = `:is(input, select):is([data-field], [data-table], ${WRITES_ON} *)`
/** Older browsers don't say which lists are open. */
const CLOSED_LIST = CSS.supports('selector(:open)') ? 'select:not(:open)' : 'select:not(*)'
const ANY_FIELD = 'input, select, textarea'
const BUTTON = 'button, summary, a, [role="button"]'
/** Buttons that format, and those that lead to others. */
const FOR_TEXT = `${WRITES_ON}, ${WRITES_ON} *, [data-drops], summary`

/** Goes on with the text while a field has the keys. */
let goOn: (() => void) | undefined

const isFormat = (target: EventTarget | null) => target instanceof Element && target.matches(FIELDS)

/** The text on the page has lost the keys. */
export function leaveWriting({ relatedTarget }: FocusEvent) {
  goOn = isFormat(relatedTarget) ? pauseTextInput() : undefined
  if (!goOn) commitTextInput()
}

/** Leaves the keys with the text, or takes them from it: no button keeps them. */
function pressed(event: MouseEvent) {
  const target = event.target as Element
  const isWriting = goOn || document.activeElement?.closest(TEXTS)
  if (!isWriting || target.closest(`${ANY_FIELD}, #txtInput`)) return
  const button = target.closest(BUTTON)
  if (!button && !target.closest(PANELS)) return
  event.preventDefault()
  const staysOpen = !button || button.matches(FOR_TEXT)
  if (!staysOpen) goOn = undefined
  // A number that was typed beside the text counts before what the button does.
  if (!staysOpen || goOn) giveKeysToStage()
}

/** Whether a key is none of a list, slider or colour, which have no text. */
const isForText = (event: KeyboardEvent) =>
  !(event.target as Element).matches('[type=text]') &&
  (isLetter(event) || /^(Backspace|Delete)$/.test(event.key))

function lettersToText(event: KeyboardEvent) {
  if (!goOn || !isFormat(event.target) || !isForText(event)) return
  giveKeysToStage()
  // It is typed where the focus is now.
  event.stopImmediatePropagation()
}

/** The wrapper by which undo and redo leave what is written open. */
export const thenWriteOn = (step: () => boolean) => () => amidTyping(step)

/** The wrapper by which commands that format a text find what was typed, and leave it open. */
export const whileWriting: Wrapper<[string], void> = (below) => (act) =>
  findCommand(act)?.writesOn ? amidTyping(() => below(act)) : below(act)

/** A press while a field has the keys: on the text it goes on with that, elsewhere it ends the writing. */
function pressedBeside(event: PointerEvent) {
  const { target, clientX, clientY } = event
  if (!goOn || (target as Element).closest(PANELS)) return
  giveKeysToStage()
  if (!document.elementFromPoint(clientX, clientY)?.closest(PAGE_TEXT)) return
  // The press began on the drawn text: what lies there now wouldn't hear it.
  take(event, true)
  const field = document.activeElement as HTMLTextAreaElement
  const caret = document.caretPositionFromPoint?.(clientX, clientY)
  if (caret?.offsetNode === field) field.setSelectionRange(caret.offset, caret.offset)
}

/** Lists and colours that close as they were tell nothing of it, and no input method begins in them. */
function leftAsItWas(target: EventTarget | null, closed: string) {
  if (goOn && isFormat(target) && (target as Element).matches(closed)) giveKeysToStage()
}

export function startWriting() {
  window.addEventListener('pointerdown', pressedBeside, true)
  window.addEventListener('mousedown', pressed, true)
  // What was chosen in a list or by a slider is taken. Numbers are typed until Enter.
  window.addEventListener('change', ({ target }) => {
    if (goOn && isFormat(target) && !(target as Element).matches('[type=text]')) giveKeysToStage()
  })
  window.addEventListener('click', ({ target }) => leftAsItWas(target, CLOSED_LIST))
  window.addEventListener(
    'keyup',
    ({ key, target }) => key === 'Escape' && leftAsItWas(target, '*'),
  )
  // Letters are for the text all the same.
  window.addEventListener('keydown', lettersToText, true)
  window.addEventListener('focusout', ({ target, relatedTarget }) => {
    const text = target as HTMLElement
    if (text.matches(COLUMN_TEXT) && isFormat(relatedTarget)) goOn = () => text.focus()
    if (!goOn || !isFormat(target) || document.activeElement === target) return
    const again = goOn
    if (isFormat(relatedTarget)) return
    goOn = undefined
    if (!relatedTarget) again()
  })
}
