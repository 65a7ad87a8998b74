import {
  gcj02ToWgs84,
  type LonLat,
  lat2ty,
  latOfPx,
  lon2tx,
  lonOfPx,
  wgs84ToGcj,
} from '../core/basics/geodesy'
import { clamp } from '../core/basics/numbers'
import { h } from '../core/markup/element'
import { redrawLater } from '../core/state/easel'
import { settingsNow } from '../core/state/layers'
import type { Extent } from '../core/state/records'
import { S } from '../core/state/state'
import { reason, toast } from '../core/windows/messages'
import { tileURL } from '../mapview/basemap/basemap-kinds'
import { withEvenRows } from '../mapview/basemap/even-rows'
import { request3d } from '../mapview/view/frame'
import { d3Work } from './terrain-grid'

interface TileRange {
  z: number
  x0: number
  y0: number
  columns: number
  rows: number
}

const MOST_TILES = 36
const LEAST_ZOOM = 5
const MOST_TILES_THERE = 64

/**
 * The tiles that cover an extent, at the finest zoom where they are few; nothing when it is too
 * large. Tiles are cut in GCJ-02: `isShifted` says whether the extent isn't.
 */
export function satelliteTiles(extent: Extent, isShifted: boolean): TileRange | undefined {
  const { xll, yll, xur, yur } = extent
  const [west, north] = isShifted ? wgs84ToGcj(xll, yur) : [xll, yur]
  const [east, south] = isShifted ? wgs84ToGcj(xur, yll) : [xur, yll]
  for (let z = 16; z >= LEAST_ZOOM; z--) {
    const x0 = lon2tx(west, z)
    const y0 = lat2ty(north, z)
    const columns = lon2tx(east, z) - x0 + 1
    const rows = lat2ty(south, z) - y0 + 1
    if (!(columns > 0 && rows > 0)) return undefined
    const most = z > LEAST_ZOOM ? MOST_TILES : MOST_TILES_THERE
    if (columns * rows <= most) return { z, x0, y0, columns, rows }
  }
  return undefined
}

const TILE_TIME = 20_000

/** The address that a tile can be read from: the host may fetch what the page may not. */
async function readableAddress(url: string): Promise<string> {
  const host = window.Tolvane
  if (!host?.getB64) return url
  const answer = await host.getB64(url, { timeoutMs: TILE_TIME })
  if (!answer.ok) throw new Error(answer.error)
  return `data:${answer.type || 'image/jpeg'};base64,${answer.b64}`
}

async function loadTile(url: string): Promise<HTMLImageElement> {
  const image = new Image()
  image.crossOrigin = 'anonymous'
  image.src = await readableAddress(url)
  await image.decode()
  return image
}

const AT_ONCE = 6

/** Works through a list with a few at a time. Answers how many succeeded. */
async function forEachTile<T>(list: T[], act: (item: T) => Promise<void>): Promise<number> {
  const queue = [...list]
  let done = 0
  const work = async () => {
    for (let item = queue.shift(); item; item = queue.shift()) {
      await act(item).then(
        () => done++,
        () => {},
      )
    }
  }
  await Promise.all(Array.from({ length: AT_ONCE }, work))
  return done
}

/** Pixels from the upper left corner of the picture to the corner of a tile. */
function cornerIn(picture: HTMLCanvasElement, extent: Extent, isShifted: boolean, z: number) {
  const world = 256 * 2 ** z
  return (x: number, y: number): [left: number, top: number] => {
    const corner: LonLat = [lonOfPx(256 * x, world), latOfPx(256 * y, world)]
    const [lon, lat] = isShifted ? gcj02ToWgs84(...corner) : corner
    return [
      ((lon - extent.xll) / (extent.xur - extent.xll)) * picture.width,
      ((extent.yur - lat) / (extent.yur - extent.yll)) * picture.height,
    ]
  }
}

/** Shows where a tile is missing. */
const GROUND = '#3d4a38'

/** The satellite picture of an extent. Fails when not a single tile came. */
async function fetchPicture(extent: Extent, range: TileRange, isShifted: boolean) {
  const { z, x0, y0, columns, rows } = range
  const picture = h('canvas', {
    width: clamp(256 * columns, 256, 2048),
    height: clamp(256 * rows, 256, 2048),
  })
  const pen = picture.getContext('2d')!
  pen.fillStyle = GROUND
  pen.fillRect(0, 0, picture.width, picture.height)
  const corner = cornerIn(picture, extent, isShifted, z)
  const size = 2 ** z
  const tiles = Array.from({ length: columns * rows }, (_, n) => ({
    x: x0 + (n % columns),
    y: y0 + Math.floor(n / columns),
  })).filter(({ y }) => y >= 0 && y < size)
  const came = await forEachTile(tiles, async ({ x, y }) => {
    const image = await loadTile(tileURL('sat', (x + size) % size, y, z))
    // Whole pixels, so that no seam shows between neighbours.
    const [left, top] = corner(x, y).map(Math.floor)
    const [right, bottom] = corner(x + 1, y + 1).map(Math.ceil)
    pen.drawImage(withEvenRows(image, y, z), left, top, right - left, bottom - top)
  })
  if (!came) throw new Error('卫星影像下载失败，检查网络后重试')
  return picture
}

async function makePicture(extent: Extent, isShifted: boolean) {
  const range = satelliteTiles(extent, isShifted)
  if (!range) throw new Error('地形范围太大，叠加不了卫星底图：先裁剪到要看的区域')
  return fetchPicture(extent, range, isShifted)
}

/** A part of the globe of which there is one picture: north up, linear in longitude and latitude. */
interface Ground {
  /** The extent, and whether it is corrected for the offset datum. */
  key: string
  extent: Extent
  isShifted: boolean
}

function groundNow(): Ground | undefined {
  const geo = d3Work()?.geo
  if (!geo) return undefined
  const { xll, yll, xur, yur } = geo
  const isShifted = settingsNow().bmFix
  const degrees = [xll, yll, xur, yur].map((degree) => degree.toFixed(5))
  return { key: [...degrees, isShifted].join('|'), extent: { xll, yll, xur, yur }, isShifted }
}

/** So many pictures are kept: windows on a page show other ground than the stage. */
const MOST_KEPT = 4

/** The pictures by the ground that they show, the last used at the end; none where it can't be had. */
const pictures = new Map<string, HTMLCanvasElement | undefined>()

/** Takes out the picture that was longest unused. */
function keep(key: string, picture: HTMLCanvasElement | undefined) {
  pictures.delete(key)
  pictures.set(key, picture)
  const [oldest] = pictures.keys()
  if (pictures.size > MOST_KEPT) pictures.delete(oldest)
}

/** A picture that is being fetched. */
interface Fetching {
  /** Settles with why it can't be had, and with nothing when it is there. */
  ends: Promise<string | undefined>
  /** Ask for another drawing of the maps that want it. */
  waiting: Set<() => void>
}

const fetching = new Map<string, Fetching>()

async function build({ key, extent, isShifted }: Ground, waiting: Set<() => void>) {
  let whyNot: string | undefined
  const picture = await makePicture(extent, isShifted).catch((error): undefined => {
    console.error('[3D] 卫星贴图', error)
    whyNot = reason(error)
  })
  keep(key, picture)
  fetching.delete(key)
  for (const redraw of waiting) redraw()
  return whyNot
}

function startFetching(ground: Ground): Fetching {
  const waiting = new Set<() => void>()
  const run = { ends: build(ground, waiting), waiting }
  fetching.set(ground.key, run)
  return run
}

/** Fetches the picture of the terrain shown. Answers why it can't be had, and nothing when it is there. */
export async function whyNoSatellite(): Promise<string | undefined> {
  const ground = groundNow()
  if (!ground) return '当前 DEM 没有经纬度配准信息，无法叠加卫星底图'
  const { key } = ground
  if (pictures.get(key)) return undefined
  const run = fetching.get(key) ?? startFetching(ground)
  run.waiting.add(redrawLater(request3d))
  const whyNot = await run.ends
  // Whoever has gone on to other terrain meanwhile has no use for a refusal.
  return groundNow()?.key === key ? whyNot : undefined
}

let isToldOff = false

/** Fetches it for whoever wants it on every terrain: one without it is told once. */
async function fetchUnasked() {
  const whyNot = await whyNoSatellite()
  if (!whyNot || isToldOff) return
  isToldOff = true
  toast(whyNot, 3600, true)
}

/** The picture to lay on the terrain while the user wants it. One that is missing is fetched. */
export function satelliteNow(): HTMLCanvasElement | undefined {
  const ground = S.settings.d3Sat ? groundNow() : undefined
  if (!ground) return undefined
  const picture = pictures.get(ground.key)
  if (picture) keep(ground.key, picture)
  // One that could not be had is only asked for again when the user switches it on.
  else if (!pictures.has(ground.key)) fetchUnasked()
  return picture
}
