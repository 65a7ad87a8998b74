import { lerp } from '../core/basics/numbers'
import type { Cell, Segment, SightLine } from '../core/state/records'
import { alongGround } from '../terrain/grid/ground-size'
import { globeOf, sagOf } from '../terrain/ground/round-earth'
import { LIFT, strokeWay } from './on-ground'
import type { Overlay, Stroke } from './overlay'
import { d3Blocked, groundFinder, isBuried, type Point, type Spot } from './sight'

/** How much of what the user is working with shines through the land before it. */
export const THROUGH = 0.35

/** A place in work-grid cells. What marks it stands on the ground, but no lower than `least`. */
interface Stand extends Cell {
  least?: number
}

/** Looks go over the sea: what belongs to them stands on the water, not on its floor. */
export const onWater = ({ land }: Overlay, { x, y }: Cell): Stand => ({
  x,
  y,
  least: globeOf(land.work).water,
})

/** Draws a mark at a place, faint where land hides that. */
export function drawAt(
  { pen, view }: Overlay,
  { x, y, least = Number.NEGATIVE_INFINITY }: Stand,
  draw: (at: Point) => void,
) {
  const [gx, gy, ground] = groundFinder(view)(x, y)
  const height = Math.max(ground, least)
  pen.globalAlpha = d3Blocked(view, gx, gy, height + LIFT) ? THROUGH : 1
  draw(view.proj(gx, gy, height))
  pen.globalAlpha = 1
}

/** So many pieces of a straight line are either in sight or hidden. */
const PIECES = 180

/** A line through the air. `hA` and `hB` are metres above the ground at its ends. */
export interface AirLine extends Segment, Pick<SightLine, 'hA' | 'hB'> {
  /** No ground is in its way: where the relief, which is smoother, reaches higher, it lies on that. */
  isClear: boolean
}

/** Strokes the look from eye to target, with the masts that they stand on, faint where land hides it. */
export function strokeStraight(overlay: Overlay, line: AirLine, look: Stroke) {
  const { view, land } = overlay
  const { ax, ay, bx, by, hA, hB, isClear } = line
  const groundOf = groundFinder(view)
  const globe = globeOf(land.work)
  const { length } = alongGround(land.work, line, PIECES)
  const above = ([gx, gy, ground]: Spot, metres: number): Spot => [
    gx,
    gy,
    Math.max(ground, globe.water) + metres,
  ]
  const feet = [above(groundOf(ax, ay), 0), above(groundOf(bx, by), 0)]
  const [from, to] = [above(feet[0], hA), above(feet[1], hB)]
  const between = Array.from({ length: PIECES + 1 }, (_, n) => n / PIECES)
  const air = between.map((share): Spot => {
    const [gx, gy, straight] = from.map((start, n) => lerp(start, to[n], share))
    // Of a look through the globe nothing is seen below the relief.
    return [gx, gy, Math.max(straight - sagOf(globe, length, share), land.work.min)]
  })
  const spots = [feet[0], ...air, feet[1]]
  const shares = [0, ...between, 1]
  const way = {
    places: shares.map((share) => ({ x: lerp(ax, bx, share), y: lerp(ay, by, share) })),
    points: spots.map((spot) => view.proj(...spot)),
    isSeen(n: number) {
      const [gx, gy, height] = spots[n]
      const isInGround = isBuried(view, spots[n])
      if (isInGround && !isClear) return false
      const { x, y } = way.places[n]
      const top = isInGround ? groundOf(x, y)[2] : height
      return !d3Blocked(view, gx, gy, top + LIFT)
    },
  }
  strokeWay(overlay, way, look, THROUGH)
}
