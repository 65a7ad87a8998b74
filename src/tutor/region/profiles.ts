import { placeOf, type Samples } from './samples'

/** How the ground along a line rises to a place and falls beyond it, or the other way round. */
export interface Bend {
  /** The lesser of both sides, as a share of the relief; 0 where the ground rises on one side only. */
  size: number
  /** Where it turns: from -1 to 1 along the line. */
  turn: number
}

/** What the ground does along a line through the middle of a window. */
export interface Profile {
  /** The direction of the line; places in a window go from -1 to 1. */
  x: number
  y: number
  arch: Bend
  trough: Bend
}

/** Lines through the middle, at equal angles. The second half stands at right angles to the first. */
const LINES = 12
const PIECES = 21

/** How far beside a line the ground still belongs to it. */
const BESIDE = 0.5

const DIRECTIONS = Array.from({ length: LINES }, (_, line) => {
  const angle = (line * Math.PI) / LINES
  return { x: Math.cos(angle), y: Math.sin(angle) }
})

/** The relief of the ground that the lines reach in all directions. */
function reliefInCircle(samples: Samples): number {
  let [low, high] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY]
  for (const [at, height] of samples.heights.entries()) {
    const { x, y } = placeOf(samples, at)
    if (x * x + y * y > 1) continue
    if (height < low) low = height
    if (height > high) high = height
  }
  return high - low
}

/** Mean heights of the ground along a line, piece by piece; NaN where nothing is known. */
function piecesAlong(samples: Samples, direction: { x: number; y: number }): number[] {
  // With fewer samples than pieces, some would have none.
  const length = Math.min(PIECES, samples.cw, samples.ch)
  const sums = new Float64Array(length)
  const counts = new Float64Array(length)
  for (const [at, height] of samples.heights.entries()) {
    if (Number.isNaN(height)) continue
    const { x, y } = placeOf(samples, at)
    const along = x * direction.x + y * direction.y
    const beside = x * direction.y - y * direction.x
    if (Math.abs(along) > 1 || Math.abs(beside) > BESIDE) continue
    const piece = Math.min(length - 1, Math.floor(((along + 1) / 2) * length))
    sums[piece] += height
    counts[piece]++
  }
  return Array.from(sums, (sum, piece) => sum / counts[piece])
}

function archOf(heights: number[], relief: number): Bend {
  const lowest = (pieces: number[]) => Math.min(...pieces.filter(Number.isFinite))
  const bend = { size: 0, turn: 0 }
  for (const [at, height] of heights.entries()) {
    const sides = [heights.slice(0, at), heights.slice(at + 1)].map(lowest)
    const size = (height - Math.max(...sides)) / relief
    if (size > bend.size) Object.assign(bend, { size, turn: (2 * at + 1) / heights.length - 1 })
  }
  return bend
}

export function profilesOf(samples: Samples): Profile[] {
  const relief = reliefInCircle(samples)
  return DIRECTIONS.map((direction) => {
    const heights = piecesAlong(samples, direction)
    const turned = heights.map((height) => -height)
    return { ...direction, arch: archOf(heights, relief), trough: archOf(turned, relief) }
  })
}

/** The profile at right angles to one of them. */
export const across = (profiles: Profile[], profile: Profile) =>
  profiles[(profiles.indexOf(profile) + LINES / 2) % LINES]
