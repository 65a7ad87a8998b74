import type { Isohyet } from '../../src/cartography/atlas/base-data'
import type { Point } from '../../src/cartography/atlas/rings'
import { inRing } from '../../src/core/basics/corners'
import type { Grid } from '../../src/core/state/records'
import { joinSegments } from '../../src/mapview/contours/joined-lines'
import { trace } from '../../src/terrain/contours/trace'

/** Kilometres between the points of a finished line. */
const STEP = 12

/** Pieces shorter than this are the crossing of a corner or of an island. */
const SHORTEST = 400

/** A label takes this length of a line. */
const LABEL = 140

/** Points along the line at even distances. */
function evenly(line: Point[]): Point[] {
  const even: Point[] = [line[0]]
  let left = STEP
  for (let n = 1; n < line.length; n++) {
    const [x1, y1] = line[n - 1]
    const [x2, y2] = line[n]
    const length = Math.hypot(x2 - x1, y2 - y1)
    let at = left
    for (; at <= length; at += STEP) {
      even.push([x1 + ((x2 - x1) * at) / length, y1 + ((y2 - y1) * at) / length])
    }
    left = at - length
  }
  return even
}

/** The runs of points that lie inside one of the rings. */
function insideRuns(line: Point[], rings: Point[][]): Point[][] {
  const runs: Point[][] = [[]]
  for (const point of line) {
    if (rings.some((ring) => inRing(point[0], point[1], ring))) runs.at(-1)!.push(point)
    else if (runs.at(-1)!.length) runs.push([])
  }
  return runs.filter((run) => run.length * STEP >= SHORTEST)
}

/** How far the point lies from the nearest of the others. */
function room([x, y]: Point, others: Point[]): number {
  return Math.min(...others.map((other) => Math.hypot(other[0] - x, other[1] - y)))
}

/**
 * Labels of a line, several on a long one, each where it has most room. `taken` holds what stands on
 * the map already; the labels are added to it.
 */
function labelsOf(line: Point[], taken: Point[]): Isohyet['lb'] {
  const count = Math.min(3, Math.max(1, Math.round((line.length * STEP) / 1800)))
  const reach = Math.round(LABEL / 2 / STEP)
  const part = (line.length - 2 * reach) / count
  return Array.from({ length: count }, (_, n) => {
    const start = Math.round(reach + part * (n + 0.15))
    const places = line.slice(start, Math.max(start + 1, Math.round(reach + part * (n + 0.85))))
    const rooms = places.map((place) => room(place, taken))
    const at = start + rooms.indexOf(Math.max(...rooms))
    const [x1, y1] = line[at - reach]
    const [x2, y2] = line[at + reach]
    const [x, y] = line[at]
    taken.push([x, y])
    const angle = (Math.atan2(y2 - y1, x2 - x1) * 180) / Math.PI
    return { x: Math.round(x), y: Math.round(y), a: Math.round(angle) }
  })
}

function pathOf(line: Point[]): string {
  return `M${line.map(([x, y]) => `${+x.toFixed(1)},${+y.toFixed(1)}`).join('L')}`
}

/**
 * Lines of equal rainfall inside the rings, from a grid of base-2 logarithms of millimetres. Their
 * labels keep away from the names.
 */
export function isohyets(
  rain: Grid,
  rect: number[],
  values: number[],
  rings: Point[][],
  names: Point[],
): Isohyet[] {
  const taken = [...names]
  const { cols, rows, data, cellSize } = rain
  const base = Math.log2(values[0])
  const job = { cols, rows, data: data!, smooth: 0, base, interval: 1, kMax: values.length - 1 }
  const place = (x: number, y: number): Point => [
    rect[0] + (x + 0.5) * cellSize,
    rect[1] + ((y + 0.5) / rows) * rect[3],
  ]
  return trace(job).segments.map((segments, k) => {
    const { points, starts } = joinSegments(segments)
    const lines = starts.slice(1).map((end, n) => {
      const line: Point[] = []
      for (let at = starts[n]; at < end; at++) line.push(place(points[2 * at], points[2 * at + 1]))
      return line
    })
    const inside = lines.flatMap((line) => insideRuns(evenly(line), rings))
    return {
      mm: values[k],
      d: inside.map(pathOf).join(''),
      lb: inside.flatMap((line) => labelsOf(line, taken)),
    }
  })
}
