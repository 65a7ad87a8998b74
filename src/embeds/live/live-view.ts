import { clamp } from '../../core/basics/numbers'
import type { Extent } from '../../core/state/records'
import { type Camera, S } from '../../core/state/state'
import { MERC_C } from '../../mapview/view/mercator'
import {
  affineToMap,
  lonLatToView,
  middleMeridian,
  viewLayer,
  viewToLonLat,
} from '../../mapview/view/view'
import type { BlockView, PlaceView } from './record'

/** The zooms of the basemap's tiles that a box can be looked at with. */
const ZOOMS = [3, 16] as const

const DEFAULT_PLACE: PlaceView = { lon: 116.404, lat: 39.915, z: 10 }
export const DEFAULT_BLOCK: BlockView = { yaw: 0.55, pitch: 0.72, zoom: 1 }

/** All of a terrain, or the capital without one that lies on the globe. */
export function placeOf(extent?: Extent | null): PlaceView {
  if (!extent) return { ...DEFAULT_PLACE }
  const { xll, yll, xur, yur } = extent
  const width = Math.abs(xur - xll)
  const z = width ? clamp(Math.round(Math.log2((360 / width) * 2.2) * 10) / 10, 4, 15) : 10
  return { lon: (xll + xur) / 2, lat: (yll + yur) / 2, z }
}

/** Pixels that a unit of the map's coordinates takes at zoom 0. */
const unitAtZero = () => ((affineToMap(viewLayer()?.work)?.sx ?? 1) * 256) / MERC_C

/** Looks at a place, in a map whose page is `width` page pixels wide. Terrain off the globe stays whole. */
export function lookAt({ lon, lat, z }: PlaceView, width: number) {
  const at = lonLatToView(lon, clamp(lat, -85, 85))
  if (!at) return
  const k = unitAtZero() * 2 ** clamp(z, ...ZOOMS)
  S.view = { ...S.view, x: at[0], y: at[1], k, w: width }
}

/**
 * The place that is looked at; nothing when the terrain has none on the globe. Beyond the end of the map it is
 * that end: a place there would be found again at the other one.
 */
export function placeNow(width: number): PlaceView | undefined {
  const at = viewToLonLat(S.view.x, S.view.y)
  if (!at) return undefined
  const middle = middleMeridian()
  const k = (S.view.k * width) / (S.view.w || width)
  return {
    lon: clamp(at[0], middle - 180, middle + 180),
    lat: at[1],
    z: Math.log2(k / unitAtZero()),
  }
}

/** The camera of the 3D view for what a box keeps, which turns the other way. */
export const cameraOf = ({ yaw, pitch, zoom }: BlockView): Camera => ({
  yaw: -yaw,
  pitch: clamp(pitch, 0.12, 1.35),
  dist: 1 / clamp(zoom, 0.45, 3.2),
  tx: 0,
  ty: 0,
  th: 0,
  v: 2,
})

export const blockOf = ({ yaw, pitch, dist }: Camera): BlockView => ({
  yaw: -yaw,
  pitch,
  zoom: 1 / dist,
})
