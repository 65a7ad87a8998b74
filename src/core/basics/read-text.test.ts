/*
 * Feeds bytes in three encodings through `readText` and `readRows`, then quoting alone through
 * `readCells`.
 */
import { expect, test } from 'vitest'
import { readCells, readRows, readText } from './read-text'

test('text is read as Chinese programs save it, with its quoted cells', () => {
  // 0xd5 can't follow 0xd0 in UTF-8, so the decoder falls back to GBK.
  const gbk = [0xd0, 0xd5, 0xc3, 0xfb, 0x2c, 0x22, 0xbc, 0xd7, 0x2c, 0xd2, 0xd2, 0x22, 0x0d, 0x0a]
  expect(readRows(readText(new Uint8Array(gbk)))).toEqual([['姓名', '甲,乙']])
  const utf8 = new TextEncoder().encode('\ufeff姓名,学号\n\n,\n"李""小""明",07\n')
  expect(readRows(readText(utf8))).toEqual([
    ['姓名', '学号'],
    ['李"小"明', '07'],
  ])
  // The tab in the first line becomes the separator, so the comma stays in its cell.
  const unicode = new Uint8Array(
    new Uint16Array([0xfeff, ...[...'甲,乙\t丙'].map((c) => c.charCodeAt(0))]).buffer,
  )
  expect(readRows(readText(unicode))).toEqual([['甲,乙', '丙']])
})

test('quotes that are part of a text stay, and cut nothing', () => {
  // A quote that closes before more text, or never, makes the cell plain.
  const text = '"丝绸之路"经济带\t"甲\n""乙"""\r\n"没有结束\t\n\n末'
  expect(readCells(text, '\t')).toEqual([
    ['"丝绸之路"经济带', '甲\n"乙"'],
    ['"没有结束', ''],
    [''],
    ['末'],
  ])
})
