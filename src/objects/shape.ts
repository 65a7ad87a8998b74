/*
 * Draws a rectangle, ellipse, triangle, star, line or arrow as one SVG element. drawShape settles
 * the kind, gets the box for a page of W by H, takes the geometry from outline and the attributes
 * from paint, and puts the finished element into the group. Missing values are filled in where
 * they are read, and nothing is written back to the shape.
 */
import { mk } from '../core/element'
import { boxOf, type ObjectBox } from '../lesson/deco-box'
import type { DrawObject, ShapeKind, ShapeObject } from '../lesson/objects'

type Attributes = Record<string, string | number>

/** Corners of a five-pointed star about the middle of a box, the first one straight up. */
function starPoints({ x, y, w, h }: ObjectBox): string {
  // The smaller side sets the size, so a wide box doesn't stretch the star: 100 by 60 gives tips
  // 30 from the middle and notches 13.5 from it.
  const outer = Math.min(w, h) / 2
  const points = Array.from({ length: 10 }, (_, index) => {
    const radius = index % 2 ? outer * 0.45 : outer
    const angle = (index * Math.PI) / 5
    const [px, py] = [x + w / 2 + radius * Math.sin(angle), y + h / 2 - radius * Math.cos(angle)]
    return `${px.toFixed(1)},${py.toFixed(1)}`
  })
  return points.join(' ')
}

/** A shaft from the lower left to the upper right corner, with a head of two strokes. */
function arrowPath({ x, y, w, h }: ObjectBox, strokeWidth: number): string {
  const length = Math.max(10, 3.2 * strokeWidth)
  // Page y grows downward, so a rise to the right needs -h.
  const angle = Math.atan2(-h, w)
  const [tipX, tipY] = [x + w, y]
  const barb = (turn: number) => {
    const px = tipX - length * Math.cos(angle + turn)
    const py = tipY - length * Math.sin(angle + turn)
    return `${px.toFixed(1)},${py.toFixed(1)}`
  }
  return `M${x},${y + h}L${tipX},${tipY}M${barb(0.42)}L${tipX},${tipY}L${barb(-0.42)}`
}

function outline(kind: ShapeKind, box: ObjectBox, shape: ShapeObject): SVGElement {
  const { x, y, w, h } = box
  if (kind === 'rect') return mk('rect', { x, y, width: w, height: h, rx: shape.radius ?? 6 })
  if (kind === 'ellipse') {
    return mk('ellipse', { cx: x + w / 2, cy: y + h / 2, rx: w / 2, ry: h / 2 })
  }
  if (kind === 'tri') {
    return mk('polygon', { points: `${x + w / 2},${y} ${x + w},${y + h} ${x},${y + h}` })
  }
  if (kind === 'star') return mk('polygon', { points: starPoints(box) })
  if (kind === 'line') return mk('line', { x1: x, y1: y + h, x2: x + w, y2: y })
  return mk('path', { d: arrowPath(box, shape.strokeWidth ?? 4) })
}

const isOpen = (kind: ShapeKind) => kind === 'line' || kind === 'arrow'

function paint(kind: ShapeKind, shape: ShapeObject): Attributes {
  // An empty colour falls back too because of ||, while ?? keeps a width or opacity of 0. Arrows
  // get no dashes, since the head is part of the same path and would be broken up as well.
  return {
    stroke: shape.stroke || '#d94f2b',
    'stroke-width': shape.strokeWidth ?? 4,
    'stroke-linejoin': 'round',
    'stroke-linecap': isOpen(kind) ? 'round' : 'butt',
    'stroke-dasharray': shape.dash && kind !== 'arrow' ? '8 6' : 'none',
    fill: isOpen(kind) ? 'none' : shape.fill || 'none',
    'fill-opacity': shape.fillAlpha ?? 1,
    opacity: shape.alpha ?? 1,
  }
}

export const drawShape: DrawObject<ShapeObject> = (group, shape, W, H) => {
  const kind = shape.kind || 'rect'
  const drawn = outline(kind, boxOf(shape, W, H), shape)
  for (const [name, value] of Object.entries(paint(kind, shape))) {
    drawn.setAttribute(name, String(value))
  }
  group.append(drawn)
}
