import { reason, toast } from '../../core/windows/messages'
import { homeExpanded, showHome } from '../../workbench/home'
import { boundFile, type ChosenFile, kindOf } from '../files/chosen-file'
import { ProjectReader } from '../files/file-text'
import type { Snapshot } from '../records/records'
import { type Card, getProject, nameOfCopy, putProject } from '../stores/library-store'
import { forgetCopy } from '../workspace/copies'
import { isBound, nameOfFile, type ProjectFile, projNewId } from '../workspace/current'
import { isFilled, readProject } from '../workspace/read-project'
import { noteAside, noteRefusal, restoreCovered, tellOpened } from '../workspace/restore'
import { projThumb, takeApart } from '../workspace/snapshot'
import { inTurn } from '../workspace/turns'
import { isOwnProject } from '../workspace/work-owner'
import { askWhich, keepOlder, meetLibrary } from './meet-library'
import { type Opening, open } from './opening'

/** What a file holds can't be read as a text of its kind. */
export class DamagedFile extends Error {
  override message = '文件不完整或已损坏'
}

/** The file is a whole program with a lesson in it. */
export class CoursewareFile extends Error {
  override message = '这是 HTML 课件：在文件夹里双击它就能打开'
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
    throw (await kindOf({ read })) === 'courseware' ? new CoursewareFile() : new DamagedFile()
  }
}

/** Shows the library's state of a project that an older file holds, and stays with that file. */
async function showFromLibrary(
  card: Card,
  file: ProjectFile | undefined,
  older: Snapshot,
  opening: Opening,
): Promise<boolean> {
  const snapshot = readProject(await getProject(card.id, opening.tellRead))
  if (!snapshot) throw new Error('项目库里没有这个项目了')
  if (file) await keepOlder(older, card)
  const library = { ts: snapshot.ts, isWhole: true }
  const copies = { library, ...(file && { file: { ts: older.ts, isWhole: false } }) }
  return restoreCovered(snapshot, { id: card.id, file }, copies, opening)
}

/** Shows the project of a file. With `joins` it gets a record in the library, too. */
function showFromFile(
  snapshot: Snapshot,
  file: ProjectFile | undefined,
  joins: boolean,
  opening: Opening,
): Promise<boolean> {
  const copy = { ts: snapshot.ts, isWhole: true }
  // A file that can only be read is still there: nothing is lost until somebody edits.
  const isSafe = joins || !file
  const copies = { ...(file && { file: copy }), ...(isSafe && { library: copy }) }
  return restoreCovered(snapshot, { id: snapshot.id, file }, copies, opening)
}

export async function joinLibrary(snapshot: Snapshot, file?: ProjectFile, opening?: Opening) {
  snapshot.thumb ??= await projThumb()
  try {
    noteAside(await putProject(takeApart(snapshot), { file, tell: opening?.tellStored }))
  } catch (error) {
    console.error('Not in the library', error)
    noteRefusal(reason(error))
    forgetCopy('library')
  }
}

/**
 * Shows the project that a file holds. When the library has gone on with it, the teacher chooses, unless the
 * file is wanted; the older copy is then a project of its own.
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
  const home = isOwnProject(snapshot.id) ? file : undefined
  const bound = home && isBound(home) ? home : undefined
  const met = await meetLibrary(snapshot, file)
  const later = isWanted ? undefined : met
  const choice = later ? await opening.ask(() => askWhich(snapshot, later, file.label)) : 'file'
  if (later && choice === 'file') {
    snapshot.id = projNewId()
    snapshot.name = await nameOfCopy(snapshot.name, '较早的版本')
  }
  const isShown = await (choice === 'file'
    ? showFromFile(snapshot, bound, !later, opening)
    : showFromLibrary(later!.card, bound, snapshot, opening))
  if (!isShown) return false
  opening.beThere()
  if (homeExpanded()) showHome(false)
  // A save waits for it, lest the older state replaces the newer one.
  if (!later) await inTurn(() => joinLibrary(snapshot, home, opening))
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
    tellOpened(`已打开：${file.label}`, 4200, '刚才的改动在项目库里')
    return true
  } catch (error) {
    toast(`打开失败：${reason(error)}`, 4200, true)
    return false
  }
}
