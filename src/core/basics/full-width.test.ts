/*
 * Pairs of typed and read text pin which signs `halfWidth` turns, and that others, such as 人 and
 * ², stay.
 */
import { expect, test } from 'vitest'
import { halfWidth } from './full-width'

test.each([
  ['Ｇ７Ｘ３Ｋ９', 'G7X3K9'],
  ['１２。５', '12.5'],
  ['－３', '-3'],
  ['−18．3', '-18.3'],
  ['ｌｉｎ＠ｓｃｈｏｏｌ．ｅｘａｍｐｌｅ', 'lin@school.example'],
  ['＃３', '#3'],
  ['12人3班，5²', '12人3班,5²'],
])('%s is read as %s', (typed, read) => {
  expect(halfWidth(typed)).toBe(read)
})
