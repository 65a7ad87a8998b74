import { promisifyRequest } from 'idb-keyval'
import { copiesOf, type KeptCopies } from './copies'
import { type Project, projFile, projId } from './current'
import { aboutKey, carried, ownSlot, SLOTS, takeNewSlot } from './own-slot'
import { oldParts, readWithParts, writeAtEnd, writeWithParts } from './part-store'
import type { Snapshot } from './records'
import type { Taken } from './snapshot'
import { endings, readDb, type Stores, writeDb } from './store'

/** What the snapshot doesn't say: the project's record and file, and which state lies there. */
export interface SlotProject extends Pick<Project, 'id' | 'file'> {
  copies: KeptCopies
}

/** The same as it is stored. */
interface About extends Pick<Project, 'id' | 'file'> {
  ts: number
  copies?: KeptCopies
  /** Older programs only told whether record or file had all of it. */
  isKept?: boolean
  /** The names of the heavy parts. */
  parts?: string[]
  /** The state of the lesson that the document brought along, if any. */
  carried?: number
}

export interface Slot {
  snapshot: Snapshot
  project?: SlotProject
}

/** What is stored of the last autosave, for the time when a copy elsewhere is written. */
let last: { ts: number; parts: string[]; edits: number } | undefined

const projectNow = (edits: number): SlotProject => {
  return { id: projId, file: projFile, copies: copiesOf(edits) }
}

function putAbout(store: Stores, project: SlotProject) {
  const { ts, parts } = last!
  store('kv').put({ ts, parts, carried, ...project }, aboutKey(ownSlot))
}

/** Puts a workspace with so many edits where the next start finds it. Call `needSlot` before. */
export function putSlot(
  store: Stores,
  { snapshot, parts }: Taken,
  edits: number,
  project = projectNow(edits),
) {
  last = { ts: snapshot.ts, parts: [...parts.keys()], edits }
  store('kv').delete(oldParts(ownSlot))
  store('kv').put(snapshot, ownSlot)
  putAbout(store, project)
}

let needed: Promise<void> | undefined

export async function needSlot() {
  // What a window wrote as it ended is in a slot, too.
  if (!ownSlot) await (needed ??= takeEndings().then(takeNewSlot))
}

/** Writes the workspace where the next start finds it, all of it or nothing. */
export async function writeSlot(taken: Taken, edits: number) {
  await needSlot()
  await writeWithParts(taken.parts, (store) => putSlot(store, taken, edits))
  await dropEnding()
}

/** Set while the document lives on after it wrote as if it ended. */
let hasEnded = false

/** What was written before the document lived on is old once another state lies there. */
export async function dropEnding() {
  if (!hasEnded) return
  hasEnded = false
  await endings.write((store) => {
    for (const key of [ownSlot, aboutKey(ownSlot)]) store('kv').delete(key)
  })
}

/** The same at the end of the document. */
export async function writeLastSlot({ snapshot, parts }: Taken, edits: number) {
  await needSlot()
  hasEnded = true
  const known = { ts: snapshot.ts, parts: [...parts.keys()], carried }
  const about: About = { ...known, ...projectNow(edits) }
  await writeAtEnd(parts, (store) => {
    store('kv').put(snapshot, ownSlot)
    store('kv').put(about, aboutKey(ownSlot))
  })
}

const aboutsIn = (store: Stores): Promise<(About | undefined)[]> =>
  Promise.all(SLOTS.map((slot) => promisifyRequest(store('kv').get(aboutKey(slot)))))

/** Which state each slot holds. */
const statesIn = async (store: Stores) => (await aboutsIn(store)).map((about) => about?.ts ?? 0)

/** Brings what documents wrote as they ended to where all else lies. */
export async function takeEndings() {
  const { left, keys, values } = await endings.read(async (store) => ({
    left: await statesIn(store),
    keys: await promisifyRequest(store('kv').getAllKeys()),
    values: await promisifyRequest(store('kv').getAll()),
  }))
  if (!keys.length) return
  await writeDb((store) => {
    for (const [n, key] of keys.entries()) store('kv').put(values[n], key)
  })
  await endings.write(async (store) => {
    const now = await statesIn(store)
    // Another document has just ended: its parts may have the same names.
    if (now.some((ts, n) => ts !== left[n])) return
    store('kv').clear()
  })
}

/** Keeps what is known of the copies elsewhere. */
export async function writeCopies() {
  if (last) await writeDb((store) => putAbout(store, projectNow(last!.edits)))
}

function projectOf(about: About | undefined): SlotProject | undefined {
  if (!about) return undefined
  const { id, file, isKept = false } = about
  const old = { library: { isWhole: isKept }, file: { isWhole: isKept } }
  return { id, file, copies: about.copies ?? old }
}

/** The workspace that a window left. */
export async function readSlot(slot = ownSlot): Promise<Slot | undefined> {
  await takeEndings()
  const snapshot = await readWithParts<Snapshot>(
    (store) => promisifyRequest(store('kv').get(slot)),
    slot,
  )
  if (!snapshot) return undefined
  const about = await readDb((store) => promisifyRequest(store('kv').get(aboutKey(slot))))
  return { snapshot, project: projectOf(about) }
}

export async function clearSlot(slot: string) {
  await writeDb((store) => {
    for (const key of [slot, aboutKey(slot), oldParts(slot)]) store('kv').delete(key)
  })
}

/** The names of the parts that the workspaces of all windows need. */
export async function slotParts(store: Stores): Promise<string[]> {
  return (await aboutsIn(store)).flatMap((about) => about?.parts ?? [])
}
