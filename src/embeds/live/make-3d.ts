/*
 * Draws terrain in 3D on a canvas of the caller's, without adding anything to the lesson. Each
 * drawing wraps the terrain in a passing page with one layer and a reduced grid, which is kept for
 * the next time. The last view is kept too, for calls that bring none.
 */
import { clamp } from '../../core/basics/numbers'
import type { DEM } from '../../core/state/dem'
import { settingsNow } from '../../core/state/layers'
import type { WorkGrid } from '../../core/state/records'
import { makeLayer } from '../../core/state/state'
import { drawPageOn } from '../../lesson/page/page-map'
import { draw3dTo } from '../../mapview/pictures/export-png'
import { pixelRatio, sizeSurface } from '../../mapview/view/frame'
import { buildWorkGrid } from '../../terrain/grid/work-grid'
import { has3d } from '../../terrain3d/picture-3d'
import { cameraOf, DEFAULT_BLOCK } from './live-view'
import type { BlockView } from './record'

/** Cells that the longer side of a terrain is reduced to. */
const MOST_CELLS = 384

/**
 * Keyed by the DEM object and freed with it. Data changed in place would still get the old grid.
 */
const grids = new WeakMap<DEM, WorkGrid>()

function gridOf(dem: DEM): WorkGrid {
  const grid = grids.get(dem) ?? buildWorkGrid(dem, MOST_CELLS)
  grids.set(dem, grid)
  return grid
}

/** What draws any terrain in 3D on a surface of the caller's, until it is destroyed. */
export function make3d(surface: HTMLCanvasElement, view: BlockView = { ...DEFAULT_BLOCK }) {
  // Without a pen, `ok` is false and draw leaves the canvas alone.
  let pen = has3d() ? surface.getContext('2d') : null
  let looked = view
  return {
    ok: !!pen,
    view,
    /** False when it drew nothing. */
    draw(dem: DEM | null | undefined, W: number, H: number, next?: BlockView): boolean {
      if (!pen || !(W > 6 && H > 6)) return false
      looked = next ?? looked
      // Changes the caller's view object itself. Zero counts as missing: zoom 0 becomes 1, not
      // 0.45, while 5 becomes 3.2.
      looked.zoom = clamp(looked.zoom || 1, 0.45, 3.2)
      looked.pitch = clamp(looked.pitch || DEFAULT_BLOCK.pitch, 0.12, 1.35)
      sizeSurface(surface, W, H)
      pen.fillStyle = '#f5f7f5'
      pen.fillRect(0, 0, surface.width, surface.height)
      // Still true without terrain, as the ground has been painted.
      if (!dem?.cols || !dem.rows || !dem.data) return true
      const layer = Object.assign(makeLayer(dem), { work: gridOf(dem), settings: settingsNow() })
      const page = { title: '', deco: [], view3d: true, cam3d: cameraOf(looked) }
      // Has no parts, because the picture goes straight to the caller's pen.
      const easel = { parts: new Map<string, Element>(), changed() {} }
      const surfacePen = pen
      drawPageOn(easel, { ...page, env: { layers: [layer], cur: 0 } }, W, H, () =>
        draw3dTo(surfacePen, W, H, pixelRatio(), false),
      )
      return true
    },
    destroy() {
      pen = null
    },
  }
}
