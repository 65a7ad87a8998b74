import type { Annotation, Cell } from '../core/state/records'
import { growth } from '../mapview/contours/contour-labels'
import { aroundBox, LIFT, strokeGround } from './on-ground'
import { disc, type Overlay, type OverlayPainter, polyline, stroke, write } from './overlay'
import { d3PointVisible, type Point } from './sight'

const HEAD = { angle: 0.42, length: 11 }

/** The two strokes of an arrow head. */
function headOf(from: Point, tip: Point): Path2D {
  const angle = Math.atan2(tip[1] - from[1], tip[0] - from[0])
  const end = (side: number): Point => [
    tip[0] - HEAD.length * Math.cos(angle + side),
    tip[1] - HEAD.length * Math.sin(angle + side),
  ]
  return polyline([end(-HEAD.angle), tip, end(HEAD.angle)])
}

/** Sides of the polygon that an ellipse is drawn as. */
const ROUND = 72

/** The places that the outline of a shape goes through, on the map and so on the ground. */
export function cornersOf({ type, pts }: Annotation): Cell[] {
  const [a, b] = pts
  if (type === 'rect') return aroundBox(a, b)
  if (type !== 'ellipse') return pts
  return Array.from({ length: ROUND + 1 }, (_, n) => {
    const angle = (2 * Math.PI * n) / ROUND
    return {
      x: (a.x + b.x + (b.x - a.x) * Math.cos(angle)) / 2,
      y: (a.y + b.y + (b.y - a.y) * Math.sin(angle)) / 2,
    }
  })
}

function drawAnnotation(overlay: Overlay, annotation: Annotation) {
  const { pen, at, view } = overlay
  const { type, pts, text = '', color = '#d94f2b', w: width = 2 } = annotation
  const points = pts.map(({ x, y }) => at(x, y))
  const isSeen = ({ x, y }: Cell) => d3PointVisible(view, x, y, LIFT)
  // A text or an arrow is about one place.
  const place = { text: pts[0], arrow: pts.at(-1) }[type as string]
  if (place && !isSeen(place)) return
  if (type === 'text') {
    const scale = growth()
    if (points.length) write(pen, text, points[0], { size: 12 * scale, color, halo: 3.6 * scale })
    return
  }
  if (points.length < 2) return
  // An arrow runs through the air.
  const look = { color, width, casing: 2.4 }
  if (type === 'arrow') stroke(pen, polyline(points), look)
  else strokeGround(overlay, cornersOf(annotation), look)
  if (type === 'arrow') stroke(pen, headOf(points.at(-2)!, points.at(-1)!), { color, width })
  const anchors = { line: pts, arrow: pts.slice(0, 1) }[type as string] ?? []
  for (const anchor of anchors.filter(isSeen)) {
    disc(pen, at(anchor.x, anchor.y), 2.6, '#fff', { color, width: 1.6 })
  }
}

/** The shapes on the land and the one being drawn. */
export const annotations3d: OverlayPainter = {
  name: 'annotations',
  paint(overlay) {
    const { layers, live } = overlay
    for (const annotation of layers.flatMap(({ annotations }) => annotations)) {
      drawAnnotation(overlay, annotation)
    }
    if (live?.pending) drawAnnotation(overlay, live.pending)
  },
}
