import { announce, on } from '../../core/joints/announce'
import { mk } from '../../core/markup/element'
import { boxOf } from '../../lesson/page/object-box'
import { lessonSel } from '../../lesson/page/selection'
import { type Cell, edgesOf, spanOf } from './grid'
import { type Block, type TableObject, tableOf } from './record'

/** Marked cells of the selected table: what keys, clipboard and the tab of tables act on. */
interface Marked {
  object: TableObject
  /** Where marking began, and where it has got to: corners of the marked rectangle. */
  from: Cell
  to: Cell
  span: Block
}

let marked: Marked | undefined

/** The marked cells of a table. */
export const markedIn = (object?: TableObject) =>
  object && marked?.object === object ? marked : undefined

/** Marks a cell, or all from one to another. Merged cells are marked whole. */
export function markCells(object: TableObject, from: Cell, to = from) {
  const span = spanOf(tableOf(object), from, to)
  const before = markedIn(object)
  marked = { object, from, to, span }
  if (String(before?.span) !== String(span)) announce('selection')
}

export function unmarkCells() {
  if (!marked) return
  marked = undefined
  announce('selection')
}

/** Draws them in screen pixels, from the middle of the table. */
export function drawMarked(object: TableObject, group: SVGGElement, scale: number) {
  const span = markedIn(object)?.span
  if (!span) return
  const { w, h } = boxOf(object)
  const { colW, rowH } = tableOf(object)
  const [xs, ys] = [edgesOf(colW, w * scale), edgesOf(rowH, h * scale)]
  const [r0, c0, r1, c1] = span
  const place = { x: xs[c0] - (w * scale) / 2, y: ys[r0] - (h * scale) / 2 }
  const size = { width: xs[c1 + 1] - xs[c0], height: ys[r1 + 1] - ys[r0] }
  mk('rect', { class: 'table-marked', ...place, ...size }, group)
}

export function startMarkedCells() {
  on('selection', () => {
    if (marked && lessonSel() !== marked.object) marked = undefined
  })
}
