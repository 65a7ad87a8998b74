import type { Grid } from '../../core/state/records'

/**
 * The height at a point between the cells: bilinear where all four around it are known, else that
 * of the cell at the point's rounded-down place, kept inside the grid. NaN where nothing is known.
 */
export function sampleGrid(grid: Grid, x: number, y: number): number {
  const { cols, rows } = grid
  const data = grid.data!
  const i = Math.floor(x)
  const j = Math.floor(y)
  const ci = i < 0 ? 0 : i < cols ? i : cols - 1
  const cj = j < 0 ? 0 : j < rows ? j : rows - 1
  const at = cj * cols + ci
  if (i < 0 || j < 0 || i >= cols - 1 || j >= rows - 1) return data[at]
  const fx = x - i
  const fy = y - j
  const north = data[at] + (data[at + 1] - data[at]) * fx
  const south = data[at + cols] + (data[at + cols + 1] - data[at + cols]) * fx
  const height = north + (south - north) * fy
  return height - height === 0 ? height : data[at]
}

/** The same, but beyond the edges of the grid nothing is known. */
export function heightAt(grid: Grid, x: number, y: number): number {
  const isInside = x >= 0 && y >= 0 && x <= grid.cols && y <= grid.rows
  return isInside ? sampleGrid(grid, x, y) : Number.NaN
}
