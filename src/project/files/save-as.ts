import { reason, toast } from '../../core/windows/messages'
import { type Busy, hideLoading, showLoading } from '../../core/work/busy'
import { commitTextInput } from '../../mapview/tools/text-input'
import { settleSingle } from '../../mapview/undo/history'
import {
  isBound,
  projDefaultName,
  projFile,
  projId,
  projName,
  projNewId,
  projSafeName,
  setProject,
} from '../workspace/current'
import { inTurn } from '../workspace/turns'
import {
  copyWorkspace,
  keepProject,
  noteInFile,
  type SavedCopy,
  showsRecord,
  whyNot,
} from './save-in-place'
import { saveProjectAs } from './write-file'

/**
 * The record of a project that is saved as a new one. One that lived in the library alone, and is there as
 * it is now, only gets its file: a second record would be the same once more.
 */
async function recordFor(name: string): Promise<string> {
  // Files can't have every name.
  const isSameName = projSafeName(name) === projSafeName(projName)
  const isThere = isSameName && !projFile && !!projId && (await showsRecord(projId))
  return isThere ? projId : projNewId()
}

async function exportAs(wanted: string): Promise<boolean> {
  let copy: SavedCopy | undefined
  let busy: Busy | undefined
  const make = async (name: string) => {
    busy = showLoading('正在保存…')
    copy = await copyWorkspace(name, await recordFor(name))
    return copy
  }
  try {
    const file = await saveProjectAs(wanted, make)
    if (!file || !copy) return false
    const { name, id } = copy.snapshot
    const home = isBound(file) ? file : projFile
    await whyNot(keepProject(copy, home))
    setProject({ name, id, file: home })
    if (isBound(file)) await noteInFile(copy)
    if (isBound(file)) toast(`项目已另存为：${file.label}`, 3400)
    else toast(`已导出项目文件：${file.label}`, 3200)
    return true
  } catch (error) {
    toast(`导出项目文件失败：${reason(error)}`, 3800, true)
    return false
  } finally {
    if (busy) hideLoading(busy)
  }
}

/** Saves the project as a new one, in a file that the user chooses. */
export function projExportFile(name?: string): Promise<boolean> {
  return inTurn(() => {
    commitTextInput()
    settleSingle()
    return exportAs(name?.replace(/\s+/g, ' ').trim() || projDefaultName())
  })
}
