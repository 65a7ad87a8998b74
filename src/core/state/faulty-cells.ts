import { type GridStats, gridStats, inStretches, type RowWeights } from './grid-stats'
import { meansWithMarks, meansWithoutMarks } from './hole-edges'
import { DEEPEST, HIGHEST, isMark, LEAST_MARK, LOWEST_LAND } from './possible-heights'

/** Marks lie at least so far from all ground, in metres, and by a quarter of all heights. */
const LEAST_GAP = 1000

/** Steps of the histogram that a gap has at least: a quarter of all. */
const WIDE = 64

/** So many faulty measurements there may be. */
const fewOf = (valid: number) => Math.min(valid / 100, 50)

/** The cells below one height and those above another are faulty, or only some of them. */
export interface Faults {
  below?: number
  above?: number
  /** Only marks are. */
  areMarks?: boolean
  /** Only cells are that have a 1 here. */
  among?: Uint8Array
}

/** Finds at least one faulty cell, or nothing. */
type Rule = (data: Float32Array, stats: GridStats, cols: number) => Faults | undefined

/** How many more marks than other heights some cells have beyond these two. */
function surplus(data: Float32Array, from: number, to: number, below: number, above: number) {
  let marks = 0
  for (let n = from; n < to; n++) {
    const height = data[n]
    if (height < below || height > above) marks += isMark(height) ? 1 : -1
  }
  return marks
}

/**
 * Marks that stand apart at one end of the heights. Where a terrain was resampled, some cells are means
 * of marks and ground, so that the gap needn't be empty: what counts is that most cells there are marks.
 */
const marksApart: Rule = (data, { min, max }) => {
  const gap = Math.max(LEAST_GAP, (max - min) / 4)
  const ends: Faults[] = []
  if (min <= -LEAST_MARK) ends.push({ below: min + gap, areMarks: true })
  if (max >= LEAST_MARK) ends.push({ above: max - gap, areMarks: true })
  return ends.find(({ below = -Infinity, above = Infinity }) => {
    let marks = 0
    inStretches(data.length, (from, to) => {
      marks += surplus(data, from, to, below, above)
    })
    return marks > 0
  })
}

/** How many steps of the histogram lie before the middle of its first wide gap; 0 without one. */
function stepsToGap(hist: Uint32Array): number {
  let last = 0
  for (let step = 1; step < hist.length; step++) {
    if (!hist[step]) continue
    if (step - last > WIDE) return (last + step) >> 1
    last = step
  }
  return 0
}

/** A few cells that are parted from all others and have a height that no ground there can have. */
const impossibleHeights: Rule = (_, { hist = new Uint32Array(), min, max, valid }) => {
  const size = (max - min) / (hist.length - 1)
  const areFew = (steps: Uint32Array) =>
    steps.length > 0 && steps.reduce((sum, count) => sum + count, 0) <= fewOf(valid)

  const low = hist.subarray(0, stepsToGap(hist))
  // Where hardly anything lies below the sea, there is no sea floor.
  const isLand = areFew(hist.subarray(0, Math.max(0, -min / size)))
  const below = Math.min(min + low.length * size, isLand ? LOWEST_LAND : DEEPEST)
  if (areFew(low) && min < below) return { below }

  const high = hist.subarray(hist.length - stepsToGap(hist.slice().reverse()))
  const above = Math.max(max - high.length * size, HIGHEST)
  return areFew(high) && max > above ? { above } : undefined
}

function clear(data: Float32Array, from: number, to: number, faults: Faults) {
  const { below = -Infinity, above = Infinity, areMarks, among } = faults
  for (let n = from; n < to; n++) {
    const height = data[n]
    if (!(height < below || height > above)) continue
    if ((!areMarks || isMark(height)) && (!among || among[n])) data[n] = Number.NaN
  }
}

/**
 * Makes the faulty cells of a terrain missing ones, and tells what is known of the others. One cell of
 * 9,999 m where nothing was measured would be the highest summit and the steepest slope. When in doubt, a
 * cell stays. Heights in another unit become metres: marks have their numbers before.
 */
export function clearFaults(
  data: Float32Array,
  rows: RowWeights,
  nodata?: number,
  metresPerUnit = 1,
): GridStats {
  let stats = gridStats(data, nodata, rows)
  const isMetric = metresPerUnit === 1
  if (isMetric && stats.min >= LOWEST_LAND && stats.max <= HIGHEST) return stats
  const clearAll = (find: Rule): boolean => {
    const faults = find(data, stats, rows.cols)
    if (!faults) return false
    inStretches(data.length, (from, to) => clear(data, from, to, faults))
    stats = gridStats(data, nodata, rows)
    clearAll(find)
    return true
  }
  if (clearAll(marksApart)) clearAll(meansWithMarks)
  if (!isMetric) {
    for (let n = 0; n < data.length; n++) data[n] *= metresPerUnit
    stats = gridStats(data, undefined, rows)
  }
  clearAll(meansWithoutMarks)
  clearAll(impossibleHeights)
  return stats
}
