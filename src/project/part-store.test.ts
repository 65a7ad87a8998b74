/*
 * Stores a record whose parts are all far above 65,536 bytes through `writeAtEnd`, measures what
 * was put down, then lets `takeEndings` run and expects `readWithParts` to give an equal record.
 */
import { promisifyRequest } from 'idb-keyval'
import { expect, test } from 'vitest'
import { takeEndings } from './autosave-slot'
import { readWithParts, writeAtEnd } from './part-store'
import { Json, Parts } from './parts'
import { endings } from './store'

/** From so many bytes on the browser makes a file of a value, and asks a page for it that has ended. */
const FILE = 65_536

test('parts written while the document ends are small values, and come back whole', async () => {
  // 200,000 characters at two bytes each make about 400,000 bytes, six times the limit.
  const photo = '渭河'.repeat(100_000)
  const samples = new Float32Array(70_001).map((_, n) => n / 7)
  const roads = [{ kind: 'road', coords: Array.from({ length: 50_000 }, (_, n) => n) }]
  const parts = new Parts()
  const record = {
    photo: parts.take(photo),
    samples: parts.take(samples),
    roads: parts.take(new Json(JSON.stringify(roads))),
  }
  await writeAtEnd(parts, (store) => void store('kv').put(record, 'test'))
  const values = await endings.read((store) => promisifyRequest(store('kv').getAll()))
  // Buffers tell their bytes; a text counts two bytes a character; the record itself has neither
  // length and counts 0.
  const sizes = values.map((value) => value.byteLength ?? 2 * (value.length ?? 0))
  expect(Math.max(...sizes)).toBeLessThan(FILE)
  await takeEndings()
  const read = await readWithParts((store) => promisifyRequest(store('kv').get('test')))
  expect(read).toEqual({ photo, samples, roads })
})
