import { clamp } from '../../core/basics/numbers'
import { findLayerById } from '../../core/state/layers'
import type { Box } from '../../core/state/records'
import type { Layer } from '../../core/state/state'
import {
  countedToView,
  lonLatToView,
  middleMeridian,
  viewAffine,
  viewLayer,
} from '../../mapview/view/view'
import { type Shapes, shapesOf } from './shapes'

/** Degrees by which computed edges of the globe may differ. */
const SLACK = 1e-6

/**
 * From where to where features are shown that are cut to terrain between these places. Where that reaches over an
 * edge of the globe, features on it are shown at the other edge.
 */
function sidesFor(left: number, right: number): [left: number, right: number] {
  const middle = middleMeridian()
  const edgeAt = (lon: number) => countedToView(lon, 0)![0]
  const isWithin = left >= edgeAt(middle - 180 - SLACK) && right <= edgeAt(middle + 180 + SLACK)
  if (isWithin) return [left, right]
  return [Math.min(left, edgeAt(middle - 180)), Math.max(right, edgeAt(middle + 180))]
}

/**
 * The terrain that features are cut to, in their own units: that which they are pinned to, or else the
 * one shown. Nothing when they are shown whole.
 */
export function clipBox(layer: Layer): Box | undefined {
  if (layer.featClip === false) return undefined
  const pinned = findLayerById(layer.pinToId)
  const terrain = pinned?.work?.geo ? pinned : viewLayer()
  const from = terrain?.work?.geo && viewAffine(terrain)
  const to = viewAffine(layer)
  if (!from || !to) return undefined
  const { cols, rows } = terrain!.work!
  const [left, right] = sidesFor(from.ox, from.ox + from.sx * cols)
  const y0 = from.oy - to.oy
  return { x0: left - to.ox, y0, x1: right - to.ox, y1: y0 + from.sy * rows }
}

/** Whether a stretch of a line, or a point, can lie in a box. */
function meets({ points }: Shapes, from: number, to: number, { x0, y0, x1, y1 }: Box): boolean {
  const [ax, ay, bx, by] = [
    points[2 * from],
    points[2 * from + 1],
    points[2 * to],
    points[2 * to + 1],
  ]
  return (
    Math.max(ax, bx) >= x0 &&
    Math.min(ax, bx) <= x1 &&
    Math.max(ay, by) >= y0 &&
    Math.min(ay, by) <= y1
  )
}

/** Whether any stretch of a feature can lie in a box. */
export function isShapeIn(shapes: Shapes, index: number, box: Box): boolean {
  const [start, end] = [shapes.starts[index], shapes.starts[index + 1]]
  for (let n = start; n < end; n++) if (meets(shapes, Math.max(start, n - 1), n, box)) return true
  return false
}

/** Whether any line or point of a layer lies on the terrain that it is cut to. */
export function isAnyOnTerrain(layer: Layer & Required<Pick<Layer, 'feat'>>): boolean {
  const clip = clipBox(layer)
  const shapes = clip && shapesOf(layer.feat)
  if (!shapes) return true
  return layer.feat.items.some((_, index) => isShapeIn(shapes, index, clip))
}

/** Whether a place on the globe lies on the terrain that a layer is cut to. */
export function placeFilter(layer: Layer): (place: [lon: number, lat: number]) => boolean {
  const clip = clipBox(layer)
  const to = clip && viewAffine(layer)
  if (!to) return () => true
  return ([lon, lat]) => {
    const [x, y] = lonLatToView(lon, lat)!
    return isInside(x - to.ox, y - to.oy, clip)
  }
}

type Point = [x: number, y: number]

/** The share of a step between two numbers at which it leaves a range; 1 when it ends in that. */
function shareWithin(from: number, to: number, least: number, most: number): number {
  const end = clamp(to, least, most)
  if (end === to) return 1
  return clamp(from, least, most) === end ? 0 : (end - from) / (to - from)
}

/** The stretch of a line in a box, about the point of it that is nearest to a place there. */
export function stretchInside(line: Point[], [x, y]: Point, { x0, y0, x1, y1 }: Box): Point[] {
  const away = line.map((point) => Math.hypot(point[0] - x, point[1] - y))
  const middle = away.indexOf(away.reduce((least, distance) => Math.min(least, distance)))
  const follow = (step: 1 | -1) => {
    const found: Point[] = []
    for (let n = middle; line[n + step]; n += step) {
      const [from, to] = [line[n], line[n + step]]
      const share = Math.min(
        shareWithin(from[0], to[0], x0, x1),
        shareWithin(from[1], to[1], y0, y1),
      )
      found.push([from[0] + (to[0] - from[0]) * share, from[1] + (to[1] - from[1]) * share])
      if (share < 1) break
    }
    return found
  }
  return [...follow(-1).reverse(), line[middle], ...follow(1)]
}

export const isInside = (x: number, y: number, box?: Box) =>
  !box || (x >= box.x0 && x <= box.x1 && y >= box.y0 && y <= box.y1)
