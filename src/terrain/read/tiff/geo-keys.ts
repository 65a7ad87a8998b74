import { type Directory, Tag } from './directory'

/** What an image says of its place by number. */
export const GeoKey = {
  rasterType: 1025,
  projection: 3072,
  lengthUnit: 3076,
  heightUnit: 4099,
} as const

/** The value that the key directory itself holds for a key. */
export function geoKey(tags: Directory, wanted: number): number | undefined {
  const keys = tags.tiffVals(Tag.geoKeys)
  for (let n = 0; n < keys[3]; n++) {
    const [key, location, , value] = keys.slice(4 + 4 * n, 8 + 4 * n)
    if (key === wanted && location === 0) return value
  }
  return undefined
}

const FOOT = 0.3048

/** Metres in a unit of length by its number: the foot, and that of American surveys. */
const FEET: Record<number, number> = { 9002: FOOT, 9003: 1200 / 3937 }

/** Metres in a unit of the image's place. What isn't told are metres. */
export const metresPerLength = (tags: Directory) => FEET[geoKey(tags, GeoKey.lengthUnit) ?? 0] ?? 1

/** Metres in a unit of the image's heights. The band's own unit counts before that of the place. */
export function metresPerHeight(tags: Directory): number {
  const [, unit] = /role="unittype"[^>]*>([^<]+)/i.exec(tags.tiffStr(Tag.metadata)) ?? []
  if (unit) return /\b(ft|foot|feet)/i.test(unit) ? FOOT : 1
  return FEET[geoKey(tags, GeoKey.heightUnit) ?? 0] ?? 1
}
