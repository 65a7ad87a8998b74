import { geoLayerCount } from '../core/affine'
import { $ } from '../core/element'
import { curLayer } from '../core/layers'
import { clamp } from '../core/numbers'
import type { TerrainRun } from '../core/pipeline'
import { redraw } from '../core/redraw'
import { S } from '../core/state'
import { fitView, shownExtent } from './fits'

/** Shows all visible layers of the page together. */
export function fitAllLayers() {
  const { clientWidth: W, clientHeight: H } = $('cv2d')
  const extent = shownExtent()
  const width = extent ? extent.x1 - extent.x0 : 0
  const height = extent ? extent.y1 - extent.y0 : 0
  if (!extent || !curLayer()?.work || !(width > 0 && height > 0 && W && H)) return fitView()
  S.view = {
    ...S.view,
    x: (extent.x0 + extent.x1) / 2,
    y: (extent.y0 + extent.y1) / 2,
    k: clamp(0.92 * Math.min(W / width, H / height), 0.0015, 200),
    w: W,
  }
  redraw()
}

/** The step after a layer's terrain was computed: shows it whole when asked to, and draws. */
export function showTerrain(_: unknown, { fit }: TerrainRun) {
  if (!fit) redraw()
  else if (geoLayerCount() > 1) fitAllLayers()
  else fitView()
}
