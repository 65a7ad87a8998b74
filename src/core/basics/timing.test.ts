/*
 * Steps a fake clock past the wait of `deb`.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { deb } from './timing'

afterEach(() => vi.useRealTimers())

test('what waits for a still moment runs once, with what was told last', () => {
  vi.useFakeTimers()
  const run = vi.fn()
  const later = deb(run, 100)
  for (const word of ['山', '山谷']) {
    later(word)
    vi.advanceTimersByTime(60)
  }
  // At 120 ms the first timer would have run, but the call at 60 moved the end to 160.
  expect(run).not.toHaveBeenCalled()
  vi.advanceTimersByTime(60)
  expect(run.mock.calls).toEqual([['山谷']])
})
