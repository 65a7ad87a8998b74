/**
 * The atlas's frame: kilometres of an equal-area conic projection on a sphere, x east and y south of
 * 105° E, 35° N.
 */
const RADIUS = 6371
const MERIDIAN = 105

const radians = (degrees: number) => (degrees * Math.PI) / 180
const sine1 = Math.sin(radians(25))
const N = (sine1 + Math.sin(radians(47))) / 2
const C = Math.cos(radians(25)) ** 2 + 2 * N * sine1
const APEX = (RADIUS * Math.sqrt(C - 2 * N * Math.sin(radians(35)))) / N

/** Places a longitude and latitude in the atlas's frame. */
export function albers(lon: number, lat: number): [x: number, y: number] {
  const distance = (RADIUS * Math.sqrt(C - 2 * N * Math.sin(radians(lat)))) / N
  const turn = N * radians(lon - MERIDIAN)
  return [distance * Math.sin(turn), distance * Math.cos(turn) - APEX]
}

/** The longitude and latitude of a place in the atlas's frame. */
export function lonLatAt(x: number, y: number): [lon: number, lat: number] {
  const distance = Math.hypot(x, y + APEX)
  const sine = (C - ((distance * N) / RADIUS) ** 2) / (2 * N)
  const degrees = 180 / Math.PI
  return [MERIDIAN + (Math.atan2(x, y + APEX) / N) * degrees, Math.asin(sine) * degrees]
}
