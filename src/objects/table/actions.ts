import { toast } from '../../core/windows/messages'
import { changeTable } from './change'
import type { Cell } from './grid'
import { markCells, markedIn } from './marked'
import { evenShares, type Table, type TableObject, tableOf } from './record'
import { type Axis, deleteLine, insertLine, isFull, mergeCells, splitAt } from './structure'

/**
 * What menu and tab do with a table, each as one undo step.
 */

/** The cell that a button is about: the last of the marked ones, else the last of the table. */
export function cellFor(object: TableObject): Cell {
  const { rows, cols } = tableOf(object)
  const [, , r, c] = markedIn(object)?.span ?? [0, 0, rows - 1, cols - 1]
  return [r, c]
}

/** Marks the same cells again after rows or columns have come or gone. */
function keepMarks(object: TableObject, axis: Axis, to: (at: number) => number) {
  const marked = markedIn(object)
  if (!marked) return
  const last = tableOf(object)[axis] - 1
  const moved = ([r, c]: Cell): Cell =>
    axis === 'rows' ? [Math.min(to(r), last), c] : [r, Math.min(to(c), last)]
  markCells(object, moved(marked.from), moved(marked.to))
}

const FULL = { rows: '表格最多 80 行，不能再加行了', cols: '表格最多 24 列，不能再加列了' }

/** Inserts a row or column before `at`. Tables grow with their rows as far as the page goes. */
export function insert(object: TableObject, axis: Axis, at: number, also?: (t: Table) => void) {
  if (isFull(tableOf(object), axis)) return toast(FULL[axis], 2600, true)
  const room = axis === 'rows' ? Math.max(0, (1 - object.y - object.h) / object.h) : 0
  changeTable(object, (table) => {
    object.h *= 1 + insertLine(table, axis, at, room)
    also?.(table)
  })
  keepMarks(object, axis, (line) => (line >= at ? line + 1 : line))
}

export function remove(object: TableObject, axis: Axis, at: number) {
  if (changeTable(object, (table) => deleteLine(table, axis, at))) {
    keepMarks(object, axis, (line) => (line > at ? line - 1 : line))
  } else toast(axis === 'rows' ? '表格至少要有一行' : '表格至少要有一列', 1800)
}

/** Inserts a heading row at the top. */
export function insertHead(object: TableObject) {
  const { rows } = tableOf(object)
  insert(object, 'rows', 0, ({ tbStyle }) => {
    tbStyle.head = true
  })
  if (tableOf(object).rows > rows) toast('已在最上面插入一行表头，双击它就能填标题', 2800)
}

/** Switches the look of the first row, or of every other row. */
export function toggle(object: TableObject, name: 'head' | 'zebra') {
  changeTable(object, ({ tbStyle }) => {
    tbStyle[name] = !tbStyle[name]
  })
}

export function merge(object: TableObject) {
  const span = markedIn(object)?.span
  const isOne = !span || tableOf(object).merge.some((block) => String(block) === String(span))
  if (isOne || String(span.slice(0, 2)) === String(span.slice(2))) {
    return toast('只选了一格：先在表格里拖出要合并的几格', 2600)
  }
  let lost = 0
  changeTable(object, (table) => {
    lost = mergeCells(table, span)
  })
  const rest = lost ? `，只留下左上角的文字（另有 ${lost} 格的文字去掉了，可以撤销）` : ''
  toast(`已合并选中的单元格${rest}`, lost ? 4600 : 2600)
}

export function split(object: TableObject) {
  const [r, c] = markedIn(object)?.span ?? cellFor(object)
  const isSplit = changeTable(object, (table) => void splitAt(table, [r, c]))
  toast(isSplit ? '已拆回原来的行列' : '这几格本来就没有合并', 2400)
}

export function shareEvenly(object: TableObject, axis: Axis) {
  const isEdit = changeTable(object, (table) => {
    if (axis === 'rows') table.rowH = evenShares(table.rows)
    else table.colW = evenShares(table.cols)
  })
  if (!isEdit) toast(axis === 'rows' ? '各行已经一样高' : '各列已经一样宽', 1800)
}
