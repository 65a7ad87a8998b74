import {
  type LonLat,
  lat2ty,
  latOfPx,
  lon2tx,
  lonOfPx,
  pxOfLat,
  pxOfLon,
  tileCount,
} from '../../core/basics/geodesy'
import { clamp } from '../../core/basics/numbers'
import { AskError } from '../../core/outside/net'
import { DEM, M_PER_DEG } from '../../core/state/dem'
import { emptyOutside } from '../grid/area-mask'
import type { Pixels } from '../read/png'
import { type Geometry, geomRings } from './online-areas'
import { getTile, TILE_SIZE, type TileStats } from './terrain-tiles'

/** What terrain is wanted, and how fine. */
export interface Wanted {
  geom?: Geometry | null
  /** Zoom of the tiles; "auto" takes the finest that the budget allows. */
  zoomOpt?: string
  /** Most tiles to load. */
  budget?: number
}

interface AreaTerrain extends Wanted {
  name: string
  /** Leave out what lies beyond the boundary. */
  clipInside?: boolean
  onStat?: (text: string) => void
  signal?: AbortSignal
}

export interface FetchInfo extends TileStats {
  tiles: number
  failed: number
}

interface Bounds {
  west: number
  south: number
  east: number
  north: number
}

function boundsOf(rings: LonLat[][]): Bounds {
  const bounds = { west: Infinity, south: Infinity, east: -Infinity, north: -Infinity }
  for (const ring of rings) {
    for (const [lon, lat] of ring) {
      bounds.west = Math.min(bounds.west, lon)
      bounds.east = Math.max(bounds.east, lon)
      bounds.south = Math.min(bounds.south, lat)
      bounds.north = Math.max(bounds.north, lat)
    }
  }
  if (!(bounds.east > bounds.west && bounds.north > bounds.south)) throw new Error('行政范围异常')
  return bounds
}

const FINEST_ZOOM = 14
const COARSEST_ZOOM = 4

/** The box of an area, and the finest zoom, at most the one asked for, whose tiles stay within the budget. */
function planTerrain({ geom, zoomOpt, budget }: Wanted) {
  const rings = geomRings(geom)
  if (!rings.length) throw new Error('该行政区没有可用边界')
  const bounds = boundsOf(rings)
  const { west, south, east, north } = bounds
  const asked = Number(zoomOpt) || FINEST_ZOOM
  let z = asked
  while (z > COARSEST_ZOOM && tileCount(west, south, east, north, z) > (budget || 48)) z--
  return { rings, bounds, asked, z }
}

/** What the terrain of an area will be like, before anything is loaded. */
export function expectTerrain(wanted: Wanted) {
  const { bounds, asked, z } = planTerrain(wanted)
  const { west, south, east, north } = bounds
  const world = TILE_SIZE * 2 ** z
  const height = (north - south) * M_PER_DEG
  const width = (east - west) * M_PER_DEG * Math.cos((((north + south) / 2) * Math.PI) / 180)
  const cellSize = height / (pxOfLat(south, world) - pxOfLat(north, world))
  return { width, height, cellSize, isCoarse: z < asked }
}

/** Tiles side by side; `x0` and `y0` are the column and row of the north-western one. */
interface Mosaic {
  z: number
  x0: number
  y0: number
  cols: number
  rows: number
  /** Metres; NaN where a tile is missing. */
  data: Float32Array
}

function emptyMosaic({ west, south, east, north }: Bounds, z: number): Mosaic {
  const x0 = lon2tx(west, z)
  const y0 = lat2ty(north, z)
  const cols = (lon2tx(east, z) - x0 + 1) * TILE_SIZE
  const rows = (lat2ty(south, z) - y0 + 1) * TILE_SIZE
  return { z, x0, y0, cols, rows, data: new Float32Array(cols * rows).fill(Number.NaN) }
}

/** What a black pixel says. Tiles have such where nothing was measured. */
const BLACK = -32768

function putTile({ cols, data }: Mosaic, pixels: Pixels, column: number, row: number) {
  const { ch, data: samples } = pixels
  for (let j = 0, from = 0; j < TILE_SIZE; j++) {
    let to = (row * TILE_SIZE + j) * cols + column * TILE_SIZE
    for (let i = 0; i < TILE_SIZE; i++, from += ch) {
      const height = samples[from] * 256 + samples[from + 1] + samples[from + 2] / 256 - 32768
      data[to++] = height > BLACK ? height : Number.NaN
    }
  }
}

function timeLeft(began: number, done: number, total: number): string {
  if (done < 4) return ''
  const seconds = ((performance.now() - began) / 1000 / done) * (total - done)
  return ` · 约剩 ${seconds < 60 ? `${Math.ceil(seconds)} 秒` : `${Math.ceil(seconds / 60)} 分钟`}`
}

const AT_ONCE = 16

/** Loads all tiles of a mosaic, several at once, and tells how it goes. */
async function fillMosaic(mosaic: Mosaic, { onStat, signal }: AreaTerrain): Promise<FetchInfo> {
  const across = mosaic.cols / TILE_SIZE
  const tiles = (across * mosaic.rows) / TILE_SIZE
  const info: FetchInfo = { tiles, failed: 0, net: 0, cacheHit: 0 }
  const began = performance.now()
  let next = 0
  let done = 0
  let reason = '，请检查网络'
  const load = async () => {
    while (next < tiles && !signal?.aborted) {
      const column = next % across
      const row = Math.floor(next++ / across)
      try {
        const { z, x0, y0 } = mosaic
        putTile(mosaic, await getTile(z, x0 + column, y0 + row, info, signal), column, row)
      } catch (error) {
        if (signal?.aborted) return
        info.failed++
        if (error instanceof AskError) reason = `：${error.message}`
      }
      done++
      const cached = info.cacheHit ? ` · 命中缓存 ${info.cacheHit}` : ''
      const failed = info.failed ? ` · 失败 ${info.failed}` : ''
      onStat?.(`获取高程瓦片 ${done}/${tiles}${cached}${failed}${timeLeft(began, done, tiles)}`)
    }
  }
  await Promise.all(Array.from({ length: Math.min(AT_ONCE, tiles) }, load))
  if (signal?.aborted) throw new Error('已中止')
  if (info.failed === tiles) throw new Error(`高程瓦片全部下载失败${reason}`)
  return info
}

/**
 * Cuts the mosaic to the box, with rows that are evenly spaced in latitude as everywhere in the
 * program. The rows of the tiles are not: over a province they would be off by kilometres.
 */
export function cutMosaic(mosaic: Mosaic, { west, south, east, north }: Bounds) {
  const { z, cols, rows, data } = mosaic
  const world = TILE_SIZE * 2 ** z
  const left = mosaic.x0 * TILE_SIZE
  const top = mosaic.y0 * TILE_SIZE
  const c0 = clamp(Math.floor(pxOfLon(west, world) - left), 0, cols - 2)
  const c1 = clamp(Math.ceil(pxOfLon(east, world) - left), c0 + 2, cols)
  const r0 = clamp(Math.floor(pxOfLat(north, world) - top), 0, rows - 2)
  const r1 = clamp(Math.ceil(pxOfLat(south, world) - top), r0 + 2, rows)
  const width = c1 - c0
  const height = r1 - r0
  const yur = latOfPx(top + r0, world)
  const yll = latOfPx(top + r1, world)
  const cut = new Float32Array(width * height)
  for (let j = 0; j < height; j++) {
    const lat = yur + ((j + 0.5) / height) * (yll - yur)
    const row = clamp(pxOfLat(lat, world) - top - 0.5, r0, r1 - 1)
    const above = Math.floor(row) * cols + c0
    const below = Math.ceil(row) * cols + c0
    const share = row - Math.floor(row)
    const nearest = share < 0.5 ? above : below
    for (let i = 0; i < width; i++) {
      const mean = data[above + i] * (1 - share) + data[below + i] * share
      cut[j * width + i] = mean - mean === 0 ? mean : data[nearest + i]
    }
  }
  const edges = { xll: lonOfPx(left + c0, world), xur: lonOfPx(left + c1, world), yll, yur }
  return { width, height, cut, edges }
}

/** Loads the terrain of an administrative area from the terrain tiles, and tells how that went. */
export async function fetchChinaDEM(area: AreaTerrain): Promise<DEM & { fetchInfo: FetchInfo }> {
  const { rings, bounds, asked, z } = planTerrain(area)
  const mosaic = emptyMosaic(bounds, z)
  const fetchInfo = await fillMosaic(mosaic, area)
  const { width, height, cut, edges } = cutMosaic(mosaic, bounds)

  const cellSize = ((edges.yur - edges.yll) / height) * M_PER_DEG
  const lowered = Number(area.zoomOpt) && z < asked
  const source =
    `中国 DEM · ${area.name} · 高程瓦片 z${z}（约 ${Math.round(cellSize)} m/格）` +
    (lowered ? ` · 瓦片超出上限，已由 z${asked} 自动降到 z${z}` : '')
  const about = { cellSize, inDegrees: true, name: `${area.name} DEM`, source }
  const dem = new DEM(width, height, cut, { ...edges, ...about })
  if (!area.clipInside) return Object.assign(dem, { fetchInfo })
  const clipped = emptyOutside(dem, rings, dem.name, `${source} · 已按行政边界裁剪`)
  return Object.assign(clipped.dem, { fetchInfo })
}
