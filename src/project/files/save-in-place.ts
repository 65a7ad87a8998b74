import { reason, toast } from '../../core/windows/messages'
import { hideLoading, showLoading } from '../../core/work/busy'
import { needSlot, putSlot, writeCopies } from '../stores/autosave-slot'
import { dropEnding } from '../stores/ending'
import { getCard, nameOfCopy, ownerOf, putProject, putRecord } from '../stores/library-store'
import { writeWithParts } from '../stores/part-store'
import { letWorkStay, SAVE_ELSEWHERE } from '../stores/store'
import { noteSaved } from '../workspace/as-saved'
import { settleClass } from '../workspace/class-edits'
import {
  copiesOf,
  editCount,
  isIn,
  isKnown,
  isMadeFrom,
  knownStates,
  lastState,
  noteFailed,
  noteWritten,
} from '../workspace/copies'
import {
  type ProjectFile,
  projDefaultName,
  projFile,
  projId,
  projName,
  projNewId,
  setProject,
} from '../workspace/current'
import { projThumb, type Taken, takeWorkspace } from '../workspace/snapshot'
import { inSlotTurn } from '../workspace/turns'
import { isOwnProject, ownVersion, savingPupil, workOwner } from '../workspace/work-owner'
import { tellLeftHere } from './left-here'
import { projWriteFile } from './write-file'

/** The workspace as it is saved now, and how many edits are in it. */
export interface SavedCopy extends Taken {
  edits: number
}

export async function copyWorkspace(name: string, id: string): Promise<SavedCopy> {
  settleClass()
  const edits = editCount()
  const { snapshot, parts } = takeWorkspace(name)
  return { snapshot: { ...snapshot, id, thumb: await projThumb() }, parts, edits }
}

/** Tries a write. Answers why it failed; nothing when it didn't. */
export async function whyNot(write: Promise<unknown>): Promise<string | undefined> {
  try {
    await write
    return undefined
  } catch (error) {
    console.error('Not written', error)
    return reason(error)
  }
}

/** Puts a copy into the library and where the next start finds it: both, or neither. */
export async function keepProject(copy: SavedCopy, file = projFile) {
  const { snapshot, parts, edits } = copy
  const library = { ts: snapshot.ts, isWhole: true }
  const copies = { ...copiesOf(edits), library }
  const project = { id: snapshot.id!, file, copies, owner: workOwner }
  const owner = await ownerOf(project.id)
  await needSlot()
  await inSlotTurn(async () => {
    await writeWithParts(parts, (store) => {
      putSlot(store, copy, edits, project)
      return putRecord(store, copy, { owner, file, isMadeFrom })
    })
    await dropEnding(snapshot)
    noteWritten('library', snapshot.ts, edits)
    noteWritten('autosave', snapshot.ts, edits)
    noteSaved(snapshot, edits)
  })
  letWorkStay()
}

/** The copy lies in the project's file, too. */
export async function noteInFile({ snapshot, edits }: SavedCopy) {
  noteWritten('file', snapshot.ts, edits)
  await whyNot(writeCopies())
}

/** A class has the workspace with so many edits. */
export async function noteHandedIn(edits: number) {
  noteWritten('class', undefined, edits)
  await whyNot(writeCopies())
}

/**
 * A record for a pupil who signed in over a project that is for everybody. Whoever opens its file again finds
 * it, unless there is earlier work on that.
 */
async function firstOwnRecord(): Promise<string> {
  const state = lastState()
  if (!projId || state === undefined) return projNewId()
  const id = ownVersion(projId, state)
  return (await getCard(id).catch(() => undefined)) ? projNewId() : id
}

/** A class project that was opened before its pupil signed in stays as it was handed out. */
export function leaveFileOfOthers() {
  if (projFile && !isOwnProject(projId)) setProject({ name: projName, id: projId })
}

/**
 * The record that a save replaces. What another window has saved there since must stay: then the
 * project gets a new one, and a name that tells them apart. What is for everybody stays as it is when a pupil
 * goes on with it.
 */
export async function recordToReplace(name: string): Promise<{ id: string; name: string }> {
  if (!projId || !isOwnProject(projId)) return { id: await firstOwnRecord(), name }
  const card = await getCard(projId).catch(() => undefined)
  if (isKnown('library', card?.ts) || isMadeFrom(card!)) return { id: projId, name }
  return { id: projNewId(), name: await nameOfCopy(name, '另一个窗口的改动') }
}

/** Sees to it, unasked, that the library has all of the work. */
export async function copyToLibrary() {
  if (isIn('library')) return
  const { name, id } = await recordToReplace(projDefaultName())
  await keepProject(await copyWorkspace(name, id))
  setProject({ name, id, file: projFile })
}

/** Whether the screen shows what a record of the library holds. */
export async function showsRecord(id: string): Promise<boolean> {
  return id === projId && isIn('library') && isKnown('library', (await getCard(id))?.ts)
}

/** Says what was written where. */
function tellSaved(name: string, library?: string, file?: string) {
  const label = projFile?.label
  if (library && (file || !label))
    return toast(`保存失败：${library}。${SAVE_ELSEWHERE}`, 6000, true)
  if (library) return toast(`已写入 ${label}，但没能保存到项目库：${library}`, 4200, true)
  const kept =
    projName === name
      ? `项目「${name}」已保存到项目库`
      : `「${name}」在另一个窗口保存过，这里的已另存为「${projName}」`
  // A class project that a pupil opened keeps its file.
  const isPupils = !label && savingPupil() !== undefined
  if (isPupils) return toast(`${kept}，想带走就用「项目另存为」`, 4200)
  if (!label) return toast(kept, 2600)
  if (file) return toast(`${kept}，但写入项目文件失败：${file}`, 4200, true)
  const left = tellLeftHere()
  toast(`${kept}，并写入 ${label}${left}`, left ? 7000 : 3200)
}

/** What came of a save: `other` when the file holds a state that this workspace doesn't know. */
export type Outcome = 'saved' | 'failed' | 'other'

async function writeBoundFile(copy: SavedCopy, file: ProjectFile, known?: number[]) {
  let isOther = false
  const write = async () => {
    isOther = !(await projWriteFile(copy, file, known))
    if (!isOther) await noteInFile(copy)
  }
  const failure = await whyNot(write())
  if (failure) noteFailed('file')
  return { failure, isOther }
}

/**
 * Writes to the library and to the project's file, each whether or not the other one works. In the
 * file only a state that this workspace knows is replaced, unless any may be.
 */
export async function saveInPlace(name: string, anyState = false): Promise<Outcome> {
  leaveFileOfOthers()
  const project = await recordToReplace(name)
  const copy = await copyWorkspace(project.name, project.id)
  const library = await whyNot(keepProject(copy))
  if (!library) setProject({ ...project, file: projFile })
  const file =
    projFile && (await writeBoundFile(copy, projFile, anyState ? undefined : knownStates()))
  if (file?.isOther) return 'other'
  if (file && !file.failure) setProject({ ...project, file: projFile })
  tellSaved(name, library, file?.failure)
  return (file ? file.failure : library) ? 'failed' : 'saved'
}

/** Keeps the edits made here in the library alone. */
export async function keepInLibrary(wanted: string) {
  const { name, id } = await recordToReplace(wanted)
  await putProject(await copyWorkspace(name, id))
}

/**
 * Covers the window, for it takes longer than a blink. Who is typing types on: that is an edit after the save.
 * Failures are told.
 */
export async function covered<T>(work: () => Promise<T>): Promise<T | undefined> {
  const busy = showLoading('正在保存…')
  busy.leavesTyping = true
  try {
    return await work()
  } catch (error) {
    console.error('The project was not saved', error)
    toast(`保存失败：${reason(error)}`, 3600, true)
    return undefined
  } finally {
    hideLoading(busy)
  }
}
