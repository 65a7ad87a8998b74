/** What the cells of each row count for in a mean: by their area. */
export interface RowWeights {
  cols: number
  weightOf(row: number): number
}

export interface GridStats {
  min: number
  max: number
  mean: number
  valid: number
  invalid: number
  /** 256 counts; absent, like the percentiles, when no sample is valid. */
  hist?: Uint32Array
  p1?: number
  p99?: number
}

const BINS = 256
/** Samples a call. */
const STRETCH = 1 << 14

/** Goes over a grid in many short loops: they run twice as fast as one long one. */
export function inStretches(
  size: number,
  visit: (from: number, to: number) => void,
  length = STRETCH,
) {
  for (let n = 0; n < size; n += length) visit(n, Math.min(n + length, size))
}

interface Sums {
  min: number
  max: number
  /** Of heights and of weights: each height times its weight. */
  sum: number
  weight: number
  valid: number
}

export const noSums = (): Sums => ({
  min: Number.POSITIVE_INFINITY,
  max: Number.NEGATIVE_INFINITY,
  sum: 0,
  weight: 0,
  valid: 0,
})

/** Adds cells that count for `weight` each, or every `step`th of them. */
export function addUp(
  data: Float32Array,
  from: number,
  to: number,
  missing: number,
  weight: number,
  sums: Sums,
  step = 1,
) {
  let { min, max } = sums
  let sum = 0
  let valid = 0
  for (let n = from; n < to; n += step) {
    const value = data[n]
    if (value === missing) continue
    if (!(value >= min && value <= max)) {
      if (value - value !== 0) continue
      min = Math.min(min, value)
      max = Math.max(max, value)
    }
    sum += value
    valid++
  }
  sums.min = min
  sums.max = max
  sums.sum += weight * sum
  sums.weight += weight * valid
  sums.valid += valid
}

function count(
  data: Float32Array,
  from: number,
  to: number,
  missing: number,
  hist: Uint32Array,
  { min, max }: Sums,
  scale: number,
) {
  for (let n = from; n < to; n++) {
    const value = data[n]
    if (value >= min && value <= max && value !== missing) hist[((value - min) * scale) | 0]++
  }
}

/** Extremes, mean, histogram and the 1st and 99th percentile, which are lower edges of a bin. */
export function gridStats(data: Float32Array, nodata?: number, rows?: RowWeights): GridStats {
  const missing = nodata ?? Number.NaN
  const size = data.length
  const sums = noSums()
  const add = (from: number, to: number) =>
    addUp(data, from, to, missing, rows?.weightOf(from / rows.cols) ?? 1, sums)
  inStretches(size, add, rows?.cols)
  const { min, max, sum, weight, valid } = sums
  const mean = valid ? sum / weight : 0
  const stats: GridStats = { min, max, mean, valid, invalid: size - valid }
  if (!valid) return stats

  const hist = new Uint32Array(BINS)
  const range = max - min || 1
  // Rounded up, so that the highest samples are sure to reach the last bin.
  const scale = ((BINS - 1) / range) * (1 + Number.EPSILON)
  inStretches(size, (from, to) => count(data, from, to, missing, hist, sums, scale))
  const edge = (bin: number) => min + (range * bin) / (BINS - 1)
  const threshold = valid * 0.01
  let low = 0
  for (let held = hist[0]; held < threshold; ) held += hist[++low]
  let high = BINS - 1
  for (let held = hist[high]; held < threshold; ) held += hist[--high]
  return { ...stats, hist, p1: edge(low), p99: edge(high) }
}
