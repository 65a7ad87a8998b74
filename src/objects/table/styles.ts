import type { TextObject } from '../../lesson/records/objects'
import { changeTable, editTable } from './change'
import { cellsIn } from './grid'
import { markedIn } from './marked'
import {
  type CellStyle,
  cellKey,
  type Table,
  type TableObject,
  type TableStyle,
  tableOf,
} from './record'

/** Looks for a whole table. What they don't name stays as it is. */
const tablePresets: Record<string, Partial<TableStyle>> = {
  plain: {
    head: true,
    headFill: '#ffffff',
    headColor: '#1a2432',
    fill: '#ffffff',
    zebra: false,
    borderColor: '#3b4a42',
    borderWidth: 1,
    valign: 'middle',
    lines: 'three',
  },
  zebra: {
    head: true,
    headFill: '#2E8B5E',
    headColor: '#ffffff',
    fill: '#ffffff',
    zebra: true,
    zebraBg: '#f3f8f4',
    borderColor: '#c9dbcf',
    borderWidth: 1,
    lines: 'grid',
  },
  head: {
    head: true,
    headFill: '#1f5f43',
    headColor: '#ffffff',
    fill: '#ffffff',
    zebra: false,
    borderColor: '#2E8B5E',
    borderWidth: 2,
    lines: 'grid',
  },
  none: {
    head: false,
    headFill: '#ffffff',
    headColor: '#1a2432',
    fill: '#ffffff',
    zebra: false,
    borderWidth: 0,
    lines: 'grid',
  },
}

export function applyPreset(object: TableObject, name: string) {
  if (Object.hasOwn(tablePresets, name)) {
    changeTable(object, ({ tbStyle }) => void Object.assign(tbStyle, tablePresets[name]))
  }
}

/** What marked cells can have of their own. */
const OF_CELLS = ['fill', 'color', 'font', 'align', 'valign', 'pad', 'bold']

export type Style = TableStyle & Pick<CellStyle, 'bold'>

/** The style that the tab shows: that of the first marked cell, else that of the table. */
export function shownStyle(object: TableObject): Style {
  const table = tableOf(object)
  const { tbStyle, cellStyle, rows, cols } = table
  const span = markedIn(object)?.span
  if (span) return { ...tbStyle, ...cellStyle[cellKey(span[0], span[1])] }
  const all = cellsIn([0, 0, rows - 1, cols - 1])
  return { ...tbStyle, bold: all.every(([r, c]) => cellStyle[cellKey(r, c)]?.bold) }
}

/** Gives the marked cells a look, or the whole table where none are marked or cells have none. */
function give(object: TableObject, table: Table, style: Partial<Style>) {
  const [name] = Object.keys(style)
  const { rows, cols, tbStyle, cellStyle } = table
  const span = OF_CELLS.includes(name) ? markedIn(object)?.span : undefined
  // A table as a whole is never bold: its cells are.
  if (!span && name !== 'bold') return Object.assign(tbStyle, style)
  for (const [r, c] of cellsIn(span ?? [0, 0, rows - 1, cols - 1])) {
    cellStyle[cellKey(r, c)] = { ...cellStyle[cellKey(r, c)], ...style }
  }
}

/** How texts and tables call what makes the look of their letters. */
const LETTERS = { size: 'font', color: 'color', align: 'align', bold: 'bold' } as const

/** The looks of letters in a table, as texts have them. */
export function lettersOf(object: TableObject): Partial<TextObject> {
  const style = shownStyle(object)
  const all = Object.entries(LETTERS).map(([name, own]) => [name, style[own] ?? false])
  return Object.fromEntries(all)
}

/** Gives a table the letters of a text. No table has both margins even. */
export function putLetters(object: TableObject, text: Partial<TextObject>) {
  for (const [name, own] of Object.entries(LETTERS)) {
    const value = text[name as keyof typeof LETTERS]
    if (value !== undefined && value !== 'justify') tryStyle(object, { [own]: value })
  }
}

/** Changes one thing about the look, as one undo step. */
export const setStyle = (object: TableObject, style: Partial<Style>) =>
  changeTable(object, (table) => void give(object, table, style))

/** The same within a row of changes that is recorded as a whole, such as a colour being chosen. */
export const tryStyle = (object: TableObject, style: Partial<Style>) =>
  editTable(object, (table) => void give(object, table, style))
