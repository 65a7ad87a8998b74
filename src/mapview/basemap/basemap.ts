import {
  gcj02ToWgs84,
  lat2ty,
  latOfPx,
  lon2tx,
  lonOfPx,
  pxOfLon,
  wgs84ToGcj,
} from '../../core/basics/geodesy'
import { clamp } from '../../core/basics/numbers'
import { h } from '../../core/markup/element'
import { part, redrawLater } from '../../core/state/easel'
import { settingsNow } from '../../core/state/layers'
import type { Box } from '../../core/state/records'
import { S } from '../../core/state/state'
import { lonLatToMap, MERC_C } from '../view/mercator'
import {
  countedToView,
  demToScreen,
  middleMeridian,
  screenToDem,
  stageSize,
  viewLayer,
  viewToLonLat,
} from '../view/view'
import { kindsOf, type TileKind, tileURL } from './basemap-kinds'
import { withEvenRows } from './even-rows'
import { loadTile } from './load-tile'

interface Place {
  kind: TileKind
  z: number
  x: number
  y: number
  /** Lies on terrain. */
  isOnLand: boolean
}

interface Tile extends Place {
  image: HTMLImageElement
  /** The picture is there, or failed. */
  isSettled: boolean
}

/** The tiles of one map. */
interface Tiles {
  layer: Element
  all: Map<string, Tile>
  /** Those that the last frame asked for. Others wait below until all of these have come. */
  wanted: Set<string>
}

const tilesOf = new WeakMap<Element, Tiles>()

/** The tiles of the map that is drawn. */
function tilesNow(): Tiles {
  const layer = part('bmLayer')
  const tiles = tilesOf.get(layer) ?? { layer, all: new Map(), wanted: new Set() }
  tilesOf.set(layer, tiles)
  return tiles
}

/** The pictures of the basemap in the order in which they lie over each other. */
export function basemapImages(): HTMLImageElement[] {
  return [...part('bmLayer').querySelectorAll('img')]
}

function removeTile({ all }: Tiles, key: string) {
  all.get(key)?.image.remove()
  all.delete(key)
}

/** Takes all tiles away: the next frame fetches them anew. */
export function dropBasemap() {
  const tiles = tilesNow()
  tiles.wanted = new Set()
  for (const key of tiles.all.keys()) removeTile(tiles, key)
}

const isWaiting = ({ all, wanted }: Tiles) => [...wanted].some((key) => !all.get(key)?.isSettled)

/** Removes tiles of another zoom once the wanted ones are there, so that the map never blinks. */
function retireTiles(tiles: Tiles) {
  const { all, wanted } = tiles
  const kinds = new Set([...wanted].map((key) => all.get(key)?.kind))
  const mayStay = isWaiting(tiles)
  for (const [key, tile] of all) {
    if (wanted.has(key)) continue
    const box = mayStay && tile.isSettled && kinds.has(tile.kind) && boxOnStage(tile)
    if (box) layImage(tile.image, box)
    else removeTile(tiles, key)
  }
}

const keyOf = ({ kind, z, x, y, isOnLand }: Place) => [kind, z, x, y, isOnLand].join('_')

function wantTile(tiles: Tiles, place: Place): Tile {
  const key = keyOf(place)
  const tile = tiles.all.get(key) ?? addTile(tiles, place)
  tiles.all.set(key, tile)
  tiles.wanted.add(key)
  return tile
}

/** Kinds that lie over the others, whichever was switched on last: lowest first. */
const OVER: TileKind[] = ['road', 'label']

/** Lays the picture of a tile as terrain lies. Overlays are transparent. */
async function fitToLand(image: HTMLImageElement, { kind, y, z }: Place) {
  const even = withEvenRows(image, y, z)
  if (even instanceof HTMLImageElement) return
  image.src = even.toDataURL(OVER.includes(kind) ? 'image/png' : 'image/jpeg')
  await image.decode()
}

function addTile(tiles: Tiles, place: Place): Tile {
  const { kind, x, y, z, isOnLand } = place
  const image = h('img', {
    alt: '',
    class: `bm-${kind}`,
    crossorigin: 'anonymous',
    decoding: 'async',
    draggable: 'false',
  })
  const tile = { ...place, image, isSettled: false }
  const retire = redrawLater(() => {
    // During a pan or zoom the whole layer stands for another view; the next frame does it.
    if (!S.fastPan) retireTiles(tiles)
  })
  const settle = async (isThere: boolean) => {
    if (isThere && isOnLand) await fitToLand(image, place)
    tile.isSettled = true
    // A browser draws a frame and a broken picture for an image that didn't come.
    image.hidden = !isThere
    if (tiles.wanted.has(keyOf(place)) && !isWaiting(tiles)) retire()
  }
  const size = 2 ** z
  loadTile(image, tileURL(kind, ((x % size) + size) % size, y, z), settle)
  const { layer } = tiles
  const above = OVER.slice(OVER.indexOf(kind) + 1).map((other) => `.bm-${other}`)
  layer.insertBefore(image, above.length ? layer.querySelector(above.join()) : null)
  return tile
}

type Corner = [lon: number, lat: number]

/** The tiles are cut in GCJ-02 and the terrain lies in WGS-84, some hundred metres apart. */
const tileToTerrain = ([lon, lat]: Corner): Corner =>
  settingsNow().bmFix ? gcj02ToWgs84(lon, lat) : [lon, lat]
const terrainToTile = ([lon, lat]: Corner): Corner =>
  settingsNow().bmFix ? wgs84ToGcj(lon, lat) : [lon, lat]

function cornerOnStage(x: number, y: number, z: number): [X: number, Y: number] | null {
  const world = 256 * 2 ** z
  const at = countedToView(...tileToTerrain([lonOfPx(256 * x, world), latOfPx(256 * y, world)]))
  return at && demToScreen(...at)
}

/** Where the ground of a tile lies on the stage; nothing when it is out of sight. */
function boxOnStage({ x, y, z }: Pick<Tile, 'x' | 'y' | 'z'>): Box | null {
  const from = cornerOnStage(x, y, z)
  const to = cornerOnStage(x + 1, y + 1, z)
  const [W, H] = stageSize()
  if (!from || !to || from[0] > W || from[1] > H || to[0] < 0 || to[1] < 0) return null
  return { x0: from[0], y0: from[1], x1: to[0], y1: to[1] }
}

/** Neighbours overlap by a pixel, so that no seam shows. */
function layImage({ style }: HTMLImageElement, { x0, y0, x1, y1 }: Box) {
  const place = { left: x0 - 0.5, top: y0 - 0.5, width: x1 - x0 + 1, height: y1 - y0 + 1 }
  for (const side of ['left', 'top', 'width', 'height'] as const) {
    const text = `${place[side].toFixed(1)}px`
    if (style[side] !== text) style[side] = text
  }
}

/** The tiles end short of the poles, and on both sides of the globe, while a view can reach beyond. */
function inWorld([lon, lat]: Corner): Corner {
  const middle = middleMeridian()
  return [clamp(lon, middle - 180, middle + 180), clamp(lat, -85, 85)]
}

const ZOOMS = { least: 3, most: 18 }
const MAX_TILES = 96

/** The zoom whose tiles come nearest to their own size, so that their names can be read. */
function idealZoom(latitude: number): number {
  const grid = viewLayer()?.work
  const shrink = grid ? Math.cos((latitude * Math.PI) / 180) : 1
  const metres = (grid?.cellSize ?? 1) / S.view.k / shrink
  const zoom = Math.round(Math.log2(MERC_C / 256 / metres))
  return clamp(zoom, ZOOMS.least, ZOOMS.most)
}

/** The tiles that cover the stage with one to spare on every side, within the world. */
function tileRange(northWest: Corner, southEast: Corner, z: number) {
  const [west, north] = terrainToTile(northWest)
  const [east, south] = terrainToTile(southEast)
  const size = 2 ** z
  const middle = middleMeridian()
  return {
    x0: Math.max(Math.floor(pxOfLon(middle - 180, size)), lon2tx(west, z) - 1),
    x1: Math.min(Math.ceil(pxOfLon(middle + 180, size)) - 1, lon2tx(east, z) + 1),
    y0: Math.max(0, lat2ty(north, z) - 1),
    y1: Math.min(size - 1, lat2ty(south, z) + 1),
  }
}

/** Places the tiles of the chosen style under the present view. */
export function renderBasemap() {
  const { bmStyle: style } = settingsNow()
  const [W, H] = stageSize()
  const northWest = viewToLonLat(...screenToDem(0, 0))
  const southEast = viewToLonLat(...screenToDem(W, H))
  if (style === 'none' || !northWest || !southEast) return dropBasemap()
  if (!(southEast[0] > northWest[0] && northWest[1] > southEast[1])) return
  const from = inWorld(northWest)
  const to = inWorld(southEast)
  let z = idealZoom((from[1] + to[1]) / 2)
  let range = tileRange(from, to, z)
  while (z > ZOOMS.least && (range.x1 - range.x0 + 1) * (range.y1 - range.y0 + 1) > MAX_TILES) {
    range = tileRange(from, to, --z)
  }
  const kinds = kindsOf(style)
  const tiles = tilesNow()
  const isOnLand = !!viewLayer()
  tiles.wanted = new Set()
  for (let y = range.y0; y <= range.y1; y++) {
    for (let x = range.x0; x <= range.x1; x++) {
      const box = boxOnStage({ x, y, z })
      if (box)
        for (const kind of kinds) layImage(wantTile(tiles, { kind, z, x, y, isOnLand }).image, box)
    }
  }
  retireTiles(tiles)
}

/** A view of a page without terrain, at the scale of a tile zoom. */
function viewAt(lon: number, lat: number, zoom: number) {
  const [x, y] = lonLatToMap(lon, lat)
  return { x, y, k: (256 * 2 ** zoom) / MERC_C }
}

/** The whole of China, for pages without terrain. */
export function chinaViewObj() {
  return viewAt(104, 35, 4)
}

/** The place that a page without terrain opens at. */
export function resetMapView() {
  S.view = viewAt(118.7969, 32.0603, 13)
}
