import { gcj02ToWgs84, type LonLat } from './geodesy'
import { AskError, askJson } from './net'
import { serviceAddress } from './services'

/** Boundary of an area as the service sends it: GeoJSON, in GCJ-02 degrees. */
export interface Geometry {
  type: string
  coordinates: unknown
}

export interface Area {
  adcode: string
  name: string
  geom?: Geometry | null
  /** Nothing is below it, as below the districts of Beijing: the service refuses to be asked. */
  isLowest?: boolean
}

interface AreaAnswer {
  features?: {
    properties?: { adcode?: unknown; name?: unknown; childrenNum?: unknown }
    geometry?: Geometry
  }[]
}

async function askParts(adcode: string): Promise<AreaAnswer> {
  const path = `/areas_v3/bound/${encodeURIComponent(adcode)}_full.json`
  try {
    return await askJson(serviceAddress('boundaries') + path)
  } catch (error) {
    const status = error instanceof AskError && error.status
    throw status ? new Error(`行政区划获取失败（HTTP ${status}）`) : error
  }
}

/** Areas below each area code, kept for the whole run. */
const cache = new Map<string, Area[]>()

/** The areas right below an area, in the order of the service. "100000" is the country. */
export async function cnFetchAreas(adcode: string): Promise<Area[]> {
  const known = cache.get(adcode)
  if (known) return known
  const { features = [] } = await askParts(adcode)
  const areas = features
    .map(({ properties, geometry }) => ({
      adcode: String(properties?.adcode ?? ''),
      name: String(properties?.name ?? ''),
      geom: geometry,
      isLowest: properties?.childrenNum === 0,
    }))
    // The line in the South China Sea comes among the provinces, without a name.
    .filter(({ name }) => name)
  cache.set(adcode, areas)
  return areas
}

/** All rings of a boundary as the service has them, in GCJ-02. */
export function boundaryRings(geom?: Geometry | null): LonLat[][] {
  const polygons =
    geom?.type === 'Polygon'
      ? [geom.coordinates as LonLat[][]]
      : geom?.type === 'MultiPolygon'
        ? (geom.coordinates as LonLat[][][])
        : []
  return polygons.flat()
}

/** All rings of a boundary in WGS-84, like the terrain that they cut. */
export function geomRings(geom?: Geometry | null): LonLat[][] {
  return boundaryRings(geom).map((ring) => ring.map(([lon, lat]) => gcj02ToWgs84(lon, lat)))
}
