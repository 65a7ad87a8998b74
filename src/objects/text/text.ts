/*
 * Draws text objects as SVG and gives the rest of the program what it needs to name, read, measure
 * and edit them, gathered in `textKind`. Drawing puts the box first, then the highlight bands,
 * then the letters, so that each lies over the one before. Line breaks, widths and letter sizes
 * come from `textLines` and `textLook`, by which the editor's field is dressed too; a change of
 * places made only here would make the text jump when it is opened.
 */
import editSvg from 'lucide-static/icons/pencil.svg?raw'
import textSvg from 'lucide-static/icons/type.svg?raw'
import { oneOf, record, text, withDefault } from '../../core/basics/read-value'
import { mk } from '../../core/markup/element'
import { boxOf, type ObjectBox, reachOf } from '../../lesson/page/object-box'
import {
  type DrawObject,
  type ObjectKind,
  type TextObject,
  withPresets,
} from '../../lesson/records/objects'
import { editObjectText } from './text-editor'
import { textHeight, textLines, textLook, textPresets } from './text-lines'

type Look = TextObject & typeof textPresets

function drawTextBox(group: SVGGElement, object: Look, { x, y, w, h }: ObjectBox) {
  const { bg, bgAlpha, borderWidth, borderAlpha } = object
  const box = { x, y, width: w, height: h, rx: textLook(object).radius }
  if (bg && bgAlpha > 0) mk('rect', { ...box, fill: bg, 'fill-opacity': bgAlpha }, group)
  if (borderWidth <= 0) return
  // The border is a shape of its own without a fill, so it shows without a background and keeps
  // its own opacity.
  const border = mk('rect', { ...box, fill: 'none', 'stroke-width': borderWidth }, group)
  border.setAttribute('stroke', object.borderColor)
  border.setAttribute('stroke-opacity', String(borderAlpha))
  if (object.borderStyle === 'dashed') border.setAttribute('stroke-dasharray', '7 5')
}

/** Where lines start, end or are centred, by how they are aligned. */
function anchorOf(object: TextObject, { x, w }: ObjectBox) {
  // `side` is the part of a line's width that lies left of `at`. Only lines that start at the left
  // are moved by the indent; for the others it just narrows the room in `setType`. Justified text
  // starts at the left, as in the editor.
  const { padding, indent } = textLook(object)
  if (object.align === 'center') return { anchor: 'middle', at: x + w / 2, side: 0.5 }
  if (object.align === 'right') return { anchor: 'end', at: x + w - padding, side: 1 }
  return { anchor: 'start', at: x + padding + indent, side: 0 }
}

function textAttributes(object: Look, anchor: string) {
  const { fontSize, weight, font, color, spacing, decoration } = textLook(object)
  return {
    lang: 'zh-CN',
    fill: color,
    'font-family': font,
    'font-size': fontSize,
    'font-weight': weight,
    'font-style': object.italic ? 'italic' : 'normal',
    'letter-spacing': spacing,
    'text-anchor': anchor,
    'text-decoration': decoration,
    'text-rendering': 'geometricPrecision',
    'dominant-baseline': 'central',
    'paint-order': 'stroke',
    stroke: object.outline ? object.outlineColor : 'none',
    'stroke-width': object.outline ? object.outlineWidth : 0,
    'stroke-linejoin': 'round',
    opacity: object.textAlpha,
    style: `white-space:pre${object.textShadow ? `;filter:${SHADOW}` : ''}`,
  }
}

const SHADOW = 'drop-shadow(0 1.5px 2px rgba(20,30,24,.35))'

/** Draws a text in its box. Lines that don't fit run on below it. */
const drawText: DrawObject<TextObject> = (group, object, W, H) => {
  const box = boxOf(object, W, H)
  const look = withPresets(object, textPresets)
  drawTextBox(group, look, box)
  const { lineHeight, padding } = textLook(object)
  const { anchor, at, side } = anchorOf(object, box)
  const [top, bottom] = reachOf(box)
  // Lines are remembered per object, so this takes the object itself, not `look`.
  const lines = textLines(object, box.w)
  const band = { fill: look.hilite, 'fill-opacity': look.hiliteAlpha }
  const bands = look.hilite ? mk('g', band, group) : undefined
  const block = mk('text', textAttributes(look, anchor), group)
  for (const [index, line] of lines.entries()) {
    const { text, marker, inset } = line
    // The middle of the line, a tenth of its height lower than half. With lines of 20 px and no
    // padding, the first three stand at 12, 32 and 52.
    const y = box.y + padding + lineHeight * (index + 0.6)
    // Lines out of reach get no elements, which keeps very long texts quick to draw.
    if (y < top || y > bottom) continue
    // At the left, the marker stands alone at `at` and all lines begin behind its room. Centred or
    // right-aligned, it is part of the line, so the band must be wider by `inset`: with `at` 200,
    // a width of 80 and an inset of 20, a centred band runs from 150 to 250.
    const x = side ? at : at + inset
    const shown = side ? marker + text : text
    const width = line.width + (side && marker ? inset : 0)
    const place = { x: x - width * side, y: y - lineHeight * 0.52, height: lineHeight * 0.98 }
    if (bands && text) mk('rect', { ...place, width }, bands)
    if (marker && !side) mk('tspan', { x: at, y }, block).textContent = marker
    mk('tspan', { x, y }, block).textContent = shown
  }
}

const LONGEST_NAME = 12

function nameOfText({ text = '' }: TextObject): string {
  // Line breaks become blanks, and a text of blanks alone counts as empty. Twelve characters still
  // stand whole; the thirteenth brings the ellipsis.
  const words = text.replace(/\s+/g, ' ').trim()
  return (words.length > LONGEST_NAME ? `${words.slice(0, LONGEST_NAME)}…` : words) || '（空文字）'
}

export const textKind: ObjectKind<TextObject> = {
  name: nameOfText,
  icon: textSvg,
  draw: drawText,
  presets: textPresets,
  read: record({ text: withDefault(text, '') }, { list: oneOf('bullet', 'number') }),
  // Without a second argument the editor marks the whole text, so typing replaces it.
  open: (text) => editObjectText(text),
  heightOf: textHeight,
  menu: (object) => [{ label: '编辑文字', icon: editSvg, run: () => editObjectText(object) }],
}
