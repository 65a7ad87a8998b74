import { clamp } from '../../core/basics/numbers'
import { holdsCtrl, isLetter, type KeyHandler } from '../../core/input/input'
import { editCell } from './cell-editor'
import { changeTable, selectedTable } from './change'
import { blockAt, type Cell, cellsIn, nextCell } from './grid'
import { markCells, markedIn, unmarkCells } from './marked'
import { type Table, type TableObject, tableOf } from './record'

const ARROWS: Record<string, [down: number, across: number]> = {
  ArrowLeft: [0, -1],
  ArrowRight: [0, 1],
  ArrowUp: [-1, 0],
  ArrowDown: [1, 0],
}

/** The next cell in a direction, beyond the block of this one; at the edge the cell itself. */
function beside(table: Table, [r, c]: Cell, [down, across]: [number, number]): Cell {
  const [r0, c0, r1, c1] = blockAt(table, [r, c])
  const next = [
    down ? (down > 0 ? r1 + 1 : r0 - 1) : r,
    across ? (across > 0 ? c1 + 1 : c0 - 1) : c,
  ] as const
  const isIn = clamp(next[0], 0, table.rows - 1) === next[0] && next[1] >= 0 && next[1] < table.cols
  return isIn ? next : [r, c]
}

function emptyCells(object: TableObject) {
  const { span } = markedIn(object)!
  changeTable(object, ({ cells }) => {
    for (const [r, c] of cellsIn(span)) cells[r][c] = ''
  })
}

/** Keys that a button, a tick or an entry of a menu needs when it has the focus. */
const isForButton = ({ key, target }: KeyboardEvent) =>
  ['Enter', 'Tab', ' '].includes(key) &&
  target instanceof HTMLElement &&
  target.matches('button, a, summary, input')

/** The keys of marked cells. With them, no key goes to the table as a whole. */
export const cellKeys: KeyHandler = {
  key(event) {
    const { key, shiftKey, altKey } = event
    const object = selectedTable()
    const marked = markedIn(object)
    if (!object || !marked || holdsCtrl(event) || altKey || isForButton(event)) return false
    const { from, to, span } = marked
    const table = tableOf(object)
    const last: Cell = [span[2], span[3]]
    if (ARROWS[key]) {
      const next = beside(table, to, ARROWS[key])
      markCells(object, shiftKey ? from : next, next)
    } else if (key === 'Tab') markCells(object, nextCell(table, last, shiftKey ? -1 : 1))
    else if (key === 'Enter') editCell(object, last)
    else if (key === 'Delete' || key === 'Backspace') emptyCells(object)
    else if (key === 'Escape') unmarkCells()
    else if (isLetter(event)) editCell(object, last, { typed: key })
    else return false
    return true
  },
}
