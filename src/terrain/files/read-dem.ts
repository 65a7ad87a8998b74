/*
 * Turns a file the user brings into the current terrain. The ending in the file name decides
 * everything: it picks the reader, answers whether a file counts as terrain, and sends shapefile
 * parts off with a hint. Loading asks for the page first, then reads with a progress text, and
 * only then hands the result to the layer and tells the outcome.
 */
import type { Advice } from '../../core/input/brought'
import type { DEM } from '../../core/state/dem'
import { reason, toast } from '../../core/windows/messages'
import { hideLoading, showLoading, updateLoading } from '../../core/work/busy'
import { askingPage, landOn } from '../../core/work/landing'
import { assumedScale } from '../grid/ground-size'
import { setDEM } from '../layer/set-dem'
import { Reading } from '../read/read-progress'
import { terrainReader } from '../read/terrain-formats'

const SHAPEFILE_PARTS = ['shp', 'dbf', 'prj', 'shx']

async function readDEMFile(file: File, reading: Reading): Promise<DEM> {
  const extension = extensionOf(file)
  const read = terrainReader(extension)
  if (!read) throw new Error(`不支持的格式：.${extension}`)
  // Only the last ending goes, so "ridge.v2.tif" gives a terrain named "ridge.v2".
  return read(file, file.name.replace(/\.[^.]*$/, ''), reading)
}

function extensionOf(file: File): string {
  // A name without a dot comes back whole as its own extension; split yields at least one piece,
  // so the assertion holds.
  return file.name.split('.').at(-1)!.toLowerCase()
}

export const isTerrain = (file: File) => !!terrainReader(extensionOf(file))

export const adviseOnTerrain: Advice = (file) => {
  if (SHAPEFILE_PARTS.includes(extensionOf(file))) return '请用「导入 SHP」按钮'
  return isTerrain(file) ? '要单独拖进来' : undefined
}

/**
 * Loads an elevation file into the workbench, and tells how it went. `others` are words on files that came
 * with it.
 */
export async function loadDEMFile(file: File, others = '') {
  // Words about other files need time to read, so they stretch the message to 8 seconds whatever
  // the caller asked for.
  const tell = (text: string, ms: number, isError = false) =>
    toast([text, others].filter(Boolean).join('。'), others ? 8000 : ms, isError)
  if (SHAPEFILE_PARTS.includes(extensionOf(file))) {
    tell('请使用「导入 SHP」按钮，并同时选择 .shp 与 .dbf 文件', 3600)
    return
  }
  // Must be taken before the await below, so that it stands for the moment of asking, not for the
  // moment when reading ends.
  const page = askingPage()
  const text = `解析 ${file.name} …`
  const work = showLoading(text)
  try {
    const reading = new Reading((share) =>
      updateLoading(work, `${text} ${Math.round(share * 100)}%`),
    )
    const dem = await readDEMFile(file, reading)
    landOn(page, `「${file.name}」`, () => {
      setDEM(dem)
      // An invalid terrain has still gone through setDEM; only the success message is left out.
      if (!dem.valid) return
      const loaded = `已载入 ${dem.name}（${dem.cols} × ${dem.rows}）`
      const remarks = [...reading.remarks, ...(dem.isUnscaled ? [assumedScale(dem)] : [])]
      tell([loaded, ...remarks].join('，'), remarks.length ? 6000 : 2400)
    })
  } catch (error) {
    console.error(`Reading ${file.name} failed`, error)
    tell(`载入失败：${describe(error)}`, 4200, true)
  } finally {
    hideLoading(work)
  }
}

/** A grid that is too large for the memory fails with a text of the browser's. */
function describe(error: unknown): string {
  return error instanceof RangeError ? '内存不足，文件太大' : reason(error)
}
