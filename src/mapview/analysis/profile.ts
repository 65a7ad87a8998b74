import { clamp, fmt } from '../../core/basics/numbers'
import type { Cell, Grid, Profile, ProfileSample, Segment } from '../../core/state/records'
import type { Layer } from '../../core/state/state'
import { smoothGrid } from '../../terrain/contours/contours'
import { alongGround } from '../../terrain/grid/ground-size'
import { heightAt } from '../../terrain/grid/sample-grid'

/** The colour of the profile line, its ends and the place that the chart points at. */
export const PF_MAIN = '#7c3aed'

/** The grid that a layer's contours were traced on, so that chart and lines agree. */
export function profileGrid(layer: Layer): Grid | undefined {
  if (layer.contours) return layer.contours.grid
  if (!layer.work?.data) return undefined
  return smoothGrid(layer.work, layer.settings.ctSmooth)
}

const MAX_STEPS = 2400
const STEPS_PER_CELL = 3

function sampleLine(grid: Grid, line: Segment): ProfileSample[] {
  const cells = Math.hypot(line.bx - line.ax, line.by - line.ay)
  const steps = clamp(Math.ceil(cells * STEPS_PER_CELL), 2, MAX_STEPS)
  const { length, places } = alongGround(grid, line, steps)
  return places.map(({ x, y }, i) => ({ d: (i / steps) * length, e: heightAt(grid, x, y), x, y }))
}

/** The stretches of a line that have heights, each from end to end: between them its chart has gaps. */
export function knownStretches(grid: Grid, line: Segment): [from: Cell, to: Cell][] {
  const samples = sampleLine(grid, line)
  const isKnown = (n: number) => Number.isFinite(samples[n]?.e)
  const starts = samples.filter((_, n) => isKnown(n) && !isKnown(n - 1))
  const ends = samples.filter((_, n) => isKnown(n) && !isKnown(n + 1))
  return starts.map((from, n) => [from, ends[n]])
}

function median(values: number[]): number {
  values.sort((a, b) => a - b)
  const middle = values.length >> 1
  return values.length % 2 ? values[middle] : (values[middle - 1] + values[middle]) / 2
}

/** Metres on either side of a sample that its surroundings reach. */
const NOISE_REACH = 60

/** From the median of deviations to a standard deviation, for normal noise. */
const MAD_TO_SIGMA = 1.4826

/** How much the heights scatter around their surroundings, in metres. */
function noiseLevel(heights: number[], spacing: number): number {
  const reach = Math.max(1, Math.round(NOISE_REACH / Math.max(spacing, 1e-6)))
  const sums = [0]
  const counts = [0]
  for (const [i, e] of heights.entries()) {
    const isKnown = Number.isFinite(e)
    sums.push(sums[i] + (isKnown ? e : 0))
    counts.push(counts[i] + (isKnown ? 1 : 0))
  }
  const residuals: number[] = []
  for (const [i, e] of heights.entries()) {
    const from = Math.max(0, i - reach)
    const to = Math.min(heights.length, i + reach + 1)
    const count = counts[to] - counts[from]
    if (count >= 3 && Number.isFinite(e)) {
      residuals.push(Math.abs(e - (sums[to] - sums[from]) / count))
    }
  }
  return residuals.length > 4 ? MAD_TO_SIGMA * median(residuals) : 0
}

/**
 * Metres climbed and descended from the first to the last height. The way turns only where it leaves
 * its last extreme by more than `threshold`, so that noise isn't counted as relief. A stretch that
 * never does counts by its ends.
 */
function climbAndDrop(heights: number[], threshold: number): { climb: number; drop: number } {
  let climb = 0
  let drop = 0
  let trend = 0
  let first = Number.NaN
  let last = Number.NaN
  let low = Number.NaN
  let high = Number.NaN
  const book = (direction: number) => {
    if (!(high > low)) return
    if (direction < 0) drop += high - low
    else climb += high - low
  }
  for (const e of heights) {
    if (!Number.isFinite(e)) {
      book(trend || last - first)
      trend = 0
      first = last = low = high = Number.NaN
      continue
    }
    if (Number.isNaN(low)) first = low = high = e
    last = e
    if (trend > 0 && e < high - threshold) {
      book(trend)
      trend = -1
      low = e
    } else if (trend < 0 && e > low + threshold) {
      book(trend)
      trend = 1
      high = e
    }
    low = Math.min(low, e)
    high = Math.max(high, e)
    if (!trend) trend = e > low + threshold ? 1 : e < high - threshold ? -1 : 0
  }
  book(trend || last - first)
  return { climb, drop }
}

/** Metres over which a slope is measured. */
const SLOPE_REACH = 25

function steepest(
  samples: ProfileSample[],
  spacing: number,
): { maxSlope: number; maxSlopeAt: number } {
  const reach = Math.max(1, Math.round(SLOPE_REACH / Math.max(spacing, 1e-6)))
  let maxSlope = 0
  let maxSlopeAt = 0
  for (let i = reach; i < samples.length; i++) {
    const to = samples[i]
    const from = samples[i - reach]
    const slope = Math.abs(to.e - from.e) / (to.d - from.d)
    if (!(slope > maxSlope)) continue
    maxSlope = slope
    maxSlopeAt = to.d
  }
  return { maxSlope, maxSlopeAt }
}

/** Shortest line that has a profile, in metres. */
const LEAST_LENGTH = 0.5

/** The heights along a line. Nothing for a line without length or without any known height. */
export function computeProfile(grid: Grid, line: Segment): Profile | undefined {
  const pts = sampleLine(grid, line)
  const dist = pts[pts.length - 1].d
  const known = pts.filter(({ e }) => Number.isFinite(e))
  if (!(dist > LEAST_LENGTH) || !known.length) return undefined
  const hi = known.reduce((best, point) => (point.e > best.e ? point : best))
  const lo = known.reduce((best, point) => (point.e < best.e ? point : best))
  const eA = pts[0].e
  const eB = pts[pts.length - 1].e
  const spacing = dist / (pts.length - 1)
  const heights = pts.map(({ e }) => e)
  const { climb, drop } = climbAndDrop(heights, Math.max(2, 4 * noiseLevel(heights, spacing)))
  const { ax, ay, bx, by } = line
  return {
    ax,
    ay,
    bx,
    by,
    pts,
    dist,
    hi,
    lo,
    eA,
    eB,
    cs: Math.max(1, grid.cellSize),
    eMin: lo.e,
    eMax: hi.e,
    climb,
    drop,
    ...steepest(pts, spacing),
    slopeAvg: (climb + drop) / (spacing * (known.length - 1)),
  }
}

/** How steep it is, in words, where the ground rises by this much a metre. */
export const slopeText = (slope: number) => `${fmt((Math.atan(slope) * 180) / Math.PI, 1)}°`

/** A distance in words: metres, or kilometres from one on. */
export function pfDist(metres: number): string {
  if (metres >= 10000) return `${(metres / 1000).toFixed(1)} km`
  if (metres >= 1000) return `${(metres / 1000).toFixed(2)} km`
  return `${Math.round(metres)} m`
}
