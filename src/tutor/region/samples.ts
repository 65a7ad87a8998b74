import type { Box, Grid } from '../../core/state/records'
import { cellWidth } from '../../terrain/grid/ground-size'

/** Samples on the longer side of a window. Forms are found in these, figures in all cells. */
const SAMPLES = 120

/** A coarse copy of a window. */
export interface Samples {
  heights: Float32Array
  /** How much ground each of them stands for, beside the others. */
  areas: Float32Array
  step: number
  ds: number
  cw: number
  ch: number
}

export function takeSamples(grid: Grid, { x0, y0, x1, y1 }: Box): Samples {
  const step = Math.max(1, Math.round(Math.max(x1 - x0, y1 - y0) / SAMPLES))
  const cw = Math.floor((x1 - x0) / step) + 1
  const ch = Math.floor((y1 - y0) / step) + 1
  const heights = Float32Array.from({ length: cw * ch }, (_, n) => {
    const [i, j] = [n % cw, Math.floor(n / cw)]
    return grid.data![(y0 + j * step) * grid.cols + x0 + i * step]
  })
  // Rows are equally high.
  const widths = Array.from({ length: ch }, (_, j) => cellWidth(grid, y0 + j * step + 0.5))
  const areas = heights.map((_, n) => widths[Math.floor(n / cw)])
  return { heights, areas, step, ds: (grid.cellSize || 1) * step, cw, ch }
}

/** Where a sample lies: from -1 to 1 over the window. */
export const placeOf = ({ cw, ch }: Samples, at: number) => ({
  x: (2 * (at % cw)) / (cw - 1) - 1,
  y: (2 * Math.floor(at / cw)) / (ch - 1) - 1,
})

/** Mean curvature in metres a square metre: above 0 for ridges and tops, below for hollows. */
export function curvature({ heights, cw, ch, ds }: Samples): number {
  let sum = 0
  let count = 0
  for (let j = 1; j < ch - 1; j++) {
    for (let at = j * cw + 1; at < (j + 1) * cw - 1; at++) {
      const around = heights[at - 1] + heights[at + 1] + heights[at - cw] + heights[at + cw]
      const bend = 4 * heights[at] - around
      if (Number.isNaN(bend)) continue
      sum += bend
      count++
    }
  }
  return count ? sum / count / ds ** 2 : 0
}

/** Contour lines that a kilometre crosses, along all rows and columns of samples. */
export function lineDensity({ heights, cw, ch, ds }: Samples, interval: number): number {
  if (!interval) return 0
  const band = (at: number) => Math.floor(heights[at] / interval)
  let crossed = 0
  for (let at = 0; at < heights.length; at++) {
    const east = (at + 1) % cw ? Math.abs(band(at + 1) - band(at)) : 0
    const south = at + cw < heights.length ? Math.abs(band(at + cw) - band(at)) : 0
    crossed += (east || 0) + (south || 0)
  }
  return crossed / ((2 * cw * ch * ds) / 1000)
}

/** Known ground: its area, and its heights, each times the area that it stands for. */
interface Known {
  area: number
  sum: number
}

/** The nine parts of a window, row by row. */
function ninths({ heights, areas, cw, ch }: Samples): Known[] {
  const parts = Array.from({ length: 9 }, () => ({ area: 0, sum: 0 }))
  for (const [at, height] of heights.entries()) {
    if (Number.isNaN(height)) continue
    const column = Math.floor((3 * (at % cw)) / cw)
    const row = Math.floor((3 * Math.floor(at / cw)) / ch)
    parts[3 * row + column].area += areas[at]
    parts[3 * row + column].sum += areas[at] * height
  }
  return parts
}

/** NaN where nothing is known. */
const meanOf = (parts: Known[]) =>
  parts.reduce((sum, part) => sum + part.sum, 0) / parts.reduce((sum, part) => sum + part.area, 0)

/** Heights below and above which a tenth of the ground lies. */
export function tenths({ heights, areas }: Samples) {
  const known = Uint32Array.from(heights.keys())
    .filter((at) => !Number.isNaN(heights[at]))
    .sort((a, b) => heights[a] - heights[b])
  const all = known.reduce((sum, at) => sum + areas[at], 0)
  const above = (share: number) => {
    let rest = share * all
    return heights[known.find((at) => (rest -= areas[at]) <= 0) ?? -1]
  }
  return { lowTenth: above(0.1), highTenth: above(0.9) }
}

/** Mean heights of the middle ninth and of those around it, and how far it lies below the lowest. */
export function middleAndRim(samples: Samples, mean: number) {
  const parts = ninths(samples)
  const middle = meanOf(parts.splice(4, 1))
  const rim = meanOf(parts)
  // Where a part isn't known nobody can say that the ground rises all around.
  const hollow = Math.min(...parts.map((part) => meanOf([part]))) - middle
  return {
    ctr: Number.isNaN(middle) ? mean : middle,
    edge: Number.isNaN(rim) ? mean : rim,
    hollow: Number.isNaN(hollow) ? 0 : hollow,
  }
}

/** Whether the middle of a window lies lower than all around, by enough of its relief to count. */
export const isHollow = (hollow: number, relief: number) => hollow > Math.max(3, 0.06 * relief)
