import { projToWgs84 } from '../../../core/basics/geodesy'
import { M_PER_DEG } from '../../../core/state/dem'
import type { Extent } from '../../../core/state/records'
import { isInDegrees } from '../read-extent'
import { type Directory, Tag } from './directory'

const PROJECTED_CODE = 3072
const RASTER_TYPE = 1025
const PIXEL_IS_POINT = 2

/** Where an image lies. Without an extent nobody knows; cells have a size all the same. */
interface Placement {
  /** Metres. */
  cellSize: number
  extent?: Extent
  epsg?: number
  /** The cells are steps of longitude and latitude. */
  inDegrees?: boolean
}

/** The value that the key directory itself holds for a key. */
function geoKey(keys: number[], wanted: number): number | undefined {
  for (let n = 0; n < keys[3]; n++) {
    const [key, location, , value] = keys.slice(4 + 4 * n, 8 + 4 * n)
    if (key === wanted && location === 0) return value
  }
  return undefined
}

/** Places an image whose edges are in the units of a known projection. */
function unproject(edges: Extent, height: number, epsg?: number): Placement | null {
  const { xll, yll, xur, yur } = edges
  const middle = (xll + xur) / 2
  const [southWest, northEast, south, north] = [
    projToWgs84(xll, yll, epsg),
    projToWgs84(xur, yur, epsg),
    projToWgs84(middle, yll, epsg),
    projToWgs84(middle, yur, epsg),
  ]
  if (!southWest || !northEast || !south || !north) return null
  const extent = {
    xll: Math.min(southWest[0], northEast[0]),
    yll: Math.min(southWest[1], northEast[1]),
    xur: Math.max(southWest[0], northEast[0]),
    yur: Math.max(southWest[1], northEast[1]),
  }
  // Grid lines lean away from north at the rim of a zone, so the extent is taller than the image.
  return { cellSize: ((north[1] - south[1]) / height) * M_PER_DEG, extent, epsg }
}

export function readPlacement(tags: Directory, width: number, height: number): Placement {
  const [stepX, stepY] = tags.tiffVals(Tag.pixelScale)
  if (stepY === undefined) return { cellSize: 30 }
  const tie = tags.tiffVals(Tag.tiePoint)
  if (tie.length < 6) return { cellSize: stepX }

  const keys = tags.tiffVals(Tag.geoKeys)
  const epsg = geoKey(keys, PROJECTED_CODE)
  const inset = geoKey(keys, RASTER_TYPE) === PIXEL_IS_POINT ? 0.5 : 0
  const xll = tie[3] - (tie[0] + inset) * stepX
  const yur = tie[4] + (tie[1] + inset) * stepY
  const edges = { xll, yur, xur: xll + width * stepX, yll: yur - height * stepY }
  if (isInDegrees(edges, stepX, stepY)) {
    return { cellSize: stepY * M_PER_DEG, extent: edges, epsg, inDegrees: true }
  }
  return unproject(edges, height, epsg) ?? { cellSize: stepX, epsg }
}
