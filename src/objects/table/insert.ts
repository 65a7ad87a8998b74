/*
 * Asks for a number of rows and columns in a dialog, then puts an empty table of that size on the
 * page. `startInsertTable` must run first, because it creates the dialog that the other functions
 * use.
 */
import { clamp, readNumber } from '../../core/basics/numbers'
import { $ } from '../../core/markup/element'
import { type MarkedDialog, markedDialog } from '../../core/windows/marked-dialog'
import { tip } from '../../core/windows/messages'
import { addObject } from '../../lesson/page/edit-objects'
import { makeTable } from './make'

let dialog: MarkedDialog

/** The number in a field, within its limits; three when it holds none. */
function countIn(id: string): number {
  const { value, dataset } = $<HTMLInputElement>(id)
  const count = Math.round(readNumber(value) ?? 3)
  return clamp(count, Number(dataset.min), Number(dataset.max))
}

/**
 * Reached from the OK button and from the dialog's own confirming. Each row gets an array of its
 * own, since with a shared one a text would appear in every row.
 */
function insert() {
  const [rows, cols] = [countIn('tbPickR'), countIn('tbPickC')]
  dialog.close()
  const cells = Array.from({ length: rows }, () => new Array<string>(cols).fill(''))
  addObject(makeTable({ cells, merge: [] }))
  tip('点格子就能输入；右键增删行列；拖表头竖线可改列宽', 4200)
}

/** Asks for rows and columns of a new table. */
export const insertTable = () => dialog.open(dialog.box.querySelector('input')!)

export function startInsertTable() {
  $('tbPickOk').addEventListener('click', insert)
  dialog = markedDialog('tbPick', { closeButton: 'tbPickNo', confirm: insert, besideCancels: true })
}
