/*
 * Types into one number field that `startNumericFields` has taken over and checks what its owner
 * hears. The field has to be in the document before that call, which looks for such fields once.
 * All tests share it, so each starts from the value the last one left.
 */
import { beforeAll, expect, test } from 'vitest'
import { enter, key } from '../../../test/workbench'
import { h } from '../markup/element'
import { startNumericFields } from './numeric-fields'

const heard: string[] = []
let field: HTMLInputElement

beforeAll(() => {
  field = h('input', { id: 'n', type: 'number', min: 0, max: 10, step: 0.1, value: 5 })
  document.body.replaceChildren(field)
  startNumericFields()
  field.addEventListener('change', () => heard.push(field.value))
})

// The order counts: `-` holds no number, so the field falls back to the 0 that the row before it
// left.
test.each([
  ['what an input method sends for 2.5', '２。５', '2.5'],
  ['above the limit', '15', '10'],
  ['below it', '－３', '0'],
  ['no number: the last good one', '-', '0'],
  ['empty means automatic', '', ''],
])('%s', (_, typed, kept) => {
  enter('n', typed)
  expect(heard.at(-1)).toBe(kept)
})

// 0.2 + 0.1 gives 0.30000000000000004, which rounding to six decimals makes 0.3.
test('arrow keys step without rounding errors', () => {
  enter('n', '0.1')
  field.focus()
  key('ArrowUp')
  key('ArrowUp')
  expect(field.value).toBe('0.3')
})

test('who follows the typing hears numbers alone, also from an input method that composes them', () => {
  const followed: string[] = []
  field.addEventListener('input', () => followed.push(field.value))
  for (const typed of ['７', '７。５']) {
    field.value = typed
    field.dispatchEvent(new InputEvent('input', { bubbles: true, isComposing: true }))
  }
  // Both composing inputs were stopped on their way to the field. Only now is `７。５` turned into
  // 7.5 and told with a new `input`.
  field.dispatchEvent(new CompositionEvent('compositionend', { bubbles: true }))
  expect(followed).toEqual(['7.5'])
})
