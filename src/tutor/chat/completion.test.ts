/*
 * Checks that refusalWords decodes escapes, marks a cut message with …, drops a half escape, and
 * finds nothing where message is an object or the text is HTML.
 */
import { expect, test } from 'vitest'
import { refusalWords } from './completion'

test.each([
  ['{"error":{"message":"Say \\"flash\\" 吧","code":400}}', 'Say "flash" 吧'],
  ['{"code":30001,"message" : "\\u4f59\\u989d不足"}', '余额不足'],
  // The host cuts what is long, wherever that is.
  ['{"error":{"message":"The supported API model na', 'The supported API model na…'],
  ['{"error":{"message":"\\u4f59\\u98', '余…'],
  ['{"choices":[{"message":{"content":"可用"}}]}', ''],
  ['<html>404</html>', ''],
])('%s says "%s"', (text, words) => {
  expect(refusalWords(text)).toBe(words)
})
