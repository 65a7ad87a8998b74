import { clamp, readNumber } from '../../core/basics/numbers'
import { color, type Read, record, text } from '../../core/basics/read-value'
import { OBJECT_FONT, type ObjectBase } from '../../lesson/records/objects'

/** The look of a table. Lengths are page pixels. */
export interface TableStyle {
  /** The first row is a heading. */
  head: boolean
  headFill: string
  headColor: string
  /** Lies under the whole table. */
  fill: string
  /** Every other row has a fill of its own. */
  zebra: boolean
  zebraBg: string
  color: string
  borderColor: string
  borderWidth: number
  font: number
  align: 'left' | 'center' | 'right'
  valign: 'top' | 'middle' | 'bottom'
  /** Between text and lines; absent, it goes with the size of the letters. */
  pad?: number
  /** All cells have lines around them, or only heading and table have some above and below. */
  lines: 'grid' | 'three'
}

/** What a cell has of its own; for all else it goes by the table. */
export interface CellStyle extends Partial<Pick<TableStyle, 'fill' | 'color' | 'font' | 'pad'>> {
  align?: TableStyle['align']
  valign?: TableStyle['valign']
  bold?: boolean
}

/** Cells that are one: first row and column, last row and column. */
export type Block = [r0: number, c0: number, r1: number, c1: number]

/** Everything about a table but its place on the page. */
export interface Table {
  rows: number
  cols: number
  /** Widths of the columns and heights of the rows: shares of the whole, whatever their sum. */
  colW: number[]
  rowH: number[]
  cells: string[][]
  tbStyle: TableStyle
  /** By the key of the cell, see `cellKey`. */
  cellStyle: Record<string, CellStyle>
  /** Blocks that don't meet. The text of each stands in its first cell. */
  merge: Block[]
  fontFamily: string
}

/** What pages hold. Read it by `tableOf`, write it by `putTable`. */
export interface TableObject extends ObjectBase, Partial<Table> {
  type: 'table'
}

declare module '../../lesson/records/objects' {
  interface ObjectTypes {
    table: TableObject
  }
}

export const MOST = { rows: 80, cols: 24 }

export const cellKey = (r: number, c: number) => `${r},${c}`

export const evenShares = (count: number): number[] => new Array(count).fill(1 / count)

const PLAIN: TableStyle = {
  head: true,
  headFill: '#2E8B5E',
  headColor: '#ffffff',
  fill: '#ffffff',
  zebra: true,
  zebraBg: '#f6faf6',
  color: '#1a2432',
  borderColor: '#9fb5a8',
  borderWidth: 1,
  font: 16,
  align: 'left',
  valign: 'middle',
  lines: 'grid',
}

type Fields = Record<string, unknown>

const fieldsIn = (value: unknown) => (typeof value === 'object' && value ? value : {}) as Fields
const listIn = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])

const isOn: Read<boolean> = (value) => value !== false
const paint: Read<string> = (value) => color(value) || undefined
const length: Read<number> = (value) => {
  const number = readNumber(value)
  return number === undefined ? undefined : clamp(number, 0, 200)
}
const size: Read<number> = (value) => length(value) || undefined

const choice =
  <T extends string>(...choices: T[]): Read<T> =>
  (value) =>
    choices.find((other) => other === value)

const cellReads = {
  fill: paint,
  color: paint,
  font: size,
  pad: length,
  align: choice('left', 'center', 'right'),
  valign: choice('top', 'middle', 'bottom'),
}

const styleReads = {
  ...cellReads,
  head: isOn,
  headFill: paint,
  headColor: paint,
  zebra: isOn,
  zebraBg: paint,
  borderColor: paint,
  borderWidth: length,
  lines: choice('grid', 'three'),
}

/** The fields that can be used of those that are named. */
function pick(reads: Record<string, Read>, from: Fields): Fields {
  const found = Object.entries(reads).map(([name, read]) => [name, read(from[name])])
  return Object.fromEntries(found.filter(([, value]) => value !== undefined))
}

/** Tables of old projects have their style in fields of their own. */
function styleOf(object: Fields): TableStyle {
  const { headBg: headFill, size } = object
  const own = object.tbStyle ?? { ...object, headFill, font: size ?? object.font, fill: undefined }
  return { ...PLAIN, ...pick(styleReads, fieldsIn(own)) }
}

function countOf(value: unknown, found: number, most: number): number {
  const count = Math.round(readNumber(value) ?? 0)
  return clamp(count > 0 ? count : found || 3, 1, most)
}

function sharesOf(value: unknown, count: number): number[] {
  const shares = listIn(value).map((share) => Math.max(0, readNumber(share) ?? 0))
  return shares.length === count && shares.some(Boolean) ? shares : evenShares(count)
}

const meet = ([r0, c0, r1, c1]: Block, other: Block) =>
  r0 <= other[2] && other[0] <= r1 && c0 <= other[3] && other[1] <= c1

/** The blocks that lie in a table and aren't single cells. Of two that meet, the first one counts. */
function blocksIn(value: unknown, rows: number, cols: number): Block[] {
  const blocks: Block[] = []
  for (const entry of listIn(value)) {
    const block = listIn(entry).filter(Number.isInteger) as Block
    const [r0, c0, r1, c1] = block
    const isInside = block.length === 4 && r0 >= 0 && c0 >= 0 && r1 < rows && c1 < cols
    const isBlock = r1 >= r0 && c1 >= c0 && (r1 > r0 || c1 > c0)
    if (isInside && isBlock && !blocks.some((other) => meet(block, other))) blocks.push(block)
  }
  return blocks
}

function cellStylesOf(value: unknown, rows: number, cols: number): Table['cellStyle'] {
  const styles: Table['cellStyle'] = {}
  for (const [key, own] of Object.entries(fieldsIn(value))) {
    const [r, c] = key.split(',').map(Number)
    if (cellKey(r, c) !== key || r < 0 || r >= rows || c < 0 || c >= cols) continue
    const { bold } = fieldsIn(own)
    const style = { ...pick(cellReads, fieldsIn(own)), ...(typeof bold === 'boolean' && { bold }) }
    if (Object.keys(style).length) styles[key] = style
  }
  return styles
}

/**
 * The table that a record stands for, also an old or damaged one. Whatever draws or edits tables goes
 * by this answer, which is the caller's own.
 */
export function tableOf(object: object): Table {
  const from = object as Fields
  const texts = listIn(from.cells).map(listIn)
  const rows = countOf(from.rows, texts.length, MOST.rows)
  const cols = countOf(from.cols, texts[0]?.length ?? 0, MOST.cols)
  const textAt = (r: number, c: number) => String(texts[r]?.[c] ?? '')
  return {
    rows,
    cols,
    colW: sharesOf(from.colW, cols),
    rowH: sharesOf(from.rowH, rows),
    cells: Array.from({ length: rows }, (_, r) =>
      Array.from({ length: cols }, (_, c) => textAt(r, c)),
    ),
    tbStyle: styleOf(from),
    cellStyle: cellStylesOf(from.cellStyle, rows, cols),
    merge: blocksIn(from.merge, rows, cols),
    fontFamily: text(from.fontFamily) || OBJECT_FONT,
  }
}

/** Writes a table into its record. What says nothing is left out. */
export function putTable(object: TableObject, table: Table) {
  Object.assign(object, table)
  if (!Object.keys(table.cellStyle).length) delete object.cellStyle
  if (!table.merge.length) delete object.merge
  if (table.fontFamily === OBJECT_FONT) delete object.fontFamily
}

/** Where a table lies that has lost its size, in page fractions. */
const MIDDLE = { x: 0.3, y: 0.3, w: 0.4, h: 0.24 }

/** Takes a table from a file. */
export const readTable: Read = (value) => {
  const object = record<TableObject>({})(value)
  if (!object) return undefined
  if (!object.w || !object.h) Object.assign(object, MIDDLE)
  putTable(object, tableOf(object))
  return object
}
