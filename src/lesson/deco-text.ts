import { $, mk } from '../core/element'
import { clamp } from '../core/numbers'
import { boxOf, type ObjectBox } from './deco-box'
import { DECO_FONT, type DrawObject, type TextObject } from './objects'

/** A line as it is drawn. */
export interface TextLine {
  text: string
  /** Sign of a list item, before the first of its lines. */
  marker: string
  /** Page pixels that the signs of the list take at the left of all its lines. */
  inset: number
}

const INDENT_STEP = 14

/** What the drawing and the editor of a text both go by. Lengths are page pixels. */
export function textLook(object: TextObject) {
  const size = object.size || 28
  const isRaised = object.baseline === 'super' || object.baseline === 'sub'
  return {
    /** Of the letters; `size` sets the distance of the lines. */
    fontSize: isRaised ? size * 0.72 : size,
    lineHeight: size * (object.lineHeight || 1.35),
    padding: object.padding ?? 10,
    indent: clamp(object.indent ?? 0, 0, 8) * INDENT_STEP,
    font: object.font || DECO_FONT,
    weight: object.bold ? 700 : 500,
    color: object.color || '#1a2432',
    spacing: object.letterSpacing ?? 0,
    radius: object.radius ?? 8,
  }
}

/**
 * Measures texts in page pixels, whatever the size of the page on the screen. The surface stands in
 * the page and names its language: otherwise it chooses other letters than the drawing.
 */
function measureFor(object: TextObject): (text: string) => number {
  const { fontSize, weight, font, spacing } = textLook(object)
  const ruler = $<HTMLCanvasElement>('decoRuler').getContext('2d')!
  ruler.font = `${object.italic ? 'italic ' : ''}${weight} ${fontSize}px ${font}`
  ruler.letterSpacing = `${spacing}px`
  ruler.textRendering = 'geometricPrecision'
  return (text) => ruler.measureText(text).width
}

/** Signs that never begin a line, and those that never end one. */
const CLOSING = /^[，。、；：？！）》」』】〕”’…—·％,.;:?!)\]}%]/
const OPENING = /[（《「『【〔“‘([{]$/

/** Words and numbers, which are torn apart only when they are longer than a line. */
const WORD = /^[\p{Script=Latin}\p{Script=Greek}\p{Script=Cyrillic}\d'’°]/u

/** Signs within a number, or before it. */
const IN_NUMBER = /^[-−.,:/]\d/

/** Page pixels that a line may be too wide: the sum of its letters is never quite exact. */
const ROUNDING = 0.1

function belongTogether(before: string, after: string): boolean {
  const isWord = WORD.test(before) && WORD.test(after)
  return isWord || IN_NUMBER.test(before + after) || CLOSING.test(after) || OPENING.test(before)
}

/** How many characters of a line that is full stay in it when this one comes next. */
function breakBefore(next: string, line: string[]): number {
  let end = line.length
  while (end && belongTogether(line[end - 1], line[end] ?? next)) end--
  return end || line.length
}

/**
 * Fills lines character by character. Blanks that no longer fit stay at the end of their line; a
 * character wider than the line stands alone in it.
 */
function wrap(paragraph: string, width: number, measure: (text: string) => number): string[] {
  const lines: string[] = []
  let line: string[] = []
  for (const character of paragraph) {
    const isFull = measure([...line, character].join('')) > width + ROUNDING
    if (line.length && isFull && character !== ' ') {
      const end = breakBefore(character, line)
      lines.push(line.slice(0, end).join('').trimEnd())
      line = line.slice(end)
    }
    line.push(character)
  }
  return [...lines, line.join('')]
}

function shownText({ text = '', textCase }: TextObject): string {
  if (textCase === 'upper') return text.toUpperCase()
  return textCase === 'lower' ? text.toLowerCase() : text
}

const MARKERS = { bullet: () => '• ', number: (index: number) => `${index + 1}. ` }

function layOut(object: TextObject, width: number): TextLine[] {
  const measure = measureFor(object)
  const { padding, indent } = textLook(object)
  const inner = Math.max(20, width - indent - 2 * padding)
  const paragraphs = shownText(object).split('\n')
  const markers = paragraphs.map((_, index) => (object.list ? MARKERS[object.list](index) : ''))
  const inset = Math.max(...markers.map(measure))
  return paragraphs.flatMap((paragraph, index) =>
    wrap(paragraph, inner - inset, measure).map((text, part) => ({
      text,
      marker: part ? '' : markers[index],
      inset,
    })),
  )
}

const kept = new WeakMap<TextObject, { key: string; lines: TextLine[] }>()

/** The lines of a text in a box so many page pixels wide. Measured anew only when they may differ. */
export function decoLines(object: TextObject, width: number): TextLine[] {
  const { text, list, textCase } = object
  const key = JSON.stringify([text, list, textCase, object.italic, width, textLook(object)])
  const before = kept.get(object)
  if (before?.key === key) return before.lines
  const lines = layOut(object, width)
  kept.set(object, { key, lines })
  return lines
}

/** Page pixels that a text takes from top to bottom, which may be more than its box has. */
export function textHeight(object: TextObject): number {
  const { lineHeight, padding } = textLook(object)
  return decoLines(object, boxOf(object).w).length * lineHeight + 2 * padding
}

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

const SHADOW = 'drop-shadow(0 1.5px 2px rgba(20,30,24,.35))'

/** Draws a text in its box. Lines that don't fit run on below it. */
export const drawText: DrawObject<TextObject> = (group, object, W, H) => {
  const box = boxOf(object, W, H)
  drawTextBox(group, object, box)
  const { lineHeight, padding } = textLook(object)
  const { anchor, at, side } = anchorOf(object, box)
  const measure = measureFor(object)
  const lines = decoLines(object, box.w)
  const band = { fill: object.hilite ?? '', 'fill-opacity': object.hiliteAlpha ?? 0.55 }
  const bands = object.hilite ? mk('g', band, group) : undefined
  const block = mk('text', textAttributes(object, anchor), group)
  for (const [index, { text, marker, inset }] of lines.entries()) {
    const y = box.y + padding + lineHeight * (index + 0.6)
    const x = side ? at : at + inset
    const shown = side ? marker + text : text
    const width = measure(shown)
    const top = { x: x - width * side, y: y - lineHeight * 0.52, height: lineHeight * 0.98 }
    if (bands && text) mk('rect', { ...top, width }, bands)
    if (marker && !side) mk('tspan', { x: at, y }, block).textContent = marker
    mk('tspan', { x, y }, block).textContent = shown
  }
}
