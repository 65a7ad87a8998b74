import { nearestOn } from '../../core/basics/corners'
import { mk } from '../../core/markup/element'
import type { Affine, Annotation, Box } from '../../core/state/records'
import { S } from '../../core/state/state'
import { growth } from '../../mapview/contours/contour-labels'
import { textBox } from '../../mapview/marks/annotations'
import { demToScreen } from '../../mapview/view/view'
import { cornersOf } from '../../terrain3d/annotations-3d'
import { SELECTED, type Thing } from './things'

/** Pixels from its letters, and from its line, within which an annotation is hit. */
const REACH = { text: 4, line: 8 }

function isOnText(annotation: Annotation, sx: number, sy: number): boolean {
  const { x0, y0, x1, y1 } = textBox(annotation)
  const [left, top] = demToScreen(x0, y0)
  const [right, bottom] = demToScreen(x1, y1)
  const [across, down] = [Math.max(left - sx, sx - right), Math.max(top - sy, sy - bottom)]
  return Math.max(across, down) <= REACH.text
}

/** Whether a stage pixel is on the letters or the line: the inside of a frame is the map's. */
export function isOnAnnotation(annotation: Annotation, sx: number, sy: number): boolean {
  if (annotation.type === 'text') return isOnText(annotation, sx, sy)
  const corners = cornersOf(annotation).map(({ x, y }) => demToScreen(x, y))
  return corners.slice(1).some((end, n) => {
    const [x, y] = nearestOn(sx, sy, ...corners[n], ...end)
    return Math.hypot(x - sx, y - sy) <= REACH.line
  })
}

function boundsOf(annotation: Annotation): Box {
  if (annotation.type === 'text') return textBox(annotation)
  const [xs, ys] = [annotation.pts.map(({ x }) => x), annotation.pts.map(({ y }) => y)]
  return { x0: Math.min(...xs), y0: Math.min(...ys), x1: Math.max(...xs), y1: Math.max(...ys) }
}

/** Pixels between a drawing and the frame that tells that it is selected. */
const MARGIN = 5

/** The frame around a selected annotation; the drawing itself lies below, on its layer. */
export function annotationFrame(annotation: Annotation, to: Affine): Thing {
  const { x0, y0, x1, y1 } = boundsOf(annotation)
  const width = ((x1 - x0) * to.sx * S.view.k) / growth() + 2 * MARGIN
  const height = ((y1 - y0) * to.sy * S.view.k) / growth() + 2 * MARGIN
  return {
    record: annotation,
    at: [x0, y0],
    look: `${width} ${height}`,
    draw: (group) =>
      mk('rect', { x: -MARGIN, y: -MARGIN, width, height, rx: 3, ...SELECTED }, group),
  }
}
