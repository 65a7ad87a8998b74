import { EARTH_R, mercatorToLonLat } from '../../core/basics/geodesy'

/** Length of the equator in metres. */
export const MERC_C = 2 * Math.PI * EARTH_R

/**
 * Map coordinates of a page without terrain: Web Mercator metres with y negated, so that y grows
 * southward like the rows of a grid.
 */
export function lonLatToMap(lon: number, lat: number): [x: number, y: number] {
  return [
    (EARTH_R * lon * Math.PI) / 180,
    -EARTH_R * Math.log(Math.tan(Math.PI / 4 + (lat * Math.PI) / 360)),
  ]
}

export function mapToLonLat(x: number, y: number): [lon: number, lat: number] {
  return mercatorToLonLat(x, -y)
}
