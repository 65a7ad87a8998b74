import { type HandedFile, readBlob } from '../../app/bridge-types'
import { h } from '../../core/markup/element'
import { pick, pickers } from '../../core/work/files'
import { PROJ_EXT } from '../workspace/current'
import { boundFile, type ChosenFile, failure } from './chosen-file'
import { FILE_TYPES, MEDIA_TYPE } from './write-file'

/** A file that the host lets this program read and save. */
const atPlace = ({ fileName: label, filePath: path }: HandedFile) => boundFile({ label, path })

async function openByHost(): Promise<ChosenFile | null | undefined> {
  const host = window.Tolvane
  if (host?.chooseProjectFile) {
    const place = await host.chooseProjectFile()
    return 'canceled' in place ? null : atPlace(place)
  }
  const answer = await pick(host?.openProjectFile)
  if (!answer || 'canceled' in answer) return answer && null
  if (!answer.ok) throw failure(answer)
  return handedText(answer)
}

/** A file that an old host hands over as one text. */
const handedText = (given: { fileName: string; filePath: string; text: string }): ChosenFile => ({
  file: { label: given.fileName, path: given.filePath },
  read: async (take) => void take(given.text),
})

/** Hears of files that the user opens outside the program. */
export function onHandedFile(listener: (chosen: ChosenFile) => void) {
  const host = window.Tolvane
  if (host?.onProjectFile) host.onProjectFile((file) => listener(atPlace(file)))
  else host?.onOpenProject?.((project) => project.text && listener(handedText(project)))
}

async function openByHandle(): Promise<ChosenFile | null | undefined> {
  const ask = pickers.showOpenFilePicker
  const options = { types: FILE_TYPES, excludeAcceptAllOption: true }
  const handles = await pick(ask && (() => ask(options)))
  return handles ? boundFile({ label: handles[0].name, handle: handles[0] }) : handles
}

/** A file that can only be read: nobody knows its place on this computer. */
export const readOnly = (file: File): ChosenFile => ({
  file: { label: file.name },
  read: (take) => readBlob(file, take),
})

/** What browsers have beyond the types of the language. */
interface Dropped extends DataTransferItem {
  getAsFileSystemHandle?(): Promise<FileSystemHandle | null>
}

/**
 * A file that is dropped, to be asked for at once. Where host or browser tell its place, it can then be
 * saved, too, like one that is picked.
 */
export function droppedFile(item: Dropped, file: File): () => Promise<ChosenFile> {
  const host = window.Tolvane
  const asked = host ? undefined : item.getAsFileSystemHandle?.().catch(() => null)
  return async () => {
    const place = await host?.takeDroppedFile?.(file)
    if (place?.ok) return atPlace(place)
    const handle = await asked
    if (handle?.kind !== 'file') return readOnly(file)
    return boundFile({ label: file.name, handle: handle as FileSystemFileHandle })
  }
}

function openByChooser(): Promise<ChosenFile | null> {
  const chooser = h('input', { type: 'file', accept: `${PROJ_EXT},${MEDIA_TYPE}` })
  return new Promise((resolve) => {
    chooser.addEventListener('cancel', () => resolve(null))
    chooser.addEventListener('change', () => {
      const file = chooser.files?.[0]
      resolve(file ? readOnly(file) : null)
    })
    chooser.click()
  })
}

/** Lets the user choose a project file. `null` when they cancelled. */
export async function projPickOpenFile(): Promise<ChosenFile | null> {
  for (const open of [openByHost, openByHandle]) {
    const chosen = await open()
    if (chosen !== undefined) return chosen
  }
  return openByChooser()
}
