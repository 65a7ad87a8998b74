/*
 * Turns a file into the terrain of the workbench. The extension picks a reader, for some text
 * files the content has the last word, and the resulting `DEM` goes to `setDEM` by way of
 * `landOn`. One `Reading` goes along to the readers that use it: it carries progress out to the
 * loading display and collects remarks for the final message. What a reader throws ends as a
 * message, not as a rejection.
 */
import { hideLoading, showLoading, updateLoading } from './busy'
import type { DEM } from './dem'
import { askingPage, landOn } from './landing'
import { reason, toast } from './messages'
import { parseASC } from './read-asc'
import { DSAA, parseDSAA } from './read-dsaa'
import { detectPngMode, loadImageBitmap, parsePNGImage } from './read-png'
import { Reading } from './read-progress'
import { readTIFF } from './read-tiff'
import { parseXYZ } from './read-xyz'
import { setDEM } from './set-dem'

type Reader = (file: File, baseName: string, reading: Reading) => Promise<DEM>

/**
 * The `m` flag lets `ncols` start any line of the head, not just the first.
 */
const GRID_HEAD = /^\s*ncols\s/im
/** Where the head of a grid is looked for. */
const HEAD_BYTES = 1 << 20

/**
 * Gets the full file name, whereas the other readers get it without its extension.
 */
const readTiff: Reader = (file, _, reading) => readTIFF(file, file.name, reading)

const readPoints: Reader = (file, name, reading) => parseXYZ(file, name, reading)

/**
 * These extensions don't settle the format, so the content does: the DSAA mark is tried first,
 * then `ncols`, and whatever has neither is read as points.
 */
const readText: Reader = async (file, name, reading) => {
  const head = await file.slice(0, HEAD_BYTES).text()
  if (DSAA.test(head)) return parseDSAA(file, name, reading)
  const isGrid = GRID_HEAD.test(head)
  return isGrid ? parseASC(file, name, reading) : parseXYZ(file, name, reading)
}

const readPicture: Reader = async (file, name) => {
  const pixels = await loadImageBitmap(file)
  return parsePNGImage(pixels, detectPngMode(pixels), name)
}

const READERS: Record<string, Reader> = {
  tif: readTiff,
  tiff: readTiff,
  asc: readText,
  txt: readText,
  grd: readText,
  xyz: readPoints,
  csv: readPoints,
  png: readPicture,
  img: readPicture,
}

const SHAPEFILE_PARTS = ['shp', 'dbf', 'prj', 'shx']

async function readDEMFile(file: File, reading: Reading): Promise<DEM> {
  const extension = extensionOf(file)
  const read = READERS[extension]
  if (!read) throw new Error(`不支持的格式：.${extension}`)
  // Only the last extension goes: `a.b.asc` becomes `a.b`.
  return read(file, file.name.replace(/\.[^.]*$/, ''), reading)
}

function extensionOf(file: File): string {
  // A name without a dot comes back whole, in lower case, and so is refused as an unknown format
  // unless it equals a known extension.
  return file.name.split('.').at(-1)!.toLowerCase()
}

/** Loads an elevation file into the workbench, and tells how it went. */
export async function loadDEMFile(file: File) {
  if (SHAPEFILE_PARTS.includes(extensionOf(file))) {
    toast('请使用「导入 SHP 边界」按钮，并同时选择 .shp 与 .dbf 文件', 3600, true)
    return
  }
  // Taken before the first `await`, so `landOn` gets the page as it was when loading began.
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
      if (!dem.valid) return
      const loaded = `已载入 ${dem.name}（${dem.cols} × ${dem.rows}）`
      toast([loaded, ...reading.remarks].join('，'), reading.remarks.length ? 6000 : 2400)
    })
  } catch (error) {
    console.error(`Reading ${file.name} failed`, error)
    toast(`载入失败：${describe(error)}`, 4200, true)
  } finally {
    hideLoading(work)
  }
}

/** A grid that is too large for the memory fails with a text of the browser's. */
function describe(error: unknown): string {
  // Typed arrays that can't be allocated throw a `RangeError`.
  return error instanceof RangeError ? '内存不足，文件太大' : reason(error)
}
