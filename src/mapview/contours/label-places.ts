import type { Box, Cell, ContourLevel, ElevMark, Grid } from '../../core/state/records'
import { type JoinedLines, levelLines } from './joined-lines'

type Point = [x: number, y: number]

/** A stretch of a line that a text could follow. */
export interface Stretch {
  /** Number of the point in its middle. */
  point: number
  at: Point
  /** Radians that the text is turned by, so that it follows the line and reads from left to right. */
  angle: number
  /** The share of its width that the text finds there: 1 on a straight stretch, less on a bend. */
  fit: number
}

/** The place that lies `reach` further along a line, or the line's end. */
function walk(at: (point: number) => Point, from: number, end: number, reach: number): Point {
  const step = Math.sign(end - from)
  let here = at(from)
  for (let n = from, left = reach; n !== end && left > 0; n += step) {
    const next = at(n + step)
    left -= Math.hypot(next[0] - here[0], next[1] - here[1])
    here = next
  }
  return here
}

/**
 * Looks at about `count` places along lines for a text that is `width` wide. `at` says where a point
 * lies, in the units of the width, and `isFree` where a text may stand.
 */
export function stretches(
  { points, starts }: JoinedLines,
  count: number,
  width: number,
  at: (point: number) => Point,
  isFree: (place: Point) => boolean = () => true,
): Stretch[] {
  const stride = Math.max(1, Math.floor(points.length / 2 / count))
  const found: Stretch[] = []
  for (let line = 0; line + 1 < starts.length; line++) {
    const [first, last] = [starts[line], starts[line + 1] - 1]
    for (let point = Math.ceil(first / stride) * stride; point <= last; point += stride) {
      const middle = at(point)
      if (!isFree(middle)) continue
      const a = walk(at, point, first, width / 2)
      const b = walk(at, point, last, width / 2)
      const [dx, dy] = [b[0] - a[0], b[1] - a[1]]
      const turned = Math.atan2(dy, dx)
      const angle = Math.abs(turned) > Math.PI / 2 ? turned - Math.sign(turned) * Math.PI : turned
      found.push({ point, at: middle, angle, fit: Math.hypot(dx, dy) / width })
    }
  }
  return found
}

/** A place on a contour line where its height could be written. */
export interface LabelPlace {
  /** In work-grid cells. */
  x: number
  y: number
  /** Metres. */
  e: number
  /** Degrees that the text is turned by, so that it follows the line and reads from left to right. */
  angle: number
  /** How well the text sits: 1 on a straight stretch, less on a bend, an end or the terrain's edge. */
  fit: number
}

/** About as many places are looked at on each level. */
const PLACES = 40

const isInside = ({ x, y }: Cell, box: Box) =>
  x >= box.x0 && x <= box.x1 && y >= box.y0 && y <= box.y1

/** Places along the lines of a level for a text that is `width` cells wide; none on smaller terrain. */
export function placesOnLevel(level: ContourLevel, grid: Grid, width: number): LabelPlace[] {
  if (width > Math.min(grid.cols, grid.rows)) return []
  const lines = levelLines(level)
  const { points } = lines
  const room = {
    x0: width / 2,
    y0: width / 2,
    x1: grid.cols - width / 2,
    y1: grid.rows - width / 2,
  }
  const at = (point: number): Point => [points[2 * point], points[2 * point + 1]]
  return stretches(lines, PLACES, width, at).map(({ at: [x, y], angle, fit }) => ({
    x,
    y,
    e: level.elev,
    angle: (angle * 180) / Math.PI,
    fit: fit * (isInside({ x, y }, room) ? 1 : 0.3),
  }))
}

/** Equal numbers stand so many times further apart than others. */
const SAME_HEIGHT = 2.5

/** Half the diagonal of the blocks by which deleted numbers are remembered, in cells. */
const DELETED_WITHIN = 4.3

/**
 * Whether a number would stand for a deleted one: equal, and nearer to it than equal numbers stand. Of
 * deleted ones the place is known to `DELETED_WITHIN` cells.
 */
export function replacesAny({ x, y, e }: LabelPlace, deleted: ElevMark[], distance: number) {
  const least = distance * SAME_HEIGHT - DELETED_WITHIN
  return deleted.some((mark) => mark.e === e && Math.hypot(mark.x - x, mark.y - y) < least)
}

/** After its first number a level gets more only where they sit well. */
const GOOD_FIT = 0.85

/**
 * Chooses places by turns, one a level, so that every level gets a number before any gets two. In
 * each turn the level with the fewest places comes first. What is in view goes before the rest. The
 * numbers that are `standing` already stay.
 */
export function choosePlaces(
  levels: LabelPlace[][],
  view: Box,
  distance: number,
  most: number,
  standing: LabelPlace[] = [],
): LabelPlace[] {
  const rank = (place: LabelPlace) => place.fit + (isInside(place, view) ? 10 : 0)
  let queues = levels
    .map((places) => [...places].sort((a, b) => rank(b) - rank(a)))
    .sort((a, b) => a.length - b.length)
  const chosen = [...standing]
  const isFree = ({ x, y, e }: LabelPlace) =>
    chosen.every((other) => {
      const least = other.e === e ? distance * SAME_HEIGHT : distance
      return Math.hypot(other.x - x, other.y - y) >= least
    })
  for (let turn = 0; queues.length && chosen.length < most; turn++) {
    queues = queues.filter((queue) => {
      const at = queue.findIndex((place) => (!turn || place.fit >= GOOD_FIT) && isFree(place))
      if (at < 0 || chosen.length >= most) return false
      chosen.push(queue[at])
      queue.splice(0, at + 1)
      return true
    })
  }
  return chosen
}
