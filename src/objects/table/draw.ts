/*
 * Draws a table as SVG in layers: background, fills of cells, lines, then texts, each over the one
 * before. Every block is first joined with its look and its place on the page, and all later steps
 * work from that list. Texts are broken into lines for the width of their block, then cut to its
 * height, and finally grouped by the look of their letters.
 */
import { mk } from '../../core/markup/element'
import { boxOf } from '../../lesson/page/object-box'
import type { DrawObject } from '../../lesson/records/objects'
import { blocksOf, edgesOf, headRows } from './grid'
import { cutLines, linesOf, type Setting } from './lines'
import { type Look, lookOf } from './look'
import { type Block, type Table, type TableObject, tableOf } from './record'

/** A block with its place on the page. */
interface Placed extends Look {
  x: number
  y: number
  w: number
  h: number
}

/**
 * Named like the attributes of an SVG rect, so that it can be spread into one.
 */
type Box = Record<'x' | 'y' | 'width' | 'height', number>

const round = (value: number) => Math.round(value * 10) / 10

/** The upper and the left edge of a block, as far as they lie inside the table. */
const innerLines = ({ x, y, w, h }: Placed, box: Box) =>
  (y > box.y ? `M${round(x)} ${round(y)}H${round(x + w)}` : '') +
  (x > box.x ? `M${round(x)} ${round(y)}V${round(y + h)}` : '')

/**
 * The frame is a rect drawn over the filled cells: without `fill: 'none'` SVG would paint it
 * black.
 */
const SHARP = { fill: 'none', 'shape-rendering': 'crispEdges' }

/**
 * Each block gives only its upper and left edge, so a line between neighbours is drawn once and
 * merged cells have none inside. With a border width of 0 the inner lines stay at 0.4 and only the
 * frame is left out.
 */
function drawGrid(group: Element, { tbStyle }: Table, blocks: Placed[], box: Box) {
  const { borderColor: stroke, borderWidth } = tbStyle
  const width = Math.max(0.4, borderWidth)
  const line = { ...SHARP, stroke, 'stroke-width': width }
  mk('path', { ...line, d: blocks.map((block) => innerLines(block, box)).join('') }, group)
  // The width has to come after `line`, whose own it replaces: a border of 2 gives a frame of 2.3,
  // one of 0.4 gives 1.15.
  const frame = { ...box, ...line, 'stroke-width': Math.max(width, 1) * 1.15 }
  if (borderWidth > 0) mk('rect', frame, group)
}

/** Lines above and below the heading, and one at the end. */
function drawThreeLines(group: Element, table: Table, [x, y, w]: number[], ys: number[]) {
  const { borderColor: stroke, borderWidth } = table.tbStyle
  const ends = [0, table.rows]
  // The set drops doubles: without a heading `headRows` is 0, the upper end. Five rows with one
  // heading row give lines at 0, 5 and 1, the last half as thick.
  for (const at of new Set([...ends, headRows(table)])) {
    const width = Math.max(0.4, borderWidth) * (ends.includes(at) ? 2 : 1)
    const place = { x1: x, x2: x + w, y1: y + ys[at], y2: y + ys[at] }
    mk('line', { ...place, ...SHARP, stroke, 'stroke-width': width }, group)
  }
}

/**
 * A block 50 high with lines of 20 has room for floor(49 / 20) = 2. One line is kept however low
 * the block is.
 */
const settingOf = ({ text, w, h, lineHeight }: Placed): Setting => ({
  text,
  width: w,
  most: Math.max(1, Math.floor((h - 1) / lineHeight)),
})

/** The middle of the first line, from the top of the page. */
function firstLine({ y, h, valign, pad, lineHeight }: Placed, count: number): number {
  // The distance from the middle of the first line to that of the last. Three lines of 20 in a
  // height of 100 give 40, so centred ones lie at 30, 50 and 70.
  const rest = (count - 1) * lineHeight
  if (valign === 'top') return y + pad + lineHeight / 2
  if (valign === 'bottom') return y + h - pad - lineHeight / 2 - rest
  return y + (h - rest) / 2
}

/**
 * Goes with the x chosen in `drawText`: that is the left edge, the middle or the right edge of the
 * text, and both must follow the same `align`.
 */
const ANCHORS = { left: 'start', center: 'middle', right: 'end' }

/** What the letters of a cell look like. */
const lettersOf = ({ align, text: { color = '', size = 0, bold } }: Look) => ({
  fill: color,
  'font-size': round(size),
  'font-weight': bold ? 700 : 500,
  'text-anchor': ANCHORS[align],
})

function drawText(group: Element, cell: Placed, lines: string[]) {
  const { align, x, w, pad, lineHeight } = cell
  const at = { left: x + pad, center: x + w / 2, right: x + w - pad }[align]
  const top = firstLine(cell, lines.length)
  for (const [index, line] of lines.entries()) {
    const place = { x: round(at), y: round(top + index * lineHeight) }
    // Set as text, so a `<` typed into a cell appears as it is.
    mk('text', place, group).textContent = line
  }
}

/** Cells of one look share a group, which has it: large tables are drawn twice as fast. */
function drawTexts(group: Element, cells: Placed[], lines: string[][]) {
  const groups = new Map<string, Element>()
  for (const [at, cell] of cells.entries()) {
    const letters = lettersOf(cell)
    // Works as a key because `lettersOf` names its properties in the same order each time.
    const key = JSON.stringify(letters)
    if (!groups.has(key)) groups.set(key, mk('g', letters, group))
    drawText(groups.get(key)!, cell, lines[at])
  }
}

/** Fills the cells, each colour with one path. */
function drawFills(group: Element, cells: Placed[]) {
  const areas = new Map<string, string>()
  for (const { fill, x, y, w, h } of cells) {
    if (fill) areas.set(fill, `${areas.get(fill) ?? ''}M${x} ${y}h${w}v${h}h${-w}z`)
  }
  for (const [fill, d] of areas) mk('path', { d, fill }, group)
}

/** Draws a table. What doesn't fit into a cell is cut. */
export const drawTable: DrawObject<TableObject> = (group, object, W, H) => {
  const table = tableOf(object)
  const { x, y, w, h } = boxOf(object, W, H)
  // Shares of 1, 1 and 2 in a width of 400 give the edges 0, 100, 200 and 400. A block over the
  // last two columns then starts at 100 and is 300 wide.
  const [xs, ys] = [edgesOf(table.colW, w), edgesOf(table.rowH, h)]
  const placed = (block: Block): Placed => {
    const [r0, c0, r1, c1] = block
    const place = { x: x + xs[c0], y: y + ys[r0], w: xs[c1 + 1] - xs[c0], h: ys[r1 + 1] - ys[r0] }
    return { ...lookOf(table, block), ...place }
  }
  const blocks = blocksOf(table).map(placed)
  const box = { x, y, width: w, height: h }
  mk('rect', { ...box, rx: 2, fill: table.tbStyle.fill }, group)
  drawFills(group, blocks)
  if (table.tbStyle.lines === 'three') drawThreeLines(group, table, [x, y, w], ys)
  else drawGrid(group, table, blocks, box)

  // `written`, `settings`, `lines` and `shown` belong together by index, so empty cells must be
  // dropped here, before the others are derived.
  const written = blocks.filter(({ text }) => text.text)
  const settings = written.map(settingOf)
  // Lines are remembered for `object` by text, look and width, but not by height: when only a
  // row's height changes, they are just cut anew.
  const lines = linesOf(object, settings)
  const font = { lang: 'zh-CN', 'font-family': table.fontFamily, 'dominant-baseline': 'central' }
  const texts = mk('g', { ...font, 'text-rendering': 'geometricPrecision' }, group)
  const shown = lines.map((all, at) => cutLines(all, settings[at]))
  drawTexts(texts, written, shown)
}
