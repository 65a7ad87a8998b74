import { reason, toast } from '../../core/windows/messages'
import { homeExpanded, showHome } from '../../workbench/home'
import { boundFile, type ChosenFile } from '../files/chosen-file'
import { ProjectReader } from '../files/file-text'
import type { Snapshot } from '../records/records'
import { getCard, getProject, nameOfCopy, putProject } from '../stores/library-store'
import { forgetCopy } from '../workspace/copies'
import { isBound, nameOfFile, type ProjectFile, projNewId } from '../workspace/current'
import { isFilled, readProject } from '../workspace/read-project'
import { restoreCovered } from '../workspace/restore'
import { projThumb, takeApart } from '../workspace/snapshot'
import { inTurn } from '../workspace/turns'
import { isOwnProject } from '../workspace/work-owner'
import { askChoice } from './ask-choice'
import { type Opening, open } from './opening'
import { makeOwn } from './own-project'

/** What a file holds can't be read as a text of its kind. */
export class DamagedFile extends Error {
  override message = '文件不完整或已损坏'
}

/** The project that a file holds; nothing when it holds none. Fails with what to tell. */
export async function readFile(
  { read }: Pick<ChosenFile, 'read'>,
  opening?: Opening,
): Promise<Snapshot | undefined> {
  const reader = new ProjectReader()
  let letters = 0
  await read((piece) => {
    reader.add(piece)
    letters += piece.length
    opening?.tell(`已读 ${Math.round(letters / 1e6)} MB`)
    return !opening?.isGivenUp
  })
  opening?.goOn()
  try {
    const snapshot = await reader.end()
    return snapshot && isFilled(snapshot) ? snapshot : undefined
  } catch {
    throw new DamagedFile()
  }
}

const timeOf = (ts: number) =>
  new Date(ts).toLocaleString('zh-CN', { dateStyle: 'long', timeStyle: 'short' })

const NEWER = { library: '打开项目库里的', file: '打开文件里的' }

/** Which of two states of a project the teacher wants. `null` when neither. */
function askWhich(file: Snapshot, library: { ts: number }, label: string) {
  const text = `「${label}」里是 ${timeOf(file.ts)} 的内容，项目库里有同一个项目更新的内容（${timeOf(library.ts)}）。要打开哪一个？`
  return askChoice('项目库里的更新', text, NEWER)
}

/** Shows the library's state of a project that an older file holds, and stays with that file. */
async function showFromLibrary(
  id: string,
  file: ProjectFile | undefined,
  ts: number,
  opening: Opening,
): Promise<boolean> {
  const snapshot = readProject(await getProject(id, opening.tellRead))
  if (!snapshot) throw new Error('项目库里没有这个项目了')
  const library = { ts: snapshot.ts, isWhole: true }
  const copies = { library, ...(file && { file: { ts, isWhole: false } }) }
  return restoreCovered(snapshot, { id, file }, copies, opening)
}

/** Shows the project of a file. With `joins` it gets a record in the library, too. */
function showFromFile(
  snapshot: Snapshot,
  file: ProjectFile | undefined,
  joins: boolean,
  opening: Opening,
): Promise<boolean> {
  const copy = { ts: snapshot.ts, isWhole: true }
  const copies = { ...(file && { file: copy }), ...(joins && { library: copy }) }
  return restoreCovered(snapshot, { id: snapshot.id, file }, copies, opening)
}

async function joinLibrary(snapshot: Snapshot, opening: Opening) {
  snapshot.thumb ??= await projThumb()
  const tell = opening.tellStored
  await putProject(takeApart(snapshot), { tell }).catch((error) => {
    console.error('Not in the library', error)
    forgetCopy('library')
  })
}

/**
 * Shows the project that a file holds. When the library has a newer state of it, the teacher chooses,
 * unless the file is wanted; the older copy is then a project of its own.
 */
export async function showFile(
  snapshot: Snapshot,
  { file }: ChosenFile,
  unnamed: string,
  opening: Opening,
  isWanted?: boolean,
): Promise<boolean> {
  snapshot.name ||= nameOfFile(file.label) || unnamed
  snapshot.id ||= projNewId()
  // The next pupil needs a class project as it was handed out.
  const bound = isBound(file) && isOwnProject(snapshot.id) ? file : undefined
  await makeOwn(snapshot)
  const known = await getCard(snapshot.id).catch(() => undefined)
  const isOld = !isWanted && !!known && known.ts > snapshot.ts
  const ask = () => askWhich(snapshot, known!, file.label)
  const choice = isOld ? await opening.ask(ask) : 'file'
  const { id } = snapshot
  if (isOld && choice === 'file') {
    snapshot.id = projNewId()
    snapshot.name = await nameOfCopy(snapshot.name, '较早的版本')
  }
  const isShown = await (choice === 'file'
    ? showFromFile(snapshot, bound, !isOld, opening)
    : showFromLibrary(id, bound, snapshot.ts, opening))
  if (!isShown) return false
  opening.beThere()
  if (homeExpanded()) showHome(false)
  // A save waits for it, lest the older state replaces the newer one.
  if (choice === 'file' && !isOld) await inTurn(() => joinLibrary(snapshot, opening))
  return true
}

/** Opens what the file of the project holds: the edits made here are kept elsewhere. */
export async function openWanted(file: ProjectFile): Promise<boolean> {
  try {
    const isOpen = await open(nameOfFile(file.label), async (opening) => {
      const chosen = boundFile(file)
      const snapshot = await readFile(chosen, opening)
      if (!snapshot) throw new Error('这不是有效的 Tolvane 项目文件')
      return showFile(snapshot, chosen, file.label, opening, true)
    })
    if (!isOpen) return false
    toast(`已打开：${file.label}。刚才的改动在项目库里`, 4200)
    return true
  } catch (error) {
    toast(`打开失败：${reason(error)}`, 4200, true)
    return false
  }
}
