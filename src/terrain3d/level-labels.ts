import { areasOf } from '../core/windows/in-sight'
import { type Stretch, stretches } from '../mapview/contours/label-places'
import type { View3d } from './camera'
import type { Level } from './levels'
import { type Overlay, type OverlayPainter, write } from './overlay'
import { d3Blocked, type Point } from './sight'

/** About as many places are looked at on each level. */
const PLACES = 90
/** Heights of a text that its middle keeps from the sides of the picture, and from its other edges. */
const MARGIN = { side: 3, end: 1.7 }
/** The same between the middles of two texts. */
const DISTANCE = 8.5
/** Text that is turned further is hard to read. */
const STEEP = 0.62
/** The share of its width that a text must find on the line: less on a bend or at the line's end. */
const STRAIGHT = 0.75

/** Pixels that the letters are high: they grow with the picture, for the back rows of a class. */
const sizeOf = ({ W }: View3d) => Math.max(13, W / 80)

/** Where the points of a level lie on screen: all have the same height. */
function levelMapper({ proj }: View3d, { v, lines }: Level): (point: number) => Point {
  const { points } = lines
  const [x0, y0] = proj(0, 0, v)
  const [east, south] = [proj(1, 0, v), proj(0, 1, v)]
  return (point) => {
    const x = points[2 * point]
    const y = points[2 * point + 1]
    return [
      x0 + x * (east[0] - x0) + y * (south[0] - x0),
      y0 + x * (east[1] - y0) + y * (south[1] - y0),
    ]
  }
}

/** The points that carried a text on the last frame of the screen. */
const kept = new WeakMap<Level, number[]>()

/** Places along the lines of a level, the best first: straight stretches that run across. */
function placesOn(view: View3d, level: Level, isFree: (place: Point) => boolean): Stretch[] {
  const width = String(level.v).length * sizeOf(view) * 0.6 + 8
  const rank = ({ point, angle, fit }: Stretch) => {
    const isLevel = Math.abs(angle) <= STEEP
    // A text stays at its place while the terrain turns, as long as it reads well there.
    const wasHere = kept.get(level)?.includes(point)
    return Math.min(1, fit) + (isLevel ? 1 : 0) + (wasHere ? 0.5 : 0)
  }
  return stretches(level.lines, PLACES, width, levelMapper(view, level), isFree)
    .filter(({ fit }) => fit >= STRAIGHT)
    .sort((a, b) => rank(b) - rank(a))
}

function freeRoom(overlay: Overlay): (place: Point) => boolean {
  const { W, H } = overlay.view
  const [side, end] = [MARGIN.side, MARGIN.end].map((share) => share * sizeOf(overlay.view))
  const covered = areasOf('legend', overlay.view)
  const isCovered = (x: number, y: number) =>
    covered.some(
      ({ left, right, top, bottom }) =>
        x > left - side && x < right + side && y > top - end && y < bottom + end,
    )
  return ([x, y]) => x >= side && x <= W - side && y >= end && y <= H - end && !isCovered(x, y)
}

/**
 * Chooses places by turns, so that every level gets a text before any gets two; the one with the
 * fewest places comes first. Places that terrain hides and those too close to a text are passed over.
 */
function choosePlaces(overlay: Overlay): Map<Level, Stretch[]> {
  const { view, levels } = overlay
  const isFree = freeRoom(overlay)
  const queues = levels
    .map((level) => ({ level, places: placesOn(view, level, isFree) }))
    .sort((a, b) => a.places.length - b.places.length)
  const chosen = new Map<Level, Stretch[]>(levels.map((level) => [level, []]))
  const taken: Point[] = []
  const distance = DISTANCE * sizeOf(view)
  const most = view.W > 900 ? 3 : 2
  for (let turn = 0; turn < most; turn++) {
    for (const { level, places } of queues) {
      const { points } = level.lines
      const found = places.findIndex(
        ({ point, at }) =>
          taken.every(([x, y]) => Math.hypot(x - at[0], y - at[1]) >= distance) &&
          !d3Blocked(view, points[2 * point], points[2 * point + 1], level.v),
      )
      const [place] = found < 0 ? [] : places.splice(0, found + 1).slice(-1)
      if (!place) continue
      taken.push(place.at)
      chosen.get(level)!.push(place)
    }
  }
  return chosen
}

/** The heights of the contour lines, written along them. */
export const levelLabels: OverlayPainter = {
  name: 'contour labels',
  paint(overlay) {
    const { pen, view, look, isScreen } = overlay
    if (!look.hasLines || !look.hasLabels) return
    const size = sizeOf(view)
    for (const [level, places] of choosePlaces(overlay)) {
      if (isScreen)
        kept.set(
          level,
          places.map(({ point }) => point),
        )
      for (const { at, angle } of places) {
        pen.save()
        pen.translate(...at)
        pen.rotate(angle)
        write(pen, String(level.v), [0, 0], { size, color: level.color, halo: size / 5 })
        pen.restore()
      }
    }
  },
}
