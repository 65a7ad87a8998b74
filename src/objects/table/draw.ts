import { mk } from '../../core/element'
import { boxOf } from '../../lesson/deco-box'
import type { DrawObject } from '../../lesson/objects'
import { blocksOf, edgesOf } from './grid'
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

const round = (value: number) => Math.round(value * 10) / 10

/** A line along the lower edge of a block and one along its right edge. */
const cornerLines = ({ x, y, w, h }: Placed) =>
  `M${round(x)} ${round(y + h)}H${round(x + w)}M${round(x + w)} ${round(y)}V${round(y + h)}`

const SHARP = { fill: 'none', 'shape-rendering': 'crispEdges' }

function drawGrid(group: Element, { tbStyle }: Table, blocks: Placed[], box: object) {
  const { borderColor: stroke, borderWidth } = tbStyle
  const width = Math.max(0.4, borderWidth)
  const line = { ...SHARP, stroke, 'stroke-width': width }
  mk('path', { ...line, d: blocks.map(cornerLines).join('') }, group)
  const frame = { ...box, ...line, 'stroke-width': Math.max(width, 1) * 1.15 }
  if (borderWidth > 0) mk('rect', frame, group)
}

/** Lines above and below the heading, and one at the end. */
function drawThreeLines(group: Element, { tbStyle }: Table, [x, y, w]: number[], ys: number[]) {
  const { borderColor: stroke, borderWidth, head } = tbStyle
  const ends = [0, ys.length - 1]
  for (const at of head && ys.length > 2 ? [0, 1, ys.length - 1] : ends) {
    const width = Math.max(0.4, borderWidth) * (ends.includes(at) ? 2 : 1)
    const place = { x1: x, x2: x + w, y1: y + ys[at], y2: y + ys[at] }
    mk('line', { ...place, ...SHARP, stroke, 'stroke-width': width }, group)
  }
}

const settingOf = ({ text, w, h, lineHeight }: Placed): Setting => ({
  ...{ text, width: w },
  most: Math.max(1, Math.floor((h - 1) / lineHeight)),
})

/** The middle of the first line, from the top of the page. */
function firstLine({ y, h, valign, pad, lineHeight }: Placed, count: number): number {
  const rest = (count - 1) * lineHeight
  if (valign === 'top') return y + pad + lineHeight / 2
  if (valign === 'bottom') return y + h - pad - lineHeight / 2 - rest
  return y + (h - rest) / 2
}

/** What is justified elsewhere runs flush left here. */
const ANCHORS = { left: 'start', justify: 'start', center: 'middle', right: 'end' }

function drawText(group: Element, cell: Placed, lines: string[]) {
  const { text, x, w, pad, lineHeight } = cell
  const { align = 'left', color = '', size = 0, bold } = text
  const at = { left: x + pad, justify: x + pad, center: x + w / 2, right: x + w - pad }[align]
  const top = firstLine(cell, lines.length)
  const look = { fill: color, 'font-size': round(size), 'font-weight': bold ? 700 : 500 }
  lines.forEach((line, index) => {
    const place = { x: round(at), y: round(top + index * lineHeight) }
    const written = mk('text', { ...place, ...look, 'text-anchor': ANCHORS[align] }, group)
    written.textContent = line
  })
}

/** Draws a table. What doesn't fit into a cell is cut. */
export const drawTable: DrawObject<TableObject> = (group, object, W, H) => {
  const table = tableOf(object)
  const { x, y, w, h } = boxOf(object, W, H)
  const [xs, ys] = [edgesOf(table.colW, w), edgesOf(table.rowH, h)]
  const placed = (block: Block): Placed => {
    const [r0, c0, r1, c1] = block
    const place = { x: x + xs[c0], y: y + ys[r0], w: xs[c1 + 1] - xs[c0], h: ys[r1 + 1] - ys[r0] }
    return { ...lookOf(table, block), ...place }
  }
  const blocks = blocksOf(table).map(placed)
  const box = { x, y, width: w, height: h }
  mk('rect', { ...box, rx: 2, fill: table.tbStyle.fill }, group)
  for (const { fill, ...place } of blocks) {
    const area = { x: place.x, y: place.y, width: place.w, height: place.h }
    if (fill) mk('rect', { ...area, fill }, group)
  }
  if (table.tbStyle.lines === 'three') drawThreeLines(group, table, [x, y, w], ys)
  else drawGrid(group, table, blocks, box)

  const written = blocks.filter(({ text }) => text.text)
  const settings = written.map(settingOf)
  const lines = linesOf(object, settings)
  const font = { lang: 'zh-CN', 'font-family': table.fontFamily, 'dominant-baseline': 'central' }
  const texts = mk('g', { ...font, 'text-rendering': 'geometricPrecision' }, group)
  for (const [at, cell] of written.entries()) {
    drawText(texts, cell, cutLines(lines[at], settings[at]))
  }
}
