import { mk } from '../core/element'
import { clamp } from '../core/numbers'
import { boxOf, type ObjectBox } from '../lesson/deco-box'
import type { DrawObject, ImageObject } from '../lesson/objects'

/** A side that is cut away leaves at least something of the picture. */
const MOST_CUT = 0.46

const numberOr = (value: unknown, otherwise: number) =>
  Number.isFinite(value) ? (value as number) : otherwise

function filters({ fBright, fContrast, fSat, fGray, fSepia }: ImageObject): string {
  const factors = { brightness: fBright, contrast: fContrast, saturate: fSat }
  const list = Object.entries(factors).map(([name, value]) => [name, numberOr(value, 1)] as const)
  const asked = list.filter(([, value]) => value !== 1).map(([name, value]) => `${name}(${value})`)
  if (fGray) asked.push('grayscale(1)')
  if (numberOr(fSepia, 0)) asked.push(`sepia(${fSepia})`)
  return asked.join(' ')
}

/** The part of the picture that is shown, of 100 × 100. */
function cropView({ crop }: ImageObject): string {
  const cut = (side?: number) => clamp(numberOr(side, 0), 0, MOST_CUT) * 100
  const [left, top, right, bottom] = [cut(crop?.l), cut(crop?.t), cut(crop?.r), cut(crop?.b)]
  const size = [100 - left - right, 100 - top - bottom].map((side) => Math.max(1, side))
  return [left, top, ...size].map((value) => value.toFixed(2)).join(' ')
}

let clips = 0

/**
 * A group that shows only what lies inside the rounded corners of the box. Copies of a page have
 * objects of the same name, and its card may be drawn beside it: the clip has a name of its own.
 */
function rounded(group: SVGGElement, frame: Record<string, number>) {
  if (!frame.rx) return group
  const id = `dcclip-${++clips}`
  mk('rect', frame, mk('clipPath', { id }, group))
  return mk('g', { 'clip-path': `url(#${id})` }, group)
}

function drawPicture(group: SVGGElement, object: ImageObject, { x, y, w, h }: ObjectBox) {
  const view = { x, y, width: w, height: h, viewBox: cropView(object), preserveAspectRatio: 'none' }
  const window = mk('svg', { ...view, overflow: 'hidden' }, group)
  const picture = mk('image', { width: 100, height: 100, preserveAspectRatio: 'none' }, window)
  picture.setAttribute('opacity', String(numberOr(object.alpha, 1)))
  const filter = filters(object)
  if (filter) picture.setAttribute('style', `filter:${filter}`)
  picture.setAttribute('href', object.src)
}

/** Mirrors what is drawn in the group about the middle of the box. */
function mirror(group: SVGGElement, { flipX, flipY }: ImageObject, { x, y, w, h }: ObjectBox) {
  if (!flipX && !flipY) return group
  const [cx, cy] = [x + w / 2, y + h / 2]
  const scale = `scale(${flipX ? -1 : 1},${flipY ? -1 : 1})`
  return mk('g', { transform: `translate(${cx},${cy}) ${scale} translate(${-cx},${-cy})` }, group)
}

export const drawImage: DrawObject<ImageObject> = (group, object, W, H) => {
  const box = boxOf(object, W, H)
  const alpha = numberOr(object.alpha, 1)
  const rx = clamp(numberOr(object.radius, 0), 0, 60)
  const frame = { x: box.x, y: box.y, width: box.w, height: box.h, rx }
  const inner = mirror(group, object, box)
  if (object.shadow) {
    const shade = { fill: 'rgba(16,32,24,.20)', opacity: Math.min(1, alpha * 1.5) }
    mk('rect', { ...frame, x: box.x + 3, y: box.y + 4, ...shade }, inner)
  }
  drawPicture(rounded(inner, frame), object, box)
  const width = numberOr(object.borderWidth, 0)
  if (width <= 0) return
  const border = mk(
    'rect',
    { ...frame, fill: 'none', 'stroke-width': width, opacity: alpha },
    inner,
  )
  border.setAttribute('stroke', object.borderColor || '#ffffff')
  if (object.borderStyle === 'dashed') border.setAttribute('stroke-dasharray', '7 5')
}
