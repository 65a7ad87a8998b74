import type { Annotation } from '../core/records'
import { S } from '../core/state'
import { disc, type Overlay, type OverlayPainter, polyline, stroke, write } from './overlay'
import type { Point } from './sight'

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

/** The outline of a shape; boxes and ellipses keep their sides parallel to the screen's. */
function outline({ type }: Annotation, points: Point[]): Path2D {
  if (type !== 'rect' && type !== 'ellipse') return polyline(points)
  const [[x0, y0], [x1, y1]] = points
  const path = new Path2D()
  if (type === 'rect') path.rect(x0, y0, x1 - x0, y1 - y0)
  else {
    const [rx, ry] = [Math.abs(x1 - x0) / 2, Math.abs(y1 - y0) / 2]
    path.ellipse((x0 + x1) / 2, (y0 + y1) / 2, rx, ry, 0, 0, 2 * Math.PI)
  }
  return path
}

function drawAnnotation({ pen, at }: Overlay, annotation: Annotation) {
  const { type, pts, text = '', color = '#d94f2b', w: width = 2 } = annotation
  const points = pts.map(({ x, y }) => at(x, y))
  if (type === 'text') {
    if (points.length) write(pen, text, points[0], { size: 12, color, halo: 3.6 })
    return
  }
  if (points.length < 2) return
  stroke(pen, outline(annotation, points), { color, width, casing: 2.4 })
  if (type === 'arrow') stroke(pen, headOf(points.at(-2)!, points.at(-1)!), { color, width })
  const anchors = { line: points, arrow: points.slice(0, 1) }[type as string] ?? []
  for (const anchor of anchors) disc(pen, anchor, 2.6, '#fff', { color, width: 1.6 })
}

/** The drawn shapes of the current layer and the one being drawn. */
export const annotations3d: OverlayPainter = {
  name: 'annotations',
  paint(overlay) {
    const { live } = overlay
    if (!live) return
    for (const annotation of live.annotations) drawAnnotation(overlay, annotation)
    if (S.pending) drawAnnotation(overlay, S.pending)
  },
}
