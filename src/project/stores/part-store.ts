import { promisifyRequest } from 'idb-keyval'
import { fileOf } from '../../app/bridge-types'
import { pause } from '../../core/basics/timing'
import {
  type Heavy,
  inPlace,
  Json,
  type Parts,
  partsIn,
  putTogether,
  rememberPart,
} from '../records/parts'
import { isSliced, join, type Sliced, slice } from '../records/slices'
import { oneByOne } from '../workspace/turns'
import type { Entry } from './ending'
import { isLastingFailure, NoRoomYet, readDb, type Stores, writeDb } from './store'

/** Heavy parts stand beside all records, each once: a save only writes those that are new. */
const PART = 'part '
const partKeys = () => IDBKeyRange.bound(PART, `${PART}\uffff`)

/** The slices of a part lie under its own key and a number, in order. */
const sliceKey = (key: string, n: number) => `${key}/${String(n).padStart(6, '0')}`
const sliceKeys = (key: string) => IDBKeyRange.bound(`${key}/`, `${key}/\uffff`)

/** Parts of which the database has all, as far as this window knows: its last record names them. */
const stored = new Set<string>()

/** The media types by which parts are known again. */
const TEXT = 'text/plain'
const JSON_TEXT = 'application/json'

/** Samples that are copied without a pause: 16 MB. Smaller pieces block less, and take longer together. */
const PIECE = 4 << 20

/**
 * Texts become bytes in the same memory again and again, which is many times as fast as in new one. The browser
 * copies them for that: so few letters at a time that it has memory for these, too.
 */
const encoder = new TextEncoder()
const memory = new Uint8Array(4 * PIECE)
const LETTERS = 50_000

/** Where a text can be cut, at most so many letters on: not within a sign of two. */
function cutAfter(text: string, at: number): number {
  const end = at + LETTERS
  return end < text.length && /[\ud800-\udbff]/.test(text[end - 1]) ? end - 1 : end
}

function* piecesOf(part: string | Float32Array): Generator<Blob> {
  if (typeof part !== 'string') {
    for (let at = 0; at < part.length; at += PIECE) yield fileOf(part.subarray(at, at + PIECE))
    return
  }
  let length = 0
  for (let at = 0, end = 0; at < part.length; at = end) {
    end = cutAfter(part, at)
    length += encoder.encodeInto(part.slice(at, end), memory.subarray(length)).written
    // A letter takes three bytes at most.
    if (end < part.length && length + 3 * LETTERS <= memory.length) continue
    yield fileOf(memory.subarray(0, length))
    length = 0
  }
}

/** Hears how far the work on heavy parts is, such as "40%". It may end the work by a failure. */
export type Progress = (percent: string) => void

const percent = (done: number, all: number) => `${Math.round((100 * done) / all)}%`

const typeOf = (part: Heavy) =>
  part instanceof Json ? JSON_TEXT : typeof part === 'string' ? TEXT : ''

async function unpack(part: Blob | Heavy | undefined): Promise<Heavy | undefined> {
  // What older programs wrote at the end of the document is no `Blob`.
  if (!(part instanceof Blob)) {
    return typeof part === 'object' && 'text' in part ? new Json(part.text) : part
  }
  if (part.type === JSON_TEXT) return new Json(await part.text())
  return part.type === TEXT ? part.text() : new Float32Array(await part.arrayBuffer())
}

/** The browser gives up a transaction that brings much more than this, and all that is in it. In bytes. */
const LARGEST_SHARE = 100_000_000

/**
 * A part as entries that each fit into a share. The one that stands for the whole part comes last. It is copied
 * with pauses: after a timeout of 0 the next piece could come before timers that are due.
 */
async function* entriesOf(
  name: string,
  part: Heavy,
  largest: number,
): AsyncGenerator<[string, Blob | Sliced]> {
  const key = PART + name
  const type = typeOf(part)
  let slices = 0
  let size = 0
  let pieces: Blob[] = []
  for (const piece of piecesOf(part instanceof Json ? part.text : part)) {
    if (size && size + piece.size > largest) {
      yield [sliceKey(key, slices++), new Blob(pieces)]
      pieces = []
      size = 0
    }
    pieces.push(piece)
    size += piece.size
    await pause(1)
  }
  if (!slices) return yield [key, new Blob(pieces, { type })]
  yield [sliceKey(key, slices), new Blob(pieces)]
  yield [key, { sliced: 'file', type }]
}

/** Copies what will be written, with pauses: a large grid takes longer than a blink. */
async function* sharesOf(
  parts: [string, Heavy][],
  largest: number,
  tell: Progress,
): AsyncGenerator<Entry[]> {
  let share: Entry[] = []
  let room = largest
  for (const [n, [name, part]] of parts.entries()) {
    tell(percent(n, parts.length))
    for await (const [key, value] of entriesOf(name, part, largest)) {
      const size = value instanceof Blob ? value.size : 0
      if (size > room) {
        yield share
        share = []
        room = largest
      }
      share.push([key, value])
      room -= size
    }
  }
  yield share
}

const keysOfParts = async (store: Stores) =>
  new Set(await promisifyRequest(store('kv').getAllKeys(partKeys())))

function putEntries(store: Stores, entries: Entry[]) {
  for (const [key, value] of entries) store('kv').put(value, key)
}

/** What a write that broke off has left: slices of another size would stand among the new ones. */
async function dropSlices(parts: [string, Heavy][], there: Set<IDBValidKey>) {
  const begun = parts.map(([name]) => PART + name).filter((key) => there.has(sliceKey(key, 0)))
  if (!begun.length) return
  await writeDb(async (store) => {
    // Another window may have finished it by now.
    const now = await keysOfParts(store)
    for (const key of begun) if (!now.has(key)) store('kv').delete(sliceKeys(key))
  })
}

/**
 * False when a part, or a slice of one, is missing at the end: another window has swept it away, since no record
 * named it yet.
 */
async function writeShares(
  parts: Parts,
  putRecords: (store: Stores) => unknown,
  largest: number,
  tell: Progress,
): Promise<boolean> {
  const there = await readDb(keysOfParts)
  const added = [...parts].filter(([name]) => !there.has(PART + name))
  await dropSlices(added, there)
  const written: string[] = []
  let next: Entry[] = []
  for await (const share of sharesOf(added, largest, tell)) {
    if (next.length) await writeDb((store) => putEntries(store, next))
    next = share
    written.push(...share.map(([key]) => key))
  }
  return writeDb(async (store) => {
    putEntries(store, next)
    const now = await keysOfParts(store)
    const lacking = written.filter((key) => !now.has(key))
    // What is left of these parts is written anew.
    for (const key of lacking) store('kv').delete(key.split('/')[0])
    const isWhole = !lacking.length && [...parts.keys()].every((name) => now.has(PART + name))
    if (isWhole) await putRecords(store)
    return isWhole
  })
}

/** Each tells the names of the parts that its records need. */
export const partUsers: ((store: Stores) => Promise<string[]>)[] = []

/** Removes the parts that no record names, read at one moment, but for these. True when there were some. */
async function dropUnused(wanted: Iterable<string>): Promise<boolean> {
  return writeDb(async (store) => {
    const needed = await Promise.all(partUsers.map((namesIn) => namesIn(store)))
    const named = new Set([...wanted, ...needed.flat()].map((name) => PART + name))
    const unused = ([...(await keysOfParts(store))] as string[]).filter(
      (key) => !named.has(key.split('/')[0]),
    )
    for (const key of unused) store('kv').delete(key)
    return unused.length > 0
  })
}

/** The smallest share that is tried. In bytes. */
const SMALLEST_SHARE = 4 * PIECE

/** How long a write waits for room that the browser needs for something else, such as a download. In ms. */
const PATIENCE = 20_000
const TRY_AGAIN = 250
/**
 * The browser takes seconds to give the disk back what was removed. Longer nobody waits to hear that it is
 * full.
 */
const TRY_AFTER_SWEEP = 2000
const LONGEST_AFTER_SWEEP = 6000

/**
 * Writes shares until all are there. When the browser has no room for one, smaller ones are tried at once, and what
 * is there by then stays. On a full disk the place of what nobody needs is taken, such as parts of a lesson that was
 * too large.
 */
async function writeAll(
  parts: Parts,
  putRecords: (store: Stores) => unknown,
  tell: Progress,
): Promise<void> {
  let end = performance.now() + PATIENCE
  let largest = LARGEST_SHARE
  let hasSwept = false
  for (;;) {
    try {
      if (await writeShares(parts, putRecords, largest, tell)) return
    } catch (error) {
      if (performance.now() > end) throw error
      if (isLastingFailure(error)) {
        if (!hasSwept) {
          hasSwept = partUsers.length > 0 && (await dropUnused(parts.keys()).catch(() => false))
          end = Math.min(end, performance.now() + LONGEST_AFTER_SWEEP)
        }
        if (!hasSwept) throw error
        await pause(TRY_AFTER_SWEEP)
        continue
      }
      if (!(error instanceof NoRoomYet)) throw error
      if (largest <= SMALLEST_SHARE) await pause(TRY_AGAIN)
      largest = Math.max(largest / 2, SMALLEST_SHARE)
    }
  }
}

/** Two records of one lesson, written one after the other, bring its parts once. */
const inWriteTurn = oneByOne()

/**
 * Writes records and the parts that they name, the records last: they never name one that isn't there. What
 * a write that broke off leaves behind is swept away.
 */
export function writeWithParts(
  parts: Parts,
  putRecords: (store: Stores) => unknown,
  tell: Progress = () => {},
): Promise<void> {
  return inWriteTurn(async () => {
    await writeAll(parts, putRecords, tell)
    // Another window may sweep away the others, and at the end nobody can look.
    stored.clear()
    for (const name of parts.keys()) stored.add(name)
  })
}

/** The same for a record beside that of the workspace, which still names its parts. */
export const addParts = (parts: Parts, putRecords: (store: Stores) => unknown): Promise<void> =>
  inWriteTurn(() => writeAll(parts, putRecords, () => {}))

/**
 * The parts that the database lacks, each as its entries, for the end of the document: it waits for no
 * answer, and a new `Blob` may go with it.
 */
export function newParts(parts: Parts): Entry[][] {
  const added = [...parts].filter(([name]) => !stored.has(name))
  return added.map(([name, part]) => {
    const [stand, slices] = slice(part)
    const entries = slices.map((some, n): Entry => [sliceKey(PART + name, n), some])
    return [[PART + name, stand], ...entries]
  })
}

/** Autosaves of older programs have parts of their own beside their slot. */
const oldPart = (slot: string, name: string) => `${slot}.part ${name}`
export const oldParts = (slot: string) =>
  IDBKeyRange.bound(oldPart(slot, ''), oldPart(slot, '\uffff'))

interface Found<T> {
  record: T | undefined
  parts: Map<string, Blob | Heavy | undefined>
}

/**
 * Reads a record of the database with its parts in place. Those that are missing leave their fields
 * empty.
 */
export async function readWithParts<T>(
  read: (store: Stores) => Promise<T | undefined>,
  tell: Progress = () => {},
  slot?: string,
): Promise<T | undefined> {
  const { record, parts } = await readDb(async (store): Promise<Found<T>> => {
    const record = await read(store)
    const get = async (name: string) => {
      const part = await promisifyRequest(store('kv').get(PART + name))
      if (isSliced(part)) {
        stored.add(name)
        return join(part, await promisifyRequest(store('kv').getAll(sliceKeys(PART + name))))
      }
      if (part !== undefined) stored.add(name)
      else if (slot) return promisifyRequest(store('kv').get(oldPart(slot, name)))
      return part
    }
    const names = partsIn(record)
    const found = await Promise.all(names.map(get))
    return { record, parts: new Map(names.map((name, n) => [name, found[n]])) }
  })
  const values = new Map<string, Heavy>()
  for (const [n, [name, part]] of [...parts].entries()) {
    tell(percent(n, parts.size))
    const value = await unpack(part)
    if (value === undefined) continue
    values.set(name, value)
    rememberPart(name, value)
  }
  return putTogether(record, (name) => inPlace(values.get(name)))
}

/** Removes the parts that nobody needs any more. */
export const sweepParts = () => inWriteTurn(() => dropUnused([]))
