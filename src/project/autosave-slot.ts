import { promisifyRequest } from 'idb-keyval'
import type { Project } from './current'
import { aboutGrid } from './grid-pool'
import { aboutKey, ownSlot, takeNewSlot } from './own-slot'
import type { Snapshot } from './records'
import type { Taken } from './snapshot'
import { readDb, writeDb } from './store'

/** What a workspace has of samples and pictures: most of its weight, and it seldom changes. */
type Heavy = Float32Array | string

/** Stands in a record for a heavy part that is kept elsewhere. */
interface Stand {
  $part: string
}

/** Letters from which on a text is heavy. */
const HEAVY_TEXT = 50_000

const isHeavy = (value: unknown): value is Heavy =>
  value instanceof Float32Array || (typeof value === 'string' && value.length > HEAVY_TEXT)

const isRecord = (value: unknown): value is object => typeof value === 'object' && !!value

const isStand = (value: object): value is Stand =>
  '$part' in value && Object.keys(value).length === 1

function change(value: unknown, replace: (value: unknown) => unknown): unknown {
  const other = replace(value)
  if (other !== value || !isRecord(value) || value instanceof Float32Array) return other
  if (Array.isArray(value)) return value.map((item) => change(item, replace))
  const fields = Object.entries(value).map(([name, field]) => [name, change(field, replace)])
  return Object.fromEntries(fields)
}

/** A copy of the record without its heavy parts, which go to `parts` under the names given to them. */
function takeApart(record: object, parts: Map<string, Heavy>, nameOf: (heavy: Heavy) => string) {
  return change(record, (value) => {
    if (!isHeavy(value)) return value
    const part = nameOf(value)
    parts.set(part, value)
    return { $part: part }
  })
}

/** The record with its heavy parts in place. */
function putTogether<T>(record: T, parts: Map<string, Heavy>): T {
  return change(record, (value) =>
    isRecord(value) && isStand(value) ? parts.get(value.$part) : value,
  ) as T
}

/** Grids and pictures stand beside the slot: an autosave only writes those that are new. */
const partKey = (slot: string, name = '') => `${slot}.part ${name}`
const partKeys = (slot: string) => IDBKeyRange.bound(partKey(slot), partKey(slot, '\uffff'))

/** Tells the parts of this run from those of others. */
const RUN = Math.random().toString(36).slice(2)

/** The names of the parts in the last autosave. */
let names = new Map<Heavy, string>()
let count = 0

/** What the snapshot doesn't say: the project's record and file. */
export interface SlotProject extends Pick<Project, 'id' | 'file'> {
  /** One of them has all of it. */
  isKept: boolean
}

export interface Slot {
  snapshot: Snapshot
  project?: SlotProject
}

function splitWorkspace({ snapshot, grids }: Taken) {
  const demPool = Object.fromEntries(
    [...grids].map(([name, dem]) => [name, { ...aboutGrid(dem), data: dem.data }]),
  )
  const parts = new Map<string, Heavy>()
  const nameOf = (heavy: Heavy) => names.get(heavy) ?? `${RUN} ${++count}`
  const slot = takeApart({ ...snapshot, demPool }, parts, nameOf)
  names = new Map([...parts].map(([name, heavy]) => [heavy, name]))
  return { slot, parts }
}

async function partNames(kv: IDBObjectStore, slot: string): Promise<string[]> {
  const keys = (await promisifyRequest(kv.getAllKeys(partKeys(slot)))) as string[]
  return keys.map((key) => key.slice(partKey(slot).length))
}

async function writeNewParts(kv: IDBObjectStore, parts: Map<string, Heavy>) {
  const there = await partNames(kv, ownSlot)
  for (const name of there) if (!parts.has(name)) kv.delete(partKey(ownSlot, name))
  for (const [name, part] of parts) if (!there.includes(name)) kv.put(part, partKey(ownSlot, name))
}

/**
 * Writes the workspace where the next start finds it, all of it or nothing. `atOnce` is for the end
 * of the document, which waits for no answer: whatever is there is written again.
 */
export async function writeSlot(taken: Taken, project: SlotProject, atOnce?: boolean) {
  if (!ownSlot) await takeNewSlot()
  const { slot, parts } = splitWorkspace(taken)
  await writeDb((store) => {
    const kv = store('kv')
    kv.put(slot, ownSlot)
    kv.put({ ...project, ts: taken.snapshot.ts }, aboutKey(ownSlot))
    if (!atOnce) return writeNewParts(kv, parts)
    for (const [name, part] of parts) kv.put(part, partKey(ownSlot, name))
  })
}

/** The workspace that a window left. */
export function readSlot(slot = ownSlot): Promise<Slot | undefined> {
  return readDb(async (store) => {
    const kv = store('kv')
    const light: Snapshot | undefined = await promisifyRequest(kv.get(slot))
    if (!light) return undefined
    const names = await partNames(kv, slot)
    const parts: Heavy[] = await promisifyRequest(kv.getAll(partKeys(slot)))
    const snapshot = putTogether(light, new Map(names.map((name, i) => [name, parts[i]])))
    return { snapshot, project: await promisifyRequest(kv.get(aboutKey(slot))) }
  })
}

export async function clearSlot(slot: string) {
  await writeDb((store) => {
    for (const key of [slot, aboutKey(slot), partKeys(slot)]) store('kv').delete(key)
  })
}
