import { inMetres } from '../../core/basics/numbers'
import { type DEM, M_PER_DEG } from '../../core/state/dem'
import type { Box, Cell, Extent, Grid, Segment } from '../../core/state/records'

/** Cells that can be measured. */
type Ground = Pick<Grid, 'cols' | 'rows' | 'cellSize' | 'dem'>

const RAD = Math.PI / 180

/** The degrees that cells are steps of; nothing where all are square on the ground. */
const degreesOf = ({ dem }: Ground): Extent | null => (dem?.inDegrees ? dem.geoInfo() : null)

/** Metres from west to east that a cell takes at a height of the grid: less towards the poles. */
export function cellWidth(ground: Ground, y: number): number {
  const geo = degreesOf(ground)
  if (!geo) return ground.cellSize
  const step = ((geo.xur - geo.xll) / ground.cols) * M_PER_DEG
  return step * ground.dem!.narrowing(y / ground.rows)
}

/** Metres from north to south that a cell takes. */
export function cellHeight(ground: Ground): number {
  const geo = degreesOf(ground)
  return geo ? ((geo.yur - geo.yll) / ground.rows) * M_PER_DEG : ground.cellSize
}

/** A box of cells on the ground. */
export interface GroundSize {
  /** Metres, halfway up. */
  width: number
  height: number
  /** Square metres. */
  area: number
}

/** The ground that a box takes, else all of it. */
export function groundSize(
  ground: Ground,
  { x0, y0, x1, y1 }: Box = { x0: 0, y0: 0, x1: ground.cols, y1: ground.rows },
): GroundSize {
  const width = Math.abs(x1 - x0) * cellWidth(ground, (y0 + y1) / 2)
  const height = Math.abs(y1 - y0) * cellHeight(ground)
  const geo = degreesOf(ground)
  if (!geo) return { width, height, area: width * height }
  const [one, other] = [y0, y1].map((y) => Math.sin(ground.dem!.latitudeAt(y / ground.rows) * RAD))
  const step = ((geo.xur - geo.xll) / ground.cols) * M_PER_DEG
  const area = Math.abs(x1 - x0) * step * Math.abs(one - other) * (M_PER_DEG / RAD)
  return { width, height, area }
}

/** All of a terrain. */
export const terrainSize = (dem: DEM): GroundSize =>
  groundSize({ cols: dem.cols, rows: dem.rows, cellSize: dem.cellSize, dem })

/** What is said of terrain whose cells have no known size. */
export const assumedScale = ({ cellSize }: DEM) => `没有比例尺，按每格 ${inMetres(cellSize)} 估算`

/** Stands after every length, area and slope of terrain whose cells have no known size. */
export const ifAssumed = (dem: DEM | undefined) => (dem?.isUnscaled ? '（估算）' : '')

/**
 * The ground under a line that is straight on the map: its metres, and `steps` + 1 places on it, from one
 * end to the other, that lie equally far apart on the ground.
 */
export function alongGround(
  ground: Ground,
  { ax, ay, bx, by }: Segment,
  steps: number,
): { length: number; places: Cell[] } {
  const [dx, dy] = [(bx - ax) / steps, (by - ay) / steps]
  const down = dy * cellHeight(ground)
  /** Metres from the first end to the end of each piece. */
  const ends = [0]
  for (let n = 0; n < steps; n++) {
    ends.push(ends[n] + Math.hypot(dx * cellWidth(ground, ay + (n + 0.5) * dy), down))
  }
  const length = ends[steps]
  let piece = 0
  const places = Array.from({ length: steps + 1 }, (_, n) => {
    const metres = (n / steps) * length
    while (piece < steps - 1 && ends[piece + 1] < metres) piece++
    const share = (metres - ends[piece]) / (ends[piece + 1] - ends[piece] || 1)
    const pieces = Math.min(steps, piece + share)
    return { x: ax + pieces * dx, y: ay + pieces * dy }
  })
  return { length, places }
}
