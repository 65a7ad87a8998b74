import { gcj02ToWgs84, type LonLat } from '../../core/basics/geodesy'
import { AskError, askJson } from '../../core/outside/net'
import { serviceAddress } from '../../core/outside/services'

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

async function askAreas<T>(file: string): Promise<T> {
  try {
    return await askJson(`${serviceAddress('boundaries')}/areas_v3/bound/${file}.json`)
  } catch (error) {
    const status = error instanceof AskError && error.status
    throw status ? new AskError(`行政区划获取失败（HTTP ${status}）`, status) : error
  }
}

/** Areas by the name of their file, kept for the whole run. */
const cache = new Map<string, Area[]>()

async function areasIn(file: string): Promise<Area[]> {
  const known = cache.get(file)
  if (known) return known
  const { features = [] } = await askAreas<AreaAnswer>(file)
  const areas = features.map(({ properties, geometry }) => ({
    adcode: String(properties?.adcode ?? ''),
    name: String(properties?.name ?? ''),
    geom: geometry,
    isLowest: properties?.childrenNum === 0,
  }))
  cache.set(file, areas)
  return areas
}

const partsOf = (adcode: string) => areasIn(`${encodeURIComponent(adcode)}_full`)

/** The areas right below an area, in the order of the service. "100000" is the country. */
export async function cnFetchAreas(adcode: string): Promise<Area[]> {
  // The line in the South China Sea comes among the provinces, without a name.
  return (await partsOf(adcode)).filter(({ name }) => name)
}

/**
 * What a map of an area shows: the areas right below it, or just itself when that is wanted or when
 * the service has nothing below, as for counties.
 */
export async function fetchBorders(adcode: string, withParts: boolean): Promise<Area[]> {
  const alone = () => areasIn(encodeURIComponent(adcode))
  if (!withParts) return alone()
  try {
    const parts = await partsOf(adcode)
    return parts.length ? parts : await alone()
  } catch (error) {
    if (error instanceof AskError && error.status) return alone()
    throw error
  }
}

/** An area in the list of all, by its code. */
export interface AreaName {
  adcode: string
  name: string
}

let names: AreaName[] | undefined

/** All areas of the country by name, of every level. */
export async function fetchAreaNames(): Promise<AreaName[]> {
  if (names) return names
  const list = await askAreas<{ adcode: unknown; name: unknown }[]>('all')
  if (!Array.isArray(list)) throw new AskError('行政区名单无法读取')
  names = list.map(({ adcode, name }) => ({ adcode: String(adcode), name: String(name ?? '') }))
  return names
}

/** The polygons of a boundary as the service has them, in GCJ-02: an outline and its holes each. */
function polygonsOf({ type, coordinates }: Geometry): LonLat[][][] {
  if (type === 'Polygon') return [coordinates as LonLat[][]]
  return type === 'MultiPolygon' ? (coordinates as LonLat[][][]) : []
}

/** All rings of a boundary as the service has them, in GCJ-02. */
export const boundaryRings = (geom?: Geometry | null) => (geom ? polygonsOf(geom).flat() : [])

/** Borders have tens of thousands of places, and several maps want the same ones. */
const converted = new WeakMap<Geometry, LonLat[][][]>()

function convert(geom: Geometry): LonLat[][][] {
  const known = converted.get(geom)
  if (known) return known
  const polygons = polygonsOf(geom).map((rings) =>
    rings.map((ring) => ring.map(([lon, lat]) => gcj02ToWgs84(lon, lat))),
  )
  converted.set(geom, polygons)
  return polygons
}

/** All rings of a boundary in WGS-84, like the terrain that they cut. */
export const geomRings = (geom?: Geometry | null) => (geom ? convert(geom).flat() : [])

/** Its outlines alone, without holes: in WGS-84, or uncorrected to show what the datum does. */
export function outlinesOf(geom: Geometry | null | undefined, isCorrected: boolean): LonLat[][] {
  if (!geom) return []
  return (isCorrected ? convert(geom) : polygonsOf(geom)).map(([outline]) => outline)
}
