import { readText } from '../../core/basics/read-text'
import { findColumns } from '../../core/basics/table-columns'
import { DEM, M_PER_DEG } from '../../core/state/dem'
import { isInDegrees } from './read-extent'
import { eachLine, numberAt, skipBlanks } from './read-lines'
import type { Reading } from './read-progress'

const NODATA = -9999
/** Lower than any ground: programs have many such numbers for missing heights. */
const TOO_LOW = -12000
/** Coordinates this close belong to the same column or row. */
const SAME = 1e-6
/** A lattice with a larger share of holes isn't taken for one. */
const EMPTIEST = 4

const FEED = 10
const BLANK = 32
const COMMA = 44
const HASH = 35
const SLASH = 47

interface Points {
  x: number[]
  y: number[]
  z: number[]
}

const isLetter = (byte: number) => (byte | 32) >= 97 && (byte | 32) <= 122

function countCommas(bytes: Uint8Array, from: number, to: number): number {
  let count = 0
  for (let n = from; n < to; n++) if (bytes[n] === COMMA) count++
  return count
}

/** The columns of longitude or x, latitude or y, and height. */
type Columns = [x: number, y: number, z: number]

/** The columns as a line names them. */
function columnsIn(text: string): Columns | undefined {
  const line = text.replace(/^[\s#/]+|"/g, '')
  const cells = line.split(',')
  const { lon, lat, height } = findColumns(cells.length > 2 ? cells : line.trim().split(/\s+/))
  if (lon < 0 || lat < 0) return undefined
  // Heights have many names, and stand behind the place.
  return [lon, lat, height < 0 ? Math.max(lon, lat) + 1 : height]
}

/** Bytes in which a heading ends. */
const HEAD_BYTES = 4096

/** The columns as the heading names them, which may stand below a title. */
async function readHeading(text: Blob): Promise<Columns | undefined> {
  const bytes = new Uint8Array(await text.slice(0, HEAD_BYTES).arrayBuffer())
  // A letter cut in two would make the encoding another one.
  const end = bytes.lastIndexOf(FEED)
  const lines = readText(end < 0 ? bytes : bytes.subarray(0, end)).split('\n')
  return lines.map(columnsIn).find((columns) => columns)
}

/** Collects the points of a text whose fields are split by blanks or, from the first such line on, commas. */
async function readPoints(text: Blob, reading: Reading): Promise<Points> {
  const points: Points = { x: [], y: [], z: [] }
  const heading = await readHeading(text)
  const [x, y, z] = heading ?? [0, 1, 2]
  const fields = new Float64Array(Math.max(x, y, z) + 1)
  let byCommas = false
  await eachLine(text, reading, (bytes, start, to) => {
    let at = skipBlanks(bytes, start, to)
    const first = bytes[at]
    if (at === to || first === HASH || first === SLASH) return
    // Below a heading, points may have names.
    if (!heading && isLetter(first)) return
    byCommas ||= countCommas(bytes, at, to) >= 2
    for (let n = 0; n < fields.length; n++) {
      at = skipBlanks(bytes, at, to)
      let end = at
      while (end < to && (byCommas ? bytes[end] !== COMMA : bytes[end] > BLANK)) end++
      fields[n] = numberAt(bytes, at, end)
      at = end + 1
    }
    if (!Number.isFinite(fields[x] + fields[y] + fields[z])) return
    points.x.push(fields[x])
    points.y.push(fields[y])
    points.z.push(fields[z])
  })
  return points
}

/** The lines of a lattice along one axis: how many, and the first value of the outer ones. */
function latticeLines(values: number[]) {
  const sorted = Float64Array.from(new Set(values)).sort()
  const first = sorted[0]
  let last = first
  let count = 1
  for (const value of sorted) {
    if (value - last <= SAME) continue
    last = value
    count++
  }
  return { first, last, count }
}

/** Reads a list of points that lie on a lattice, which may have holes. */
export async function parseXYZ(text: Blob, name: string, reading: Reading): Promise<DEM> {
  const { x, y, z } = await readPoints(text, reading)
  if (z.length < 9) throw new Error('未解析到有效的 XYZ 点（至少需要 3×3 个点）')
  const across = latticeLines(x)
  const down = latticeLines(y)
  const cols = across.count
  if (cols < 2) throw new Error('XYZ 数据只有一列，不能生成地形')
  const rows = down.count
  if (rows < 2) throw new Error('XYZ 数据行数不足')
  if (cols * rows > z.length * EMPTIEST) throw new Error('XYZ 点没有排成规则格网，请先插值成格网')

  const dx = (across.last - across.first) / (cols - 1)
  const dy = (down.last - down.first) / (rows - 1)
  const data = new Float32Array(cols * rows).fill(Number.NaN)
  for (let n = 0; n < z.length; n++) {
    const i = Math.round((x[n] - across.first) / dx)
    const j = Math.round((down.last - y[n]) / dy)
    data[j * cols + i] = z[n] === NODATA || z[n] < TOO_LOW ? Number.NaN : z[n]
  }
  const extent = { xll: across.first, yll: down.first, xur: across.last, yur: down.last }
  const placed = isInDegrees(extent, dx, dy)
    ? { ...extent, cellSize: dy * M_PER_DEG, inDegrees: true }
    : { cellSize: Math.min(dx, dy) }
  const about = { nodata: NODATA, name: name || 'XYZ Grid', source: 'XYZ 点集' }
  return new DEM(cols, rows, data, { ...about, ...placed })
}
