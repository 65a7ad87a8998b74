import type { JoinedLines } from './joined-lines'

type Place = [x: number, y: number]

/** A stretch of a line that a text could follow. */
export interface Stretch {
  /** Number of the point in its middle. */
  point: number
  at: Place
  /** Radians that the text is turned by, so that it follows the line and reads from left to right. */
  angle: number
  /** The share of its width that the text finds there: 1 on a straight stretch, less on a bend. */
  fit: number
}

/** The place that lies `reach` further along a line, or the line's end. */
function walk(at: (point: number) => Place, from: number, end: number, reach: number): Place {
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
  at: (point: number) => Place,
  isFree: (place: Place) => boolean = () => true,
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
