import simplify from 'simplify-js'
import type { Feature } from '../../core/state/records'

/** The most places that a feature keeps, so that a large region can still be drawn and saved. */
const MOST: Record<Feature['t'], number> = { line: 120, poly: 180, point: 1 }

/** Degrees that a line may come to lie beside itself at first: about five metres. */
const FINEST = 0.00005

/** Leaves out the places that a line needs least, until no more than so many are left. */
export function thinLine(coords: number[], most: number): number[] {
  if (coords.length <= 2 * most) return coords
  let places = Array.from({ length: coords.length >> 1 }, (_, n) => ({
    x: coords[2 * n],
    y: coords[2 * n + 1],
  }))
  for (let reach = FINEST; places.length > most; reach *= 1.6)
    places = simplify(places, reach, true)
  return places.flatMap(({ x, y }) => [x, y])
}

export function thinFeature(feature: Feature): Feature {
  return { ...feature, coords: thinLine(feature.coords, MOST[feature.t]) }
}
