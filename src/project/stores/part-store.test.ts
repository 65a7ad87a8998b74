/*
 * Checks that heavy parts survive the way through the database, cut into slices and shares, also
 * when the browser refuses a write. `store` does the round trip for most tests: it writes a part
 * with a record that names it, then reads that record with the part in place. Spies on `put` play
 * the browser without room and must be taken off again, since the tests share its prototype.
 */
import { promisifyRequest } from 'idb-keyval'
import { expect, test, vi } from 'vitest'
import { type Heavy, Parts } from '../records/parts'
import { newParts, partUsers, readWithParts, writeWithParts } from './part-store'
import { readDb, writeDb } from './store'
import { storeForUndo } from './undo-store'

/** Writes a part and reads it again. */
async function store(part: Heavy): Promise<unknown> {
  const parts = new Parts()
  const record = parts.take(part)
  await writeWithParts(parts, (store) => void store('kv').put(record, 'large'))
  return readWithParts((store) => promisifyRequest(store('kv').get('large')))
}

test('a grid that is too large for one transaction comes back whole', async () => {
  // These 104,000,004 bytes exceed `LARGEST_SHARE`. Five pieces of 16,777,216 bytes make the first
  // slice, 83,886,080 in all, and the rest goes into a second.
  const samples = new Float32Array(26_000_001)
  for (let n = 0; n < samples.length; n += 999_999) samples[n] = n / 7
  // Comparing them as bytes takes no time.
  expect(indexedDB.cmp(await store(samples), samples)).toBe(0)
})

test('a long text comes back whole, wherever it was cut', async () => {
  // The first cut would come after letter 50,000, which is the first half of a mountain sign, so
  // `cutAfter` steps back by one. At 18,200,001 bytes the text also fills `memory` more than once.
  const text = `x${'🏔山'.repeat(2_600_000)}`
  expect((await store(text)) === text).toBe(true)
})

test('a browser with little room gets smaller shares, whatever was there before', async () => {
  const put = IDBObjectStore.prototype.put
  const refused: number[] = []
  const putSmall = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (
    this: IDBObjectStore,
    value,
    key,
  ) {
    // Of 200,000,004 bytes the second slice, 83,886,080 long, is refused. With the share halved to
    // 50,000,000, slices have two pieces, 33,554,432 bytes, and pass. `dropSlices` first removes
    // the large one that was left.
    const isLarge = value instanceof Blob && value.size > 40_000_000
    // The first slice is there when the second one is refused.
    if (!isLarge || !String(key).includes('/') || String(key).endsWith('000000')) {
      return put.call(this, value, key)
    }
    refused.push(value.size)
    throw new DOMException('Failed to write blobs (InvalidBlob)', 'DataError')
  })
  const samples = new Float32Array(50_000_001).map((_, n) => n)
  expect(indexedDB.cmp(await store(samples), samples)).toBe(0)
  expect(refused.length).toBeGreaterThan(0)
  putSmall.mockRestore()
})

test('a write that fails half-way leaves nothing of it', async () => {
  const write = writeDb((store) => {
    store('kv').put('half', 'of a write')
    throw new Error('the other half')
  })
  await expect(write).rejects.toThrow('the other half')
  const found = await readDb((store) => promisifyRequest(store('kv').getKey('of a write')))
  expect(found).toBeUndefined()
})

test('on a full disk the place of a lesson that was too large is taken', async () => {
  await writeDb((store) => void store('kv').put('half', 'part left'))
  partUsers.push(async () => ['in use'])
  await writeDb((store) => void store('kv').put('whole', 'part in use'))
  const left = () => readDb((store) => promisifyRequest(store('kv').getKey('part left')))
  // Set up after the two puts above, as it fails just the next one. The retry comes 2 s after the
  // sweep.
  const full = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementationOnce(() => {
    throw new DOMException('', 'QuotaExceededError')
  })
  expect(await store(new Float32Array(9000).fill(7))).toHaveLength(9000)
  expect(await left()).toBeUndefined()
  const used = await readDb((store) => promisifyRequest(store('kv').get('part in use')))
  expect(used).toBe('whole')
  full.mockRestore()
})

test('terrain that is put away for undo leaves the workspace stored: its end has nothing to write', async () => {
  const workspace = new Parts()
  workspace.take(new Float32Array(9000))
  await writeWithParts(workspace, () => {})
  const bringBack = await storeForUndo(new Float32Array(9000).fill(3))
  // `writeWithParts` for the undo would have replaced the names in `stored`, and the workspace's
  // part would count as new again.
  expect(newParts(workspace)).toEqual([])
  expect((await bringBack())[8999]).toBe(3)
})
