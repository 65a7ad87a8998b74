import { promisifyRequest } from 'idb-keyval'
import type { Project } from './current'
import { aboutGrid } from './grid-pool'
import type { GridRecord, Snapshot } from './records'
import type { Taken } from './snapshot'
import { readDb, writeDb } from './store'

const SLOT = 'autosave'
/** Which project the slot holds: its record and file are not part of the snapshot. */
const PROJECT = 'autosave.project'
/** An autosave that couldn't be restored waits here for a program that can. */
const FAILED = 'autosave.failed'

/** Grids stand beside the slot, so that the next autosave writes only new ones. */
const GRID = 'autosave.grid '
const gridKeys = () => IDBKeyRange.bound(GRID, `${GRID}\uffff`)

/** Tells the grids of this run from those of others. */
const RUN = Math.random().toString(36).slice(2)

/** A grid of the slot, with the key of its samples in place of them. */
type StoredGrid = Omit<GridRecord, 'data'> & { data?: GridRecord['data']; stored?: string }

export interface SlotProject extends Pick<Project, 'id' | 'file'> {
  /** The project's own record or file has all of it. */
  isKept: boolean
}

export interface Slot {
  snapshot: Snapshot
  project?: SlotProject
}

async function writeGrids(kv: IDBObjectStore, grids: Map<string, Float32Array>) {
  const there = await promisifyRequest(kv.getAllKeys(gridKeys()))
  for (const key of there as string[]) if (!grids.has(key)) kv.delete(key)
  for (const [key, data] of grids) if (!there.includes(key)) kv.put(data, key)
}

/**
 * Writes the workspace where the next start finds it, all of it or nothing. `atOnce` is for the end
 * of the document, which waits for no answer: whatever is there is written again.
 */
export async function writeSlot(taken: Taken, project: SlotProject, atOnce?: boolean) {
  const demPool: Record<string, StoredGrid> = {}
  const samples = new Map<string, Float32Array>()
  for (const [name, dem] of taken.grids) {
    const stored = `${GRID}${RUN} ${dem.revision}`
    demPool[name] = { ...aboutGrid(dem), stored }
    samples.set(stored, dem.data)
  }
  await writeDb((store) => {
    const kv = store('kv')
    kv.put({ ...taken.snapshot, demPool }, SLOT)
    kv.put(project, PROJECT)
    if (!atOnce) return writeGrids(kv, samples)
    for (const [key, data] of samples) kv.put(data, key)
  })
}

/** The workspace of the last time. */
export function readSlot(): Promise<Slot | undefined> {
  return readDb(async (store) => {
    const kv = store('kv')
    const read = (key: string) => promisifyRequest(kv.get(key))
    const snapshot: Snapshot | undefined = await read(SLOT)
    if (!snapshot) return undefined
    for (const grid of Object.values(snapshot.demPool ?? {}) as StoredGrid[]) {
      if (grid.stored) grid.data = await read(grid.stored)
      delete grid.stored
    }
    return { snapshot, project: await read(PROJECT) }
  })
}

/** Puts a workspace aside that this program can't restore, before the next autosave. */
export async function keepFailedSlot(slot: Slot) {
  await writeDb((store) => void store('kv').put(slot, FAILED))
}
