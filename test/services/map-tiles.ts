/*
 * Answers requests for map tiles: the query picks the kind and the place, and `mapTile` draws the
 * picture.
 */
import { picture, refusal, type Service } from './answer'
import { type MapKind, mapTile } from './pictures'

/** Kinds of map tiles by the styles in their address. */
function mapKind(query: URLSearchParams): MapKind {
  const layer = query.get('ltype')
  if (layer) return layer === '11' ? 'roads' : 'names'
  if (query.get('style') === '6') return 'satellite'
  return query.get('style') === '7' ? 'street without names' : 'street'
}

export const mapTiles: Service = async ({ url }) => {
  if (!url.pathname.endsWith('/appmaptile')) return undefined
  // A missing number becomes NaN, which fails every comparison below and ends in 404;
  // `Number(null)` would be 0, a real column.
  const [x, y, z] = ['x', 'y', 'z'].map((name) => Number(url.searchParams.get(name) ?? Number.NaN))
  const isThere = z >= 1 && z <= 18 && x >= 0 && y >= 0 && x < 2 ** z && y < 2 ** z
  return isThere ? picture(await mapTile(mapKind(url.searchParams), { z, x, y })) : refusal(404)
}
