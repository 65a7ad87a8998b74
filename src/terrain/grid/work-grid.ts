import { type DEM, nextRevision } from '../../core/state/dem'
import { gridStats } from '../../core/state/grid-stats'
import type { WorkGrid } from '../../core/state/records'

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

/** How much of a sample's influence, which fades towards its neighbours, lies west of a place. */
function influenceWest(cells: number): number {
  if (cells <= -1 || cells >= 1) return cells < 0 ? 0 : 1
  return cells < 0 ? (1 + cells) ** 2 / 2 : 1 - (1 - cells) ** 2 / 2
}

/** For each column, the samples that it is a mean of, and what each of them weighs. */
function columnWeights(from: number, cols: number) {
  const width = from / cols
  return Array.from({ length: cols }, (_, i) => {
    const [west, east] = [i * width - 0.5, (i + 1) * width - 0.5]
    const first = Math.max(0, Math.floor(west))
    const last = Math.min(from - 1, Math.ceil(east))
    const weights = Array.from(
      { length: last - first + 1 },
      (_, n) => influenceWest(east - first - n) - influenceWest(west - first - n),
    )
    return { first, weights: Float64Array.from(weights) }
  })
}

/** Means of `step` rows, with as many columns as it takes; a slope stays as even as it was. */
function squareMeans(dem: DEM, step: number, cols: number, rows: number): Float32Array {
  const { data } = dem
  const means = new Float32Array(cols * rows)
  const columns = columnWeights(dem.cols, cols)
  for (let j = 0, to = 0; j < rows; j++) {
    const start = j * step * dem.cols
    const end = Math.min(data.length, start + step * dem.cols)
    for (const { first, weights } of columns) {
      let sum = 0
      let weight = 0
      for (let row = start + first; row < end; row += dem.cols) {
        for (let n = 0; n < weights.length; n++) {
          const value = data[row + n]
          if (value - value !== 0) continue
          sum += weights[n] * value
          weight += weights[n]
        }
      }
      means[to++] = sum / weight
    }
  }
  return means
}

/** The size of a grid whose longer side has at most `maxSide` cells, each `step` rows high. */
export function reducedSize(cols: number, rows: number, maxSide: number) {
  const step = Math.max(1, Math.ceil(Math.max(cols, rows) / maxSide))
  const reduced = (cells: number) => Math.max(2, Math.floor(cells / step))
  return { step, cols: reduced(cols), rows: reduced(rows) }
}

/**
 * Reduces a DEM so that its longer side has at most `maxSide` cells, which are square on the
 * ground: distances and angles can be taken in them.
 */
export function buildWorkGrid(dem: DEM, maxSide: number): WorkGrid {
  const { cellAspect } = dem
  const { step, cols, rows } = reducedSize(Math.round(dem.cols * cellAspect), dem.rows, maxSide)
  const isSquare = cellAspect === 1
  const data = (isSquare ? blockMeans : squareMeans)(dem, step, cols, rows)
  const { min, max, valid, p1, p99 } = gridStats(data)
  return {
    revision: nextRevision(),
    cols,
    rows,
    data,
    step,
    stepX: isSquare ? step : dem.cols / cols,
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
