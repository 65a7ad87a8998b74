import { lerp } from '../core/basics/numbers'
import type { Cell } from '../core/state/records'
import type { View3d } from './camera'
import { type Overlay, polyline, type Stroke, stroke } from './overlay'
import { d3PointVisible, gridScale, type Point } from './sight'

/** Metres above the ground that must be in sight for what lies there to be drawn. */
export const LIFT = 2

/** Cells of the 3D grid between two looks whether ground is in sight, and how many at most. */
const LOOKS = { step: 1.6, line: 180, area: 2500 }

/** The way around a box between two of its corners. */
export const aroundBox = (a: Cell, b: Cell): Cell[] => [
  a,
  { x: b.x, y: a.y },
  b,
  { x: a.x, y: b.y },
  a,
]

/** The shares of a way at which it crosses whole numbers from 0 to `most`. */
function crossings(from: number, to: number, most: number): number[] {
  const first = Math.max(0, Math.floor(Math.min(from, to)) + 1)
  const end = Math.min(most + 1, Math.ceil(Math.max(from, to)))
  const length = Math.max(0, end - first)
  return Array.from({ length }, (_, n) => (first + n - from) / (to - from))
}

/** All places where a line on the ground bends: that is where one cell of the relief meets the next. */
function bendsOf({ grid }: View3d, places: Cell[]): Cell[] {
  const [kx, ky] = gridScale(grid)
  return places.flatMap((b, n) => {
    const a = places[n - 1]
    if (!a) return [b]
    const across = crossings(a.x * kx, b.x * kx, grid.cols)
    const down = crossings(a.y * ky, b.y * ky, grid.rows)
    const shares = [...across, ...down, 1].sort((one, other) => one - other)
    return shares.map((share) => ({ x: lerp(a.x, b.x, share), y: lerp(a.y, b.y, share) }))
  })
}

/** A line over the land: places in work-grid cells, and the points on screen that it goes through there. */
interface Way {
  places: Cell[]
  points: Point[]
  /** Whether the point of this number is in sight. */
  isSeen(n: number): boolean
}

/** The stretches of a line that can be seen: where a ridge hides it, it breaks off. */
function seenOf({ grid }: View3d, { places, points, isSeen }: Way): Point[][] {
  const [kx, ky] = gridScale(grid)
  const steps = places.map(({ x, y }, n) => {
    const from = places[n - 1]
    return from ? Math.hypot((x - from.x) * kx, (y - from.y) * ky) : 0
  })
  const length = steps.reduce((sum, step) => sum + step, 0)
  const each = Math.max(LOOKS.step, length / LOOKS.line)
  const runs: Point[][] = [[]]
  let away = each
  let isInSight = false
  points.forEach((point, n) => {
    away += steps[n]
    if (away >= each || n === points.length - 1) {
      isInSight = isSeen(n)
      away = 0
    }
    if (isInSight) runs.at(-1)!.push(point)
    else if (runs.at(-1)!.length) runs.push([])
  })
  return runs.filter((run) => run.length > 1)
}

/**
 * Strokes a line as far as no land hides it. `through` is how much of the rest shines through. Answers
 * the part that can be seen.
 */
export function strokeWay({ pen, view }: Overlay, way: Way, look: Stroke, through: number): Path2D {
  if (through) {
    pen.globalAlpha = through
    stroke(pen, polyline(way.points), { ...look, casing: 0 })
    pen.globalAlpha = 1
  }
  const seen = new Path2D()
  for (const run of seenOf(view, way)) seen.addPath(polyline(run))
  stroke(pen, seen, look)
  return seen
}

/** Strokes a line on the ground through places in work-grid cells, as far as no ridge hides it. */
export function strokeGround(overlay: Overlay, places: Cell[], look: Stroke, through = 0): Path2D {
  const { at, view } = overlay
  const bends = bendsOf(view, places)
  const way = {
    places: bends,
    points: bends.map(({ x, y }) => at(x, y)),
    isSeen: (n: number) => d3PointVisible(view, bends[n].x, bends[n].y, LIFT),
  }
  return strokeWay(overlay, way, look, through)
}

/** The part of a ring on one side of a line: where `axis` is more than `limit`, or less. */
function cut(ring: Point[], axis: 0 | 1, limit: number, side: 1 | -1): Point[] {
  return ring.flatMap((b, n) => {
    const a = ring.at(n - 1)!
    const [from, to] = [side * (a[axis] - limit), side * (b[axis] - limit)]
    const share = from / (from - to)
    const crossed: Point[] =
      from * to < 0 ? [[lerp(a[0], b[0], share), lerp(a[1], b[1], share)]] : []
    return to >= 0 ? [...crossed, b] : crossed
  })
}

const between = (ring: Point[], axis: 0 | 1, from: number, to: number) =>
  cut(cut(ring, axis, from, 1), axis, to, -1)

/** Fills a ring of places in work-grid cells on the ground, piece by piece: a ridge hides those behind it. */
export function fillGround({ pen, at, view, land }: Overlay, ring: Point[], color: string) {
  const { cols, rows } = land.work
  const inside = between(between(ring, 0, 0, cols), 1, 0, rows)
  if (!inside.length) return
  const [xs, ys] = [0, 1].map((axis) => inside.map((place) => place[axis]))
  const [left, top, right, bottom] = [
    Math.min(...xs),
    Math.min(...ys),
    Math.max(...xs),
    Math.max(...ys),
  ]
  const [kx] = gridScale(view.grid)
  const side = Math.max(LOOKS.step / kx, Math.sqrt(((right - left) * (bottom - top)) / LOOKS.area))
  const seen = new Path2D()
  for (let y = top; y < bottom; y += side) {
    const strip = between(inside, 1, y, y + side)
    for (let x = left; x < right; x += side) {
      const piece = between(strip, 0, x, x + side)
      // The last ones are narrower.
      const middle = [(x + Math.min(x + side, right)) / 2, (y + Math.min(y + side, bottom)) / 2]
      if (piece.length < 3 || !d3PointVisible(view, middle[0], middle[1], LIFT)) continue
      const path = polyline(piece.map((place) => at(...place)))
      path.closePath()
      seen.addPath(path)
    }
  }
  pen.fillStyle = color
  pen.fill(seen)
}
