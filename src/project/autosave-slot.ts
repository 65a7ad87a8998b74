import { promisifyRequest } from 'idb-keyval'
import type { Project } from './current'
import { aboutGrid } from './grid-pool'
import { type Heavy, putTogether, takeApart } from './heavy-parts'
import type { Snapshot } from './records'
import type { Taken } from './snapshot'
import { readDb, writeDb } from './store'

const SLOT = 'autosave'
/** Which project the slot holds: its record and file are not part of the snapshot. */
const PROJECT = 'autosave.project'
/** An autosave that couldn't be restored waits here for a program that can. */
const FAILED = 'autosave.failed'

/** Grids and pictures stand beside the slot: an autosave only writes those that are new. */
const PART = 'autosave.part '
const partKeys = () => IDBKeyRange.bound(PART, `${PART}\uffff`)

/** Tells the parts of this run from those of others. */
const RUN = Math.random().toString(36).slice(2)

/** The names of the parts in the last autosave. */
let names = new Map<Heavy, string>()
let count = 0

export interface SlotProject extends Pick<Project, 'id' | 'file'> {
  /** The project's own record or file has all of it. */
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
  const nameOf = (heavy: Heavy) => names.get(heavy) ?? `${PART}${RUN} ${++count}`
  const slot = takeApart({ ...snapshot, demPool }, parts, nameOf)
  names = new Map([...parts].map(([name, heavy]) => [heavy, name]))
  return { slot, parts }
}

async function writeNewParts(kv: IDBObjectStore, parts: Map<string, Heavy>) {
  const there = (await promisifyRequest(kv.getAllKeys(partKeys()))) as string[]
  for (const key of there) if (!parts.has(key)) kv.delete(key)
  for (const [key, part] of parts) if (!there.includes(key)) kv.put(part, key)
}

/**
 * Writes the workspace where the next start finds it, all of it or nothing. `atOnce` is for the end
 * of the document, which waits for no answer: whatever is there is written again.
 */
export async function writeSlot(taken: Taken, project: SlotProject, atOnce?: boolean) {
  const { slot, parts } = splitWorkspace(taken)
  await writeDb((store) => {
    const kv = store('kv')
    kv.put(slot, SLOT)
    kv.put(project, PROJECT)
    if (!atOnce) return writeNewParts(kv, parts)
    for (const [key, part] of parts) kv.put(part, key)
  })
}

/** The workspace of the last time. */
export function readSlot(): Promise<Slot | undefined> {
  return readDb(async (store) => {
    const kv = store('kv')
    const read = (key: string) => promisifyRequest(kv.get(key))
    const slot: Snapshot | undefined = await read(SLOT)
    if (!slot) return undefined
    const keys = (await promisifyRequest(kv.getAllKeys(partKeys()))) as string[]
    const parts: Heavy[] = await promisifyRequest(kv.getAll(partKeys()))
    const snapshot = putTogether(slot, new Map(keys.map((key, i) => [key, parts[i]])))
    return { snapshot, project: await read(PROJECT) }
  })
}

/** Puts a workspace aside that this program can't restore, before the next autosave. */
export async function keepFailedSlot(slot: Slot) {
  await writeDb((store) => void store('kv').put(slot, FAILED))
}
