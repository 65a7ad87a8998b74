import { clamp } from '../../core/basics/numbers'
import { $, h } from '../../core/markup/element'
import { boxOf } from '../../lesson/page/object-box'
import { OBJECT_FONT, type TextObject, withPresets } from '../../lesson/records/objects'
import { familiesOf } from './fonts'

/** A line as it is drawn. */
interface TextLine {
  text: string
  /** Sign of a list item, before the first of its lines. */
  marker: string
  /** Page pixels that the signs of the list take at the left of all its lines. */
  inset: number
  /** Page pixels from the first letter to the last. */
  width: number
}

const INDENT_STEP = 14

export const textPresets = {
  text: '',
  size: 28,
  font: OBJECT_FONT,
  bold: false,
  italic: false,
  underline: false,
  strike: false,
  color: '#1a2432',
  textAlpha: 1,
  align: 'left' as NonNullable<TextObject['align']>,
  lineHeight: 1.35,
  letterSpacing: 0,
  indent: 0,
  padding: 10,
  bg: '',
  bgAlpha: 1,
  radius: 8,
  borderWidth: 0,
  borderColor: '#1a2432',
  borderStyle: 'solid' as NonNullable<TextObject['borderStyle']>,
  borderAlpha: 1,
  hilite: '',
  hiliteAlpha: 0.55,
  list: '' as NonNullable<TextObject['list']>,
  textCase: '' as NonNullable<TextObject['textCase']>,
  baseline: '' as NonNullable<TextObject['baseline']>,
  outline: true,
  outlineColor: 'rgba(255,255,255,.88)',
  outlineWidth: 3.6,
  textShadow: false,
}

/** What the drawing and the editor of a text both go by. Lengths are page pixels. */
export function textLook(object: TextObject) {
  const look = withPresets(object, textPresets)
  const size = look.size || textPresets.size
  const isRaised = object.baseline === 'super' || object.baseline === 'sub'
  const lines = [look.underline && 'underline', look.strike && 'line-through']
  return {
    /** Of the letters; `size` sets the distance of the lines. */
    fontSize: isRaised ? size * 0.72 : size,
    lineHeight: size * (look.lineHeight || textPresets.lineHeight),
    padding: look.padding,
    indent: clamp(look.indent, 0, 8) * INDENT_STEP,
    font: familiesOf(look.font),
    weight: look.bold ? 700 : 500,
    color: look.color,
    decoration: lines.filter(Boolean).join(' ') || 'none',
    spacing: look.letterSpacing,
    radius: look.radius,
  }
}

/** Page pixels that a text may be too wide: places and sizes on the page are never quite exact. */
const ROUNDING = 0.1

/**
 * Gives an element the letters of a text and the room that its lines have in a box so wide. The
 * style sheet has the rules for their ends, the same for the ruler and the editor.
 */
export function setType({ style }: HTMLElement, object: TextObject, width: number, inset = 0) {
  const { fontSize, lineHeight, padding, indent, weight, font, spacing } = textLook(object)
  const atLeft = object.align === 'center' ? 0.5 : 1
  const [left, right] = [atLeft, 1 - atLeft].map((part) => padding + (indent + inset) * part)
  style.width = `${width + ROUNDING}px`
  style.padding = `0 ${right}px 0 ${left}px`
  style.font = `${object.italic ? 'italic' : 'normal'} ${weight} ${fontSize}px ${font}`
  style.lineHeight = `${lineHeight}px`
  style.letterSpacing = `${spacing}px`
}

type Line = Pick<TextLine, 'text' | 'width'>

/** Where the browser ends the lines of a text in the ruler, and how wide each of them is. */
function readLines(box: HTMLElement, lineHeight: number, range: Range): Line[] {
  const text = box.textContent
  range.selectNodeContents(box)
  const { left, top, width } = range.getBoundingClientRect()
  const isOneLine = box.clientHeight < 1.5 * lineHeight
  // A blank at the end of a line takes no room, though it has a place.
  if (isOneLine && !text.endsWith(' ')) return [{ text, width }]
  const lines = [{ text: '', width: 0 }]
  let index = 0
  for (const piece of box.childNodes) {
    let at = 0
    for (const letter of piece.textContent!) {
      range.setStart(piece, at)
      at += letter.length
      range.setEnd(piece, at)
      // The first letter of a line also has a place at the end of the line before; some have none.
      const place = [...range.getClientRects()].at(-1)
      if (place) index = Math.round((place.top - top) / lineHeight)
      lines[index] ??= { text: '', width: 0 }
      lines[index].text += letter
      if (place && letter !== ' ') lines[index].width = place.right - left
    }
  }
  return lines
}

/** To find a letter, the browser looks through all lines of its piece: long texts would take seconds. */
const inPieces = (paragraph: string) => paragraph.match(/.{1,100}/gsu) ?? []

/** Paragraphs of one look, in a box so many page pixels wide. */
interface Setting {
  object: TextObject
  width: number
  inset?: number
  paragraphs: readonly string[]
}

/**
 * The lines of each paragraph. The ruler, which nobody sees, sets all of them in one layout: it is
 * that which takes long.
 */
export function setParagraphs(settings: readonly Setting[]): Line[][][] {
  const boxes = settings.map(({ object, width, inset, paragraphs }) => {
    const box = h('div', {}, ...paragraphs.map((paragraph) => h('div', {}, ...inPieces(paragraph))))
    setType(box, object, width, inset)
    return box
  })
  const ruler = $('decoRuler')
  ruler.replaceChildren(...boxes)
  // One for all: the browser keeps each up to date, also while a text is typed, until it is collected.
  const range = document.createRange()
  const lines = boxes.map((box, at) => {
    const { lineHeight } = textLook(settings[at].object)
    return Array.from(box.children, (set) => readLines(set as HTMLElement, lineHeight, range))
  })
  ruler.replaceChildren()
  return lines
}

export function shownText({ text = '', textCase }: TextObject): string {
  if (textCase === 'upper') return text.toUpperCase()
  return textCase === 'lower' ? text.toLowerCase() : text
}

const MARKERS = { bullet: () => '• ', number: (index: number) => `${index + 1}. ` }

const ANY_WIDTH = 1e5

function markerWidths(object: TextObject, markers: string[]): number[] {
  // A blank at the end of a line would take no room.
  const paragraphs = markers.map((marker) => marker.replace(' ', '\u00a0'))
  return setParagraphs([{ object, width: ANY_WIDTH, paragraphs }])[0].map(([{ width }]) => width)
}

function layOut(object: TextObject, width: number): TextLine[] {
  const paragraphs = shownText(object).split('\n')
  const markers = paragraphs.map((_, index) => (object.list ? MARKERS[object.list](index) : ''))
  const inset = object.list ? Math.max(...markerWidths(object, markers)) : 0
  return setParagraphs([{ object, width, inset, paragraphs }])[0].flatMap((lines, index) =>
    lines.map((line, part) => ({
      ...line,
      text: line.text.trimEnd(),
      marker: part ? '' : markers[index],
      inset,
    })),
  )
}

const kept = new WeakMap<TextObject, { key: string; lines: TextLine[] }>()

/** The lines of a text in a box so many page pixels wide. Set anew only when they may differ. */
export function textLines(object: TextObject, width: number): TextLine[] {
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
  return textLines(object, boxOf(object).w).length * lineHeight + 2 * padding
}
