import { DEM, M_PER_DEG } from '../../core/state/dem'
import type { Extent } from '../../core/state/records'
import { GridValues } from './grid-values'
import { isInDegrees } from './read-extent'
import { eachLine, numberAt, skipGap, wordEnd } from './read-lines'
import type { Reading } from './read-progress'

/** The text that such a grid begins with. */
export const DSAA = /^\s*DSAA\b/

/** Stands where nothing is known. */
const BLANK = 1.70141e38

/** What follows the first word: size, range from west to east, from south to north, and of heights. */
const HEADER = 8

/** Turns rows that come from the south upside down. */
function fromNorth(data: Float32Array, cols: number): Float32Array {
  const turned = new Float32Array(data.length)
  for (let at = 0; at < data.length; at += cols) {
    turned.set(data.subarray(at, at + cols), data.length - at - cols)
  }
  return turned
}

/** Where the grid lies. Its header names the middles of the outer cells. */
function place([cols, rows, west, east, south, north]: number[]) {
  const stepX = (east - west) / (cols - 1)
  const stepY = (north - south) / (rows - 1)
  const extent: Extent = {
    xll: west - stepX / 2,
    yll: south - stepY / 2,
    xur: east + stepX / 2,
    yur: north + stepY / 2,
  }
  if (!isInDegrees(extent, stepX, stepY)) return { cellSize: stepX }
  return { ...extent, cellSize: stepY * M_PER_DEG, inDegrees: true }
}

/** Reads a text grid that begins with `DSAA`. */
export async function parseDSAA(text: Blob, name: string, reading: Reading): Promise<DEM> {
  const header: number[] = []
  let values: GridValues | undefined
  await eachLine(text, reading, (bytes, start, to) => {
    let at = skipGap(bytes, start, to)
    while (at < to && header.length < HEADER) {
      const end = wordEnd(bytes, at, to)
      const value = numberAt(bytes, at, end)
      if (Number.isFinite(value)) header.push(value)
      at = skipGap(bytes, end, to)
    }
    if (header.length < HEADER) return
    const isGrid = header.slice(0, 2).every((size) => size >= 2 && Number.isInteger(size))
    if (!isGrid) throw new Error('DSAA 格网的大小不对')
    values ??= new GridValues(header[0], header[1], BLANK)
    values.take(bytes, at, to)
  })
  const [cols, rows] = header
  if (!values) throw new Error('DSAA 格网的文件头不完整')
  values.finish()
  values.check(reading)
  const { grid } = values
  const placed = place(header)
  return new DEM(grid.cols, grid.rows, fromNorth(grid.finish(), grid.cols), {
    ...placed,
    cellSize: placed.cellSize * grid.dec,
    name: name || 'DSAA Grid',
    source: `DSAA Grid${grid.note(cols, rows)}`,
  })
}
