import { readCells, writeCells } from '../../core/basics/read-text'
import type { CopyHandler, PasteHandler } from '../../core/input/incoming'
import { hasMoreThanTable } from '../../core/markup/outside'
import { withRaisedDigits } from '../../core/markup/raised-digits'
import { tip, toast } from '../../core/windows/messages'
import { addObject } from '../../lesson/page/edit-objects'
import { activePage, LESSON } from '../../lesson/records/state'
import { changeTable, selectedTable } from './change'
import { blockAt, firstOf, sizeOf } from './grid'
import { MOST_NEW, makeTable } from './make'
import { markedIn } from './marked'
import { tableIn } from './outside'
import { type Block, type Table, tableOf } from './record'

/** Copies marked cells, as text for spreadsheets. Line breaks in cells become blanks. */
export const cellCopy: CopyHandler = (data) => {
  const object = selectedTable()
  const marked = markedIn(object)
  if (!object || !marked) return false
  const [r0, c0, r1, c1] = marked.span
  const plain = (text: string) => text.replace(/[\t\r\n]+/g, ' ')
  const rows = tableOf(object).cells.slice(r0, r1 + 1)
  data.setData('text/plain', writeCells(rows.map((row) => row.slice(c0, c1 + 1).map(plain))))
  toast(`已复制 ${sizeOf(marked.span)} 个单元格`, 1800)
  return true
}

/** A single text is taken as it is: its quotes are part of it. */
const cellsIn = (text: string) => (/[\t\r\n]/.test(text) ? readCells(text, '\t') : [[text]])

/** Puts texts into the cells from this one on. Answers how many aren't seen, and why. */
function fillCells(table: Table, rows: string[][], [top, left]: Block) {
  let [beyond, covered] = [0, 0]
  rows.forEach((row, down) => {
    row.forEach((typed, across) => {
      const [r, c] = [top + down, left + across]
      if (r >= table.rows || c >= table.cols) beyond += typed ? 1 : 0
      else {
        table.cells[r][c] = typed
        const isFirst = String(firstOf(blockAt(table, [r, c]))) === String([r, c])
        covered += typed && !isFirst ? 1 : 0
      }
    })
  })
  return [
    ...(beyond ? [`有 ${beyond} 格超出了表格，没有粘贴`] : []),
    ...(covered ? [`有 ${covered} 格被合并的单元格盖住，看不到`] : []),
  ]
}

/** Puts what was copied into the cells from the first marked one on. The table doesn't grow. */
export const cellPaste: PasteHandler = (data) => {
  const object = selectedTable()
  const marked = markedIn(object)
  const text = withRaisedDigits(data.getData('text/plain'), data.getData('text/html'))
  if (!object || !marked || !text) return false
  let unseen: string[] = []
  changeTable(object, (table) => {
    unseen = fillCells(table, cellsIn(text), marked.span)
  })
  if (unseen.length) toast(unseen.join('；'), 4200, true)
  return true
}

/** Makes a table of one that was copied elsewhere. */
export const tablePaste: PasteHandler = (data) => {
  if (LESSON.mode !== 'prep' || !activePage()) return false
  const html = data.getData('text/html')
  const found = tableIn(html, data.getData('text/plain'))
  if (!found) return false
  const object = addObject(makeTable(found))
  const [rows, cols] = [found.cells.length, found.cells[0].length]
  const isWhole = rows <= MOST_NEW.rows && cols <= MOST_NEW.cols
  const isAlone = !/<table/i.test(html) || !hasMoreThanTable(html)
  const told = [
    `已粘贴为表格：${object.rows}×${object.cols}`,
    ...(isWhole ? [] : [`原表有 ${rows} 行 ${cols} 列，多出的没有放进来`]),
    ...(isAlone ? [] : ['第一个表格以外的内容没有放进来']),
  ]
  toast(told.join('。'), told.length > 1 ? 6000 : 2600)
  tip('点格子就能改内容；右键可增删行列', 3600)
  return true
}
