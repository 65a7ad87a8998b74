import { S } from '../core/state'
import { lonLatToMap, MERC_C } from './mercator'

export type TileKind = 'street' | 'street7' | 'sat' | 'road' | 'label'

/** The address of a map tile; columns beyond the edge of the world wrap around. */
export function bmTileURL(_kind: TileKind, _x: number, _y: number, _z: number): string {
  return ''
}

/** Places the map tiles for the present view. */
export function renderBasemap() {}

/** Takes all tiles away: the next frame fetches them anew. */
export function dropBasemap() {}

/** A view of a page without terrain, at the scale of a tile zoom. */
function viewOf(lon: number, lat: number, zoom: number) {
  const [x, y] = lonLatToMap(lon, lat)
  return { x, y, k: (256 * 2 ** zoom) / MERC_C }
}

/** The whole of China, for pages without terrain. */
export function chinaViewObj() {
  return viewOf(104, 35, 4)
}

export function resetChinaView() {
  S.view = chinaViewObj()
}

/** The place that a page without terrain opens at. */
export function resetMapView() {
  S.view = viewOf(118.7969, 32.0603, 13)
}
