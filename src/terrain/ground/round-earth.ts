import type { Grid } from '../../core/state/records'
import { hasSeaFloor } from './sea-floor'

/** Metres. */
const RADIUS = 6_371_000

/** The share of the earth's curve that a look follows, because the air bends light: surveyors reckon with it. */
const REFRACTION = 0.14

/** What a look over terrain has to do with the globe that this lies on. */
export interface Globe {
  /** Ground lies this many metres below a level look, times the square of its distance. */
  fall: number
  /** Height of the water: nobody looks through it. Where no height is known, the ground reaches up to there. */
  water: number
}

/** Without a scale nobody knows how far a look goes: then the ground is flat. */
export function globeOf({ dem }: Grid): Globe {
  if (!dem) return { fall: 0, water: Number.NEGATIVE_INFINITY }
  return {
    fall: dem.isUnscaled ? 0 : (1 - REFRACTION) / (2 * RADIUS),
    water: hasSeaFloor(dem) ? 0 : Math.min(0, dem.min),
  }
}

/**
 * Heights count from the sea, which is curved: so many metres below the line between the heights of its ends
 * a look lies, at a share of its length.
 */
export const sagOf = ({ fall }: Globe, length: number, share: number) =>
  fall * length ** 2 * share * (1 - share)
