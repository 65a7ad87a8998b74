import { addUp, noSums } from '../../core/state/grid-stats'
import type { Box, Grid, WorkGrid } from '../../core/state/records'
import { cellWidth } from '../../terrain/grid/ground-size'

/** The window that holds all of a grid. */
export const wholeGrid = ({ cols, rows }: Grid): Box => ({
  x0: 0,
  y0: 0,
  x1: cols - 1,
  y1: rows - 1,
})

export const isWhole = ({ x0, y0, x1, y1 }: Box, { cols, rows }: Grid) =>
  !x0 && !y0 && x1 === cols - 1 && y1 === rows - 1

export interface Heights {
  n: number
  mn: number
  mx: number
  mean: number
}

/** The heights of a window; of the whole map those of its DEM, which the workbench shows, too. */
export function heightsOf(grid: WorkGrid, win: Box): Heights {
  if (isWhole(win, grid)) {
    const { min, max, mean, valid } = grid.dem
    return { n: valid, mn: min, mx: max, mean }
  }
  return cellHeights(grid, win)
}

/**
 * The heights of the cells in a window, or of every few of them in both directions. `area` is how much ground
 * they take beside other cells of the grid.
 */
export function cellHeights(
  grid: Grid,
  { x0, y0, x1, y1 }: Box,
  step = 1,
): Heights & { area: number } {
  const { data, cols } = grid
  const sums = noSums()
  for (let j = y0; j <= y1; j += step) {
    // Rows are equally high: their cells count by their width.
    const width = cellWidth(grid, j + 0.5)
    addUp(data!, j * cols + x0, j * cols + x1 + 1, Number.NaN, width, sums, step)
  }
  const { valid, min, max, sum, weight } = sums
  return { n: valid, mn: min, mx: max, mean: sum / weight, area: weight }
}
