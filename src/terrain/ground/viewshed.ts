import { clamp } from '../../core/basics/numbers'
import type { Grid, Viewshed } from '../../core/state/records'
import { cellHeight, cellWidth } from '../grid/ground-size'
import { heightAt } from '../grid/sample-grid'
import { type Globe, globeOf } from './round-earth'

const VISIBLE = 1
const HIDDEN = 2

/** What is looked at from one place. */
interface View {
  grid: Grid
  vis: Uint8Array
  ox: number
  oy: number
  /** Height of the observer's eye. */
  eye: number
  hTgt: number
  /** In cells. */
  radius: number
  globe: Globe
}

/** A look from the observer along a line: it goes through the cells one column or row a step. */
interface Look {
  /** Where the steps begin: a column or row, and the way to it from the observer. */
  first: number
  start: number
  step: 1 | -1
  /** How far it goes. All ways are told in steps. */
  reach: number
  /** The row or column where the observer stands, how far each step leads along those, and how many there are. */
  beside: number
  drift: number
  count: number
  /** Places in the grid from one column or row to the next. */
  stride: number
  strideBeside: number
  metres: number
}

/** Steps to the edge of a grid. */
const stepsTo = (from: number, step: number, count: number) =>
  step ? ((step > 0 ? count - 0.5 : -0.5) - from) / step : Number.POSITIVE_INFINITY

/** The look to the cell (tx, ty). */
function lookTo({ grid, ox, oy, radius }: View, tx: number, ty: number): Look {
  const { cols, rows } = grid
  const columns = { from: ox, to: tx, count: cols, stride: 1, size: cellWidth(grid, oy) }
  const lines = { from: oy, to: ty, count: rows, stride: cols, size: cellHeight(grid) }
  const isAlongColumns = Math.abs(tx - ox) >= Math.abs(ty - oy)
  const [along, beside] = isAlongColumns ? [columns, lines] : [lines, columns]
  const step = along.to > along.from ? 1 : -1
  const drift = (beside.to - beside.from) / Math.abs(along.to - along.from)
  const first = step > 0 ? Math.floor(along.from) + 1 : Math.ceil(along.from) - 1
  return {
    first,
    start: Math.abs(first - along.from),
    step,
    reach: Math.min(
      radius / Math.hypot(1, drift),
      stepsTo(along.from, step, along.count),
      stepsTo(beside.from, drift, beside.count),
    ),
    beside: beside.from,
    drift,
    count: beside.count,
    stride: along.stride,
    strideBeside: beside.stride,
    metres: Math.hypot(along.size, drift * beside.size),
  }
}

/**
 * Marks what is seen along a line. Ground rises into view when its slope from the eye is the steepest so
 * far; a target is seen when its top is.
 */
function follow({ grid, vis, eye, hTgt, globe }: View, look: Look) {
  const data = grid.data!
  const { fall, water } = globe
  const { first, start, step, reach, beside, drift, count, stride, strideBeside, metres } = look
  let steepest = Number.NEGATIVE_INFINITY
  for (let u = first, steps = start; steps <= reach; u += step, steps++) {
    const v = clamp(beside + steps * drift, 0, count - 1)
    const low = Math.floor(v)
    const at = u * stride + low * strideBeside
    const nearest = v - low < 0.5 ? at : at + strideBeside
    let ground =
      low < count - 1 ? data[at] + (data[at + strideBeside] - data[at]) * (v - low) : data[at]
    if (ground - ground !== 0) ground = data[nearest]
    const isKnown = ground - ground === 0
    const distance = steps * metres
    const horizon = steepest * distance
    const top = (isKnown ? Math.max(ground, water) : water) - fall * distance * distance - eye
    if (isKnown) {
      if (top + hTgt >= horizon) vis[nearest] = VISIBLE
      else if (vis[nearest] === 0) vis[nearest] = HIDDEN
    }
    if (top > horizon) steepest = top / distance
  }
}

/** How many of some cells have a mark. */
function countMarks(vis: Uint8Array, mark: number, from: number, to: number): number {
  let count = 0
  for (let at = from; at < to; at++) if (vis[at] === mark) count++
  return count
}

/**
 * Which cells are seen from a point: one look to each cell on the edge of the square around the
 * circle, so that no cell is missed. A cell that any look sees is visible. `null` where the ground
 * under the observer is unknown. Heights in metres above the ground, radius in cells.
 */
export function computeViewshed(
  grid: Grid,
  ox: number,
  oy: number,
  hObs: number,
  hTgt: number,
  radius: number,
): Viewshed | null {
  const globe = globeOf(grid)
  const eObs = Math.max(heightAt(grid, ox, oy), globe.water)
  if (!Number.isFinite(eObs)) return null
  const R = Math.max(4, Math.min(radius || 220, grid.cols, grid.rows))
  const vis = new Uint8Array(grid.cols * grid.rows)
  const view = { grid, vis, ox, oy, eye: eObs + hObs, hTgt, radius: R, globe }
  const reach = Math.ceil(R) + 1
  const x = Math.round(ox)
  const y = Math.round(oy)
  for (let n = -reach; n <= reach; n++) {
    follow(view, lookTo(view, x + n, y - reach))
    follow(view, lookTo(view, x + n, y + reach))
    follow(view, lookTo(view, x - reach, y + n))
    follow(view, lookTo(view, x + reach, y + n))
  }
  const own = clamp(y, 0, grid.rows - 1) * grid.cols + clamp(x, 0, grid.cols - 1)
  vis[own] = VISIBLE

  let visN = 0
  let hidN = 0
  for (let j = 0, from = 0; j < grid.rows; j++, from += grid.cols) {
    const area = grid.dem?.narrowing((j + 0.5) / grid.rows) ?? 1
    visN += area * countMarks(vis, VISIBLE, from, from + grid.cols)
    hidN += area * countMarks(vis, HIDDEN, from, from + grid.cols)
  }
  return { vis, ox, oy, R, hObs, hTgt, eObs, visN, hidN }
}
