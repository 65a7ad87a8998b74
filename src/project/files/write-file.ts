import {
  bytesOf,
  type Canceled,
  type ChosenPlace,
  type Failed,
  type WrittenFile,
} from '../../app/bridge-types'
import { download, type FileType, pick, pickers } from '../../core/work/files'
import { isBound, nameOfFile, PROJ_EXT, type ProjectFile, projSafeName } from '../workspace/current'
import type { Taken } from '../workspace/snapshot'
import { blobOf } from './browser-file'
import { boundFile, failure, stateOf } from './chosen-file'
import { fileText } from './file-text'

export const MEDIA_TYPE = 'application/json'
export const FILE_TYPES: FileType[] = [
  { description: 'Tolvane 项目文件', accept: { [MEDIA_TYPE]: [PROJ_EXT] } },
]

/** A kind of file that lessons are saved as. */
export interface FileKind {
  extension: string
  mediaType: string
  types: FileType[]
  /** How the host saves it. An older one only asks for the place when it has the whole text. */
  byHost(): {
    choose?(name: string): Promise<ChosenPlace | Canceled>
    saveWhole?(text: string, name: string): Promise<WrittenFile | Canceled | Failed>
  }
}

/** The text of a file, in pieces that are never all in memory. */
type Pieces = Generator<string>

const PROJECT: FileKind = {
  extension: PROJ_EXT,
  mediaType: MEDIA_TYPE,
  types: FILE_TYPES,
  byHost: () => ({
    choose: window.Tolvane?.chooseProjectPlace,
    saveWhole: window.Tolvane?.saveProjectFile,
  }),
}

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

async function writeHandle(handle: Handle, text: Pieces) {
  if (!(await mayWrite(handle))) throw new Error('浏览器没有允许写入这个文件')
  const stream = await handle.createWritable()
  try {
    for await (const bytes of bytesOf(text)) await stream.write(bytes)
    await stream.close()
  } catch (error) {
    // The old file stays.
    await stream.abort().catch(() => {})
    throw error
  }
}

/** Whether the file holds a state that may not be replaced. A file that is gone holds none. */
async function isOther(file: ProjectFile, known: number[] | undefined): Promise<boolean> {
  const state = known && (await stateOf(boundFile(file)).catch(() => undefined))
  return state !== undefined && !known!.includes(state)
}

async function writeByHost(text: Pieces, path: string, known?: number[]): Promise<boolean> {
  const { Tolvane } = window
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
  // After a browser that broke off, only its name may be left.
  if (!isBound(file)) throw new Error('浏览器忘了这个文件在哪里，请用「项目另存为」再选一次')
  if (!file.handle) return writeByHost(fileText(taken), file.path ?? '', known)
  if (await isOther(file, known)) return false
  await writeHandle(file.handle, fileText(taken))
  return true
}

const lastPart = (path: string) => path.split(/[\\/]/).at(-1) ?? ''

/** Gives the text of a file for the name and the place that were chosen. */
type Make = (name: string, file: ProjectFile) => Promise<Pieces>

type Host = Required<ReturnType<FileKind['byHost']>>

async function saveByHost(
  choose: Host['choose'],
  name: string,
  make: Make,
): Promise<ProjectFile | null> {
  const place = await choose(name)
  if ('canceled' in place) return null
  const { filePath: path, fileName: label } = place
  const file = { label, path }
  await writeByHost(await make(nameOfFile(label) || name, file), path)
  return file
}

async function saveByOldHost(save: Host['saveWhole'], name: string, make: Make) {
  const text = await make(name, { label: name })
  const answer = await save([...text].join(''), name)
  if ('canceled' in answer) return null
  if (!answer.ok) throw failure(answer)
  return { label: lastPart(answer.filePath), path: answer.filePath }
}

async function saveByHandle(name: string, handle: Handle, make: Make): Promise<ProjectFile> {
  const file = { label: handle.name, handle }
  await writeHandle(handle, await make(nameOfFile(handle.name) || name, file))
  return file
}

/**
 * Asks for a place and writes a file there. Where nobody can be asked, it is a download, which has
 * neither path nor handle. `null` when the user cancelled; fails with what to tell.
 */
export async function saveTextAs(
  kind: FileKind,
  name: string,
  make: Make,
): Promise<ProjectFile | null> {
  const { choose, saveWhole } = kind.byHost()
  if (choose) return saveByHost(choose, name, make)
  if (saveWhole) return saveByOldHost(saveWhole, name, make)
  const label = projSafeName(name) + kind.extension
  const ask = pickers.showSaveFilePicker
  const handle = await pick(ask && (() => ask({ suggestedName: label, types: kind.types })))
  if (handle === null) return null
  if (handle) return saveByHandle(name, handle, make)
  download(await blobOf(await make(name, { label }), kind.mediaType), label)
  return { label }
}

/** The same for a project, which is taken for the name that was chosen. */
export const saveProjectAs = (
  name: string,
  make: (name: string, file: ProjectFile) => Promise<Taken>,
) => saveTextAs(PROJECT, name, async (...chosen) => fileText(await make(...chosen)))
