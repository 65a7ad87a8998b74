/*
 * Draws a text object as SVG: first the box with its border, then bands behind highlighted lines,
 * then the letters. `textLook` supplies the measures and `decoLines` the broken lines; `anchorOf`
 * turns the alignment into a place that lines and bands share. SVG paints in document order, so
 * this order keeps the letters on top.
 */
import { mk } from '../core/element'
import { boxOf, type ObjectBox } from '../lesson/deco-box'
import type { DrawObject, TextObject } from '../lesson/objects'
import { decoLines, textLook } from './text-lines'

function drawTextBox(group: SVGGElement, object: TextObject, { x, y, w, h }: ObjectBox) {
  const { bg, bgAlpha = 1, borderWidth = 0, borderAlpha = 1 } = object
  const box = { x, y, width: w, height: h, rx: textLook(object).radius }
  if (bg && bgAlpha > 0) mk('rect', { ...box, fill: bg, 'fill-opacity': bgAlpha }, group)
  if (borderWidth <= 0) return
  const border = mk('rect', { ...box, fill: 'none', 'stroke-width': borderWidth }, group)
  border.setAttribute('stroke', object.borderColor || '#1a2432')
  border.setAttribute('stroke-opacity', String(borderAlpha))
  if (object.borderStyle === 'dashed') border.setAttribute('stroke-dasharray', '7 5')
}

/** Where lines start, end or are centred, by how they are aligned. */
function anchorOf(object: TextObject, { x, w }: ObjectBox) {
  // `side` is the share of a line's width that lies left of `at`: none, half or all of it. The
  // indent counts only for lines that start on the left.
  const { padding, indent } = textLook(object)
  if (object.align === 'center') return { anchor: 'middle', at: x + w / 2, side: 0.5 }
  if (object.align === 'right') return { anchor: 'end', at: x + w - padding, side: 1 }
  return { anchor: 'start', at: x + padding + indent, side: 0 }
}

function textAttributes(object: TextObject, anchor: string) {
  const { fontSize, weight, font, color, spacing } = textLook(object)
  const decoration = [object.underline && 'underline', object.strike && 'line-through']
  const hasHalo = object.outline !== false
  return {
    lang: 'zh-CN',
    fill: color,
    'font-family': font,
    'font-size': fontSize,
    'font-weight': weight,
    'font-style': object.italic ? 'italic' : 'normal',
    'letter-spacing': spacing,
    'text-anchor': anchor,
    'text-decoration': decoration.filter(Boolean).join(' ') || 'none',
    'text-rendering': 'geometricPrecision',
    'dominant-baseline': 'central',
    'paint-order': 'stroke',
    stroke: hasHalo ? (object.outlineColor ?? 'rgba(255,255,255,.88)') : 'none',
    'stroke-width': hasHalo ? (object.outlineWidth ?? 3.6) : 0,
    'stroke-linejoin': 'round',
    opacity: object.textAlpha ?? 1,
    style: `white-space:pre${object.textShadow ? `;filter:${SHADOW}` : ''}`,
  }
}

/**
 * Read only when a text is drawn, so it may stand below the function that uses it.
 */
const SHADOW = 'drop-shadow(0 1.5px 2px rgba(20,30,24,.35))'

/** Draws a text in its box. Lines that don't fit run on below it. */
export const drawText: DrawObject<TextObject> = (group, object, W, H) => {
  const box = boxOf(object, W, H)
  drawTextBox(group, object, box)
  const { lineHeight, padding } = textLook(object)
  const { anchor, at, side } = anchorOf(object, box)
  const lines = decoLines(object, box.w)
  const band = { fill: object.hilite ?? '', 'fill-opacity': object.hiliteAlpha ?? 0.55 }
  const bands = object.hilite ? mk('g', band, group) : undefined
  const block = mk('text', textAttributes(object, anchor), group)
  for (const [index, line] of lines.entries()) {
    const { text, marker, inset } = line
    const y = box.y + padding + lineHeight * (index + 0.6)
    // On the left the marker stands alone at `at` and the text begins `inset` further on.
    // Otherwise the marker is part of the line, and its room is added to the width.
    const x = side ? at : at + inset
    const shown = side ? marker + text : text
    const width = line.width + (side && marker ? inset : 0)
    const top = { x: x - width * side, y: y - lineHeight * 0.52, height: lineHeight * 0.98 }
    if (bands && text) mk('rect', { ...top, width }, bands)
    if (marker && !side) mk('tspan', { x: at, y }, block).textContent = marker
    mk('tspan', { x, y }, block).textContent = shown
  }
}
