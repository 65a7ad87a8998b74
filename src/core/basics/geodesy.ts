/** Longitude and latitude in degrees, east and north positive. */
export type LonLat = [lon: number, lat: number]

const RAD = Math.PI / 180

/** Rounding of longitudes that were computed, in degrees. */
const SLACK = 1e-6

/**
 * The full turns, in degrees, by which something on the globe comes to lie beside something else. Each terrain
 * counts its longitudes on from its west edge: where one reaches from 100 to 290, a place at -170 lies at 190.
 */
export function turnTo(lon: number, other: number): number {
  const away = other - lon
  return Math.abs(away) <= 180 + SLACK ? 0 : 360 * Math.round(away / 360)
}

/**
 * The same for a line, given by longitudes and latitudes in turn: it goes where its middle lies, and stays
 * whole.
 */
export function turnLineTo(coords: number[], other: number): number {
  let [west, east] = [Infinity, -Infinity]
  for (let n = 0; n < coords.length; n += 2) {
    west = Math.min(west, coords[n])
    east = Math.max(east, coords[n])
  }
  return turnTo((west + east) / 2, other)
}

/** A longitude as people say it, from -180 to 180. */
export const plainLon = (lon: number) => lon + turnTo(lon, 0)

/** Krasovsky ellipsoid, on which GCJ-02 is defined: semi-major axis in metres, e squared. */
const GCJ_A = 6378245.0
const GCJ_EE = 0.006693421622965943

/** Outside this box GCJ-02 and WGS-84 are the same. */
function gcjOutOfChina(lon: number, lat: number): boolean {
  return !(lon > 73.66 && lon < 135.05 && lat > 3.86 && lat < 53.55)
}

/** Two sine waves of the offsets: `a sin(pi p v) + b sin(pi q v)`, two thirds of it. */
const waves = (v: number, a: number, p: number, b: number, q: number) =>
  ((a * Math.sin(p * v * Math.PI) + b * Math.sin(q * v * Math.PI)) * 2) / 3

/** Northward offset in metres, before scaling; x = lon - 105, y = lat - 35. */
function gcjDeltaLat(x: number, y: number): number {
  const slope = -100 + 2 * x + 3 * y + 0.2 * y * y + 0.1 * x * y + 0.2 * Math.sqrt(Math.abs(x))
  return (
    slope + waves(x, 20, 6, 20, 2) + waves(y, 20, 1, 40, 1 / 3) + waves(y, 160, 1 / 12, 320, 1 / 30)
  )
}

/** Eastward offset in metres, before scaling; x = lon - 105, y = lat - 35. */
function gcjDeltaLon(x: number, y: number): number {
  const slope = 300 + x + 2 * y + 0.1 * x * x + 0.1 * x * y + 0.1 * Math.sqrt(Math.abs(x))
  return (
    slope + waves(x, 20, 6, 20, 2) + waves(x, 20, 1, 40, 1 / 3) + waves(x, 150, 1 / 12, 300, 1 / 30)
  )
}

export function wgs84ToGcj(lon: number, lat: number): LonLat {
  if (gcjOutOfChina(lon, lat)) return [lon, lat]
  const dLat = gcjDeltaLat(lon - 105, lat - 35)
  const dLon = gcjDeltaLon(lon - 105, lat - 35)
  const sin = Math.sin(lat * RAD)
  const m = 1 - GCJ_EE * sin * sin
  const q = Math.sqrt(m)
  return [
    lon + dLon / ((GCJ_A / q) * Math.cos(lat * RAD) * RAD),
    lat + dLat / (((GCJ_A * (1 - GCJ_EE)) / (m * q)) * RAD),
  ]
}

/** Finds the position whose GCJ-02 form this is, to about a hundredth of a millimetre. */
export function gcj02ToWgs84(lon: number, lat: number): LonLat {
  if (gcjOutOfChina(lon, lat)) return [lon, lat]
  let guessLon = lon
  let guessLat = lat
  for (let step = 0; step < 8; step++) {
    const [forwardLon, forwardLat] = wgs84ToGcj(guessLon, guessLat)
    const dLon = lon - forwardLon
    const dLat = lat - forwardLat
    guessLon += dLon
    guessLat += dLat
    if (Math.abs(dLon) < 1e-10 && Math.abs(dLat) < 1e-10) break
  }
  return [guessLon, guessLat]
}

/** Radius of the sphere of Web Mercator in metres; also the semi-major axis of CGCS2000. */
export const EARTH_R = 6378137.0

export function mercatorToLonLat(x: number, y: number): LonLat {
  return [x / EARTH_R / RAD, (2 * Math.atan(Math.exp(y / EARTH_R)) - Math.PI / 2) / RAD]
}

const FLAT = 1 / 298.257222101
const E2 = 2 * FLAT - FLAT * FLAT
const E2_SECOND = E2 / (1 - E2)

/** Coefficients of the meridian arc from the equator: of B, sin 2B, sin 4B, sin 6B. */
const ARC = [
  1 - E2 / 4 - (3 * E2 ** 2) / 64 - (5 * E2 ** 3) / 256,
  (3 * E2) / 8 + (3 * E2 ** 2) / 32 + (45 * E2 ** 3) / 1024,
  (15 * E2 ** 2) / 256 + (45 * E2 ** 3) / 1024,
  (35 * E2 ** 3) / 3072,
]

function meridianArc(lat: number): number {
  const [a, b, c, d] = ARC
  return EARTH_R * (a * lat - b * Math.sin(2 * lat) + c * Math.sin(4 * lat) - d * Math.sin(6 * lat))
}

/** Latitude, in radians, whose meridian arc has this length. */
function footpointLatitude(arc: number): number {
  let lat = arc / EARTH_R
  for (let step = 0; step < 12; step++) {
    const radius = (EARTH_R * (1 - E2)) / (1 - E2 * Math.sin(lat) ** 2) ** 1.5
    lat -= (meridianArc(lat) - arc) / radius
  }
  return lat
}

/** Eastings above a million carry the zone number in front. */
function gaussKrugerToLonLat(x: number, y: number, meridian: number): LonLat {
  const east = (x > 1e6 ? x % 1e6 : x) - 500000
  const foot = footpointLatitude(y)
  const cos = Math.cos(foot)
  const t = Math.tan(foot)
  const c = E2_SECOND * cos * cos
  const d = (east * Math.sqrt(1 - E2 * Math.sin(foot) ** 2)) / EARTH_R
  const fourth = (5 + 3 * t * t + 10 * c - 4 * c * c - 9 * E2_SECOND) / 24
  const lat = foot + (1 + c) * t * (fourth * d ** 4 - d ** 2 / 2)
  const lon = (d / cos) * (1 - ((1 + 2 * t * t + c) * d * d) / 6)
  return [meridian + lon / RAD, lat / RAD]
}

/** Longitude and latitude of a projected position, or none for a code that is not known here. */
export function projToWgs84(x: number, y: number, epsg?: number | null): LonLat | null {
  if (epsg === 4326 || epsg === 4490) return [x, y]
  if (epsg === 3857) return mercatorToLonLat(x, y)
  if (!epsg || epsg < 4513 || epsg > 4554) return null
  // CGCS2000 in 3-degree zones, twice from 75 to 135 degrees east: with zone number and without.
  return gaussKrugerToLonLat(x, y, 75 + 3 * ((epsg - 4513) % 21))
}

/** Tile column of a longitude in the Web Mercator scheme; 180 gives one past the last. */
export function lon2tx(lon: number, z: number): number {
  return Math.floor(pxOfLon(lon, 2 ** z))
}

/** Tile row of a latitude, counted from the north. */
export function lat2ty(lat: number, z: number): number {
  return Math.floor(pxOfLat(lat, 2 ** z))
}

/** Number of tiles that cover a box at zoom `z`. */
export function tileCount(west: number, south: number, east: number, north: number, z: number) {
  const columns = lon2tx(east, z) - lon2tx(west, z) + 1
  return columns * (lat2ty(south, z) - lat2ty(north, z) + 1)
}

/** Distance of a longitude from the west edge of a world that is `worldPx` wide. */
export function pxOfLon(lon: number, worldPx: number): number {
  return ((lon + 180) / 360) * worldPx
}

/** Distance of a latitude from the north edge of a world that is `worldPx` high. */
export function pxOfLat(lat: number, worldPx: number): number {
  const phi = lat * RAD
  return ((1 - Math.log(Math.tan(phi) + 1 / Math.cos(phi)) / Math.PI) / 2) * worldPx
}

export function lonOfPx(px: number, worldPx: number): number {
  return (px / worldPx) * 360 - 180
}

export function latOfPx(px: number, worldPx: number): number {
  return Math.atan(Math.sinh(Math.PI - (2 * Math.PI * px) / worldPx)) / RAD
}
