import { halfWidth } from '../basics/full-width'
import { clamp } from '../basics/numbers'
import { isComposed } from './input'

/** The numeric fields, each with the last text that held a number or nothing. */
const lastGood = new WeakMap<HTMLInputElement, string>()

/** What a Chinese input method sends for a number, as a plain decimal number. */
const plainNumber = (text: string) => halfWidth(text).replace(/[^0-9.-]/g, '')

const sixDecimals = (value: number) => Math.round(value * 1e6) / 1e6

/** The limit or step that a field declares; `none` where it declares none. */
function declared(field: HTMLInputElement, name: 'min' | 'max' | 'step', none: number): number {
  const value = Number.parseFloat(field.dataset[name] ?? '')
  return Number.isNaN(value) ? none : value
}

function keepNumber(field: HTMLInputElement) {
  const { value } = field
  const plain = plainNumber(value)
  if (plain !== value) {
    const caret = plainNumber(value.slice(0, field.selectionStart ?? value.length)).length
    field.value = plain
    field.setSelectionRange(caret, caret)
  }
  if (!Number.isNaN(Number.parseFloat(plain))) lastGood.set(field, plain)
}

/** A number within the limits that a field declares. */
export const withinLimits = (field: HTMLInputElement, value: number): number =>
  sixDecimals(clamp(value, declared(field, 'min', -Infinity), declared(field, 'max', Infinity)))

/** Holds the value within its declared limits. Empty stays empty: that means automatic. */
function settle(field: HTMLInputElement) {
  const text = field.value.trim()
  const value = Number.parseFloat(plainNumber(text))
  if (text && Number.isNaN(value)) {
    field.value = lastGood.get(field) ?? ''
    return
  }
  field.value = text && String(withinLimits(field, value))
  lastGood.set(field, field.value)
}

function tell(field: HTMLInputElement, ...types: string[]) {
  for (const type of types) field.dispatchEvent(new Event(type, { bubbles: true }))
}

function onKey(field: HTMLInputElement, event: KeyboardEvent) {
  const direction = { ArrowUp: 1, ArrowDown: -1 }[event.key]
  const value = Number.parseFloat(plainNumber(field.value))
  if (!direction || isComposed(event) || Number.isNaN(value)) return
  event.preventDefault()
  field.value = String(sixDecimals(value + direction * declared(field, 'step', 1)))
  tell(field, 'input', 'change')
}

/**
 * Turns a number field into a text field that takes what a Chinese input method sends. Its limits
 * hold when it is left; the arrow keys step; the wheel leaves it alone.
 */
function numericField(field: HTMLInputElement) {
  for (const name of ['min', 'max', 'step'] as const) {
    if (field[name]) field.dataset[name] = field[name]
  }
  Object.assign(field, {
    type: 'text',
    inputMode: 'decimal',
    autocomplete: 'off',
    spellcheck: false,
  })
  lastGood.set(field, field.value)
}

/** Runs `act` for numeric fields, ahead of what their owners do at the same event. */
function listen<K extends keyof DocumentEventMap>(
  type: K,
  act: (field: HTMLInputElement, event: DocumentEventMap[K]) => void,
) {
  const heard = (event: DocumentEventMap[K]) => {
    const field = event.target as HTMLInputElement
    if (lastGood.has(field)) act(field, event)
  }
  document.addEventListener(type, heard, true)
}

export function startNumericFields() {
  document.querySelectorAll<HTMLInputElement>('input[type=number]').forEach(numericField)
  listen('focusin', keepNumber)
  // What an input method is composing is no number yet: its owner hears of it when it is.
  listen('input', (field, event) => {
    if ((event as InputEvent).isComposing) event.stopImmediatePropagation()
    else keepNumber(field)
  })
  listen('compositionend', (field) => {
    keepNumber(field)
    tell(field, 'input')
  })
  listen('keydown', onKey)
  listen('change', settle)
  listen('focusout', settle)
}
