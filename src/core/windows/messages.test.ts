/*
 * Puts failures of several kinds through `reason`, with and without a fallback of the caller's, to
 * show which words reach the user.
 */
import { expect, test } from 'vitest'
import { reason } from './messages'

const NOTHING = '软件出错了，请再试一次'

test.each<[string, failure: unknown, told: string]>([
  ['the browser has words for', new DOMException('full', 'QuotaExceededError'), '磁盘空间不够'],
  ['a database has', new DOMException('', 'UnknownError'), '本机存储出错，磁盘可能满了'],
  ['nobody has words for', new DOMException('denied', 'SecurityError'), NOTHING],
  ['the program tells', new Error('ASC 头部缺少 ncols'), 'ASC 头部缺少 ncols'],
  ['is a fault of the program', new TypeError('x is undefined'), NOTHING],
  ['is a text', '没有这个班级', '没有这个班级'],
  ['is nothing', undefined, NOTHING],
])('a failure that %s is told in Chinese', (_, failure, told) => {
  expect(reason(failure)).toBe(told)
  // 没有这个班级 comes back from both calls, while a `TypeError` gives the standard sentence first and
  // 载入失败 second.
  const isOwn = told !== NOTHING
  expect(reason(failure, '载入失败')).toBe(isOwn ? told : '载入失败')
})
