import { reachNow } from '../../core/input/fingers'
import { followPress, holdPointer } from '../../core/input/input'
import { $, setAttr } from '../../core/markup/element'
import { deckBefore, recordDeckEdit } from '../../lesson/deck/deck-history'
import { redrawObjects } from '../../lesson/page/draw-objects'
import { boxOf, objectAt, turned } from '../../lesson/page/object-box'
import { pageScale, screenToPage } from '../../lesson/records/page-scale'
import { LESSON } from '../../lesson/records/state'
import type { MapSnapshot } from '../../mapview/undo/undo-map'
import { type Cell, edgesOf, indexAt } from './grid'
import { markCells, markedIn, unmarkCells } from './marked'
import { type Table, type TableObject, tableOf } from './record'
import type { Axis } from './structure'

/** Screen pixels from a line that take hold of it. */
const LINE_GRIP = 5
/** Screen pixels on both sides of the edge where a press is for the table as a whole, at most. */
export const RIM = 6

/** A line between two rows or columns: that before the row or column `at`. */
interface Line {
  axis: Axis
  at: number
}

/** What a press in a table is about; neither line nor cell on its rim. */
interface Grip {
  line?: Line
  cell?: Cell
}

type Place = Pick<MouseEvent, 'clientX' | 'clientY'>

/** Where the pointer is in a table, in page pixels from its corner, and where its lines are. */
function placeIn(object: TableObject, { clientX, clientY }: Place) {
  const { x, y, w, h, turn } = boxOf(object)
  const [px, py] = screenToPage(clientX, clientY)
  const [dx, dy] = turned(px - x - w / 2, py - y - h / 2, -turn)
  const { colW, rowH } = tableOf(object)
  const [xs, ys] = [edgesOf(colW, w), edgesOf(rowH, h)]
  return { x: dx + w / 2, y: dy + h / 2, w, h, xs, ys }
}

/** The inner line next to a place, if it is within reach. Between two lines a finger still hits the cell. */
function lineAt(edges: number[], place: number): number | undefined {
  const near = edges.map((edge, at) => [Math.abs(edge - place), at]).slice(1, -1)
  const [closest] = near.sort(([one], [other]) => one - other)
  const at = indexAt(edges, place)
  const third = ((edges[at + 1] - edges[at]) / 3) * pageScale()
  const reach = Math.max(LINE_GRIP, Math.min(reachNow(LINE_GRIP), third)) / pageScale()
  return closest?.[0] <= reach ? closest[1] : undefined
}

/** The cell under the pointer, or the one next to it. */
export function cellAt(object: TableObject, place: Place): Cell {
  const { x, y, xs, ys } = placeIn(object, place)
  return [indexAt(ys, y), indexAt(xs, x)]
}

/** Columns are pulled in the first row, rows in the first column. */
function gripAt(object: TableObject, event: MouseEvent): Grip {
  const { x, y, w, h, xs, ys } = placeIn(object, event)
  const inside = Math.min(x, y, w - x, h - y)
  if (inside < 0) return {}
  const col = y <= ys[1] + 1 ? lineAt(xs, x) : undefined
  if (col !== undefined) return { line: { axis: 'cols', at: col } }
  const row = x <= xs[1] + 1 ? lineAt(ys, y) : undefined
  if (row !== undefined) return { line: { axis: 'rows', at: row } }
  // Low rows keep room for presses on their cells.
  const rim = Math.min(reachNow(RIM) / pageScale(), ys[1] / 3, (h - ys.at(-2)!) / 3)
  return inside < rim ? {} : { cell: [indexAt(ys, y), indexAt(xs, x)] }
}

/** A line that is being pulled. Each move starts from how the table was at the press. */
interface Pull extends Line {
  object: TableObject
  start: Table
  from: number
  /** The state before the first change. */
  before?: MapSnapshot
}

let pull: Pull | undefined
/** The table whose cells the pointer is marking, and those that were marked before. */
let marking: { object: TableObject; before?: { from: Cell; to: Cell } } | undefined

const along = (object: TableObject, axis: Axis, event: MouseEvent) => {
  const { x, y, w, h } = placeIn(object, event)
  return axis === 'cols' ? x / w : y / h
}

/** The first word on a press on a table. One on its rim is left to whoever moves objects. */
export function pressTable(object: TableObject, event: PointerEvent): boolean {
  const { line, cell } = gripAt(object, event)
  if (line)
    pull = { ...line, object, start: tableOf(object), from: along(object, line.axis, event) }
  else if (cell) {
    const before = markedIn(object)
    markCells(object, (event.shiftKey && before?.from) || cell, cell)
    marking = { object, before }
  } else return false
  holdPointer($('desk'), event)
  followPress(event, followPointer, endPress)
  return true
}

/** The smallest share of a table that a row or column is pulled to; less where both have little. */
const LEAST = 0.05
/** Shares that the pointer may stray before the press on a line is a pull. */
const STILL = 0.0005

function movePull(held: Pull, event: MouseEvent) {
  const { object, axis, at, start, from } = held
  const way = along(object, axis, event) - from
  if (!held.before && Math.abs(way) < STILL) return
  held.before ??= deckBefore()
  const edges = edgesOf(axis === 'cols' ? start.colW : start.rowH, 1)
  const shares = edges.slice(1).map((edge, index) => edge - edges[index])
  const both = shares[at - 1] + shares[at]
  const least = Math.min(LEAST, both / 3)
  shares[at - 1] = Math.min(both - least, Math.max(least, shares[at - 1] + way))
  shares[at] = both - shares[at - 1]
  Object.assign(object, axis === 'cols' ? { colW: shares } : { rowH: shares })
  redrawObjects()
}

/** Lets the pointer tell what a press in a table would do. */
function showGrip(event: MouseEvent) {
  if (event.buttons) return
  const hit = LESSON.mode === 'prep' && objectAt(...screenToPage(event.clientX, event.clientY))
  const grip = hit && hit.type === 'table' ? gripAt(hit, event) : {}
  setAttr($('desk'), 'data-table-grip', grip.line?.axis ?? (grip.cell ? 'cell' : null))
}

function followPointer(event: PointerEvent) {
  if (pull) movePull(pull, event)
  else if (marking) {
    const { object } = marking
    const marked = markedIn(object)
    if (marked) markCells(object, marked.from, cellAt(object, event))
  }
}

/** Leaves the table as it was before the press. */
function takeBack() {
  if (pull?.before) {
    const { colW, rowH } = pull.start
    Object.assign(pull.object, pull.axis === 'cols' ? { colW } : { rowH })
    redrawObjects()
  }
  if (marking?.before) markCells(marking.object, marking.before.from, marking.before.to)
  else if (marking) unmarkCells()
}

function endPress({ type }: PointerEvent) {
  if (type !== 'pointerup') takeBack()
  else if (pull?.before) recordDeckEdit(pull.before)
  pull = undefined
  marking = undefined
}

export function startTablePointer() {
  window.addEventListener('pointermove', showGrip)
}
