/*
 * Checks that a workspace written as the document ends comes back on the next read, from the
 * database `endings` or from the text in `localStorage`. A test writes, takes one of the two away
 * or lets an earlier state arrive late, and reads again through `found`. All share one storage and
 * the locks of one document, so each starts in an empty slot.
 */
import { promisifyRequest } from 'idb-keyval'
import { beforeEach, expect, test, vi } from 'vitest'
import { Json, Parts } from '../records/parts'
import type { Snapshot } from '../records/records'
import { timeOfState } from '../records/state-time'
import { setProject } from '../workspace/current'
import type { Taken } from '../workspace/snapshot'
import { clearSlot, readSlot, writeLastSlot, writeSlot } from './autosave-slot'
import { isAtRisk } from './ending'
import { ownSlot, SLOTS, takeLeftSlots, takeNewSlot } from './own-slot'
import { endings, writeDb } from './store'

/** From so many bytes on the browser makes a file of a value, and asks a page for it that has ended. */
const FILE = 65_536

/**
 * The samples take 280,004 bytes and the roads some 289,000 letters: both exceed `FILE` unless
 * they are cut.
 */
const work = (photo: string) => ({
  photo,
  samples: new Float32Array(70_001).map((_, n) => n / 7),
  roads: [{ kind: 'road', coords: Array.from({ length: 50_000 }, (_, n) => n) }],
})

const SHORT = '渭河'.repeat(100_000)
const LONG = '泾河'.repeat(2_500_000)

/** A workspace with heavy parts. */
function taken(text: string): Taken {
  const parts = new Parts()
  const { photo, samples, roads } = work(text)
  // The order in which a test calls this decides which state is the later one.
  const snapshot = {
    ts: timeOfState(),
    photo: parts.take(photo),
    samples: parts.take(samples),
    roads: parts.take(new Json(JSON.stringify(roads))),
  }
  return { snapshot: snapshot as unknown as Snapshot, parts }
}

const found = async () => (await readSlot())!.snapshot as unknown as ReturnType<typeof work>

const clearDatabase = () => endings.write((store) => void store('kv').clear())

beforeEach(takeNewSlot)

test('what a document writes as it ends is small values, and comes back whole', async () => {
  await writeLastSlot(taken(SHORT), 0)
  const values = await endings.read((store) => promisifyRequest(store('kv').getAll()))
  const sizes = values.map((value) => value.byteLength ?? 2 * (value.length ?? 0))
  expect(Math.max(...sizes)).toBeLessThan(FILE)
  localStorage.clear()
  expect(await found()).toMatchObject(work(SHORT))
})

test('it comes back whole when the browser dropped what went into the database', async () => {
  // As on a page from an unsafe server.
  vi.stubGlobal('FileSystemHandle', undefined)
  await writeLastSlot(taken(SHORT), 0)
  vi.unstubAllGlobals()
  await clearDatabase()
  expect(await found()).toMatchObject(work(SHORT))
})

test('what is too long for a text comes back in place of an older one', async () => {
  await writeLastSlot(taken(SHORT), 0)
  // Its 5,000,000 letters exceed `LONGEST`, so the photo comes from the database. The text has the
  // same `ts` and then replaces nothing.
  await writeLastSlot(taken(LONG), 0)
  expect((await found()).photo === LONG).toBe(true)
})

test('what no text can take is at risk until it is stored; without it the rest comes back', async () => {
  // Not awaited yet: the flag must be up at once, as an ending document may get no further.
  const written = writeLastSlot(taken(`${LONG}新`), 0)
  expect(isAtRisk).toBe(true)
  await written
  expect(isAtRisk).toBe(false)
  await clearDatabase()
  expect(await found()).toEqual({ ...work(''), photo: undefined, ts: expect.any(Number) })
})

test('a text that arrives late replaces nothing that came after it', async () => {
  await writeLastSlot(taken('早'), 0)
  // These copies outlast the next write. Put back, they lose in `bringHome`, since their `ts`
  // isn't above the one there.
  const late = Object.entries(localStorage)
  await writeSlot(taken('晚'), 0)
  for (const [key, text] of late) localStorage.setItem(key, text)
  expect(await found()).toMatchObject({ photo: '晚' })
})

test('an older state that is still being written replaces nothing that the end wrote', async () => {
  // Both writes overlap. `dropEnding` spares an ending that is later than the state just stored.
  const written = writeSlot(taken('早'), 0)
  await writeLastSlot(taken('晚'), 0)
  await written
  expect(await found()).toMatchObject({ photo: '晚' })
})

test('a browser may still write to the file of a project whose tab was closed', async () => {
  const folder = await navigator.storage.getDirectory()
  const handle = await folder.getFileHandle('课.tolvane', { create: true })
  setProject({ name: '课', file: { label: handle.name, handle } })
  const isBoundStill = async () =>
    (await readSlot())?.project?.file?.handle?.isSameEntry(handle) ?? false
  await writeLastSlot(taken('早'), 0)
  // This read also brings the handle home. The text of the second round has none, so `fileOf`
  // takes it from this earlier state, whose label is the same.
  expect(await isBoundStill()).toBe(true)
  await writeLastSlot(taken('晚'), 0)
  await clearDatabase()
  expect(await isBoundStill()).toBe(true)
  expect(await found()).toMatchObject({ photo: '晚' })
})

test('a new window waits for none that has taken over what a closed one left', async () => {
  await writeSlot(taken('旧'), 0)
  const closed = SLOTS[SLOTS.indexOf(ownSlot) + 1]
  await writeDb((store) => store('kv').put({}, closed))
  localStorage.setItem(`tolvane.closing ${closed}`, '1')
  expect(await takeLeftSlots()).toEqual([closed])
  await clearSlot(closed)
  // This document still holds the lock on `closed`. If `hold` had left the closing sign there,
  // this would wait `LONG_PATIENCE`, 10 s, and exceed the test's limit.
  await takeNewSlot()
  expect(ownSlot).not.toBe(closed)
}, 10_000)
