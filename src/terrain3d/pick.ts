import { clamp } from '../core/basics/numbers'
import { $ } from '../core/markup/element'
import { viewLayer } from '../mapview/view/view'
import { sampleGrid } from '../terrain/grid/sample-grid'
import type { Vector, View3d } from './camera'
import { viewNow } from './scene'
import { terrainOf } from './terrain-grid'

/** Cells between two samples along the ray. */
const STEP = 0.55
/** Cells beside the terrain where a ray still meets its edge. */
const RIM = 1
const HALVINGS = 18

/** The place of the 3D grid that lies under a pixel, nearest to the eye; nothing beside the terrain. */
function groundUnder({ grid, target, r, u, f, hW, hH, ys, W, H }: View3d, px: number, py: number) {
  const { cols, rows } = grid
  const far = 2.2 * Math.max(cols, rows)
  const right = ((2 * px) / W - 1) * hW
  const up = (1 - (2 * py) / H) * hH
  const start = target.map((at, n) => at + r[n] * right + u[n] * up + f[n] * far) as Vector
  const at = (way: number) => start.map((from, n) => from - f[n] * way) as Vector
  /** How far the ray stands above the ground; NaN over a hole. */
  const above = ([x, y, z]: Vector) =>
    y - ys * sampleGrid(grid, clamp(x, 0, cols - 1), clamp(z, 0, rows - 1))

  for (let way = 0, last = 0, wasAbove = true; way <= 2 * far; last = way, way += STEP) {
    const place = at(way)
    const [x, , z] = place
    if (x < -RIM || z < -RIM || x > cols + RIM || z > rows + RIM) continue
    const height = above(place)
    if (Number.isNaN(height)) continue
    if (height > 0 || !wasAbove) {
      wasAbove = height > 0
      continue
    }
    let [high, low] = [last, way]
    for (let n = 0; n < HALVINGS; n++) {
      const middle = (high + low) / 2
      if (above(at(middle)) > 0) high = middle
      else low = middle
    }
    return at(low)
  }
  return undefined
}

/** The place of the terrain, in the cells that the map is in, under a pixel of the 3D view. */
export function d3Pick(px: number, py: number): [x: number, y: number] | null {
  const work = terrainOf(viewLayer()?.work)
  const surface = $('cv3d')
  const view = work && viewNow(surface.clientWidth, surface.clientHeight)
  const hit = view && groundUnder(view, px, py)
  if (!hit) return null
  const { cols, rows } = view.grid
  return [
    clamp((hit[0] * work.cols) / cols, 0, work.cols),
    clamp((hit[2] * work.rows) / rows, 0, work.rows),
  ]
}
