/*
 * Checks where a secret ends up, with a host that keeps it, one that fails to, and none at all.
 * Each step replaces `window.Tolvane`, and the steps build on what the session kept before.
 */
import { expect, test } from 'vitest'
import type { TolvaneBridge } from '../../app/bridge-types'
import { readSecret, writeSecret } from './secrets'

/** A host that keeps secrets, until its disk is full. */
function host(isFull = false) {
  const held = new Map([['key', 'old']])
  const writeSecret = async (name: string, secret: string) => {
    if (!isFull) held.set(name, secret)
    return { ok: !isFull, lasting: !isFull }
  }
  const readSecret = async (name: string) => held.get(name) ?? ''
  window.Tolvane = { readSecret, writeSecret } as TolvaneBridge
}

test('a secret lies with the host alone; without one, or when it fails, it lasts for the session', async () => {
  host()
  expect(await writeSecret('key', 'new')).toBe(true)
  expect(await readSecret('key')).toBe('new')
  expect(sessionStorage.length + localStorage.length).toBe(0)

  // This host still holds 'old'. The refused removal leaves an empty text in the session, which
  // `readSecret` finds first, so the old secret stays hidden.
  host(true)
  expect(await writeSecret('key', '')).toBe(false)
  expect(await readSecret('key')).toBe('')

  window.Tolvane = undefined
  expect(await writeSecret('key', 'mine')).toBe(false)
  expect(await readSecret('key')).toBe('mine')
})
