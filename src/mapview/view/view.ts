import { type LonLat, turnLineTo, turnTo } from '../../core/basics/geodesy'
import { clamp } from '../../core/basics/numbers'
import { redraw } from '../../core/joints/redraw'
import { $ } from '../../core/markup/element'
import { featureExtent } from '../../core/state/features'
import {
  curLayer,
  findLayerById,
  hasDrawings,
  isLayerShown,
  terrainId,
} from '../../core/state/layers'
import type { Affine, Box, Extent, WorkGrid } from '../../core/state/records'
import { type Layer, S } from '../../core/state/state'
import { affineBetween, carry, groundAffine, IDENT_AFF, middleLon } from '../../terrain/grid/affine'
import { cellWidth } from '../../terrain/grid/ground-size'
import { canFollow } from '../../terrain/grid/known-ground'
import { gridPlace } from '../../terrain/grid/regrid'
import { lonLatToMap, mapToLonLat } from './mercator'

/** Width and height of the map in stage pixels. */
export function stageSize(): [W: number, H: number] {
  if (S._W && S._H) return [S._W, S._H]
  const surface = $('cv2d')
  return [surface.clientWidth, surface.clientHeight]
}

/** A point of the view's coordinates in stage pixels. */
export function demToScreen(x: number, y: number): [X: number, Y: number] {
  const [W, H] = stageSize()
  const { view } = S
  return [(x - view.x) * view.k + W / 2, (y - view.y) * view.k + H / 2]
}

/** Places in stage pixels. `to` says how the layer in whose cells they are lies in the view. */
export const placesOnStage = (places: [x: number, y: number][], to = IDENT_AFF) =>
  places.map((place) => demToScreen(...carry(to, place)))

/** A stage pixel in the view's coordinates. */
export function screenToDem(sx: number, sy: number): [x: number, y: number] {
  const [W, H] = stageSize()
  const { view } = S
  return [(sx - W / 2) / view.k + view.x, (sy - H / 2) / view.k + view.y]
}

/** Whether the view can be in the cells of a layer. */
export function hasTerrain(layer: Layer | undefined): layer is Layer & { work: WorkGrid } {
  return !!layer?.work && !layer.isFeat && layer.page === S.curPage
}

/** The layer that was current last and had terrain, for each list of layers. */
const holders = new WeakMap<Layer[], Layer & { work: WorkGrid }>()

/** Whether the drawings of a layer without terrain can be seen over this one. */
function canLieOn(layer: Layer, terrain: (Layer & { work: WorkGrid }) | undefined): boolean {
  const { dem, ground } = layer
  if (dem || !ground?.cells) return true
  // Asked for each corner of each feature.
  if (terrain && ground.cells.grid === terrainId(terrain)) return true
  return !hasDrawings(layer) || canFollow(ground, terrain && gridPlace(terrain.work, terrain.align))
}

/**
 * The layer whose cells the view is in: the current one, or while that has no terrain the one that
 * was current before, unless that is hidden and another one seen, or its ground is another. Without any
 * terrain on the page the view is in Mercator metres.
 */
export function viewLayer(): (Layer & { work: WorkGrid }) | undefined {
  const current = curLayer()
  const last = holders.get(S.layers)
  if (hasTerrain(current)) {
    if (current !== last) holders.set(S.layers, current)
    return current
  }
  const lasting = hasTerrain(last) && S.layers.includes(last) ? last : undefined
  const isItsGround = (layer: typeof last) => !current || canLieOn(current, layer)
  if (lasting && isLayerShown(lasting) && isItsGround(lasting)) return lasting
  const terrains = S.layers.filter(hasTerrain)
  if (lasting) terrains.push(lasting)
  const seen = terrains.filter(isLayerShown)
  return seen.findLast(isItsGround) ?? seen.at(-1) ?? terrains.at(-1)
}

/** Whether the view is in Mercator metres, because the page shows no terrain. */
export function mapModeOn(): boolean {
  return !viewLayer()
}

/** From the cells of a grid to Mercator metres; exact at its edges. */
export function affineToMap(
  grid: Pick<WorkGrid, 'cols' | 'rows' | 'geo'> | undefined,
): Affine | null {
  if (!grid?.geo) return null
  const { cols, rows, geo } = grid
  const turn = turnTo(middleLon(geo), 0)
  const [west, north] = lonLatToMap(geo.xll + turn, geo.yur)
  const [east, south] = lonLatToMap(geo.xur + turn, geo.yll)
  return { ox: west, oy: north, sx: (east - west) / cols, sy: (south - north) / rows }
}

/** How far the terrain that features are pinned to was moved against the one shown, in its cells. */
function pinShift({ pinToId }: Layer): [x: number, y: number] {
  const pinned = findLayerById(pinToId)
  const shown = viewLayer()
  if (!pinned?.work?.geo || !shown?.work.geo || pinned === shown) return [0, 0]
  const to = affineBetween(pinned, shown)
  const plain = groundAffine(pinned.work, shown.work)
  return to ? [to.ox - plain.ox, to.oy - plain.oy] : [0, 0]
}

/**
 * Features lie by longitude and latitude. They are drawn in the view's units, from their north-west
 * corner: so the numbers stay small enough to be exact.
 */
function featureAffine(layer: Layer): Affine | null {
  const box = featureBox(layer.feat)
  if (!box) return null
  const [dx, dy] = pinShift(layer)
  return { ox: box.x0 + dx, oy: box.y0 + dy, sx: 1, sy: 1 }
}

const isMoved = ({ align }: Layer) => !!(align?.dx || align?.dy)

/**
 * Whether two terrains would lie on each other cell by cell, whatever mountains they are of. Where somebody
 * has moved one of them, they are meant to.
 */
const areStrangers = (one: Layer, other: Layer) =>
  !!one.work &&
  !!other.work &&
  !one.work.geo &&
  !other.work.geo &&
  !isMoved(one) &&
  !isMoved(other) &&
  terrainId(one) !== terrainId(other)

/** The ground of all terrains that the page shows, beginning with the one that the view is in. */
function groundsSeen(): Extent[] {
  const shown = viewLayer()
  const others = S.layers.filter((layer) => layer !== shown && isLayerShown(layer))
  return [shown, ...others].flatMap((layer) => layer?.work?.geo ?? [])
}

const widthOf = ({ xll, xur }: Extent) => xur - xll

/**
 * The middle of the widest ground. Each terrain lies as near to it as it can, whichever is current: on a
 * map of the world all countries lie at their places.
 */
function mainMeridian(): number {
  const [first, ...others] = groundsSeen()
  if (!first) return 0
  return middleLon(
    others.reduce((one, other) => (widthOf(other) > widthOf(one) ? other : one), first),
  )
}

/** How a layer is laid over another one on the map; nothing when nobody knows where it lies there. */
export const layOver = (layer: Layer, base: Layer | undefined): Affine | undefined =>
  base && areStrangers(layer, base) ? undefined : affineBetween(layer, base, false, mainMeridian())

/** From a layer's own cells to the view's coordinates; null when the two can't be laid together. */
export function viewAffine(layer: Layer): Affine | null {
  if (layer.isFeat) return featureAffine(layer)
  const shown = viewLayer()
  if (!shown && layer.work) return affineToMap(layer.work)
  if (!canLieOn(layer, shown)) return null
  return layOver(layer, shown) ?? null
}

/**
 * The meridian in the middle of the map, as the view counts longitudes. What lies on the globe is shown once,
 * as near to it as it can be: on the terrain that the view is in, else on the widest one.
 */
export function middleMeridian(): number {
  const geo = viewLayer()?.work.geo
  if (!geo) return 0
  const own = middleLon(geo)
  const main = mainMeridian()
  const reach = Math.max(0, 180 - widthOf(geo) / 2)
  return clamp(main - turnTo(own, main), own - reach, own + reach)
}

/** From where to where the map shows ground: around the globe, and on where terrains lie beside each other. */
export function shownLongitudes(): [west: number, east: number] {
  const middle = middleMeridian()
  const geo = viewLayer()?.work.geo
  const main = mainMeridian()
  const back = geo ? turnTo(middleLon(geo), main) : 0
  let [west, east] = [middle - 180, middle + 180]
  for (const ground of groundsSeen()) {
    const at = middleLon(ground) + turnTo(middleLon(ground), main) - back
    // Some files have the first meridian of the globe once more at its end.
    const half = Math.min(180, widthOf(ground) / 2)
    west = Math.min(west, at - half)
    east = Math.max(east, at + half)
  }
  return [west, east]
}

/** A place in the view's coordinates; null when the terrain shown has no extent. */
export const lonLatToView = (lon: number, lat: number) =>
  countedToView(lon + turnTo(lon, middleMeridian()), lat)

/** The corners of a line on the globe in the view's coordinates, none where the terrain shown has no extent. */
export function lineToView(line: LonLat[]): [x: number, y: number][] {
  const turn = turnLineTo(line.flat(), middleMeridian())
  return line.flatMap(([lon, lat]) => {
    const place = countedToView(lon + turn, lat)
    return place ? [place] : []
  })
}

/** The ground that features cover, in the view's coordinates. */
export function featureBox(feat: Layer['feat']): Box | null {
  const extent = featureExtent(feat, middleMeridian())
  const corner = extent && countedToView(extent.xll, extent.yur)
  const end = extent && countedToView(extent.xur, extent.yll)
  return corner && end && { x0: corner[0], y0: corner[1], x1: end[0], y1: end[1] }
}

/** The inverse of `viewToLonLat`: it takes longitudes as the terrain shown counts them. */
export function countedToView(lon: number, lat: number): [x: number, y: number] | null {
  const grid = viewLayer()?.work
  if (!grid) return lonLatToMap(lon, lat)
  const { geo, cols, rows } = grid
  if (!geo) return null
  return [
    ((lon - geo.xll) / (geo.xur - geo.xll)) * cols,
    ((geo.yur - lat) / (geo.yur - geo.yll)) * rows,
  ]
}

/**
 * Names the coordinates that the view is in. When it changes, whatever was placed by longitude and
 * latitude has to be placed anew.
 */
export function viewGround(): string {
  const grid = viewLayer()?.work
  if (!grid) return 'map'
  const { cols, rows, geo } = grid
  return [cols, rows, geo?.xll, geo?.yll, geo?.xur, geo?.yur, middleMeridian()].join('|')
}

/**
 * The place on the globe under a point of the view, whose longitude is counted on from the terrain's west
 * edge.
 */
export function viewToLonLat(x: number, y: number): [lon: number, lat: number] | null {
  const grid = viewLayer()?.work
  if (!grid) return mapToLonLat(x, y)
  const { geo, cols, rows } = grid
  if (!geo) return null
  return [geo.xll + (x / cols) * (geo.xur - geo.xll), geo.yur - (y / rows) * (geo.yur - geo.yll)]
}

/** Metres of ground from west to east that a stage pixel covers, in the middle of the map or elsewhere. */
export function metresPerPixel(sy = stageSize()[1] / 2): number {
  const { k } = S.view
  const [x, y] = screenToDem(0, sy)
  const grid = viewLayer()?.work
  if (grid) return cellWidth(grid, y) / k
  // Mercator draws the ground larger the further it lies from the equator.
  const [, lat] = mapToLonLat(x, y)
  return Math.cos((lat * Math.PI) / 180) / k
}

/** Lowest and highest scale: pixels a cell, or a metre while the page shows no terrain. */
export function scaleLimits(): [low: number, high: number] {
  return mapModeOn() ? [0.00002, 40] : [0.02, 200]
}

/** Zooms about a stage pixel, whose ground stays in place also when a limit is reached. */
export function zoomAt(sx: number, sy: number, factor: number) {
  const { view } = S
  const [x, y] = screenToDem(sx, sy)
  const [W, H] = stageSize()
  const [low, high] = scaleLimits()
  // A fit of far-off layers may stand beyond a limit; the next step must not jump back.
  const k = clamp(view.k * factor, Math.min(low, view.k), Math.max(high, view.k))
  view.x = x - (sx - W / 2) / k
  view.y = y - (sy - H / 2) / k
  view.k = k
  redraw()
}

/**
 * Keeps the same ground in a page frame that changed its width: the one place where the scale
 * follows the frame.
 */
export function fitViewToFrame(width: number) {
  const { view } = S
  if (view.w && view.w !== width) view.k *= width / view.w
  view.w = width
}
