import { plainLon } from '../../core/basics/geodesy'
import { readNumber } from '../../core/basics/numbers'
import { readRows } from '../../core/basics/read-text'
import { findColumns } from '../../core/basics/table-columns'
import type { Feature } from '../../core/state/records'
import { readDegrees } from './degrees'

/** The kind of a place by Chinese words. The first that fits decides. */
const WORDS: [RegExp, kind: string][] = [
  [/奶茶|咖啡|茶/, 'tea'],
  [/学校|大学|中学|小学|学院/, 'school'],
  [/医院|诊所|卫生/, 'hospital'],
  [/商店|超市|商场|店/, 'shop'],
]

const kindOf = (text: string) => WORDS.find(([words]) => words.test(text))?.[1] ?? 'poi'

/** The places of a file. */
export interface Points {
  features: Feature[]
  /** Places that aren't understood, or don't lie on the globe. */
  leftOut: number
  /** Longitudes seem to stand where latitudes belong, and the other way round. */
  areSwapped: boolean
}

interface Row {
  name: string
  /** What its kind is seen by. */
  about: string
  lon?: number
  lat?: number
}

const isOnGlobe = (lon = Number.NaN, lat = Number.NaN) =>
  Math.abs(lon) <= 360 && Math.abs(lat) <= 90

/** Roughly the country, by whose places a mistake is seen. */
const isInChina = (lon = 0, lat = 0) => lon > 73 && lon < 136 && lat > 3 && lat < 54

function pointsOf(rows: Row[]): Points {
  const features = rows.flatMap(({ name, about, lon, lat }): Feature[] =>
    isOnGlobe(lon, lat)
      ? [{ kind: kindOf(about), t: 'point', name, coords: [plainLon(lon!), lat!] }]
      : [],
  )
  // Exchanged, hardly any place elsewhere lies in the country.
  const areSwapped =
    rows.some(({ lon, lat }) => isInChina(lat, lon)) &&
    !rows.some(({ lon, lat }) => isInChina(lon, lat))
  return { features, leftOut: rows.length - features.length, areSwapped }
}

/** The places of a table. Nothing when no column holds longitudes or none latitudes. */
export function pointsFromTable(text: string): Points | undefined {
  const [head = [], ...rows] = readRows(text)
  const { name, lon, lat, kind } = findColumns(head)
  if (lon < 0 || lat < 0) return undefined
  return pointsOf(
    rows.map((row) => ({
      name: (row[name] ?? '').trim(),
      about: row[kind] ?? '',
      lon: readDegrees(row[lon] ?? '', 'lon'),
      lat: readDegrees(row[lat] ?? '', 'lat'),
    })),
  )
}

interface GeoJson {
  type?: string
  features?: GeoJson[]
  properties?: Record<string, unknown> | null
  geometry?: GeoJson | null
  coordinates?: unknown
}

/** The points of a value, by the name of the feature around them. */
function rowsOf(value: GeoJson | null | undefined, name = ''): Row[] {
  const { type, features, properties, geometry, coordinates } = value ?? {}
  if (Array.isArray(features)) return features.flatMap((feature) => rowsOf(feature))
  if (type === 'Feature') {
    const { name: plain, NAME, 名称 } = properties ?? {}
    return rowsOf(geometry, String(plain ?? NAME ?? 名称 ?? '').trim())
  }
  const places = type === 'Point' ? [coordinates] : type === 'MultiPoint' ? coordinates : []
  if (!Array.isArray(places)) return []
  return places.map((place) => {
    const [lon, lat] = Array.isArray(place) ? place.map(readNumber) : []
    return { name, about: name, lon, lat }
  })
}

/** The points of a GeoJSON value. Nothing when it has none. */
export function pointsFromGeoJson(value: GeoJson): Points | undefined {
  const rows = rowsOf(value)
  return rows.length ? pointsOf(rows) : undefined
}
