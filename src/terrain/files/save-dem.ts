/*
 * Exports the current terrain to a file. The format chosen in the page is looked up in one table,
 * whose entry makes the Blob, and its key becomes the file ending. One busy message spans both
 * writing and saving, and is taken down however they end.
 */
import { fmt } from '../../core/basics/numbers'
import { $ } from '../../core/markup/element'
import type { DEM } from '../../core/state/dem'
import { S } from '../../core/state/state'
import { reason, toast } from '../../core/windows/messages'
import { type Busy, hideLoading, showLoading, updateLoading } from '../../core/work/busy'
import { safeFileName, saveBlob } from '../../core/work/files'
import { demToASCBlob, demToGeoTIFF } from './write-dem'

interface Format {
  name: string
  description: string
  write(dem: DEM, work: Busy): Promise<Blob>
}

const FORMATS: Record<string, Format> = {
  tif: { name: 'GeoTIFF', description: 'GeoTIFF 高程', write: (dem) => demToGeoTIFF(dem) },
  asc: {
    name: 'ASC',
    description: 'ESRI ASCII Grid',
    // Shares the busy handle with saveDEM, so progress replaces the text of the message already
    // shown; a share of 0.25 reads as 25%.
    write: (dem, work) =>
      demToASCBlob(dem, (share) =>
        updateLoading(work, `正在生成 ASC… ${Math.round(share * 100)}%`),
      ),
  },
}

/** The terrain's name without the ending it came with. */
function fileNameOf({ name }: DEM): string {
  return safeFileName(name.replace(/\.tiff?$/i, ''))
}

/** Saves the current layer's terrain in the format chosen. */
async function saveDEM() {
  // Held in a constant across the awaits: a layer change meanwhile can't mix two terrains in one
  // file.
  const { dem } = S
  if (!dem) {
    toast('请先载入 DEM', 2400)
    return
  }
  // The values of the select must be keys of FORMATS, or the destructuring below throws before any
  // busy message is up.
  const extension = $<HTMLSelectElement>('demFmt').value
  const { name, description, write } = FORMATS[extension]
  const fileName = `${fileNameOf(dem)}.${extension}`
  const work = showLoading(`正在生成 ${name}…`)
  try {
    const file = await write(dem, work)
    const saved = await saveBlob(file, fileName, description, extension, file.type)
    // Without a result from saving there is nothing to announce; the finally block still runs.
    if (!saved) return
    const size = fmt(file.size / 1048576)
    toast(`${saved} ${fileName}（${size} MB），可随时用「选择 DEM 文件」导回`)
  } catch (error) {
    console.error('Saving the terrain failed', error)
    toast(`导出失败：${reason(error)}`, 4200, true)
  } finally {
    hideLoading(work)
  }
}

export function startSaveDem() {
  $('btnSaveDEM').addEventListener('click', saveDEM)
}
