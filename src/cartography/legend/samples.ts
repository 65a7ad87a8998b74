import { clearEl, mk } from '../../core/markup/element'
import { FONT } from '../../mapview/marks/style'
import { symDrawing, symGet, symRecolour } from '../symbols/symbol-library'

/** What a row of a legend shows of a thing on the map. */
export type Sample =
  | { type: 'line'; color: string; width: number; dash?: string }
  | { type: 'rail' }
  | { type: 'area'; fill: string; stroke: string }
  | { type: 'dot'; color: string }
  | { type: 'text'; text: string }
  /** A symbol of the library, by its id, in the colour that it has on the map. */
  | { type: 'symbol'; id: string; color?: string }

/** Size of the box that samples are drawn in. */
export const SAMPLE = { w: 26, h: 16 }

const LINE = { d: 'M2 8H24', fill: 'none', 'stroke-linecap': 'round' }

function drawSymbol(group: SVGElement, id: string, color?: string) {
  const item = symGet(id)
  if (!item) {
    mk('circle', { cx: 13, cy: 8, r: 5, fill: 'none', stroke: '#3a4552' }, group)
    return
  }
  const drawing = symDrawing(item)
  if (color && !item.area) symRecolour(drawing, color)
  drawing.setAttribute('transform', 'translate(5 0) scale(.667)')
  group.append(drawing)
}

/** Draws a sample into a group, in place of what that held. */
export function drawSample(group: SVGElement, sample: Sample) {
  clearEl(group)
  switch (sample.type) {
    case 'line': {
      const dash = sample.dash && { 'stroke-dasharray': sample.dash }
      mk('path', { ...LINE, stroke: sample.color, 'stroke-width': sample.width, ...dash }, group)
      break
    }
    case 'rail':
      mk('path', { ...LINE, stroke: '#2b3440', 'stroke-width': 2.8 }, group)
      mk('path', { ...LINE, stroke: '#fff', 'stroke-width': 1.1, 'stroke-dasharray': '5 4' }, group)
      break
    case 'area': {
      const { fill, stroke } = sample
      mk('rect', { x: 5, y: 3, width: 16, height: 10, rx: 1.5, fill, stroke }, group)
      break
    }
    case 'dot':
      mk(
        'circle',
        { cx: 13, cy: 8, r: 4, fill: sample.color, stroke: '#fff', 'stroke-width': 1.4 },
        group,
      )
      break
    case 'text': {
      const letters = { 'font-family': FONT, 'font-size': 10, 'font-weight': 600, fill: '#2b2b2b' }
      mk('text', { x: 13, y: 12, 'text-anchor': 'middle', ...letters }, group).textContent =
        sample.text
      break
    }
    case 'symbol':
      drawSymbol(group, sample.id, sample.color)
  }
}
