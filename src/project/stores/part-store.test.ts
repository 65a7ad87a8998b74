import { promisifyRequest } from 'idb-keyval'
import { expect, test } from 'vitest'
import { Parts } from '../records/parts'
import { readWithParts, writeWithParts } from './part-store'

test('a grid that is too large for one transaction comes back whole', async () => {
  const samples = new Float32Array(26_000_001)
  for (let n = 0; n < samples.length; n += 999_999) samples[n] = n / 7
  const parts = new Parts()
  const record = parts.take(samples)
  await writeWithParts(parts, (store) => void store('kv').put(record, 'large'))
  const read = await readWithParts((store) => promisifyRequest(store('kv').get('large')))
  // Comparing them as bytes takes no time.
  expect(indexedDB.cmp(read, samples)).toBe(0)
})
