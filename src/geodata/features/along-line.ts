import { meanOf } from '../../core/basics/corners'

/** A place on a line, and the way that the line goes there. */
export interface Spot {
  x: number
  y: number
  /** Radians. */
  angle: number
}

/** A line by the distance from its start. Beyond its ends it goes straight on. */
export class Way {
  readonly #points: [x: number, y: number][]
  readonly #reached: number[] = [0]

  constructor(points: [number, number][]) {
    this.#points = points
    for (let n = 1; n < points.length; n++) {
      const step = Math.hypot(points[n][0] - points[n - 1][0], points[n][1] - points[n - 1][1])
      this.#reached.push(this.#reached[n - 1] + step)
    }
  }

  get length(): number {
    return this.#reached.at(-1)!
  }

  /** The distance at which the line comes nearest to a place, by its corners. */
  nearest(x: number, y: number): number {
    let best = 0
    let least = Infinity
    this.#points.forEach((point, n) => {
      const away = Math.hypot(point[0] - x, point[1] - y)
      if (away < least) [least, best] = [away, this.#reached[n]]
    })
    return best
  }

  at(distance: number): [x: number, y: number] {
    const reached = this.#reached
    let low = 0
    let high = reached.length - 2
    while (low < high) {
      const middle = (low + high + 1) >> 1
      if (reached[middle] <= distance) low = middle
      else high = middle - 1
    }
    const [a, b] = [this.#points[low], this.#points[low + 1]]
    const share = (distance - reached[low]) / (reached[low + 1] - reached[low] || 1)
    return [a[0] + (b[0] - a[0]) * share, a[1] + (b[1] - a[1]) * share]
  }

  /** The same without the small bends that are shorter than `reach` to either side. */
  smoothAt(distance: number, reach: number): Spot {
    const spots = [-1, -0.5, 0, 0.5, 1].map((side) => this.at(distance + side * reach))
    const [x, y] = meanOf(spots)
    const [from, to] = [spots[0], spots[4]]
    return { x, y, angle: Math.atan2(to[1] - from[1], to[0] - from[0]) }
  }
}
