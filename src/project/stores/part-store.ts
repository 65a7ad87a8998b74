import { promisifyRequest } from 'idb-keyval'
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
import { isSliced, join, slice } from '../records/slices'
import type { Entry } from './ending'
import { readDb, type Stores, writeDb } from './store'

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

/** Records hold it as it is: no limit of the database for the size of a record concerns it. */
function pack(part: Heavy): Blob {
  if (part instanceof Json) return new Blob([part.text], { type: JSON_TEXT })
  if (typeof part === 'string') return new Blob([part], { type: TEXT })
  return new Blob([part as Float32Array<ArrayBuffer>])
}

/** Samples that are copied without a pause: 16 MB. Smaller pieces block less, and take longer together. */
const PIECE = 4 << 20

/** The same with pauses. After a timeout of 0 the next piece could come before timers that are due. */
async function packCalmly(part: Heavy): Promise<Blob> {
  await pause(1)
  if (!(part instanceof Float32Array) || part.length <= PIECE) return pack(part)
  const pieces: Blob[] = []
  for (let at = 0; at < part.length; at += PIECE) {
    pieces.push(await packCalmly(part.subarray(at, at + PIECE)))
  }
  return new Blob(pieces)
}

async function unpack(part: Blob | Heavy | undefined): Promise<Heavy | undefined> {
  // What older programs wrote at the end of the document is no `Blob`.
  if (!(part instanceof Blob)) {
    return typeof part === 'object' && 'text' in part ? new Json(part.text) : part
  }
  if (part.type === JSON_TEXT) return new Json(await part.text())
  return part.type === TEXT ? part.text() : new Float32Array(await part.arrayBuffer())
}

/** Copies what will be written, with pauses: a large grid takes longer than a blink. */
async function packNew(parts: Parts): Promise<Map<string, Blob>> {
  const packed = new Map<string, Blob>()
  for (const [name, part] of parts) {
    if (stored.has(name)) continue
    packed.set(name, await packCalmly(part))
  }
  return packed
}

/** Writes records and the parts that they name, all or nothing. */
export async function writeWithParts(parts: Parts, putRecords: (store: Stores) => void) {
  const packed = await packNew(parts)
  await writeDb(async (store) => {
    const kv = store('kv')
    putRecords(store)
    // Another window may have swept away what no record named.
    const there = new Set(await promisifyRequest(kv.getAllKeys(partKeys())))
    for (const [name, part] of parts) {
      if (!there.has(PART + name)) kv.put(packed.get(name) ?? pack(part), PART + name)
    }
  })
  // Another window may sweep away the others, and at the end nobody can look.
  stored.clear()
  for (const name of parts.keys()) stored.add(name)
}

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
  for (const [name, part] of parts) {
    const value = await unpack(part)
    if (value === undefined) continue
    values.set(name, value)
    rememberPart(name, value)
  }
  return putTogether(record, (name) => inPlace(values.get(name)))
}

/** Removes the parts that none of these names. The names are read with the parts, at one moment. */
export function sweepParts(namesIn: (store: Stores) => Promise<string[]>): Promise<void> {
  return writeDb(async (store) => {
    const named = new Set((await namesIn(store)).map((name) => PART + name))
    const keys = await promisifyRequest(store('kv').getAllKeys(partKeys()))
    for (const key of keys as string[]) {
      if (!named.has(key.split('/')[0])) store('kv').delete(key)
    }
  })
}
