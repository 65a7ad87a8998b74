import { blobOf } from '../app/bridge-types'
import { download, pick, pickers } from '../core/files'
import { boundFile, failure, stateOf } from './chosen-file'
import { nameOfFile, PROJ_EXT, type ProjectFile, projSafeName } from './current'
import { fileText } from './file-text'
import type { Taken } from './snapshot'

export const MEDIA_TYPE = 'application/json'
export const FILE_TYPES = [
  { description: 'Tolvane 项目文件', accept: { [MEDIA_TYPE]: [PROJ_EXT] } },
]

type Permission = { mode: 'readwrite' }

/** What browsers have beyond the types of the language. */
interface Handle extends FileSystemFileHandle {
  queryPermission?(wanted: Permission): Promise<PermissionState>
  requestPermission?(wanted: Permission): Promise<PermissionState>
}

async function mayWrite(handle: Handle): Promise<boolean> {
  const wanted: Permission = { mode: 'readwrite' }
  const state = (await handle.queryPermission?.(wanted)) ?? 'granted'
  if (state !== 'prompt') return state === 'granted'
  return (await handle.requestPermission?.(wanted)) === 'granted'
}

async function writeHandle(handle: Handle, taken: Taken) {
  if (!(await mayWrite(handle))) throw new Error('浏览器没有允许写入这个文件')
  const stream = await handle.createWritable()
  await stream.write(await blobOf(fileText(taken)))
  await stream.close()
}

/** Whether the file holds a state that may not be replaced. A file that is gone holds none. */
async function isOther(file: ProjectFile, known: number[] | undefined): Promise<boolean> {
  const state = known && (await stateOf(boundFile(file)).catch(() => undefined))
  return state !== undefined && !known!.includes(state)
}

async function writeByHost(taken: Taken, path: string, known?: number[]): Promise<boolean> {
  const { Tolvane } = window
  const text = fileText(taken)
  const answer = Tolvane?.writeProjectPieces
    ? await Tolvane.writeProjectPieces(path, () => text.next().value, known)
    : await Tolvane?.writeProjectFile([...text].join(''), path)
  if (answer && 'isOther' in answer) return false
  if (!answer?.ok) throw failure(answer)
  return true
}

/**
 * Writes a project to the file that it is bound to, without asking. False when the file holds a state
 * that is none of the known ones; fails with what to tell.
 */
export async function projWriteFile(
  taken: Taken,
  file: ProjectFile,
  known?: number[],
): Promise<boolean> {
  if (!file.handle) return writeByHost(taken, file.path ?? '', known)
  if (await isOther(file, known)) return false
  await writeHandle(file.handle, taken)
  return true
}

const lastPart = (path: string) => path.split(/[\\/]/).at(-1) ?? ''

/** Gives the project for the name that was chosen. */
type Make = (name: string) => Promise<Taken>

async function saveByHost(name: string, make: Make): Promise<ProjectFile | null> {
  const host = window.Tolvane!
  if (!host.chooseProjectPlace) return saveByOldHost(name, make)
  const place = await host.chooseProjectPlace(name)
  if ('canceled' in place) return null
  const { filePath: path, fileName: label } = place
  await writeByHost(await make(nameOfFile(label) || name), path)
  return { label, path }
}

/** It asks for the place when it has the whole text. */
async function saveByOldHost(name: string, make: Make): Promise<ProjectFile | null> {
  const text = [...fileText(await make(name))].join('')
  const answer = await window.Tolvane!.saveProjectFile(text, name)
  if ('canceled' in answer) return null
  if (!answer.ok) throw failure(answer)
  return { label: lastPart(answer.filePath), path: answer.filePath }
}

async function saveByHandle(name: string, handle: Handle, make: Make): Promise<ProjectFile> {
  await writeHandle(handle, await make(nameOfFile(handle.name) || name))
  return { label: handle.name, handle }
}

/**
 * Asks for a place and writes a project there. Where nobody can be asked, it is a download, which has
 * neither path nor handle. `null` when the user cancelled; fails with what to tell.
 */
export async function saveProjectAs(name: string, make: Make): Promise<ProjectFile | null> {
  if (window.Tolvane?.saveProjectFile) return saveByHost(name, make)
  const label = projSafeName(name) + PROJ_EXT
  const ask = pickers.showSaveFilePicker
  const handle = await pick(ask && (() => ask({ suggestedName: label, types: FILE_TYPES })))
  if (handle === null) return null
  if (handle) return saveByHandle(name, handle, make)
  download(await blobOf(fileText(await make(name)), MEDIA_TYPE), label)
  return { label }
}
