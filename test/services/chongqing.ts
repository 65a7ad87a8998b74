/*
 * Serves the boundaries of one area, 500000, as a GeoJSON collection built from a local file, and
 * gives undefined for another path or for a request with a referer.
 */
import { fileURLToPath } from 'node:url'
import { readAreas } from '../../tools/atlas/areas'
import { json, type Service } from './answer'

/** The real districts of Chongqing, many and small, in place of made-up ones. */
export const chongqing: Service = ({ url, headers }) => {
  if (url.pathname !== '/areas_v3/bound/500000_full.json' || headers.referer) return undefined
  const file = fileURLToPath(new URL('data/chongqing.json', import.meta.url))
  // Each ring becomes a polygon of its own, never a hole in another.
  const features = readAreas(file).map(({ code, name, rings }) => ({
    type: 'Feature',
    properties: { adcode: Number(code), name, level: 'district', childrenNum: 0 },
    geometry: { type: 'MultiPolygon', coordinates: rings.map((ring) => [ring]) },
  }))
  return json({ type: 'FeatureCollection', features })
}
