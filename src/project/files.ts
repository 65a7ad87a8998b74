import { h } from '../core/element'
import { download, pick, pickers, writeFile } from '../core/files'
import { nameOfFile, PROJ_EXT, type ProjectFile, projSafeName } from './current'
import type { Snapshot } from './records'

const MEDIA_TYPE = 'application/json'
const FILE_TYPES = [{ description: 'Tolvane 项目文件', accept: { [MEDIA_TYPE]: [PROJ_EXT] } }]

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

async function writeHandle(handle: Handle, text: string) {
  if (!(await mayWrite(handle))) throw new Error('浏览器没有允许写入这个文件')
  await writeFile(handle, text)
}

/** Writes a project to the file that it is bound to, without asking. Fails with what to tell. */
export async function projWriteFile(snapshot: Snapshot, { path, handle }: ProjectFile) {
  const text = JSON.stringify(snapshot)
  if (handle) return writeHandle(handle, text)
  const answer = await window.Tolvane?.writeProjectFile(text, path ?? '')
  if (!answer?.ok) throw new Error(answer?.error || '未知错误')
}

const lastPart = (path: string) => path.split(/[\\/]/).at(-1) ?? ''

/** Gives the project for the name that was chosen. */
type Make = (name: string) => Promise<Snapshot>

async function saveByHost(name: string, make: Make): Promise<ProjectFile | null> {
  const answer = await window.Tolvane!.saveProjectFile(JSON.stringify(await make(name)), name)
  if ('canceled' in answer) return null
  if (!answer.ok) throw new Error(answer.error || '未知错误')
  return { label: lastPart(answer.filePath), path: answer.filePath }
}

async function saveByHandle(name: string, handle: Handle, make: Make): Promise<ProjectFile> {
  await writeHandle(handle, JSON.stringify(await make(nameOfFile(handle.name) || name)))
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
  download(new Blob([JSON.stringify(await make(name))], { type: MEDIA_TYPE }), label)
  return { label }
}

/** A file that was chosen to be opened. */
export interface ChosenFile {
  text: string
  file: ProjectFile
}

async function openByHost(): Promise<ChosenFile | null | undefined> {
  const answer = await pick(window.Tolvane?.openProjectFile)
  if (!answer || 'canceled' in answer) return answer && null
  if (!answer.ok) throw new Error(answer.error || '未知错误')
  return { text: answer.text, file: { label: answer.fileName, path: answer.filePath } }
}

async function openByHandle(): Promise<ChosenFile | null | undefined> {
  const ask = pickers.showOpenFilePicker
  const options = { types: FILE_TYPES, excludeAcceptAllOption: true }
  const handles = await pick(ask && (() => ask(options)))
  if (!handles) return handles
  const [handle] = handles
  return { text: await (await handle.getFile()).text(), file: { label: handle.name, handle } }
}

function openByChooser(): Promise<ChosenFile | null> {
  const chooser = h('input', { type: 'file', accept: `${PROJ_EXT},${MEDIA_TYPE}` })
  return new Promise((resolve, reject) => {
    chooser.addEventListener('cancel', () => resolve(null))
    chooser.addEventListener('change', () => {
      const file = chooser.files?.[0]
      if (!file) return resolve(null)
      file.text().then((text) => resolve({ text, file: { label: file.name } }), reject)
    })
    chooser.click()
  })
}

/** Lets the user choose a project file. `null` when they cancelled; fails when it can't be read. */
export async function projPickOpenFile(): Promise<ChosenFile | null> {
  for (const open of [openByHost, openByHandle]) {
    const chosen = await open()
    if (chosen !== undefined) return chosen
  }
  return openByChooser()
}
