import { geoLayerCount } from '../core/affine'
import { isTicked, readControl } from '../core/controls'
import { featureExtent } from '../core/features'
import { curLayer, isLayerShown } from '../core/layers'
import { clamp, readNumber } from '../core/numbers'
import type { TerrainArrival } from '../core/pipeline'
import type { Box } from '../core/records'
import { redraw } from '../core/redraw'
import { type Layer, S } from '../core/state'
import { growth } from './contour-labels'
import { lonLatToView, scaleLimits, stageSize, viewAffine, viewLayer } from './view'

/** Fits the terrain of the current layer into the stage, or while that has none what is shown. */
export function fitView() {
  if (S.mapMode) return void fitMapFrame()
  const work = viewLayer()?.work
  if (!work || !(work.cols > 0) || !(work.rows > 0)) return
  const [W, H] = stageSize().map((side) => side || 800)
  const k = clamp(0.9 * Math.min(W / work.cols, H / work.rows), ...scaleLimits())
  S.view = { ...S.view, x: work.cols / 2, y: work.rows / 2, k, w: W }
  redraw()
}

/** Room around the map of the cartography view, in pixels of a plain page. */
const AROUND = { side: 12, title: 38, coordinates: 14, latitudes: 48, credit: 26 }

/** The box of the cartography view that holds the map; title, coordinates and credit stand around it. */
export function mapInnerBox(W: number, H: number): Box {
  const margin = clamp(readNumber(readControl('mapMargin')) ?? 0, 0, 40)
  const hasCoordinates = isTicked('mapGraticule')
  const hasNet = hasCoordinates && isTicked('mapGridNet')
  const x0 = growth() * (margin + AROUND.side + (hasNet ? AROUND.latitudes : 0))
  const y0 = growth() * (margin + AROUND.title + (hasCoordinates ? AROUND.coordinates : 0))
  const y1 = H - growth() * (margin + AROUND.credit)
  return { x0, y0, x1: Math.max(x0 + 20, W - x0), y1: Math.max(y0 + 20, y1) }
}

/**
 * Width and height of what a layer covers, in its own cells. Features only count where there is no
 * terrain: some reach far beyond it.
 */
function sizeOf(layer: Layer): [width: number, height: number] | undefined {
  if (layer.work) return [layer.work.cols, layer.work.rows]
  if (viewLayer()) return undefined
  const extent = featureExtent(layer.feat)
  const corner = extent && lonLatToView(extent.xll, extent.yur)
  const end = extent && lonLatToView(extent.xur, extent.yll)
  return corner && end ? [end[0] - corner[0], end[1] - corner[1]] : undefined
}

/** The ground that the visible layers of the page cover together, in the view's coordinates. */
export function shownExtent(): Box | null {
  const extent = { x0: Infinity, y0: Infinity, x1: -Infinity, y1: -Infinity }
  for (const layer of S.layers) {
    const size = isLayerShown(layer) && sizeOf(layer)
    const to = size && viewAffine(layer)
    if (!to) continue
    const right = to.ox + to.sx * size[0]
    const bottom = to.oy + to.sy * size[1]
    extent.x0 = Math.min(extent.x0, to.ox, right)
    extent.y0 = Math.min(extent.y0, to.oy, bottom)
    extent.x1 = Math.max(extent.x1, to.ox, right)
    extent.y1 = Math.max(extent.y1, to.oy, bottom)
  }
  return extent.x1 >= extent.x0 ? extent : null
}

/** Layers far apart may be seen together at a lower scale than the wheel reaches. */
const allLimits = (): [number, number] => (viewLayer() ? [0.0015, 200] : scaleLimits())

/** Shows all visible layers of the page together. */
export function fitAllLayers() {
  if (S.mapMode) return void fitMapFrame()
  const [W, H] = stageSize()
  const extent = shownExtent()
  const width = extent ? extent.x1 - extent.x0 : 0
  const height = extent ? extent.y1 - extent.y0 : 0
  if (!extent || !(width > 0 && height > 0 && W && H)) return fitView()
  S.view = {
    ...S.view,
    x: (extent.x0 + extent.x1) / 2,
    y: (extent.y0 + extent.y1) / 2,
    k: clamp(0.92 * Math.min(W / width, H / height), ...allLimits()),
    w: W,
  }
  redraw()
}

/** New terrain is shown with its neighbours unless it gets smaller than this share by that. */
const LEAST_SHARE = 1 / 3

function isSeenAmongAll(): boolean {
  const extent = shownExtent()
  const work = viewLayer()?.work
  if (!extent || !work) return false
  const [W, H] = stageSize()
  const scale = (width: number, height: number) => Math.min(W / width, H / height)
  const { x0, y0, x1, y1 } = extent
  return scale(x1 - x0, y1 - y0) > LEAST_SHARE * scale(work.cols, work.rows)
}

/**
 * The step after a layer's terrain was computed: shows it whole when asked to, and draws. The view
 * can't stay either when new terrain has brought other cells under it.
 */
export function showTerrain(layer: Layer, { fit, isNew }: TerrainArrival) {
  const hasView = !isNew || viewLayer() !== layer
  if (!fit && hasView) redraw()
  else if (geoLayerCount() > 1 && isSeenAmongAll()) fitAllLayers()
  else fitView()
}

/** Space around the content, in pixels. */
const GAP = { frame: 12, page: 32 }

/**
 * Fits what the page shows into the page, in the cartography view into its inner frame. A page without
 * terrain keeps its view.
 */
export function fitMapFrame(options: { silent?: boolean } = {}): boolean {
  const [W, H] = stageSize()
  if (!curLayer() || !W || !H) return false
  const extent = shownExtent()
  if (extent) {
    const box = S.mapMode ? mapInnerBox(W, H) : { x0: 0, y0: 0, x1: W, y1: H }
    const gap = S.mapMode ? GAP.frame : GAP.page
    const width = Math.max(1e-6, extent.x1 - extent.x0)
    const height = Math.max(1e-6, extent.y1 - extent.y0)
    const across = (box.x1 - box.x0 - 2 * gap) / width
    const down = (box.y1 - box.y0 - 2 * gap) / height
    const k = clamp(Math.min(across, down), ...scaleLimits())
    const x = (extent.x0 + extent.x1) / 2 + (W - box.x0 - box.x1) / 2 / k
    const y = (extent.y0 + extent.y1) / 2 + (H - box.y0 - box.y1) / 2 / k
    S.view = { ...S.view, x, y, k, w: W }
  }
  if (!options.silent) redraw()
  return true
}
