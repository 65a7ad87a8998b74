/*
 * Puts tables together as one kind of object: `tableKind` tells the lesson how to name, draw,
 * read, press and open them, mostly with functions of the neighbouring modules. `startTables`
 * starts what marks, edits, points at, inserts and styles tables, and `tableHooks` offers a few
 * entries to outside callers.
 */
import tableSvg from 'lucide-static/icons/table.svg?raw'
import type { ObjectKind } from '../../lesson/records/objects'
import { editCell, startCellEditor } from './cell-editor'
import { selectedTable } from './change'
import { drawTable } from './draw'
import { startInsertTable } from './insert'
import { drawMarked, markedIn, startMarkedCells, unmarkCells } from './marked'
import { cellEntries } from './menu'
import { cellAt, pressTable, RIM, startTablePointer } from './pointer'
import { readTable, type TableObject, tableOf } from './record'
import { applyPreset } from './styles'
import { startTableTab } from './tab'

function nameOfTable(object: TableObject): string {
  const { rows, cols } = tableOf(object)
  return `表格 ${rows}×${cols}`
}

export const tableKind: ObjectKind<TableObject> = {
  name: nameOfTable,
  icon: tableSvg,
  draw: drawTable,
  read: readTable,
  press: pressTable,
  rim: RIM,
  marks: drawMarked,
  open: (object, event) => editCell(object, cellAt(object, event)),
  menu: cellEntries,
}

export function startTables() {
  startMarkedCells()
  startCellEditor()
  startTablePointer()
  startInsertTable()
  startTableTab()
}

/** What callers from outside have on `window`. */
export const tableHooks = {
  __tbPreset: applyPreset,
  __tbClearCell: unmarkCells,
  // Without a marked cell the span is an empty list and `cell` becomes null. The check is for
  // undefined, as row 0 is a valid row.
  __tbState() {
    const table = selectedTable()
    const [r0, c0, r1, c1] = markedIn(table)?.span ?? []
    const cell = r0 === undefined ? null : { r0, c0, r1, c1 }
    return { cell, bar: !!table, edit: !!document.querySelector('.cell-editor'), bound: true }
  },
}
