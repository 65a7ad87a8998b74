/**
 * Sums up a grid of samples in two passes, since the bins of the second need the extremes from the
 * first. Both passes skip the same samples: NaN, infinities and those equal to `nodata`. Without a
 * valid sample the result ends after the first pass, with `min` at Infinity and `max` at
 * -Infinity.
 */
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

/** Extremes, mean, histogram and the 1st and 99th percentile, which are lower edges of a bin. */
export function gridStats(data: Float32Array, nodata?: number): GridStats {
  const missing = nodata ?? Number.NaN
  let min = Number.POSITIVE_INFINITY
  let max = Number.NEGATIVE_INFINITY
  let sum = 0
  let valid = 0
  for (let n = 0; n < data.length; n++) {
    const value = data[n]
    if (value - value !== 0 || value === missing) continue
    if (value < min) min = value
    if (value > max) max = value
    sum += value
    valid++
  }
  const stats: GridStats = {
    min,
    max,
    mean: valid ? sum / valid : 0,
    valid,
    invalid: data.length - valid,
  }
  if (!valid) return stats

  const hist = new Uint32Array(BINS)
  // A flat grid has no range; dividing by 1 instead puts all its samples into bin 0.
  const range = max - min || 1
  const scale = (BINS - 1) / range
  for (let n = 0; n < data.length; n++) {
    const value = data[n]
    if (value - value === 0 && value !== missing) hist[((value - min) * scale) | 0]++
  }
  const edge = (bin: number) => min + (range * bin) / (BINS - 1)
  const threshold = valid * 0.01
  let low = 0
  // With 1000 valid samples this stops at the bin where the count reaches 10. All bins together
  // hold `valid`, so neither walk leaves the array.
  for (let count = hist[0]; count < threshold; ) count += hist[++low]
  let high = BINS - 1
  for (let count = hist[high]; count < threshold; ) count += hist[--high]
  return { ...stats, hist, p1: edge(low), p99: edge(high) }
}
