import type { Extent } from '../../core/state/records'

/** Rounding of the edges that files are written with, in degrees. */
const SLACK = 1e-6

/** Cells wider than this are metres, not degrees. */
const WIDEST_STEP = 5

/** Cells from this width on may have been numbered by hand, from 0 or from 1. */
const NUMBERED_STEP = 0.5

const isNear = (one: number, other: number) => Math.abs(one - other) < SLACK

/**
 * Whether an axis begins as in files that know no place: with its edge at 0, or with the edge or the
 * middle of a wide cell at 0 or 1. `step` is negative from the far end.
 */
function isUnplaced(edge: number, step: number): boolean {
  if (Math.abs(step) < NUMBERED_STEP) return edge === 0
  return [edge, edge + step / 2].some((start) => isNear(start, 0) || isNear(start, 1))
}

/**
 * Whether a grid's outer edges are degrees: the middles of all cells lie on the globe, from whatever
 * meridian they are counted, the cells aren't too wide, and it doesn't begin where files do that know no place.
 */
export function isInDegrees({ xll, yll, xur, yur }: Extent, stepX: number, stepY: number): boolean {
  const [overX, overY] = [stepX / 2 + SLACK, stepY / 2 + SLACK]
  const isOnGlobe =
    xll >= -360 - overX &&
    xur <= 360 + overX &&
    xur - xll <= 360 + 2 * overX &&
    yll >= -90 - overY &&
    yur <= 90 + overY
  const hasPlace = !isUnplaced(xll, stepX) || !(isUnplaced(yll, stepY) || isUnplaced(yur, -stepY))
  return isOnGlobe && hasPlace && Math.max(stepX, stepY) <= WIDEST_STEP
}
