import { placeOf, type Samples } from './samples'

/** One of the two main axes of a surface, as it runs through the middle of a window. */
export interface Axis {
  /** Its direction; places in a window go from -1 to 1. */
  x: number
  y: number
  /** Metres that the surface bends up by, from its turning point to 1 beside it. Below 0 it is an arch. */
  bend: number
  /** Where it turns, from the middle of the window. */
  turn: number
}

interface Surface {
  axes: [Axis, Axis]
  /** The share of the differences in height that it accounts for. */
  explained: number
}

/** How far from the middle ground still counts: people frame a thing with it in the middle. */
const REACH = 0.32

/** Solves a system of linear equations, each a row that ends in its result; it is used up. */
function solve(rows: number[][]): number[] {
  for (const [at, row] of rows.entries()) {
    const pivot = row[at]
    for (let k = at; k < row.length; k++) row[k] /= pivot
    for (const other of rows) {
      const times = other === row ? 0 : other[at]
      if (times) for (let k = at; k < row.length; k++) other[k] -= times * row[k]
    }
  }
  return rows.map((row) => row.at(-1)!)
}

/** The main axes of `bx + cy + dx² + exy + fy²`. */
function mainAxes([, b, c, d, e, f]: number[]): [Axis, Axis] {
  const angle = Math.atan2(e, d - f) / 2
  const along = (x: number, y: number): Axis => {
    const bend = d * x * x + e * x * y + f * y * y
    return { x, y, bend, turn: -(b * x + c * y) / (2 * bend) }
  }
  const [x, y] = [Math.cos(angle), Math.sin(angle)]
  return [along(x, y), along(-y, x)]
}

/** Lays `z = a + bx + cy + dx² + exy + fy²` through the ground, most closely in the middle. */
export function fitSurface(samples: Samples): Surface {
  const rows = Array.from({ length: 6 }, () => new Array(7).fill(0))
  let [weights, sum, squares] = [0, 0, 0]
  for (const [at, z] of samples.heights.entries()) {
    if (Number.isNaN(z)) continue
    const { x, y } = placeOf(samples, at)
    const weight = Math.exp(-(x * x + y * y) / REACH)
    const terms = [1, x, y, x * x, x * y, y * y, z]
    for (let i = 0; i < 6; i++) {
      for (let k = 0; k < 7; k++) rows[i][k] += weight * terms[i] * terms[k]
    }
    weights += weight
    sum += weight * z
    squares += weight * z * z
  }
  const results = rows.map((row) => row[6])
  const factors = solve(rows)
  const met = factors.reduce((total, factor, i) => total + factor * results[i], 0)
  const mean = (sum * sum) / weights
  return { axes: mainAxes(factors), explained: (met - mean) / (squares - mean) }
}
