import { type DEM, nextRevision } from './dem'
import { gridStats } from './grid-stats'
import type { WorkGrid } from './records'

/** Means of `step` x `step` blocks of known samples; NaN where a block has none. */
function blockMeans(dem: DEM, step: number, cols: number, rows: number): Float32Array {
  if (step === 1 && cols === dem.cols && rows === dem.rows) return dem.data
  const means = new Float32Array(cols * rows)
  const sums = new Float64Array(cols)
  const counts = new Int32Array(cols)
  const width = Math.min(dem.cols, cols * step)
  for (let j = 0; j < rows; j++) {
    sums.fill(0)
    counts.fill(0)
    const bottom = Math.min(dem.rows, (j + 1) * step)
    for (let row = j * step; row < bottom; row++) {
      const start = row * dem.cols
      for (let i = 0, column = 0; column < width; i++) {
        const end = Math.min(width, column + step)
        for (; column < end; column++) {
          const value = dem.data[start + column]
          if (value - value !== 0) continue
          sums[i] += value
          counts[i]++
        }
      }
    }
    for (let i = 0; i < cols; i++) means[j * cols + i] = sums[i] / counts[i]
  }
  return means
}

/** Reduces a DEM so that its longer side has at most `maxSide` cells. */
export function buildWorkGrid(dem: DEM, maxSide: number): WorkGrid {
  const step = Math.max(1, Math.ceil(Math.max(dem.cols, dem.rows) / maxSide))
  const cols = Math.max(2, Math.floor(dem.cols / step))
  const rows = Math.max(2, Math.floor(dem.rows / step))
  const data = blockMeans(dem, step, cols, rows)
  const { min, max, valid, p1, p99 } = gridStats(data)
  return {
    revision: nextRevision(),
    cols,
    rows,
    data,
    step,
    offX: 0,
    offY: 0,
    cellSize: dem.cellSize * step,
    dem,
    valid,
    /** Follows the DEM, whose terrain can be moved. */
    get geo() {
      return dem.geoInfo() ?? undefined
    },
    min,
    max,
    p1,
    p99,
  }
}
