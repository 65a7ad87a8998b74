import { clamp } from '../../core/basics/numbers'
import type { WorkGrid } from '../../core/state/records'
import { READABLE_LINES, TOO_MANY_TIMES } from './contours'

/** Contour intervals in metres that the program chooses from. */
const INTERVALS = [0.5, 1, 2, 2.5, 5, 10, 20, 25, 50, 100, 200, 250, 500, 1000, 2000, 5000, 10000]

/** Lines that a map of any size aims at. */
const WANTED_LINES = 22

/** The interval of about 22 lines, but no more than `kilometres` of ground can carry. */
function intervalFor(relief: number, kilometres: number): number {
  const least = relief / Math.max(6, 2.2 * kilometres)
  let best = INTERVALS[0]
  let nearest = Number.POSITIVE_INFINITY
  for (const interval of INTERVALS) {
    const distance = Math.abs(relief / interval - WANTED_LINES)
    if (interval >= least && distance < nearest) {
      best = interval
      nearest = distance
    }
  }
  return best
}

/** Pixels of the map that all of a terrain fills on a laptop, whatever the window is now. */
const ROOM = { width: 720, height: 400 }
/** Width of a contour line in pixels. */
const LINE = 1.1
/** Lines may take this share of steep ground: with more, colours can't be told apart. */
const MOST_COVERED = 0.35
/** Fewer lines say little of any land. */
const LEAST_LINES = 6
/** About as many cells are looked at. */
const SAMPLES = 40_000

/** Metres up for each metre along that a quarter of the land exceeds. The level sea is no land. */
function steepness({ cols, rows, data, cellSize }: WorkGrid): number {
  if (!data) return 0
  const stride = Math.max(1, Math.floor(Math.sqrt((cols * rows) / SAMPLES)))
  const slopes: number[] = []
  for (let j = 1; j < rows - 1; j += stride) {
    for (let i = 1; i < cols - 1; i += stride) {
      const at = j * cols + i
      const rise = Math.hypot(data[at + 1] - data[at - 1], data[at + cols] - data[at - cols])
      if (rise || data[at]) slopes.push(rise / (2 * cellSize))
    }
  }
  const known = Float64Array.from(slopes.filter((slope) => !Number.isNaN(slope))).sort()
  return known[Math.floor(0.75 * known.length)] ?? 0
}

/** The next intervals of the list, until the lines on steep ground leave its colours free. */
function leaveColoursFree(first: number, relief: number, work: WorkGrid): number {
  const metresPerPixel = Math.max(work.cols / ROOM.width, work.rows / ROOM.height) * work.cellSize
  const least = (LINE * metresPerPixel * steepness(work)) / MOST_COVERED
  let interval = first
  while (interval < least && relief / widerInterval(interval) >= LEAST_LINES) {
    interval = widerInterval(interval)
  }
  return interval
}

/**
 * The interval that suits a terrain. The highest and lowest hundredth of it don't count, unless nearly
 * all the rest is flat: an island in the sea.
 */
export function chooseInterval(work: WorkGrid): number {
  const { min, max, p1 = min, p99 = max } = work
  const kilometres = Math.max(1, (work.cols * work.cellSize) / 1000)
  const interval = intervalFor(Math.max(1, p99 - p1), kilometres)
  const lines = Math.max(2, (p99 - p1) / interval)
  const isCrowded = (max - min) / interval > Math.min(TOO_MANY_TIMES * lines, READABLE_LINES)
  if (!isCrowded) return leaveColoursFree(interval, p99 - p1, work)
  return leaveColoursFree(intervalFor(max - min, kilometres), max - min, work)
}

/** The next interval of the list that is at least `factor` times as wide; twice as wide beyond it. */
export function widerInterval(interval: number, factor = 1): number {
  return INTERVALS.find((next) => next > interval && next >= interval * factor) ?? 2 * interval
}

/** The 3D exaggeration that makes a terrain about half as high as it is wide, in tenths as its slider has it. */
export function chooseExaggeration(work: WorkGrid): number {
  const relief = Math.max(1, work.max - work.min)
  const width = Math.max(1, work.cols * work.cellSize)
  return Number(clamp((0.55 * width) / relief, 1, 100).toFixed(1))
}
