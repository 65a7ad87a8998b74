import type { Box, Grid } from '../../core/state/records'
import { cellHeight, cellWidth } from '../grid/ground-size'

/** How steep a piece of ground is, in degrees. */
interface Slopes {
  /** NaN where no slope is known. */
  mean: number
  max: number
  /** The steepest cell; −1 where none is, as on level ground. */
  at: number
  /** Parts of the ground by area, together 1: below 5°, from 5°, from 15° and from 25° on. */
  shares: [flat: number, gentle: number, steep: number, sheer: number]
}

/** Degrees at which the classes begin. */
export const SLOPE_CLASSES = [5, 15, 25] as const

/** Metres beyond which a cell holds a whole mountainside, and steep ground seems gentle. */
const WIDEST = 500

/** Whether the slopes of a grid are those of the ground. */
export const showsSlopes = ({ cellSize }: Grid) => cellSize <= WIDEST

const DEGREES = 180 / Math.PI

const [GENTLE, STEEP, SHEER] = SLOPE_CLASSES.map((degrees) => Math.tan(degrees / DEGREES))

/** What is added up of slopes. */
interface Sums {
  /** Of angles in radians, each times the width of its cell. */
  angles: number
  steepest: number
  at: number
  /** The ground in each class, in widths of cells. */
  areas: number[]
}

/** Adds every second cell of a row. `width` and `height` are the metres that a cell takes. */
function addRow(
  { data, cols }: Grid,
  from: number,
  to: number,
  width: number,
  height: number,
  sums: Sums,
) {
  const heights = data!
  const { areas } = sums
  let { steepest, at: steepestAt } = sums
  let angles = 0
  // Angles add up where complex numbers are multiplied: one arctangent serves many cells.
  let [x, y] = [1, 0]
  for (let at = from; at <= to; at += 2) {
    const dx = (heights[at + 1] - heights[at - 1]) / (2 * width)
    const dy = (heights[at + cols] - heights[at - cols]) / (2 * height)
    const steepness = Math.sqrt(dx * dx + dy * dy) + 0 * heights[at]
    if (Number.isNaN(steepness)) continue
    const turned = x - y * steepness
    y += x * steepness
    x = turned
    if (x <= 0) {
      angles += Math.atan2(y, x)
      x = 1
      y = 0
    }
    if (steepness > steepest) {
      steepest = steepness
      steepestAt = at
    }
    areas[steepness < STEEP ? (steepness < GENTLE ? 0 : 1) : steepness < SHEER ? 2 : 3] += width
  }
  sums.angles += width * (angles + Math.atan2(y, x))
  sums.steepest = steepest
  sums.at = steepestAt
}

/** Takes every second row and column; cells beside missing ones don't count. */
function measure(grid: Grid, { x0, y0, x1, y1 }: Box): Slopes {
  const { cols, rows } = grid
  const [left, right] = [Math.max(1, x0), Math.min(cols - 2, x1)]
  const sums = { angles: 0, steepest: 0, at: -1, areas: [0, 0, 0, 0] }
  for (let j = Math.max(1, y0); j <= Math.min(rows - 2, y1); j += 2) {
    // Rows are equally high: their cells count by their width.
    const width = cellWidth(grid, j + 0.5)
    addRow(grid, j * cols + left, j * cols + right, width, cellHeight(grid), sums)
  }
  const { angles, steepest, at, areas } = sums
  const area = areas.reduce((sum, part) => sum + part)
  return {
    mean: (angles / area) * DEGREES,
    max: Math.atan(steepest) * DEGREES,
    at,
    shares: areas.map((part) => part / (area || 1)) as Slopes['shares'],
  }
}

const known = new WeakMap<Grid, Slopes>()

/** The slopes of a grid, or of a box of its cells: whoever names a slope takes it from here. */
export function slopesOf(grid: Grid, box?: Box): Slopes {
  if (box) return measure(grid, box)
  const slopes = known.get(grid) ?? measure(grid, { x0: 0, y0: 0, x1: grid.cols, y1: grid.rows })
  known.set(grid, slopes)
  return slopes
}
