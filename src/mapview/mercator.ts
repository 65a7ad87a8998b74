/**
 * Map coordinates of a page without terrain: Web Mercator metres with y negated, so that y grows
 * southward like the rows of a grid.
 */

const MERC_R = 6378137
/** Length of the equator in metres. */
export const MERC_C = 40075016.68557849

export function lonLatToMap(lon: number, lat: number): [x: number, y: number] {
  return [
    (MERC_R * lon * Math.PI) / 180,
    -MERC_R * Math.log(Math.tan(Math.PI / 4 + (lat * Math.PI) / 360)),
  ]
}

export function mapToLonLat(x: number, y: number): [lon: number, lat: number] {
  return [
    ((x / MERC_R) * 180) / Math.PI,
    ((2 * Math.atan(Math.exp(-y / MERC_R)) - Math.PI / 2) * 180) / Math.PI,
  ]
}
