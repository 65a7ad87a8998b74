import { type GridStats, gridStats } from './grid-stats'

/** What is known of the heights of a grid, and what it is reckoned from. */
interface Heights extends GridStats {
  data: Float32Array
  /** Stands where nothing was measured. */
  nodata?: number
}

/**
 * Cells of ground that belong together have no wider gap between their heights: a quarter of all. In a
 * small grid a pointed summit stands a fifth above the cells beside it.
 */
const WIDEST_GAP = 64

/** So many cells at most are faulty measurements when they lie apart from all others. */
const fewOf = (valid: number) => Math.min(valid / 100, 50)

/** The first step of a histogram that isn't parted from most cells by a wide gap. */
function firstSound(hist: Uint32Array, few: number): number {
  let first = 0
  let last = 0
  let passed = hist[0]
  for (let bin = 1; bin < hist.length && passed <= few; bin++) {
    if (!hist[bin]) continue
    if (bin - last > WIDEST_GAP) first = bin
    last = bin
    passed += hist[bin]
  }
  return first
}

/**
 * The heights of the ground without faulty cells, such as 9,999 m where nothing was measured: one of
 * them would move the ends of everything that is chosen by heights.
 */
export function soundHeights(heights: Heights): Heights {
  const { hist, data, nodata, min, max, valid } = heights
  if (!hist || min === max) return heights
  const few = fewOf(valid)
  const first = firstSound(hist, few)
  const end = hist.length - firstSound(hist.slice().reverse(), few)
  if (first === 0 && end === hist.length) return heights
  const step = (max - min) / (hist.length - 1)
  // The steps beside the ends are empty.
  const limits: [number, number] = [min + (first - 1) * step, min + (end + 1) * step]
  return soundHeights({ ...gridStats(data, nodata, limits), data, nodata })
}
