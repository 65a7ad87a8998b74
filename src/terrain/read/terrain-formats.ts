import type { DEM } from '../../core/state/dem'
import { parseASC } from './read-asc'
import { DSAA, parseDSAA } from './read-dsaa'
import { detectPngMode, loadImageBitmap, parsePNGImage } from './read-png'
import type { Reading } from './read-progress'
import { readTIFF } from './read-tiff'
import { parseXYZ } from './read-xyz'

/** Makes terrain of a file. `name` is that of the file without its ending. */
type Reader = (file: File, name: string, reading: Reading) => Promise<DEM>

interface TerrainFormat {
  /** How the names of its files end, in lower case. */
  endings: string[]
  /** What the user is told of it. Without, its files can be chosen, but nobody is promised anything. */
  words?: string
  read: Reader
}

const readTiff: Reader = (file, _, reading) => readTIFF(file, file.name, reading)

const readPoints: Reader = (file, name, reading) => parseXYZ(file, name, reading)

const GRID_HEAD = /^\s*ncols\s/im
/** Where the head of a grid is looked for. */
const HEAD_BYTES = 1 << 20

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

/** The elevation files that can be read. File dialog and hints say what stands here. */
const terrainFormats: TerrainFormat[] = [
  { endings: ['tif', 'tiff'], words: '.tif / .tiff（含 BigTIFF）', read: readTiff },
  { endings: ['asc', 'grd'], words: '.asc · .grd', read: readText },
  { endings: ['xyz', 'csv'], words: '.xyz · .csv', read: readPoints },
  { endings: ['txt'], words: '.txt', read: readText },
  { endings: ['png'], words: '.png', read: readPicture },
  { endings: ['img'], read: readPicture },
]

/** The endings as a file dialog takes them. */
export const terrainEndings = terrainFormats
  .flatMap(({ endings }) => endings.map((ending) => `.${ending}`))
  .join()

/** The formats in words for the user. */
export const terrainWords = terrainFormats.flatMap(({ words }) => words ?? []).join(' · ')

/** What reads files with this ending, if anything does. */
export const terrainReader = (ending: string): Reader | undefined =>
  terrainFormats.find(({ endings }) => endings.includes(ending))?.read
