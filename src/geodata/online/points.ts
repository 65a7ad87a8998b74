import { readNumber } from '../../core/numbers'
import { readRows } from '../../core/read-text'
import type { Feature } from '../../core/records'

/** The kind of a place by Chinese words. The first that fits decides. */
const WORDS: [RegExp, kind: string][] = [
  [/奶茶|咖啡|茶/, 'tea'],
  [/学校|大学|中学|小学|学院/, 'school'],
  [/医院|诊所|卫生/, 'hospital'],
  [/商店|超市|商场|店/, 'shop'],
]

const kindOf = (text: string) => WORDS.find(([words]) => words.test(text))?.[1] ?? 'poi'

const isOnGlobe = (lon: number, lat: number) => Math.abs(lon) <= 180 && Math.abs(lat) <= 90

function point(name: string, about: string, lon: unknown, lat: unknown): Feature[] {
  const place = [readNumber(lon), readNumber(lat)]
  if (!isOnGlobe(place[0] ?? Number.NaN, place[1] ?? Number.NaN)) return []
  return [{ kind: kindOf(about), t: 'point', name, coords: place as number[] }]
}

/** Which column holds what, by its heading. */
const COLUMNS = {
  name: /name|名称|店名|名字/,
  lon: /^(lon|lng|longitude|经度|x)$/,
  lat: /^(lat|latitude|纬度|y)$/,
  kind: /kind|type|类别|类型|分类/,
}

/** The places of a table. Nothing when no column holds longitudes or none latitudes. */
export function pointsFromTable(text: string): Feature[] | undefined {
  const [head = [], ...rows] = readRows(text)
  const titles = head.map((cell) => cell.trim().toLowerCase())
  const column = (title: RegExp) => titles.findIndex((cell) => title.test(cell))
  const [name, lon, lat, kind] = Object.values(COLUMNS).map(column)
  if (lon < 0 || lat < 0) return undefined
  return rows.flatMap((row) => point((row[name] ?? '').trim(), row[kind] ?? '', row[lon], row[lat]))
}

interface GeoJson {
  type?: string
  features?: GeoJson[]
  properties?: Record<string, unknown> | null
  geometry?: GeoJson | null
  coordinates?: unknown
}

/** The points of a GeoJSON value, by the name of the feature around them. */
export function pointsFromGeoJson(value: GeoJson | null | undefined, name = ''): Feature[] {
  const { type, features, properties, geometry, coordinates } = value ?? {}
  if (Array.isArray(features)) return features.flatMap((feature) => pointsFromGeoJson(feature))
  if (type === 'Feature') {
    const { name: plain, NAME, 名称 } = properties ?? {}
    return pointsFromGeoJson(geometry, String(plain ?? NAME ?? 名称 ?? '').trim())
  }
  const places = type === 'Point' ? [coordinates] : type === 'MultiPoint' ? coordinates : []
  if (!Array.isArray(places)) return []
  return places.flatMap((place) =>
    Array.isArray(place) ? point(name, name, place[0], place[1]) : [],
  )
}
