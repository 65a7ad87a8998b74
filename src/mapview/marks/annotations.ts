import { clearEl, mk } from '../../core/markup/element'
import { curLayer, isLayerShown, layerG } from '../../core/state/layers'
import type { Annotation, Box } from '../../core/state/records'
import { type Layer, S } from '../../core/state/state'
import { ptsToPath, splinePath } from './path-text'
import { FONT, halo } from './style'

/** Angle between the shaft of an arrow and each stroke of its head, in radians. */
const HEAD_ANGLE = 0.42

/** The line of an annotation as the text of a path; empty for shapes that are no line. */
function linePath({ type, pts, w, scale = 1 }: Annotation): string {
  const points = pts.flatMap(({ x, y }) => [x, y])
  if (points.length < 4) return ''
  if (type === 'draw' || type === 'line') return splinePath(points)
  if (type !== 'arrow') return ''
  const tip = pts[pts.length - 1]
  const angle = Math.atan2(tip.y - pts[0].y, tip.x - pts[0].x)
  const length = (9 + 1.6 * w) * scale
  const head = [-HEAD_ANGLE, HEAD_ANGLE].flatMap((side) => [
    tip.x - length * Math.cos(angle + side),
    tip.y - length * Math.sin(angle + side),
  ])
  const ends = [pts[0].x, pts[0].y, tip.x, tip.y]
  return ptsToPath(ends) + ptsToPath([head[0], head[1], tip.x, tip.y, head[2], head[3]])
}

function drawBox(group: SVGGElement, { type, pts }: Annotation, stroke: Record<string, string>) {
  const [a, b] = pts
  if (!a || !b) return
  const width = Math.abs(b.x - a.x)
  const height = Math.abs(b.y - a.y)
  const left = Math.min(a.x, b.x)
  const top = Math.min(a.y, b.y)
  if (type === 'rect') mk('rect', { x: left, y: top, width, height, ...stroke }, group)
  else {
    const middle = { cx: left + width / 2, cy: top + height / 2 }
    mk('ellipse', { ...middle, rx: width / 2, ry: height / 2, ...stroke }, group)
  }
}

const letterSize = ({ w, scale = 1 }: Annotation) => (4 * w + 8) * scale

/** The box of a text in its layer's cells, also before it is drawn. Chinese letters are squares. */
export function textBox(annotation: Annotation): Box {
  const [{ x, y }] = annotation.pts
  const size = letterSize(annotation)
  const letters = [...(annotation.text ?? '')]
  const width = letters.reduce((sum, letter) => sum + (letter < '\u2e80' ? 0.6 : 1) * size, 0)
  return { x0: x, x1: x + width, y0: y - size / 2, y1: y + size / 2 }
}

function drawText(group: SVGGElement, annotation: Annotation) {
  const { pts, color, text, scale = 1 } = annotation
  if (!pts[0]) return
  const letters = mk(
    'text',
    {
      x: pts[0].x,
      y: pts[0].y,
      'dominant-baseline': 'central',
      'font-family': FONT,
      'font-size': letterSize(annotation),
      'font-weight': 600,
      fill: color,
      ...halo(3.4 * scale),
    },
    group,
  )
  letters.textContent = text ?? ''
}

/** Draws an annotation into a group, in place of what the group held. */
function drawAnnoShape(group: SVGGElement, annotation: Annotation) {
  clearEl(group)
  const { type, color, w, scale = 1 } = annotation
  const stroke = {
    fill: 'none',
    stroke: color,
    'stroke-width': String(w * scale),
    'stroke-linecap': 'round',
    'stroke-linejoin': 'round',
  }
  if (type === 'text') drawText(group, annotation)
  else if (type === 'rect' || type === 'ellipse') drawBox(group, annotation, stroke)
  else {
    const path = linePath(annotation)
    if (path) mk('path', { d: path, ...stroke }, group)
  }
}

/** Differs whenever an annotation would look different. */
function lookOf({ type, pts, color, w, text, scale }: Annotation): string {
  let sum = 0
  for (const { x, y } of pts) sum = (sum * 31 + x * 7 + y) % 1e9
  return [type, color, w, scale, pts.length, sum, text].join('|')
}

const looks = new WeakMap<Element, string>()

/**
 * Brings the drawn annotations of a layer in step with its list: one group each, in the same order.
 * Every exact frame does so for all layers shown.
 */
export function buildVectorAnno(layer: Layer | undefined = curLayer()) {
  const host = layerG(layer, 'anno')
  if (!layer || !host) return
  const drawn = [...host.children].filter((group) => looks.has(group)) as SVGGElement[]
  layer.annotations.forEach((annotation, i) => {
    const group = drawn[i] ?? mk('g')
    const look = lookOf(annotation)
    if (looks.get(group) !== look) drawAnnoShape(group, annotation)
    looks.set(group, look)
    if (!drawn[i]) host.insertBefore(group, preview?.parentNode === host ? preview : null)
  })
  for (const group of drawn.slice(layer.annotations.length)) group.remove()
}

let preview: SVGGElement | undefined

/** The shape that is being drawn lies above the finished ones of its layer. */
export function drawPending() {
  const layer = curLayer()
  // Also where the drawings of the layer are switched off.
  const host = layerG(layer, layer?.sub.anno === false ? undefined : 'anno')
  if (!S.pending || !host) {
    preview?.remove()
    preview = undefined
    return
  }
  preview ??= mk('g', { opacity: 0.8 })
  if (preview.parentNode !== host) host.append(preview)
  drawAnnoShape(preview, S.pending)
}

export function drawAnnotations() {
  for (const layer of S.layers) {
    if (isLayerShown(layer)) buildVectorAnno(layer)
  }
}
