import { plainLon } from '../../core/basics/geodesy'
import type { DEM } from '../../core/state/dem'
import { LOWEST_LAND } from '../../core/state/possible-heights'
import { middleLon } from '../grid/affine'

/** Dry land far below the sea, of which a map may show a part. Edges in degrees. */
const DRY_BASINS: Record<string, [west: number, south: number, east: number, north: number]> = {
  Turpan: [87.5, 42, 91, 43.7],
  'Jordan valley': [35.3, 30.3, 35.8, 33.2],
  Qattara: [25.5, 28.5, 30.9, 30.5],
  Afar: [39.8, 11.3, 42.7, 15],
  'Death Valley and Salton Sea': [-117.6, 32.3, -115, 37.2],
}

function isInDryBasin(dem: DEM): boolean {
  const geo = dem.geoInfo()
  if (!geo) return false
  const [lon, lat] = [plainLon(middleLon(geo)), dem.latitudeAt(0.5)]
  return Object.values(DRY_BASINS).some(
    ([west, south, east, north]) => lon > west && lon < east && lat > south && lat < north,
  )
}

/** Whether the known ground ends below 0 m anywhere, seen from the four sides. */
function endsBelowZero({ cols, rows, data }: DEM): boolean {
  const isLow = (from: number, step: number, count: number) => {
    let at = from
    for (let n = 1; n < count && Number.isNaN(data[at]); n++) at += step
    return data[at] < 0
  }
  for (let x = 0; x < cols; x++) {
    if (isLow(x, cols, rows) || isLow((rows - 1) * cols + x, -cols, rows)) return true
  }
  for (let y = 0; y < rows; y++) {
    if (isLow(y * cols, 1, cols) || isLow((y + 1) * cols - 1, -1, cols)) return true
  }
  return false
}

/**
 * Whether the ground below 0 m lies under the sea, which goes on beyond the map: around pits and basins there
 * is higher ground.
 */
export const hasSeaFloor = (dem: DEM) =>
  dem.min < LOWEST_LAND || (dem.min < 0 && !isInDryBasin(dem) && endsBelowZero(dem))
