/*
 * Brings a terrain file to `loadDEMFile`, whether it is dropped or chosen, and names the possible
 * formats in the panel and in the file input.
 */
import './source-panel.css'
import { $, setText } from './element'
import { onFilesChosen } from './files'
import type { DropLayer } from './incoming'
import { loadDEMFile } from './read-dem'
import { terrainEndings, terrainWords } from './terrain-formats'

/** Loads the first file that is dropped; terrain comes one at a time. */
export const terrainDrop: DropLayer = ({ dataTransfer }) => {
  const file = dataTransfer?.files[0]
  if (file) loadDEMFile(file)
  // False when the drop holds no file, such as dragged text.
  return !!file
}

export function startSourcePanel() {
  setText($('demFormats'), `支持 ${terrainWords}`)
  $<HTMLInputElement>('fileInput').accept = terrainEndings
  $('dropzone').addEventListener('click', () => $('fileInput').click())
  onFilesChosen('fileInput', ([file]) => loadDEMFile(file))
}
