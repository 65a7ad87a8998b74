/*
 * Cuts one padded text at every pair of places, empty pieces included, so groups of four letters
 * and the padding get split.
 */
import { expect, test } from 'vitest'
import { bytesIn } from './base64'

test('a text has the same bytes wherever it is cut', () => {
  const text = 'AQIDBA=='
  for (let first = 0; first <= text.length; first++) {
    for (let second = first; second <= text.length; second++) {
      const pieces = [text.slice(0, first), text.slice(first, second), text.slice(second)]
      expect([...bytesIn(...pieces)], `${pieces}`).toEqual([1, 2, 3, 4])
    }
  }
})
