/*
 * Plays a server that can lose, refuse or garble answers, and checks that `makeOnce` makes nothing
 * twice. The tries build on each other: what one leaves in `made`, and remembered as lost, decides
 * the next, so their order matters.
 */
import { expect, test } from 'vitest'
import { AskError } from '../../core/outside/net'
import { ServerError } from '../../core/outside/server-errors'
import { makeOnce } from './make-once'

const SILENCE = '网络不通，检查网络后重试'

test('what was made although its answer was lost is not made again', async () => {
  const made = [{ id: 7 }]
  /** What becomes of the next requests; all others are answered. */
  let fates: string[] = []
  // Fates are used up in the order of the requests: the list before, the making, the list after.
  // `lost` throws after `ask` has run, so the thing exists; `unheard` throws before it.
  async function answer<T>(ask: () => T): Promise<T> {
    const fate = fates.shift()
    if (fate === 'refused') throw new ServerError(429, '')
    if (fate === 'unheard') throw new AskError(SILENCE)
    if (fate === 'foreign') return { id: 99 } as T
    const said = ask()
    if (fate === 'lost') throw new AskError(SILENCE)
    return said
  }
  const add = () => made[made.push({ id: made.length + 7 }) - 1]
  const want = (wish: string, ...next: string[]) => {
    fates = next
    const list = () => answer(() => [...made])
    return makeOnce({ path: '/things', wish, make: () => answer(add), list }).then(
      ({ id }) => id,
      ({ message }) => message,
    )
  }

  expect(await want('a', '', 'lost')).toBe(8)
  expect(await want('a', 'unheard')).toBe(SILENCE)
  expect(await want('a', '', 'foreign')).toContain('不是服务器的回答')
  expect(await want('a', '', 'refused')).toContain('服务器现在很忙')
  expect(await want('a', '', 'unheard')).toContain('再试一次不会重复')
  expect(made).toHaveLength(2)

  expect(await want('a', '', 'lost', 'unheard')).toContain('再试一次不会重复')
  expect(await want('a', 'unheard')).toContain('再试一次不会重复')
  // The list now shows 9, made by the lost try for the same wish, so it is returned without
  // another.
  expect(await want('a')).toBe(9)
  expect(await want('b', '', 'lost', 'unheard')).toContain('再试一次不会重复')
  // 10 came from the lost try for `b`. Another wish doesn't take it, and 11 is made.
  expect(await want('c')).toBe(11)
  expect(await Promise.all([want('d'), want('d')])).toEqual([12, 12])
})
