import { clamp } from '../../core/basics/numbers'
import type { Grid, Viewshed } from '../../core/state/records'
import { heightAt } from '../grid/sample-grid'

const VISIBLE = 1
const HIDDEN = 2

/** One look from the observer: what it meets along a line through the cells. */
interface Look {
  grid: Grid
  vis: Uint8Array
  ox: number
  oy: number
  /** Height of the observer's eye. */
  eye: number
  hTgt: number
  radius: number
}

/**
 * Follows the sight line to the cell (tx, ty), one column or row a step. Ground rises into view when
 * its slope from the eye is the steepest so far; a target is seen when its top is.
 */
function castRay({ grid, vis, ox, oy, eye, hTgt, radius }: Look, tx: number, ty: number) {
  const { cols, rows } = grid
  const data = grid.data!
  const cellSize = Math.max(1, grid.cellSize)
  const alongColumns = Math.abs(tx - ox) >= Math.abs(ty - oy)
  // The ray steps along `u`, a whole number, and `v` follows.
  const [fromU, fromV, toU, toV] = alongColumns ? [ox, oy, tx, ty] : [oy, ox, ty, tx]
  const [sizeU, sizeV] = alongColumns ? [cols, rows] : [rows, cols]
  const [strideU, strideV] = alongColumns ? [1, cols] : [cols, 1]
  const step = toU > fromU ? 1 : -1
  const slope = (toV - fromV) / (toU - fromU)
  const stepLength = Math.sqrt(1 + slope * slope)
  let steepest = Number.NEGATIVE_INFINITY

  for (let u = step > 0 ? Math.floor(fromU) + 1 : Math.ceil(fromU) - 1; ; u += step) {
    const run = Math.abs(u - fromU)
    const distance = run * stepLength
    const exact = fromV + (u - fromU) * slope
    if (distance > radius || u < 0 || u >= sizeU || exact < -0.5 || exact >= sizeV - 0.5) return
    const v = exact < 0 ? 0 : Math.min(exact, sizeV - 1)
    const low = Math.floor(v)
    const at = u * strideU + low * strideV
    const nearest = v - low < 0.5 ? at : at + strideV
    let ground = low < sizeV - 1 ? data[at] + (data[at + strideV] - data[at]) * (v - low) : data[at]
    if (ground - ground !== 0) ground = data[nearest]
    if (ground - ground !== 0) continue
    const metres = distance * cellSize
    const rise = (ground - eye) / metres
    if (rise + hTgt / metres >= steepest) vis[nearest] = VISIBLE
    else if (vis[nearest] === 0) vis[nearest] = HIDDEN
    if (rise > steepest) steepest = rise
  }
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
  const eObs = heightAt(grid, ox, oy)
  if (!Number.isFinite(eObs)) return null
  const R = Math.max(4, Math.min(radius || 220, grid.cols, grid.rows))
  const vis = new Uint8Array(grid.cols * grid.rows)
  const look: Look = { grid, vis, ox, oy, eye: eObs + hObs, hTgt, radius: R }
  const reach = Math.ceil(R) + 1
  const x = Math.round(ox)
  const y = Math.round(oy)
  for (let n = -reach; n <= reach; n++) {
    castRay(look, x + n, y - reach)
    castRay(look, x + n, y + reach)
    castRay(look, x - reach, y + n)
    castRay(look, x + reach, y + n)
  }
  const own = clamp(y, 0, grid.rows - 1) * grid.cols + clamp(x, 0, grid.cols - 1)
  vis[own] = VISIBLE

  let visN = 0
  let hidN = 0
  for (const mark of vis) {
    if (mark === VISIBLE) visN++
    else if (mark === HIDDEN) hidN++
  }
  return { vis, ox, oy, R, hObs, hTgt, eObs, visN, hidN }
}
