import { projToWgs84 } from '../../../core/basics/geodesy'
import { M_PER_DEG } from '../../../core/state/dem'
import type { Extent } from '../../../core/state/records'
import { isInDegrees } from '../read-extent'
import { type Directory, Tag } from './directory'
import { GeoKey, geoKey, metresPerLength } from './geo-keys'

const PIXEL_IS_POINT = 2

/** Where an image lies. Without an extent nobody knows. */
interface Placement {
  /** Metres; absent when the image doesn't say it. */
  cellSize?: number
  extent?: Extent
  epsg?: number
  /** The cells are steps of longitude and latitude. */
  inDegrees?: boolean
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
  if (stepY === undefined) return {}
  const unit = metresPerLength(tags)
  const tie = tags.tiffVals(Tag.tiePoint)
  if (tie.length < 6) return { cellSize: stepX * unit }

  const epsg = geoKey(tags, GeoKey.projection)
  const inset = geoKey(tags, GeoKey.rasterType) === PIXEL_IS_POINT ? 0.5 : 0
  const xll = tie[3] - (tie[0] + inset) * stepX
  const yur = tie[4] + (tie[1] + inset) * stepY
  const edges = { xll, yur, xur: xll + width * stepX, yll: yur - height * stepY }
  if (isInDegrees(edges, stepX, stepY)) {
    return { cellSize: stepY * M_PER_DEG, extent: edges, epsg, inDegrees: true }
  }
  const inMetres = {
    xll: edges.xll * unit,
    yll: edges.yll * unit,
    xur: edges.xur * unit,
    yur: edges.yur * unit,
  }
  return unproject(inMetres, height, epsg) ?? { cellSize: stepX * unit, epsg }
}
