import { reason, toast } from '../../core/windows/messages'
import { type Busy, hideLoading, showLoading } from '../../core/work/busy'
import { savedAs } from '../../core/work/files'
import { commitTextInput } from '../../mapview/tools/text-input'
import { settleSingle } from '../../mapview/undo/history'
import { getCard } from '../stores/library-store'
import {
  isBound,
  type ProjectFile,
  projDefaultName,
  projFile,
  projId,
  projName,
  projNewId,
  projSafeName,
  setProject,
} from '../workspace/current'
import { inTurn } from '../workspace/turns'
import { isSameFile } from './chosen-file'
import { isSameName, isThere } from './home'
import { tellLeftHere } from './left-here'
import {
  copyWorkspace,
  keepProject,
  leaveFileOfOthers,
  noteInFile,
  recordToReplace,
  type SavedCopy,
  whyNot,
} from './save-in-place'
import { saveProjectAs } from './write-file'

/**
 * Whether what is saved in a file is a lesson of its own from then on: the open one has another file already.
 * Nobody knows where a download lies, so there the name tells.
 */
async function isOtherLesson(name: string, file: ProjectFile): Promise<boolean> {
  if (!isBound(file)) return !isSameName(name, projName)
  const home = projFile ?? (await getCard(projId).catch(() => undefined))?.file
  const isOther = !!home && isBound(home) && !(await isSameFile(home, file))
  return isOther && (await isThere(home)) !== false
}

async function recordFor(name: string, file: ProjectFile): Promise<{ id: string; name: string }> {
  // Files can't have every name.
  const own = projSafeName(name) === projSafeName(projName) ? projName || name : name
  return (await isOtherLesson(name, file)) ? { id: projNewId(), name: own } : recordToReplace(own)
}

async function exportAs(wanted: string): Promise<boolean> {
  let copy: SavedCopy | undefined
  let busy: Busy | undefined
  const make = async (name: string, file: ProjectFile) => {
    busy = showLoading('正在保存…')
    const record = await recordFor(name, file)
    copy = await copyWorkspace(record.name, record.id)
    return copy
  }
  try {
    const file = await saveProjectAs(wanted, make)
    if (!file || !copy) return false
    const { name, id } = copy.snapshot
    leaveFileOfOthers()
    const home = isBound(file) ? file : projFile
    await whyNot(keepProject(copy, home))
    setProject({ name, id, file: home })
    if (isBound(file)) await noteInFile(copy)
    const left = tellLeftHere()
    const done = isBound(file) ? '项目已另存为' : savedAs(false)
    toast(`${done}：${file.label}${left}`, left ? 7000 : 3400)
    return true
  } catch (error) {
    toast(`导出项目文件失败：${reason(error)}`, 3800, true)
    return false
  } finally {
    if (busy) hideLoading(busy)
  }
}

/** Saves the project in a file that the user chooses, and which it lives in from then on. */
export function projExportFile(name?: string): Promise<boolean> {
  return inTurn(() => {
    commitTextInput()
    settleSingle()
    return exportAs(name?.replace(/\s+/g, ' ').trim() || projDefaultName())
  })
}
