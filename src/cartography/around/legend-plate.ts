import { mk } from '../../core/markup/element'
import { markText, widthOf } from '../../mapview/screen/screen-marks'
import type { GroundKey } from '../../mapview/view/ground-key'
import { rampColor } from '../../terrain/ground/schemes'
import type { LegendRow } from '../legend/parts'
import { drawSample, SAMPLE } from '../legend/samples'
import type { Piece, Place, Rect } from './pieces'

const INK = '#2b3440'
/** Height of the letters. */
export const SIZE = 11
const ROW = 19
const PAD = 12
const RAMP = { w: 176, h: 11, cells: 48 }

/** A text of the legend that the user can change. The place is within the legend. */
export interface LegendText extends Rect {
  /** Names the row in the settings. */
  key: string
  text: string
}

/** The legend without its place. */
export interface Plate extends Pick<Piece, 'w' | 'h' | 'draw'> {
  texts: LegendText[]
}

/** The colours of the ground, with their values below. */
function drawRamp(group: SVGGElement, { ramp, marks, hasShore }: GroundKey, top: number) {
  const cell = RAMP.w / RAMP.cells
  for (let i = 0; i < RAMP.cells; i++) {
    const place = { x: PAD + i * cell, y: top, width: cell + 0.6, height: RAMP.h }
    mk('rect', { ...place, fill: `rgb(${rampColor(ramp, i / (RAMP.cells - 1))})` }, group)
  }
  const outline = { x: PAD, y: top, width: RAMP.w, height: RAMP.h, fill: 'none', stroke: '#8a94a2' }
  mk('rect', { ...outline, 'stroke-width': 0.8 }, group)
  const letters = { size: SIZE, weight: 400, edge: 0 }
  const bottom = top + RAMP.h + SIZE + 3
  markText(group, PAD, bottom, marks[0], INK, letters)
  markText(group, PAD + RAMP.w, bottom, marks[2], INK, { ...letters, anchor: 'end' })
  if (!hasShore) return
  markText(group, PAD + RAMP.w / 2, bottom, marks[1], INK, { ...letters, anchor: 'middle' })
}

/** What the legend begins with. */
export interface Head {
  /** What the colours of the ground mean, as far as it has any. */
  keys: GroundKey[]
  /** What else is told of the terrain, a line each. */
  notes: string[]
}

/** Height of the colours of one terrain, with their title and values. */
const keyHeight = (size: number) => 12 + SIZE * size + RAMP.h + SIZE + 6

const noteHeight = (size: number) => 7 + SIZE * size

/** Where the notes stand below the colours, and the rows below both. */
function layHead({ keys, notes }: Head, size: number): [notes: number, rows: number] {
  const below = keys.length * keyHeight(size)
  const gap = notes.length ? 5 : keys.length ? 4 : 6
  return [below, below + notes.length * noteHeight(size) + gap]
}

export interface Row extends LegendRow {
  text: string
}

function columnsOf(rows: Row[], count: number): Row[][] {
  const each = Math.ceil(rows.length / count)
  const columns: Row[][] = []
  for (let first = 0; first < rows.length; first += each) {
    columns.push(rows.slice(first, first + each))
  }
  return columns
}

/** The same in another size. */
export function scaledPlate({ w, h, texts, draw }: Plate, k: number): Plate {
  const inSize = <R extends Rect>(rect: R): R => ({
    ...rect,
    x: rect.x * k,
    y: rect.y * k,
    w: rect.w * k,
    h: rect.h * k,
  })
  return {
    w: w * k,
    h: h * k,
    texts: texts.map(inSize),
    draw: (group) => draw(mk('g', { transform: `scale(${k})` }, group)),
  }
}

/** Lays the legend out, with its rows in so many columns. Without anything to tell there is none. */
export function plateOf(head: Head, rows: Row[], count: number, size: number): Plate | undefined {
  const { keys, notes } = head
  const [notesTop, height] = layHead(head, size)
  const letters = { size: SIZE * size, weight: 400, edge: 0 }
  const columns = columnsOf(rows, count)
  if (!keys.length && !notes.length && !columns.length) return undefined
  const indent = SAMPLE.w * size + 8
  const widths = columns.map(
    (column) => indent + Math.max(...column.map(({ text }) => widthOf(text, letters.size))) + PAD,
  )
  const titles = [...keys.map(({ title }) => title), ...notes].map((text) =>
    widthOf(text, letters.size, 600),
  )
  const headWidth = Math.max(keys.length ? RAMP.w : 0, ...titles)
  const w = Math.max(headWidth + 2 * PAD, PAD + widths.reduce((sum, width) => sum + width, 0))
  const h = height + ROW * size * (columns[0]?.length ?? 0) + (columns.length ? 6 : 0)
  const texts: LegendText[] = keys.map(({ id, title }, n) => ({
    key: id,
    text: title,
    x: 0,
    y: n * keyHeight(size),
    w,
    h: 10 + SIZE * size,
  }))
  const cells: { row: Row; at: Place }[] = []
  let x = PAD
  columns.forEach((column, n) => {
    column.forEach((row, i) => {
      const at = { x, y: height + i * ROW * size }
      cells.push({ row, at })
      texts.push({ key: row.onMap!, text: row.text, ...at, w: widths[n], h: ROW * size })
    })
    x += widths[n]
  })
  return {
    w,
    h,
    texts,
    draw(group) {
      const plate = { width: w, height: h, rx: 5, fill: 'rgba(255,255,255,.94)' }
      mk('rect', { ...plate, stroke: 'rgba(43,52,64,.35)', 'stroke-width': 0.9 }, group)
      const bold = { ...letters, weight: 600 }
      const baseline = 5 + SIZE * size
      for (const [n, key] of keys.entries()) {
        const top = n * keyHeight(size) + baseline
        markText(group, PAD, top, key.title, INK, bold)
        drawRamp(group, key, top + 7)
      }
      for (const [n, note] of notes.entries()) {
        markText(group, PAD, notesTop + n * noteHeight(size) + baseline, note, INK, bold)
      }
      for (const { row, at } of cells) {
        const sample = mk('g', { transform: `translate(${at.x} ${at.y}) scale(${size})` }, group)
        drawSample(sample, row.sample)
        markText(group, at.x + indent, at.y + 12 * size, row.text, INK, letters)
      }
    },
  }
}
