import { clamp, toldDifference } from '../../core/basics/numbers'
import { curLayer } from '../../core/state/layers'
import type { Box } from '../../core/state/records'
import { S } from '../../core/state/state'
import { profileGrid } from '../../mapview/analysis/profile'
import { groundSize } from '../../terrain/grid/ground-size'
import { globeOf } from '../../terrain/ground/round-earth'
import { showsSlopes, slopesOf } from '../../terrain/ground/slopes'
import { type Form, formOf } from './forms'
import { heightsOf, isWhole } from './heights'
import { type Land, landOf } from './land'
import { curvature, lineDensity, middleAndRim, takeSamples, tenths } from './samples'
import { findTops, type Top } from './tops'

/** A rectangle of the work grid in whole cells, both ends included. */
interface RegionWindow extends Box {
  /** The user has framed it; otherwise it is the whole map. */
  sel?: boolean
}

/** An outstanding high or low: its height and its sample. */
interface Extreme {
  v: number
  i: number
  j: number
}

/** What is measured of a piece of ground: heights in metres, slopes in degrees, shares up to 1. */
export interface RegionStats {
  win: Box
  /** Whether slopes, and what the spacing of lines says, are those of the ground: cells can be too wide. */
  hasSlopes: boolean
  /** Cells and metres between neighbouring samples, and how many there are in a row and a column. */
  step: number
  ds: number
  cw: number
  ch: number
  /** Kilometres from its first cells to its last ones. */
  wKm: number
  hKm: number
  n: number
  mn: number
  mx: number
  mean: number
  relief: number
  meanSlope: number
  maxSlope: number
  /** Ground below 5°, from 15° to 25°, and from 25° on. */
  flat: number
  mid: number
  steep: number
  /** Mean curvature in metres a square metre: above 0 for ridges and tops, below for hollows. */
  lap: number
  /** How many highs and lows stand out, the highest and the lowest of them. */
  peaks: number
  pits: number
  peakAt: Extreme | null
  pitAt: Extreme | null
  /** Contour interval, and lines crossed in a kilometre; 0 without contours. */
  iv: number
  dens: number
  /** Mean height of the middle ninth, and of the eight around it. */
  ctr: number
  edge: number
  /** How far the middle ninth lies below the lowest of the others. */
  hollow: number
  /** Heights below and above which a tenth of the ground lies. */
  lowTenth: number
  highTenth: number
  /** At least a tenth of it is sea. */
  hasSea: boolean
  land: Land
  /** What the piece is a part of. A whole map holds many forms and has none. */
  form?: Form
}

/** What the user has framed on the current layer, else all of it; null when that is too small. */
export function regionWindow(): RegionWindow | null {
  const { work, boxSel } = S
  if (!work?.data || !work.cols || !work.rows) return null
  const { x0, y0, x1, y1 } = boxSel ?? { x0: 0, y0: 0, x1: work.cols, y1: work.rows }
  const column = (x: number) => clamp(Math.round(x), 0, work.cols - 1)
  const row = (y: number) => clamp(Math.round(y), 0, work.rows - 1)
  const win = {
    x0: column(Math.min(x0, x1)),
    y0: row(Math.min(y0, y1)),
    x1: column(Math.max(x0, x1)),
    y1: row(Math.max(y0, y1)),
  }
  const isTooSmall = win.x1 - win.x0 < 2 || win.y1 - win.y0 < 2
  return isTooSmall ? null : { ...win, sel: !!boxSel }
}

/** Those highs that stand out by more than `least` metres, the highest first. */
const outstanding = (tops: Top[], heights: Float32Array, least: number): number[] =>
  tops
    .filter(({ rise }) => rise > least)
    .map(({ at }) => at)
    .sort((a, b) => heights[b] - heights[a] || a - b)

/** The ground that the lines show: whoever tells its slope names the same figure. */
export const groundShown = () => profileGrid(curLayer()!)!

/** Metres: flat seas are measured a little above 0 m, too. */
const LEAST_LAND = 0.5

/** Measures a window of the current layer's terrain; null where there is nothing to measure. */
export function regionStats(win: RegionWindow): RegionStats | null {
  const { work, contours } = S
  if (!work?.data) return null
  const samples = takeSamples(work, win)
  const { heights, cw, ch, step, ds } = samples
  const figures = heightsOf(work, win)
  if (cw < 3 || ch < 3 || !figures.n) return null
  const { n, mn, mx, mean } = figures
  const iv = contours?.interval ?? 0
  const isAll = isWhole(win, work)
  const slopes = slopesOf(groundShown(), isAll ? undefined : win)
  const { shares } = slopes
  const [flat, , mid, steep] = shares
  const least = Math.max(2, iv ? 0.4 * iv : 0.045 * (mx - mn))
  const turned = heights.map((height) => -height)
  const [tops, bottoms] = [findTops(heights, cw), findTops(turned, cw)]
  const highs = outstanding(tops, heights, least)
  const lows = outstanding(bottoms, turned, least)
  const relief = mx - mn
  const ground = groundSize(work, win)
  const ends = tenths(samples)
  const meanSlope = slopes.mean || 0
  const piece = { grid: work, win, samples, relief, meanSlope, shares, highs: tops, lows: bottoms }
  const extreme = (at: number | undefined) =>
    at === undefined ? null : { v: heights[at], i: at % cw, j: Math.floor(at / cw) }
  return {
    win,
    step,
    ds,
    cw,
    ch,
    n,
    mn,
    mx,
    mean,
    relief: toldDifference(mx, mn),
    hasSlopes: showsSlopes(work),
    wKm: ground.width / 1000,
    hKm: ground.height / 1000,
    meanSlope,
    maxSlope: slopes.max,
    flat,
    mid,
    steep,
    lap: curvature(samples),
    peaks: highs.length,
    pits: lows.length,
    peakAt: extreme(highs[0]),
    pitAt: extreme(lows[0]),
    iv,
    dens: lineDensity(samples, iv),
    ...middleAndRim(samples, mean),
    ...ends,
    hasSea: globeOf(work).water === 0 && ends.lowTenth < LEAST_LAND,
    land: landOf(work, win, figures),
    form: (isAll && !win.sel) || !showsSlopes(work) ? undefined : formOf(piece),
  }
}
