import './source-panel.css'
import type { DropLayer } from './drop'
import { $ } from './element'
import { loadDEMFile } from './read-dem'

/** Loads the first file that is dropped; terrain comes one at a time. */
export const terrainDrop: DropLayer = {
  name: 'terrain file',
  drop(event) {
    const file = event.dataTransfer?.files[0]
    if (file) loadDEMFile(file)
    return !!file
  },
}

export function startSourcePanel() {
  const chooser = $<HTMLInputElement>('fileInput')
  $('dropzone').addEventListener('click', () => chooser.click())
  chooser.addEventListener('change', () => {
    const file = chooser.files?.[0]
    // Choosing the same file again must count as a choice.
    chooser.value = ''
    if (file) loadDEMFile(file)
  })
}
