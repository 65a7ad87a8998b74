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

/** Takes every second row and column; cells beside missing ones don't count. */
function measure(grid: Grid, { x0, y0, x1, y1 }: Box): Slopes {
  const { cols, rows } = grid
  const data = grid.data!
  const down = 2 * cellHeight(grid)
  const [left, right] = [Math.max(1, x0), Math.min(cols - 2, x1)]
  const areas = [0, 0, 0, 0]
  let sum = 0
  let steepest = 0
  let steepestAt = -1
  for (let j = Math.max(1, y0); j <= Math.min(rows - 2, y1); j += 2) {
    // Rows are equally high: their cells count by their width.
    const width = cellWidth(grid, j + 0.5)
    for (let at = j * cols + left; at <= j * cols + right; at += 2) {
      const dx = (data[at + 1] - data[at - 1]) / (2 * width)
      const dy = (data[at + cols] - data[at - cols]) / down
      const steepness = Math.sqrt(dx * dx + dy * dy) + 0 * data[at]
      if (Number.isNaN(steepness)) continue
      sum += width * Math.atan(steepness)
      if (steepness > steepest) {
        steepest = steepness
        steepestAt = at
      }
      areas[steepness < STEEP ? (steepness < GENTLE ? 0 : 1) : steepness < SHEER ? 2 : 3] += width
    }
  }
  const area = areas[0] + areas[1] + areas[2] + areas[3]
  return {
    mean: (sum / area) * DEGREES,
    max: Math.atan(steepest) * DEGREES,
    at: steepestAt,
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
