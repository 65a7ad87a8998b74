import { mk } from '../../core/markup/element'
import type { Point } from './rings'

type Attributes = Record<string, string | number>

/** What a painter draws with. Sizes are in design pixels, places in kilometres. */
export interface Pen {
  scene: SVGGElement
  /** Kilometres of a design pixel. */
  px: number
}

/** Draws a line or area. `width` is that of its stroke. */
export function path({ scene, px }: Pen, d: string, width: number, attributes: Attributes) {
  const stroke = { 'stroke-width': width * px, 'stroke-linejoin': 'round' }
  return mk('path', { d, fill: 'none', ...stroke, ...attributes }, scene)
}

/** Draws a line over a white one that sets it off. */
export function lineOnWhite(
  pen: Pen,
  d: string,
  widths: [white: number, own: number],
  own: Attributes,
) {
  const { opacity = 0.95, ...rest } = own
  path(pen, d, widths[0], { ...rest, stroke: '#fff', opacity })
  path(pen, d, widths[1], rest)
}

/** Writes a text in one of the styles of `atlas.css`, centred on a baseline. */
export function write(
  pen: Pen,
  style: string,
  text: string,
  [x, y]: Point,
  size: number,
  more: Attributes = {},
) {
  const own = { class: style, x, y, 'font-size': size * pen.px, 'text-anchor': 'middle' }
  mk('text', { ...own, ...more }, pen.scene).append(text)
}
