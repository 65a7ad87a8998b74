import type { Extent } from './records'

/** Rounding of the edges that files are written with, in degrees. */
const SLACK = 1e-6

/** Cells at least this wide are metres, not degrees. */
const WIDEST_STEP = 0.5

/**
 * Whether a grid's outer edges are degrees: all of it lies on the globe, its cells are small, and
 * its corner isn't 0, 0, which files write that know no place.
 */
export function isInDegrees({ xll, yll, xur, yur }: Extent, step: number): boolean {
  const hasPlace = xll !== 0 || (yll !== 0 && yur !== 0)
  const isOnGlobe =
    xll >= -180 - SLACK && xur <= 180 + SLACK && yll >= -90 - SLACK && yur <= 90 + SLACK
  return hasPlace && isOnGlobe && step < WIDEST_STEP
}
