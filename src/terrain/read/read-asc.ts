/*
 * Turns a text grid with `key number` header lines into a DEM. Lines go to the header until both
 * sizes are known and a line comes that is no header line; from there on, all go to GridValues,
 * which fills a grid that may shrink the source. The place is worked out last, from the source's
 * size and steps, and the cell size is then scaled to the shrunk grid.
 */
import { DEM, M_PER_DEG } from '../../core/state/dem'
import type { Extent } from '../../core/state/records'
import { GridValues } from './grid-values'
import { isInDegrees } from './read-extent'
import { eachLine, numberAt, skipGap, wordAt, wordEnd } from './read-lines'
import type { Reading } from './read-progress'

const KEYS = [
  'ncols',
  'nrows',
  'xllcorner',
  'yllcorner',
  'xllcenter',
  'yllcenter',
  'cellsize',
  'nodata_value',
  'nodatavalue',
  'dx',
  'dy',
] as const

type Header = Partial<Record<(typeof KEYS)[number], number>>

/** Reads `key number`; false for any other line. */
function takeHeaderLine(header: Header, bytes: Uint8Array, from: number, to: number): boolean {
  const end = wordEnd(bytes, from, to)
  const key = KEYS.find((name) => name === wordAt(bytes, from, end).toLowerCase())
  const at = skipGap(bytes, end, to)
  const value = numberAt(bytes, at, wordEnd(bytes, at, to))
  if (!key || !Number.isFinite(value)) return false
  header[key] = value
  return true
}

/** Where the grid lies, when its header speaks of degrees, and the size of a cell in metres. */
function place(header: Header, cols: number, rows: number) {
  // `||` also passes over a size of 0. The fallback of 30 is wider than isInDegrees allows, so a
  // grid without a step in x never counts as degrees.
  const stepX = header.cellsize || header.dx || 30
  const stepY = header.cellsize || header.dy || stepX
  // A centre is moved half a cell outwards: 118 with cells of 0.01 gives 117.995. With neither key
  // the edge is NaN, which fails the comparisons in isInDegrees, so no extent is returned.
  const xll = header.xllcorner ?? (header.xllcenter ?? Number.NaN) - stepX / 2
  const yll = header.yllcorner ?? (header.yllcenter ?? Number.NaN) - stepY / 2
  const extent: Extent = { xll, yll, xur: xll + cols * stepX, yur: yll + rows * stepY }
  const isUnscaled = !header.cellsize && !header.dx
  if (!isInDegrees(extent, stepX, stepY)) return { cellSize: stepX, isUnscaled }
  return { ...extent, cellSize: stepY * M_PER_DEG, inDegrees: true }
}

/** Reads an ESRI ASCII grid. */
export async function parseASC(text: Blob, name: string, reading: Reading): Promise<DEM> {
  const header: Header = {}
  let values: GridValues | undefined
  await eachLine(text, reading, (bytes, start, to) => {
    const from = skipGap(bytes, start, to)
    if (from === to) return
    if (!values) {
      if (takeHeaderLine(header, bytes, from, to)) return
      // Titles and other unknown lines are passed over while a size is still unknown.
      if (header.ncols === undefined || header.nrows === undefined) return
      values = new GridValues(...size(header), missingOf(header))
    }
    values.take(bytes, from, to)
  })
  const [cols, rows] = size(header)
  if (!values) throw new Error('ASC 文件没有数据段')
  values.finish()
  values.check(reading)
  const { grid } = values
  const placed = place(header, cols, rows)
  // Each cell spans `dec` source cells: 12000 × 12000 cells of 25 m become 6000 × 6000 of 50 m.
  return new DEM(grid.cols, grid.rows, grid.finish(), {
    ...placed,
    cellSize: placed.cellSize * grid.dec,
    nodata: missingOf(header),
    name: name || 'ASC Grid',
    source: `ESRI ASCII Grid${grid.note(cols, rows)}`,
  })
}

function size({ ncols, nrows }: Header): [cols: number, rows: number] {
  const cols = Math.trunc(ncols ?? 0)
  const rows = Math.trunc(nrows ?? 0)
  if (cols < 1 || rows < 1) throw new Error('ASC 头部缺少 ncols / nrows')
  return [cols, rows]
}

/**
 * `??` keeps a mark of 0, which `||` would replace with -9999.
 */
function missingOf(header: Header): number {
  return header.nodata_value ?? header.nodatavalue ?? -9999
}
