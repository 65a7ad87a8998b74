import { multiples } from '../core/basics/round-steps'
import { type JoinedLines, joinSegments } from '../mapview/contours/joined-lines'
import { trace } from '../terrain/contours/trace'
import { colouredHeights } from '../terrain/ground/height-colours'
import { d3Work, type Grid3d } from './terrain-grid'

/** Heights in metres between which the colours spread and that the camera frames. */
export interface Band {
  lo: number
  hi: number
}

/** A contour line of the 3D view. */
export interface Level {
  /** Metres, a round number; on flat land with decimals. */
  v: number
  color: string
  /** In cells of the 3D grid. */
  lines: JoinedLines
}

/** From the lowest line to the highest. */
const D3_LEVEL_COLORS = [
  '#9c8763',
  '#917b55',
  '#856d46',
  '#79603a',
  '#6d542f',
  '#614828',
  '#553e21',
  '#4a341b',
]

/** The middle 98 % of the heights of the terrain shown. */
export function d3BandRange(grid: Grid3d): Band {
  const work = d3Work()
  const [lo, hi] = work ? colouredHeights(work) : [grid.min, grid.max]
  return { lo, hi: hi > lo ? hi : lo + 1 }
}

const STEPS = [1, 2, 2.5, 5, 10]
const STEP_LIMITS = [1.5, 3, 4.5, 7, Number.POSITIVE_INFINITY]

const powerBelow = (step: number) => 10 ** Math.floor(Math.log10(step))

/** The round step next to a raw one. */
export function d3NiceStep(raw: number): number {
  if (!(raw > 0)) return 1
  const power = powerBelow(raw)
  return power * STEPS[STEP_LIMITS.findIndex((limit) => raw / power < limit)]
}

/** The next finer round step. */
export function d3StepDown(step: number): number {
  const power = powerBelow(step)
  return power * (STEPS.findLast((round) => round < step / power - 1e-9) ?? 0.5)
}

const hundredths = (height: number) => Math.round(height * 100) / 100

/** So many heights at round, equal steps in the middle of the band. */
export function d3Levels(band: Band, count: number): number[] {
  let step = d3NiceStep((band.hi - band.lo) / (count - 0.35))
  for (let attempt = 0; attempt < 6; attempt++) {
    const heights = multiples(band.lo, band.hi, step).map(hundredths)
    const first = Math.round((heights.length - count) / 2)
    if (heights.length >= count) return heights.slice(first, first + count)
    step = d3StepDown(step)
  }
  return [Math.round(band.lo), Math.round(band.hi)]
}

/** The lines of each relief, for the heights that they were last traced at. */
const traced = new WeakMap<Grid3d, { key: string; levels: Level[] }>()

/** The contour lines of the 3D view, traced once for a relief and its heights. */
export function d3ContourData(grid: Grid3d, band: Band, count: number): Level[] {
  const heights = d3Levels(band, count)
  const key = String(heights)
  const known = traced.get(grid)
  if (known?.key === key) return known.levels
  const levels = heights.map((v, n) => ({
    v,
    color: D3_LEVEL_COLORS[n],
    lines: joinSegments(trace({ ...grid, smooth: 0, base: v, interval: 1, kMax: 0 }).segments[0]),
  }))
  // On a plain there are none.
  const drawn = levels.filter(({ lines }) => lines.points.length)
  traced.set(grid, { key, levels: drawn })
  return drawn
}
