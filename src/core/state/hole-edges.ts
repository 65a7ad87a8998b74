import type { Faults } from './faulty-cells'
import { type GridStats, inStretches } from './grid-stats'
import { DEEPEST, HIGHEST, LEAST_MARK, LOWEST_LAND } from './possible-heights'

/** Cells on each side that a resampled cell is a mean of. */
const REACH = 2

/** A mean with a mark lies at least so far from all ground, in metres, and by a quarter of its heights. */
const LEAST_STEP = 100

/** Among many means with marks some are at least half a mark: metres by which no ground falls within REACH. */
const HALF_MARK = LEAST_MARK / 2

/** Gives a 1 to all cells that have one of these missing ones beside them. */
function markEdges(edges: Uint8Array, data: Float32Array, from: number, to: number, cols: number) {
  const isKnown = (at: number) => data[at] - data[at] === 0
  for (let at = from; at < to; at++) {
    if (isKnown(at)) continue
    const isEdge = isKnown(at - 1) || isKnown(at + 1) || isKnown(at - cols) || isKnown(at + cols)
    if (!isEdge) continue
    const x = at % cols
    for (let row = at - x - REACH * cols, n = 0; n <= 2 * REACH; n++, row += cols) {
      if (row >= 0) edges.fill(1, row + Math.max(0, x - REACH), row + Math.min(cols, x + REACH + 1))
    }
  }
}

interface Range {
  low: number
  high: number
}

/** Widens a range to the heights of those cells that have this value among the edges. */
function widen(
  range: Range,
  data: Float32Array,
  from: number,
  to: number,
  edges: Uint8Array,
  edge: number,
) {
  let { low, high } = range
  for (let n = from; n < to; n++) {
    if (edges[n] !== edge) continue
    const height = data[n]
    if (height < low) low = height
    if (height > high) high = height
  }
  range.low = low
  range.high = high
}

/** The heights beside holes and those of all other ground. Nothing where no other ground is. */
function heightsAtHoles(data: Float32Array, cols: number) {
  const edges = new Uint8Array(data.length)
  inStretches(data.length, (from, to) => markEdges(edges, data, from, to, cols))
  const rangeOf = (edge: number) => {
    const range = { low: Infinity, high: -Infinity }
    inStretches(data.length, (from, to) => widen(range, data, from, to, edges, edge))
    return range
  }
  const [ground, atHoles] = [rangeOf(0), rangeOf(1)]
  if (ground.low > ground.high) return undefined
  const step = Math.max(LEAST_STEP, (ground.high - ground.low) / 4)
  return { edges, ground, atHoles, below: ground.low - step, above: ground.high + step }
}

/**
 * Where terrain with marks was resampled, the cells around its holes are means of ground and marks: they
 * lie far off all ground that is elsewhere.
 */
export function meansWithMarks(data: Float32Array, _: GridStats, cols: number): Faults | undefined {
  const heights = heightsAtHoles(data, cols)
  if (!heights) return undefined
  const { edges, atHoles, below, above } = heights
  return atHoles.low < below || atHoles.high > above ? { below, above, among: edges } : undefined
}

/**
 * The same where the marks themselves are gone already. Heights that no ground there can have, and to which
 * none falls or rises within so few cells, tell that there were some. Without them a steep coast stays.
 */
export function meansWithoutMarks(
  data: Float32Array,
  { invalid }: GridStats,
  cols: number,
): Faults | undefined {
  const heights = invalid ? heightsAtHoles(data, cols) : undefined
  if (!heights) return undefined
  const { edges, ground, atHoles, below, above } = heights
  const lowest = ground.low > LOWEST_LAND ? LOWEST_LAND : DEEPEST
  if (atHoles.low < Math.min(lowest, ground.low - HALF_MARK)) return { below, among: edges }
  if (atHoles.high > Math.max(HIGHEST, ground.high + HALF_MARK)) return { above, among: edges }
  return undefined
}
