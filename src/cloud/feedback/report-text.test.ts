/*
 * Checks the texts of automatic error reports: folders are cut from paths, noise is told from real
 * failures, and the report carries its place, time and version.
 */
import { expect, test } from 'vitest'
import { isNoise, reportText, withoutFolders } from './report-text'

// In the fourth row the address goes up to its last slash, then the query up to the colon, which
// leaves `:7:1`.
test.each([
  ['at draw (file:///C:/Users/%E5%BC%A0/app/app.html:12:3)', 'at draw (app.html:12:3)'],
  ['读不了 C:\\Users\\Zhang San\\课 件\\a.tolvane', '读不了 a.tolvane'],
  ["ENOENT: open '/home/zhang san/课/a.tolvane'", "ENOENT: open 'a.tolvane'"],
  ['at https://school.example/app/?gt=secret:7:1', 'at :7:1'],
  ['3 km/h and 1/2', '3 km/h and 1/2'],
])('a report of "%s" names no folder', (text, told) => {
  expect(withoutFolders(text)).toBe(told)
})

test('what is no fault of the program is not reported', () => {
  const noise = ['', 'TypeError: failed to fetch', 'Script error.', 'x getContext y']
  expect(noise.map(isNoise)).toEqual([true, true, true, true])
  expect(isNoise('TypeError: x is undefined')).toBe(false)
})

test('a report says where and when it happened', () => {
  // Months count from 0, so 2 is March.
  const failure = { where: '页面脚本', message: 'x is undefined', time: new Date(2027, 2, 5, 8, 9) }
  expect(reportText(failure)).toMatch(
    /^【自动上报】页面脚本出错\n时间：2027-03-05 08:09\n版本：v\d.*\nx is undefined$/s,
  )
})
