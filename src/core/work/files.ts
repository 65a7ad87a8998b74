import { $, h } from '../markup/element'

export interface FileType {
  description: string
  accept: Record<string, string[]>
}

/** The file dialogs that some browsers have. */
interface Pickers {
  showSaveFilePicker?(options: {
    suggestedName: string
    types: FileType[]
  }): Promise<FileSystemFileHandle>
  showOpenFilePicker?(options: {
    types: FileType[]
    excludeAcceptAllOption: boolean
  }): Promise<FileSystemFileHandle[]>
}

export const pickers = window as Pickers

/** The answer of a dialog; `null` when the user cancelled it, nothing when there is none to use. */
export async function pick<T>(ask: (() => Promise<T>) | undefined): Promise<T | null | undefined> {
  try {
    return await ask?.()
  } catch (error) {
    if (error instanceof DOMException && error.name === 'AbortError') return null
    console.error('The file dialog failed', error)
    return undefined
  }
}

/** Replaces a file that the user has chosen. One that can't be written stays as it was. */
async function writeFile(file: FileSystemFileHandle, content: Blob | string) {
  const stream = await file.createWritable()
  try {
    await stream.write(content)
    await stream.close()
  } catch (error) {
    await stream.abort().catch(() => {})
    throw error
  }
}

const ofThisRun = new Set<string>()

/** An address for a file that is too large for a project. It lasts as long as the program runs. */
export function runAddress(file: Blob): string {
  const address = URL.createObjectURL(file)
  ofThisRun.add(address)
  return address
}

/** Whether an address still leads to its file: a project may hold one of an earlier run. */
export function isAlive(address: string): boolean {
  return ofThisRun.has(address)
}

/** How long a download's address stays, in milliseconds. */
const DOWNLOAD_TIME = 8000

/**
 * Hands a file to the platform, which puts it where downloads go and tells whether it got there. Who calls this
 * can only say that the download has begun.
 */
export function download(content: Blob, fileName: string) {
  const address = URL.createObjectURL(content)
  h('a', { href: address, download: fileName }).click()
  setTimeout(() => URL.revokeObjectURL(address), DOWNLOAD_TIME)
}

/** How a file that was saved is told of: one that `isThere`, or a download. */
export const savedAs = (isThere: boolean) => (isThere ? '已导出' : '已开始下载')

/**
 * Lets the user save a file: in a place of their choice, or as a download where no dialog can open. Answers how
 * to tell it; nothing when they changed their mind. Fails when the file can't be written there.
 */
export async function saveBlob(
  content: Blob,
  fileName: string,
  description: string,
  extension: string,
  mediaType: string,
): Promise<string | undefined> {
  const types = [{ description, accept: { [mediaType]: [`.${extension}`] } }]
  const ask = pickers.showSaveFilePicker
  const file = await pick(ask && (() => ask({ suggestedName: fileName, types })))
  if (file === null) return undefined
  if (file) await writeFile(file, content)
  else download(content, fileName)
  return savedAs(!!file)
}

/** Hands over what the user chooses in a file field of the page. */
export function onFilesChosen(id: string, take: (files: File[]) => void) {
  const chooser = $<HTMLInputElement>(id)
  chooser.addEventListener('change', () => {
    const files = [...(chooser.files ?? [])]
    // Choosing the same files again must count as a choice.
    chooser.value = ''
    if (files.length) take(files)
  })
}

/** A name for a file: what file systems refuse becomes a line. */
export function safeFileName(name: string): string {
  return name.replace(/[\\/:*?"<>|]/g, '_')
}
