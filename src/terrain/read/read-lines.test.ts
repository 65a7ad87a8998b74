/*
 * Holds numberAt to what Number.parseFloat makes of the same word, with neighbours on both sides
 * that must not leak in.
 */
import { expect, test } from 'vitest'
import { numberAt } from './read-lines'

test.each([
  ...['0', '12', '-0.5', '+7', '.5', '5.', '1.25', '123456789012345', '0.000001'],
  ...['1e3', '-1.5E-3', '0.12345678901234567890123456', '12m', '1.2.3', '-', '.', 'x', ''],
])('%j is the number that it begins with', (word) => {
  // What stands around it is none of it.
  const bytes = new TextEncoder().encode(`9 ${word} 9`)
  // `toBe` takes NaN as equal to NaN.
  expect(numberAt(bytes, 2, 2 + word.length)).toBe(Number.parseFloat(word))
})
