import { hideLoading, showLoading } from '../core/busy'
import { tolPrompt } from '../core/dialogs'
import { reason, toast } from '../core/messages'
import { commitTextInput } from '../mapview/text-input'
import { keepWorkspace } from './autosave'
import { changeCount, markWritten } from './changes'
import {
  isBound,
  projDefaultName,
  projFile,
  projId,
  projName,
  projNewId,
  projTime,
  setProject,
} from './current'
import { projWriteFile, saveProjectAs } from './files'
import { writeGrids } from './grid-pool'
import { getCard, putProject } from './library-store'
import type { Snapshot } from './records'
import { projThumb, type Taken, takeWorkspace } from './snapshot'
import { inTurn } from './turns'

/** The workspace as it is saved now, and how many edits are in it. */
interface SavedCopy extends Taken {
  changes: number
}

async function copyWorkspace(name: string, id: string): Promise<SavedCopy> {
  const changes = changeCount()
  const { snapshot, grids } = takeWorkspace(name)
  const demPool = await writeGrids(grids)
  return { snapshot: { ...snapshot, demPool, id, thumb: await projThumb() }, grids, changes }
}

/** Tries a write. Answers why it failed; nothing when it didn't. */
async function whyNot(write: Promise<unknown> | undefined): Promise<string | undefined> {
  try {
    await write
    return undefined
  } catch (error) {
    console.error('Not written', error)
    return reason(error)
  }
}

/** The copy is the project from now on, and what the next start brings back. */
async function settle({ changes, ...taken }: SavedCopy, file = projFile) {
  const { name, id, ts } = taken.snapshot
  setProject({ name, id, ts, file })
  markWritten('project', changes)
  await whyNot(keepWorkspace(taken, changes))
}

/** Says what was written where. */
function tellSaved(name: string, isTwin: boolean, library?: string, file?: string) {
  const label = projFile?.label
  if (library && (file || !label)) return toast(`保存失败：${library}`, 3600, true)
  if (library) return toast(`已写入 ${label}，但没能保存到项目库：${library}`, 4200, true)
  const kept = isTwin
    ? `「${name}」在另一个窗口保存过，这里的已另存一份到项目库`
    : `项目「${name}」已保存到项目库`
  if (!label) return toast(kept, 2600)
  if (!file) return toast(`${kept}，并写入 ${label}`, 3200)
  toast(`${kept}，但写入项目文件失败：${file}`, 4200, true)
}

async function askName(): Promise<string | null> {
  if (projName) return projName
  const preset = projDefaultName()
  const question = '给这个项目起一个名字（保存后可在「打开项目」里找到）'
  const name = await tolPrompt(question, preset, '保存项目')
  return name === null ? null : name.trim() || preset
}

/**
 * The record that a save replaces. What another window has saved there since must stay: then the
 * project gets a new one.
 */
async function recordToReplace(): Promise<string> {
  const card = projId ? await getCard(projId).catch(() => undefined) : undefined
  return projId && !(card && card.ts > projTime) ? projId : projNewId()
}

/**
 * Writes to the library and to the project's file, each whether or not the other one works. False
 * when it isn't in the file, or, without one, not in the library.
 */
async function saveInPlace(name: string): Promise<boolean> {
  const copy = await copyWorkspace(name, await recordToReplace())
  const library = await whyNot(putProject(copy.snapshot))
  const file = await whyNot(projFile && projWriteFile(copy.snapshot, projFile))
  const isInPlace = projFile ? !file : !library
  const isTwin = !!projId && projId !== copy.snapshot.id
  if (isInPlace || !library) await settle(copy)
  tellSaved(name, isTwin, library, file)
  return isInPlace
}

/** Covers the window, for it takes longer than a blink. Failures are told. */
async function covered(work: () => Promise<boolean>): Promise<boolean> {
  const busy = showLoading('正在保存…')
  try {
    return await work()
  } catch (error) {
    console.error('The project was not saved', error)
    toast(`保存失败：${reason(error)}`, 3600, true)
    return false
  } finally {
    hideLoading(busy)
  }
}

async function saveNamed(): Promise<boolean> {
  commitTextInput()
  const name = await askName()
  return name !== null && covered(() => saveInPlace(name))
}

/**
 * Saves the project where it belongs, or as a new one in a file. The first time it gets a name. False
 * when it isn't there.
 */
export function projSave(saveAs?: boolean): Promise<boolean> {
  return saveAs ? projExportFile() : inTurn(saveNamed)
}

async function exportAs(wanted: string): Promise<boolean> {
  let copy: SavedCopy | undefined
  const make = async (name: string): Promise<Snapshot> => {
    copy = await copyWorkspace(name, projNewId())
    return copy.snapshot
  }
  try {
    const file = await saveProjectAs(wanted, make)
    if (!file || !copy) return false
    await whyNot(putProject(copy.snapshot))
    await settle(copy, isBound(file) ? file : projFile)
    if (isBound(file)) toast(`项目已另存为：${file.label}`, 3400)
    else toast(`已导出项目文件：${file.label}`, 3200)
    return true
  } catch (error) {
    toast(`导出项目文件失败：${reason(error)}`, 3800, true)
    return false
  }
}

/** Saves the project as a new one, in a file that the user chooses. */
export function projExportFile(name?: string): Promise<boolean> {
  return inTurn(() => {
    commitTextInput()
    return covered(() => exportAs(name?.replace(/\s+/g, ' ').trim() || projDefaultName()))
  })
}
