import { lerp } from '../core/basics/numbers'
import type { Cell, Segment } from '../core/state/records'
import { LIFT, strokeWay } from './on-ground'
import type { Overlay, Stroke } from './overlay'
import { groundFinder, isSpotHidden, type Point, type Spot } from './sight'

/** How much of what the user is working with shines through the land before it. */
export const THROUGH = 0.35

/** Draws a mark at a place in work-grid cells, faint where land hides that. */
export function drawAt({ pen, view }: Overlay, { x, y }: Cell, draw: (at: Point) => void) {
  const [gx, gy, height] = groundFinder(view)(x, y)
  pen.globalAlpha = isSpotHidden(view, [gx, gy, height + LIFT]) ? THROUGH : 1
  draw(view.proj(gx, gy, height))
  pen.globalAlpha = 1
}

/** So many pieces of a straight line are either in sight or hidden. */
const PIECES = 180

/** Strokes a line straight through the air from one place on the ground to another, faint where land hides it. */
export function strokeStraight(overlay: Overlay, { ax, ay, bx, by }: Segment, look: Stroke) {
  const { view } = overlay
  const groundOf = groundFinder(view)
  const [from, to] = [groundOf(ax, ay), groundOf(bx, by)]
  const shares = Array.from({ length: PIECES + 1 }, (_, n) => n / PIECES)
  const spots = shares.map((share) => from.map((start, n) => lerp(start, to[n], share)) as Spot)
  const way = {
    places: shares.map((share) => ({ x: lerp(ax, bx, share), y: lerp(ay, by, share) })),
    points: spots.map((spot) => view.proj(...spot)),
    isSeen(n: number) {
      const [gx, gy, height] = spots[n]
      return !isSpotHidden(view, [gx, gy, height + LIFT])
    },
  }
  strokeWay(overlay, way, look, THROUGH)
}
