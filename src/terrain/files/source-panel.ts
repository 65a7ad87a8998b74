import type { DropLayer } from '../../core/input/incoming'
import { $, setText } from '../../core/markup/element'
import { onFilesChosen } from '../../core/work/files'
import { terrainEndings, terrainWords } from '../read/terrain-formats'
import { loadDEMFile } from './read-dem'

/** Loads the first file that is dropped; terrain comes one at a time. */
export const terrainDrop: DropLayer = ({ dataTransfer }) => {
  const file = dataTransfer?.files[0]
  if (file) loadDEMFile(file)
  return !!file
}

export function startSourcePanel() {
  setText($('demFormats'), `支持 ${terrainWords}`)
  $<HTMLInputElement>('fileInput').accept = terrainEndings
  $('dropzone').addEventListener('click', () => $('fileInput').click())
  onFilesChosen('fileInput', ([file]) => loadDEMFile(file))
}
