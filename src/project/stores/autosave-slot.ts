import { promisifyRequest } from 'idb-keyval'
import type { Snapshot } from '../records/records'
import { noteState } from '../records/state-time'
import { isWorthKeeping } from '../workspace/changes'
import { copiesOf, type KeptCopies } from '../workspace/copies'
import { type Project, projFile, projId } from '../workspace/current'
import type { Taken } from '../workspace/snapshot'
import { type Owner, workOwner } from '../workspace/work-owner'
import {
  type AboutSlot,
  aboutsIn,
  dropEnding,
  type Entry,
  takeEndings,
  writeEnding,
} from './ending'
import { aboutKey, carried, ownSlot, takeNewSlot, undoKey } from './own-slot'
import { newParts, oldParts, type Progress, readWithParts, writeWithParts } from './part-store'
import { readDb, type Stores, writeDb } from './store'

/** What the snapshot doesn't say: the project's record and file, and which state lies there. */
export interface SlotProject extends Pick<Project, 'id' | 'file'> {
  copies: KeptCopies
  /** The teacher cleared the workspace: nobody would look for it in the library. */
  isEmpty?: boolean
  owner?: Owner
}

/** The same as it is stored. */
interface About extends AboutSlot, Pick<SlotProject, 'id' | 'isEmpty' | 'owner'> {
  copies?: KeptCopies
  /** Older programs only told whether record or file had all of it. */
  isKept?: boolean
  /** The state of the lesson that the document brought along, if any. */
  carried?: number
}

export interface Slot {
  snapshot: Snapshot
  project?: SlotProject
}

/** What is stored of the last autosave, for the time when a copy elsewhere is written. */
let last: { ts: number; parts: string[]; edits: number; id: string } | undefined

/** The slot in which this window has found or kept a workspace. */
let filled = ''

/** Whether the next start would find a workspace that this window had. */
export const holdsWork = () => !!filled && filled === ownSlot

const projectNow = (edits: number): SlotProject => {
  const isEmpty = !isWorthKeeping()
  return { id: projId, file: projFile, copies: copiesOf(edits), isEmpty, owner: workOwner }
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
  project: SlotProject,
) {
  filled = ownSlot
  last = { ts: snapshot.ts, parts: [...parts.keys()], edits, id: project.id }
  store('kv').delete(oldParts(ownSlot))
  store('kv').put(snapshot, ownSlot)
  putAbout(store, project)
}

let needed: Promise<void> | undefined

export async function needSlot() {
  if (ownSlot) return
  // What a window wrote as it ended is in a slot, too.
  needed ??= takeEndings().then(takeNewSlot)
  try {
    await needed
  } finally {
    // A storage that is slow to begin may answer the next time.
    needed = undefined
  }
}

/**
 * Writes the workspace, which was taken just now, where the next start finds it: all of it or nothing.
 * Another project may be open before that is done.
 */
export async function writeSlot(taken: Taken, edits: number) {
  const project = projectNow(edits)
  await needSlot()
  await writeWithParts(taken.parts, (store) => putSlot(store, taken, edits, project))
  await dropEnding(taken.snapshot)
}

/** The same at the end of the document, which may be gone before this waits for anything. */
export async function writeLastSlot({ snapshot, parts }: Taken, edits: number) {
  if (!ownSlot) await needSlot()
  filled = ownSlot
  const known = { ts: snapshot.ts, parts: [...parts.keys()], carried }
  const about: About = { ...known, ...projectNow(edits) }
  const records: Entry[] = [
    [ownSlot, snapshot],
    [aboutKey(ownSlot), about],
  ]
  await writeEnding(snapshot.ts, records, newParts(parts))
}

/** Keeps what is known of the copies elsewhere, if it is the open project that lies there. */
export async function writeCopies() {
  if (last?.id === projId) await writeDb((store) => putAbout(store, projectNow(last!.edits)))
}

function projectOf(about: About | undefined): SlotProject | undefined {
  if (!about) return undefined
  const { id, file, isEmpty, owner, isKept = false } = about
  const old = { library: { isWhole: isKept }, file: { isWhole: isKept } }
  return { id, file, isEmpty, owner, copies: about.copies ?? old }
}

/** The workspace that a window left. */
export async function readSlot(slot = ownSlot, tell?: Progress): Promise<Slot | undefined> {
  await takeEndings()
  const snapshot = await readWithParts<Snapshot>(
    (store) => promisifyRequest(store('kv').get(slot)),
    tell,
    slot,
  )
  if (!snapshot) return undefined
  const about: About | undefined = await readDb((store) =>
    promisifyRequest(store('kv').get(aboutKey(slot))),
  )
  if (slot === ownSlot) {
    noteState(about?.ts ?? 0)
    filled = slot
  }
  return { snapshot, project: projectOf(about) }
}

export async function clearSlot(slot: string) {
  await writeDb((store) => {
    for (const key of [slot, aboutKey(slot), undoKey(slot), oldParts(slot)]) store('kv').delete(key)
  })
}

/** The names of the parts that the workspaces of all windows need. */
export async function slotParts(store: Stores): Promise<string[]> {
  return (await aboutsIn(store)).flatMap((about) => about?.parts ?? [])
}
