/*
 * Defines how objects of type 'shape' are drawn, named and offered in menus. To draw one, its
 * record is filled up from the presets, a box is picked by kind, and one SVG element gets the
 * attributes of shapePaint with line ends of its own. Menu entries lead to turnInto, which changes
 * the selected shapes. Drawing, menu and the test for flat shapes read the same presets, so they
 * agree on a shape that stores no kind.
 */
import ellipseSvg from 'lucide-static/icons/circle.svg?raw'
import arrowSvg from 'lucide-static/icons/move-up-right.svg?raw'
import shapeSvg from 'lucide-static/icons/shapes.svg?raw'
import lineSvg from 'lucide-static/icons/slash.svg?raw'
import rectSvg from 'lucide-static/icons/square.svg?raw'
import starSvg from 'lucide-static/icons/star.svg?raw'
import triangleSvg from 'lucide-static/icons/triangle.svg?raw'
import { mk } from '../../core/markup/element'
import { boxOf, type ObjectBox } from '../../lesson/page/object-box'
import {
  type DrawObject,
  type ObjectKind,
  type ShapeKind,
  type ShapeObject,
  withPresets,
} from '../../lesson/records/objects'
import { shapePaint } from './shape-paint'
import { kindEntries, type ShapeName } from './turn-shape'

/**
 * turnInto and insertShape copy these into the shapes they write. A rectangle without a stored
 * stroke thus keeps this one when it becomes a snode, whose own preset has another colour.
 */
const presets = {
  kind: 'rect' as ShapeKind,
  stroke: '#d94f2b',
  strokeWidth: 4,
  fill: 'none',
  fillAlpha: 1,
  dash: false,
  radius: 6,
  alpha: 1,
  lockAspect: true,
}

type Look = ShapeObject & typeof presets

/** Corners of a five-pointed star about the middle of a box, the first one straight up. */
function starPoints({ x, y, w, h }: ObjectBox): string {
  const outer = Math.min(w, h) / 2
  const points = Array.from({ length: 10 }, (_, index) => {
    // Tips and notches alternate, 36 degrees apart. In a box of 100 by 60 at 0,0 the first tip is
    // 50.0,0.0.
    const radius = index % 2 ? outer * 0.45 : outer
    const angle = (index * Math.PI) / 5
    const [px, py] = [x + w / 2 + radius * Math.sin(angle), y + h / 2 - radius * Math.cos(angle)]
    return `${px.toFixed(1)},${py.toFixed(1)}`
  })
  return points.join(' ')
}

/** A shaft from the lower left to the upper right corner, with a head of two strokes. */
function arrowPath({ x, y, w, h }: ObjectBox, strokeWidth: number): string {
  // The head grows with the line but never gets shorter than 10: a width of 4 gives 12.8, one of 2
  // gives 10.
  const length = Math.max(10, 3.2 * strokeWidth)
  const angle = Math.atan2(-h, w)
  const [tipX, tipY] = [x + w, y]
  // Goes back from the tip, turned off the shaft. For a level shaft that ends at 100,0 and a
  // length of 12.8, a turn of 0.42 gives 88.3,-5.2 and -0.42 gives 88.3,5.2.
  const barb = (turn: number) => {
    const px = tipX - length * Math.cos(angle + turn)
    const py = tipY - length * Math.sin(angle + turn)
    return `${px.toFixed(1)},${py.toFixed(1)}`
  }
  return `M${x},${y + h}L${tipX},${tipY}M${barb(0.42)}L${tipX},${tipY}L${barb(-0.42)}`
}

function outline({ kind, radius, strokeWidth }: Look, box: ObjectBox): SVGElement {
  const { x, y, w, h } = box
  if (kind === 'rect') return mk('rect', { x, y, width: w, height: h, rx: radius })
  if (kind === 'ellipse') {
    return mk('ellipse', { cx: x + w / 2, cy: y + h / 2, rx: w / 2, ry: h / 2 })
  }
  if (kind === 'tri') {
    return mk('polygon', { points: `${x + w / 2},${y} ${x + w},${y + h} ${x},${y + h}` })
  }
  if (kind === 'star') return mk('polygon', { points: starPoints(box) })
  if (kind === 'line') return mk('line', { x1: x, y1: y + h, x2: x + w, y2: y })
  return mk('path', { d: arrowPath(box, strokeWidth) })
}

const isOpen = (kind: ShapeKind) => kind === 'line' || kind === 'arrow'

function paint(look: Look) {
  const isLine = isOpen(look.kind)
  // The head of an arrow is in the same path as its shaft, so dashes would break it up too.
  const dash = look.dash && look.kind !== 'arrow'
  const own = { 'stroke-linecap': isLine ? 'round' : 'butt' }
  // The own line ends must come last, to replace the round ones that shapePaint sets for every
  // shape.
  return { ...shapePaint({ ...look, dash }, '8 6', isLine), ...own }
}

/** A line runs at its true height, however low; the frame around it can still be taken hold of. */
const lineBox = ({ x, y, w, h }: ShapeObject, W: number, H: number): ObjectBox => ({
  x: x * W,
  y: y * H,
  w: w * W,
  h: h * H,
  turn: 0,
})

const drawShape: DrawObject<ShapeObject> = (group, shape, W, H) => {
  const look = withPresets(shape, presets)
  // With h at 0.01 on a page 540 high, a line rises by just 5.4.
  const drawn = outline(look, isOpen(look.kind) ? lineBox(shape, W, H) : boxOf(shape, W, H))
  for (const [name, value] of Object.entries(paint(look))) drawn.setAttribute(name, String(value))
  group.append(drawn)
}

export const shapeKinds: Record<ShapeKind, ShapeName> = {
  rect: { label: '矩形', icon: rectSvg },
  ellipse: { label: '椭圆', icon: ellipseSvg },
  line: { label: '直线', icon: lineSvg },
  arrow: { label: '箭头', icon: arrowSvg },
  tri: { label: '三角形', icon: triangleSvg },
  star: { label: '五角星', icon: starSvg },
}

/**
 * Triangle and star are missing from this menu, but the shape library still offers both.
 */
const { rect, ellipse, line, arrow } = shapeKinds

/** The kinds that its menu offers. */
const OFFERED = { rect, ellipse, line, arrow }

export const shapeKind: ObjectKind<ShapeObject> = {
  name: ({ kind }) => `形状·${(shapeKinds[kind ?? 'rect'] ?? shapeKinds.rect).label}`,
  icon: shapeSvg,
  draw: drawShape,
  presets,
  canBeFlat: (shape) => isOpen(withPresets(shape, presets).kind),
  menu: (shape) => kindEntries('shape', OFFERED, withPresets(shape, presets).kind),
}
