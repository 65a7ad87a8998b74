import './source-panel.css'
import { $ } from './element'
import { onFilesChosen } from './files'
import type { DropLayer } from './incoming'
import { loadDEMFile } from './read-dem'

/** Loads the first file that is dropped; terrain comes one at a time. */
export const terrainDrop: DropLayer = ({ dataTransfer }) => {
  const file = dataTransfer?.files[0]
  if (file) loadDEMFile(file)
  return !!file
}

export function startSourcePanel() {
  $('dropzone').addEventListener('click', () => $('fileInput').click())
  onFilesChosen('fileInput', ([file]) => loadDEMFile(file))
}
