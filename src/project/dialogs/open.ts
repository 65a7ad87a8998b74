import { pause } from '../../core/basics/timing'
import {
  type Advice,
  type Brought,
  besides,
  broughtBy,
  tellLeftOut,
} from '../../core/input/brought'
import type { DropHandler } from '../../core/input/incoming'
import { reason, toast } from '../../core/windows/messages'
import { leaveWorkspaceForLesson } from '../../lesson/deck/modes'
import { loadFirstTerrain } from '../../terrain/files/source-panel'
import { homeExpanded, showHome } from '../../workbench/home'
import { type ChosenFile, isSameFile, kindOf, stateOf } from '../files/chosen-file'
import { findLesson } from '../files/home'
import { droppedFile, onHandedFile, projPickOpenFile, readOnly } from '../files/pick-file'
import { showsRecord } from '../files/save-in-place'
import type { Snapshot } from '../records/records'
import { getCard, getProject } from '../stores/library-store'
import { hasWork } from '../workspace/changes'
import { isIn, isKnown, isMadeFrom, knownStates } from '../workspace/copies'
import {
  isBound,
  nameOfFile,
  PROJ_EXT,
  type ProjectFile,
  projFile,
  projId,
} from '../workspace/current'
import { readProject } from '../workspace/read-project'
import { restoreCovered, tellOpened } from '../workspace/restore'
import { CoursewareFile, DamagedFile, readFile, showFile } from './load'
import { type Opening, open } from './opening'
import { settleStates } from './other-state'

/** Shows the project, which may have been open already. */
function showOpened() {
  leaveWorkspaceForLesson()
  if (homeExpanded()) showHome(false)
}

async function showRecord(id: string, opening: Opening): Promise<boolean> {
  // It is read after the question: the answer may have saved it.
  const snapshot = readProject(await getProject(id, opening.tellRead))
  if (!snapshot) {
    toast('项目库里没有这个项目了', 3200, true)
    return false
  }
  const copies = { library: { ts: snapshot.ts, isWhole: true } }
  if (!(await restoreCovered(snapshot, { id }, copies, opening))) return false
  showOpened()
  return true
}

/** Opens a project of the library. */
export async function openFromLibrary(id: string) {
  try {
    const { name = '' } = (await getCard(id)) ?? {}
    const steps = async (opening: Opening) => {
      await opening.makeRoom()
      const isThere = await showsRecord(id)
      if (isThere) showOpened()
      return isThere || showRecord(id, opening)
    }
    if (await open(name, steps, id)) tellOpened(`项目「${name}」已恢复`)
  } catch (error) {
    toast(`打开失败：${reason(error)}`, 4200, true)
  }
}

/** How a file gets the place of the work: `own` when the work is what it holds. */
type Room = 'free' | 'wanted' | 'own'

/** Tells of a file that can only be read, as when it is dropped, whether it is that of the open project. */
async function isOwnCopy(chosen: ChosenFile): Promise<boolean> {
  if (isBound(chosen.file) || chosen.file.label !== projFile?.label) return false
  const state = await stateOf(chosen)
  return state !== undefined && !!knownStates()?.includes(state)
}

/** Makes room for a file: what is on the screen must not be lost. */
async function makeRoom(chosen: ChosenFile, opening: Opening): Promise<Room> {
  const isCopy = await isOwnCopy(chosen)
  const isOpen = async () =>
    isCopy ? projFile?.label === chosen.file.label : isSameFile(projFile, chosen.file)
  const isOwn = await isOpen()
  const isOther = isOwn && !isKnown('file', await stateOf(chosen))
  if (isOther && !isIn('file') && hasWork()) {
    const way = await opening.ask(settleStates)
    return way === 'replace' ? 'own' : 'wanted'
  }
  await opening.makeRoom(isOwn)
  const isShown = !isOther && isIn('file') && (await isOpen())
  return isShown ? 'own' : 'free'
}

const isProject = (name: string) => name.endsWith(PROJ_EXT)

/** What is said of a file that holds no project, and how one without a name is called. */
interface Words {
  invalid: string
  unnamed: string
}

/**
 * Notes whether the work is saved. Answers whether it has been since, as a download, and this file is an
 * older one of it: then the screen has what the user wants.
 */
function noteDownload(): (older: Snapshot, file: ProjectFile) => Promise<boolean> {
  const wasSaved = isIn('library')
  return async (older, file) => {
    if (wasSaved || projFile || !isIn('library') || !isMadeFrom(older)) return false
    return (await findLesson(older, file))?.card.id === projId
  }
}

/** Opens a project file. False when it didn't come to that; fails with what to tell. */
const openFile = (chosen: ChosenFile, { invalid, unnamed }: Words, wait = 0) =>
  open(nameOfFile(chosen.file.label), async (opening) => {
    await pause(wait)
    // Before anybody is asked about the work. A disk may be slow: a name that says project is enough.
    const isNamedSo = isProject(chosen.file.label)
    if (!isNamedSo && (await kindOf(chosen)) === 'courseware') throw new CoursewareFile()
    opening.goOn()
    const isOlder = noteDownload()
    const room = await makeRoom(chosen, opening)
    const snapshot = room === 'own' ? undefined : await readFile(chosen, opening)
    const isThere = room === 'free' && snapshot && (await isOlder(snapshot, chosen.file))
    if (room === 'own' || isThere) {
      showOpened()
      return true
    }
    if (!snapshot) toast(invalid, 4200, true)
    return !!snapshot && showFile(snapshot, chosen, unnamed, opening, room === 'wanted')
  })

const CHOSEN: Words = { invalid: '这不是有效的 Tolvane 项目文件', unnamed: '导入的项目' }

/** Opens the project file that the user chooses. `others` are words on files that came with it. */
async function openFrom(choose: () => Promise<ChosenFile | null>, others = ''): Promise<boolean> {
  try {
    const chosen = await choose()
    if (!chosen || !(await openFile(chosen, CHOSEN))) return false
    const opened = `已打开项目文件：${chosen.file.label}`
    tellOpened([opened, others].filter(Boolean).join('。'), others ? 8000 : 3200)
    return true
  } catch (error) {
    const words = reason(error)
    const isCourseware = error instanceof CoursewareFile
    const told = isCourseware ? words : `项目文件解析失败：${words}`
    toast([told, others].filter(Boolean).join('。'), others ? 8000 : 3800, true)
    return false
  }
}

export const projOpenFile = () => openFrom(projPickOpenFile)

/** Opens a project file that was fetched. False when the user keeps the work on the screen. */
export const openFetched = (file: File) => openFrom(async () => readOnly(file))

export const adviseOnProject: Advice = ({ name }) => (isProject(name) ? '要单独拖进来' : undefined)

/** The first project among files by their first letters, else a courseware that lies in front. */
async function projectAmong(files: File[]): Promise<File | undefined> {
  const kinds = await Promise.all(
    files.map((file) => kindOf(readOnly(file)).catch(() => undefined)),
  )
  return files[kinds.indexOf('project')] ?? (kinds[0] && files[0])
}

/** Opens the project among what is dropped, by its name or its first letters. `otherwise` there is none. */
function openDropped(data: DataTransfer | null, otherwise: (brought: Brought) => void): boolean {
  const brought = broughtBy(data)
  const { files } = brought
  if (!files.length) return false
  // Once the drop is over, nothing can be asked of its items.
  const dropped = new Map<File, ReturnType<typeof droppedFile>>()
  for (const item of data?.items ?? []) {
    const file = item.getAsFile()
    if (file && files.includes(file)) dropped.set(file, droppedFile(item, file))
  }
  const take = (file: File | undefined) => {
    if (file) openFrom(dropped.get(file)!, tellLeftOut(besides(brought, [file])))
    else otherwise(brought)
  }
  const named = files.find(({ name }) => isProject(name))
  if (named) take(named)
  else projectAmong(files).then(take)
  return true
}

/** The first project file that is dropped is opened; without one, the first terrain. */
export const fileDrop: DropHandler = ({ dataTransfer }) =>
  openDropped(dataTransfer, loadFirstTerrain) || loadFirstTerrain(broughtBy(dataTransfer))

/** The home page takes projects alone: whatever else is dropped there would land unseen beneath it. */
export const homeDrop: DropHandler = ({ dataTransfer }) => {
  if (!homeExpanded()) return false
  const refuse = () => toast('这里只能打开 .tolvane 项目文件', 3200, true)
  if (!openDropped(dataTransfer, refuse)) refuse()
  return true
}

/** Several files opened at once arrive one by one; only the last one is meant. */
const TOGETHER = 260

const HANDED: Words = { invalid: '这不是有效的 Tolvane 课堂项目', unnamed: '打开的项目' }

async function openHanded(chosen: ChosenFile) {
  const isOpen = await openFile(chosen, HANDED, TOGETHER)
  if (isOpen) tellOpened(`已打开：${chosen.file.label}`, 3200)
}

/** Opens the project files that the user opens outside the program. */
export function openProjectFromShell() {
  onHandedFile((chosen) => {
    openHanded(chosen).catch((error) => {
      const isDamaged = error instanceof DamagedFile
      toast(isDamaged ? '课堂项目已损坏，打不开' : `打开失败：${reason(error)}`, 4200, true)
    })
  })
}
