import { giveKeysToStage, isLetter } from '../core/input/input'
import { findCommand } from '../core/joints/commands'
import type { OperationLayer } from '../core/joints/operation'
import { amidTyping, commitTextInput, pauseTextInput } from '../mapview/tools/text-input'

/**
 * What is written, on the page or beside it, stays open while it is formatted. A button leaves the keys with
 * the text; a field or list has them until something is chosen there.
 */

const COLUMN_TEXT = 'textarea[data-field]'
const TEXTS = `#txtInput.on-page, ${COLUMN_TEXT}`

/** Where they stand. A press on the ground between them is none elsewhere. */
const PANELS = '#pptChrome, .col-tabs, #propBox, .bar, .rb-drop, .ps-zoom'
const FIELDS = ':is(input, select):is([data-field], [data-table], #pgZoomRange)'
const ANY_FIELD = 'input, select, textarea'
const BUTTON = 'button, summary, a, [role="button"]'
/** Buttons that format, those that lead to others, and the zoom of the page. */
const FOR_TEXT =
  '[data-writes-on], [data-drops], .pt-tab, .col-tabs button, .ps-zoom button, summary, #rbFold, #rbScrollBtn'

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

/** The layer by which undo and redo leave what is written open. */
export const thenWriteOn = (step: () => boolean) => () => amidTyping(step)

/** The layer by which commands that format a text find what was typed, and leave it open. */
export const whileWriting: OperationLayer<[string], void> = (below) => (act) =>
  findCommand(act)?.writesOn ? amidTyping(() => below(act)) : below(act)

export function startWriting() {
  // A press elsewhere ends the writing, also while a field has the keys.
  window.addEventListener(
    'pointerdown',
    ({ target }) => {
      if (!(target as Element).closest(PANELS)) goOn = undefined
    },
    true,
  )
  window.addEventListener('mousedown', pressed, true)
  // What was chosen in a list or by a slider is taken. Numbers are typed until Enter.
  window.addEventListener('change', ({ target }) => {
    if (goOn && isFormat(target) && !(target as Element).matches('[type=text]')) giveKeysToStage()
  })
  // Letters are for the text all the same: without a choice, a list tells nothing when it closes.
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
