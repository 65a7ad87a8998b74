/*
 * Connects the ways a terrain file comes in, by drop or by the file dialog, to the loader, and
 * shows which formats can be read.
 */
import { type Brought, besides, tellLeftOut } from '../../core/input/brought'
import { $, setText } from '../../core/markup/element'
import { toast } from '../../core/windows/messages'
import { onFilesChosen } from '../../core/work/files'
import { terrainEndings, terrainWords } from '../read/terrain-formats'
import { isTerrain, loadDEMFile } from './read-dem'

/** Loads the first terrain that is dropped, and names what came with it. */
export function loadFirstTerrain(brought: Brought): boolean {
  // With no readable terrain the first file is taken anyway, so that loadDEMFile can say why it
  // won't do.
  const file = brought.files.find(isTerrain) ?? brought.files[0]
  const others = tellLeftOut(besides(brought, file ? [file] : []))
  if (file) loadDEMFile(file, others)
  else if (others) toast(others, 4200, true)
  // True as soon as something was loaded or said, even when no file was among what was dropped.
  return !!file || !!others
}

export function startSourcePanel() {
  setText($('demFormats'), `支持 ${terrainWords}`)
  $<HTMLInputElement>('fileInput').accept = terrainEndings
  $('dropzone').addEventListener('click', () => $('fileInput').click())
  onFilesChosen('fileInput', ([file]) => loadDEMFile(file))
}
