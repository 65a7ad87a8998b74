import { type DEM, nextRevision } from './dem'
import { gridStats } from './grid-stats'
import type { WorkGrid } from './records'

/** Mean of the known samples in a block; NaN when it has none. */
function knownMean(dem: DEM, step: number, i: number, j: number): number {
  const right = Math.min(dem.cols, (i + 1) * step)
  const bottom = Math.min(dem.rows, (j + 1) * step)
  let sum = 0
  let count = 0
  for (let row = j * step; row < bottom; row++) {
    for (let column = i * step; column < right; column++) {
      const value = dem.data[row * dem.cols + column]
      if (value - value !== 0) continue
      sum += value
      count++
    }
  }
  return sum / count
}

/** Means of `step` x `step` blocks of samples; NaN where a block has none. */
function blockMeans(dem: DEM, step: number, cols: number, rows: number): Float32Array {
  const { data } = dem
  if (step === 1 && cols === dem.cols && rows === dem.rows) return data
  const means = new Float32Array(cols * rows)
  const sums = new Float64Array(cols)
  const isWhole = cols * step <= dem.cols && rows * step <= dem.rows
  for (let j = 0; j < rows; j++) {
    sums.fill(isWhole ? 0 : Number.NaN)
    for (let row = j * step; isWhole && row < (j + 1) * step; row++) {
      let at = row * dem.cols
      for (let i = 0; i < cols; i++) {
        let sum = data[at++]
        for (let n = 1; n < step; n++) sum += data[at++]
        sums[i] += sum
      }
    }
    for (let i = 0; i < cols; i++) {
      const mean = sums[i] / (step * step)
      means[j * cols + i] = mean - mean === 0 ? mean : knownMean(dem, step, i, j)
    }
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
    /** Follows the DEM, whose terrain can be moved, until a place of its own is written here. */
    get geo() {
      return dem.geoInfo() ?? undefined
    },
    set geo(value) {
      Object.defineProperty(this, 'geo', { value, writable: true, enumerable: true })
    },
    min,
    max,
    p1,
    p99,
  }
}
