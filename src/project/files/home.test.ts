/*
 * Checks that `isSameName` ignores the file ending and a bracketed number before it, but no other
 * addition.
 */
import { expect, test } from 'vitest'
import { isSameName } from './home'

test.each([
  ['黄河.tolvane', '黄河', true],
  ['黄河 (2).tolvane', '黄河', true],
  ['黄河(2).TOLVANE', '黄河.tolvane', true],
  ['黄河 (三班).tolvane', '黄河', false],
  ['黄河 2.tolvane', '黄河', false],
])('whether "%s" and "%s" are one lesson by their names: %s', (file, other, isSame) => {
  expect(isSameName(file, other)).toBe(isSame)
})
