import { clamp } from '../../core/basics/numbers'
import { redraw } from '../../core/joints/redraw'
import { isLayerShown } from '../../core/state/layers'
import type { Box } from '../../core/state/records'
import { type Layer, S } from '../../core/state/state'
import { areasOf } from '../../core/windows/in-sight'
import { geoLayerCount } from '../../terrain/grid/affine'
import type { TerrainArrival } from '../../terrain/layer/pipeline'
import { growth } from '../contours/contour-labels'
import { featureBox, scaleLimits, stageSize, viewAffine, viewLayer } from '../view/view'

/** Room around the map of the cartography view, in pixels of a plain page. */
const AROUND = { side: 12, title: 38, coordinates: 14, latitudes: 48, credit: 26 }

/** What takes the foot of a page to itself. */
const AT_FOOT = ['last line', 'caption'] as const

/** The box of the cartography view that holds the map; title, coordinates and credit stand around it. */
export function mapInnerBox(W: number, H: number): Box {
  const { mapMargin: margin, mapGraticule: hasCoordinates, mapGridNet } = S.settings
  const hasNet = hasCoordinates && mapGridNet
  const x0 = growth() * (margin + AROUND.side + (hasNet ? AROUND.latitudes : 0))
  const y0 = growth() * (margin + AROUND.title + (hasCoordinates ? AROUND.coordinates : 0))
  const taken = AT_FOOT.flatMap((name) => areasOf(name, { W, H }))
  const bottom = Math.min(H - growth() * margin, ...taken.map(({ top }) => top))
  const y1 = bottom - growth() * AROUND.credit
  return { x0, y0, x1: Math.max(x0 + 20, W - x0), y1: Math.max(y0 + 20, y1) }
}

/**
 * Width and height of what a layer covers, in its own cells. Features only count where there is no
 * terrain: some reach far beyond it.
 */
function sizeOf(layer: Layer): [width: number, height: number] | undefined {
  if (layer.work) return [layer.work.cols, layer.work.rows]
  if (viewLayer()) return undefined
  const box = featureBox(layer.feat)
  return box ? [box.x1 - box.x0, box.y1 - box.y0] : undefined
}

/**
 * The ground that the visible layers of the page cover together, in the view's coordinates, without those
 * beside the terrain shown that cover less than `least` each way.
 */
export function shownExtent(least = 0): Box | null {
  const extent = { x0: Infinity, y0: Infinity, x1: -Infinity, y1: -Infinity }
  for (const layer of S.layers) {
    const size = isLayerShown(layer) && sizeOf(layer)
    const to = size && viewAffine(layer)
    if (!to) continue
    const isSmall = Math.max(size[0] * to.sx, size[1] * to.sy) < least
    if (isSmall && layer !== viewLayer()) continue
    const right = to.ox + to.sx * size[0]
    const bottom = to.oy + to.sy * size[1]
    extent.x0 = Math.min(extent.x0, to.ox, right)
    extent.y0 = Math.min(extent.y0, to.oy, bottom)
    extent.x1 = Math.max(extent.x1, to.ox, right)
    extent.y1 = Math.max(extent.y1, to.oy, bottom)
  }
  return extent.x1 >= extent.x0 ? extent : null
}

/** Shares of the stage that the ground fills at most. */
const SHARE = { one: 0.9, all: 0.92 }

/** Pixels between the ground and the inner frame of the cartography view. */
const GAP = 12

/** The room for the ground: within the frame of the cartography view, else a share of the stage. */
export function roomFor(share: number, W: number, H: number): Box {
  if (!S.mapMode) {
    const [left, top] = [W, H].map((side) => (side * (1 - share)) / 2)
    return { x0: left, y0: top, x1: W - left, y1: H - top }
  }
  const { x0, y0, x1, y1 } = mapInnerBox(W, H)
  return { x0: x0 + GAP, y0: y0 + GAP, x1: x1 - GAP, y1: y1 - GAP }
}

/** Layers far apart may be seen together at a lower scale than the wheel reaches. */
const allLimits = (): [number, number] => (viewLayer() ? [0.0015, 200] : scaleLimits())

/** Pixels a unit at which ground just fills a room. */
function scaleInto({ x0, y0, x1, y1 }: Box, ground: Box): number {
  return Math.min((x1 - x0) / (ground.x1 - ground.x0), (y1 - y0) / (ground.y1 - ground.y0))
}

/**
 * Shows ground as large as the room allows, in its middle, and not larger than `closest`. Without that
 * a mere point has no size to go by.
 */
export function showGround(ground: Box | null, share: number, closest = Infinity) {
  if (!ground) return
  const [W, H] = stageSize().map((side) => side || 800)
  const room = roomFor(share, W, H)
  const { x0, y0, x1, y1 } = room
  const largest = Math.min(scaleInto(room, ground), closest)
  if (largest === Infinity) return
  const k = clamp(largest, ...allLimits())
  const x = (ground.x0 + ground.x1) / 2 + (W - x0 - x1) / 2 / k
  const y = (ground.y0 + ground.y1) / 2 + (H - y0 - y1) / 2 / k
  S.view = { ...S.view, x, y, k, w: W }
}

/** The terrain of the current layer, or while that has none what is shown. */
function currentExtent(): Box | null {
  const work = viewLayer()?.work
  return work ? { x0: 0, y0: 0, x1: work.cols, y1: work.rows } : shownExtent()
}

/** Shows the current layer whole. */
export function fitView() {
  showGround(currentExtent(), SHARE.one)
  redraw()
}

/** Shows all visible layers of the page together. */
export function fitAllLayers() {
  showGround(shownExtent() ?? currentExtent(), SHARE.all)
  redraw()
}

/** Pixels a unit at which the stage holds this much ground. */
function scaleFor(width: number, height: number): number {
  const [W, H] = stageSize()
  return Math.min(W / width, H / height)
}

const scaleOf = ({ x0, y0, x1, y1 }: Box) => scaleFor(x1 - x0, y1 - y0)

/** Terrain with fewer pixels each way is a speck. */
const SPECK = 24

/** The ground of all visible layers, without far ones that would be specks beside the rest. */
function neighbourhood(): Box | null {
  const all = shownExtent()
  return all && (shownExtent(SPECK / scaleOf(all)) ?? all)
}

/** Terrain is shown with its neighbours unless it gets smaller than this share by that. */
const LEAST_SHARE = 1 / 3

function isSeenBesideNeighbours(): boolean {
  const layer = viewLayer()
  const all = neighbourhood()
  if (!all || !layer || !isLayerShown(layer)) return true
  return scaleOf(all) > LEAST_SHARE * scaleFor(layer.work.cols, layer.work.rows)
}

/**
 * The step after a layer's terrain was computed: shows it whole when asked to, and draws. The view
 * can't stay either when new terrain has brought other cells under it.
 */
export function showTerrain(layer: Layer, { fit, isNew }: TerrainArrival) {
  const hasView = !isNew || viewLayer() !== layer
  if (!fit && hasView) redraw()
  else if (geoLayerCount() > 1) fitMapFrame()
  else fitView()
}

/**
 * What a page is fitted to: all that can be seen together, or the current terrain alone where that would hardly
 * be seen.
 */
const wholeGround = (): [ground: Box | null, share: number] =>
  isSeenBesideNeighbours() ? [neighbourhood(), SHARE.all] : [currentExtent(), SHARE.one]

/**
 * Fits a page into the stage, or into the frame of the cartography view. A page without any ground keeps its
 * view.
 */
export function fitMapFrame(options: { silent?: boolean } = {}) {
  showGround(...wholeGround())
  if (!options.silent) redraw()
}

/** Where the ground lies in the frame of the cartography view once it is fitted, in pixels of the stage. */
export function fittedGround(): Box | undefined {
  const [ground] = wholeGround()
  if (!ground) return undefined
  const room = roomFor(1, ...stageSize())
  const scale = scaleInto(room, ground)
  const [x, y] = [(room.x0 + room.x1) / 2, (room.y0 + room.y1) / 2]
  const [w, h] = [(ground.x1 - ground.x0) * scale, (ground.y1 - ground.y0) * scale]
  return { x0: x - w / 2, y0: y - h / 2, x1: x + w / 2, y1: y + h / 2 }
}

/** Whether the page is seen as it was fitted, and not at a place that the user chose. */
export function isFitted(): boolean {
  const seen = S.view
  fitMapFrame({ silent: true })
  const { x, y, k } = S.view
  S.view = seen
  const isAt = Math.hypot(x - seen.x, y - seen.y) * k < 2
  return isAt && Math.abs(seen.k / k - 1) < 0.01
}

/**
 * The wrapper by which a finished map that filled a page of another size fills this one, as in class and after
 * it, or by an undo: what stands around the map doesn't grow and shrink with the page.
 */
export function keepFit(below: (W: number, H: number) => void) {
  return (W: number, H: number) => {
    const { w = W } = S.view
    const isOther = S.mapMode && w !== W
    if (isOther) Object.assign(S, { _W: w, _H: (H * w) / W })
    const wasFitted = isOther && isFitted()
    below(W, H)
    if (wasFitted) fitMapFrame({ silent: true })
  }
}
