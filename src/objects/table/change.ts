import { deckBefore, recordDeckEdit } from '../../lesson/deck/deck-history'
import { redrawObjects } from '../../lesson/page/draw-objects'
import { lessonSel } from '../../lesson/page/selection'
import { LESSON } from '../../lesson/records/state'
import { commitTextInput } from '../../mapview/tools/text-input'
import { putTable, type Table, type TableObject, tableOf } from './record'

/** The table that is selected while preparing. */
export function selectedTable(): TableObject | undefined {
  const object = LESSON.mode === 'prep' ? lessonSel() : undefined
  return object?.type === 'table' ? object : undefined
}

/** Changes a table without an undo step: for those who record a whole row of changes. */
export function editTable(object: TableObject, change: (table: Table) => void) {
  const table = tableOf(object)
  change(table)
  putTable(object, table)
  redrawObjects()
}

/** Changes a table as one undo step. False when that made no difference. */
export function changeTable(object: TableObject, change: (table: Table) => void): boolean {
  commitTextInput()
  const before = deckBefore()
  editTable(object, change)
  return recordDeckEdit(before)
}
