/*
 * Makes `localStorage` refuse, first only writes and then all access, and checks that `keep` and
 * `kept` go on from memory.
 */
import { expect, test, vi } from 'vitest'
import { isStorageForbidden, keep, kept, keptKeys, keptRecord } from './keep'

test('what the browser refuses to keep lasts as long as the page, until it takes something again', () => {
  const isKept = [keep('山.a', '{"x":1}'), keep('山.b', 'old'), keep('河', 'x')]
  const full = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new DOMException('', 'QuotaExceededError')
  })
  isKept.push(keep('山.b', 'new'), keep('山.c', 'x'))
  expect(isKept).toEqual([true, true, true, false, false])
  // The refused text hides the stored 'old'; session keys are held apart, so there is none.
  expect([kept('山.b'), kept('山.b', true)]).toEqual(['new', null])
  expect([keptRecord('山.a'), keptRecord('山.b')]).toEqual([{ x: 1 }, {}])
  // 山.b is both stored and refused, so it is listed twice; the set evens that out.
  expect(new Set(keptKeys('山.'))).toEqual(new Set(['山.a', '山.b', '山.c']))
  full.mockRestore()
  // A write that succeeds drops the refused entry.
  expect([keep('山.b', 'newest'), kept('山.b')]).toEqual([true, 'newest'])
  expect([keep('山.b', null), kept('山.b'), isStorageForbidden()]).toEqual([true, null, false])
})

test('where site data is blocked nothing fails', () => {
  const get = () => {
    throw new DOMException('', 'SecurityError')
  }
  // Nothing puts the property back, so a test added below would find storage blocked too.
  Object.defineProperty(window, 'localStorage', { get })
  expect([isStorageForbidden(), kept('湖')]).toEqual([true, null])
  expect([keep('湖', 'x'), kept('湖'), keptKeys('湖')]).toEqual([false, 'x', ['湖']])
})
