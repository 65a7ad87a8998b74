import { inRing } from '../../core/basics/corners'

export type Point = [x: number, y: number]

/** Path data of closed rings: absolute points with one decimal. */
export function ringPath(rings: Point[][]): string {
  const text = ([x, y]: Point) => `${+x.toFixed(1)},${+y.toFixed(1)}`
  return rings.map((ring) => `M${ring.map(text).join('L')}Z`).join('')
}

interface Centroid {
  /** Twice the area; its sign tells the direction that the ring runs in. */
  area2: number
  x: number
  y: number
}

/** The middle of mass of a closed ring. */
export function centroidOf(ring: Point[]): Centroid {
  let area2 = 0
  let sumX = 0
  let sumY = 0
  for (let n = 1; n < ring.length; n++) {
    const [x1, y1] = ring[n - 1]
    const [x2, y2] = ring[n]
    const f = x1 * y2 - x2 * y1
    area2 += f
    sumX += (x1 + x2) * f
    sumY += (y1 + y2) * f
  }
  return { area2, x: sumX / (3 * area2), y: sumY / (3 * area2) }
}

/** Of a grid over the ring's box the inside point nearest the middle, else the middle itself. */
function insideNearMiddle(ring: Point[]): Point {
  const xs = ring.map((point) => point[0])
  const ys = ring.map((point) => point[1])
  const [x0, y0] = [Math.min(...xs), Math.min(...ys)]
  const [width, height] = [Math.max(...xs) - x0, Math.max(...ys) - y0]
  const middle: Point = [x0 + width / 2, y0 + height / 2]
  let found = middle
  let nearest = Number.POSITIVE_INFINITY
  for (let i = 1; i < 24; i++) {
    for (let j = 1; j < 24; j++) {
      const x = x0 + (width * i) / 24
      const y = y0 + (height * j) / 24
      const distance = Math.hypot(x - middle[0], y - middle[1])
      if (distance >= nearest || !inRing(x, y, ring)) continue
      nearest = distance
      found = [x, y]
    }
  }
  return found
}

/**
 * Where an area's name stands: the centroid of its largest ring, when that lies inside. The third
 * number is that ring's area. Rings are closed: the last point repeats the first.
 */
export function labelPoint(rings: Point[][]): [x: number, y: number, area: number] | null {
  if (!rings.length) return null
  const centroids = rings.map(centroidOf)
  const sizes = centroids.map((centroid) => Math.abs(centroid.area2))
  const largest = sizes.indexOf(Math.max(...sizes))
  const ring = rings[largest]
  const { area2, x, y } = centroids[largest]
  const isInside = Math.abs(area2) > 1e-6 && inRing(x, y, ring)
  const [labelX, labelY] = isInside ? [x, y] : insideNearMiddle(ring)
  return [labelX, labelY, Math.abs(area2) / 2]
}
