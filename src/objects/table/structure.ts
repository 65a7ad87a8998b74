import { blockAt, type Cell, cellsIn, firstOf } from './grid'
import { type Block, type CellStyle, cellKey, MOST, type Table } from './record'

/** Rows, or columns. */
export type Axis = 'rows' | 'cols'

const sharesOf = (table: Table, axis: Axis) => (axis === 'rows' ? table.rowH : table.colW)

/** Which of the two numbers of a cell counts along an axis. */
const sideOf = (axis: Axis) => (axis === 'rows' ? 0 : 1)

/** A cell that lies so far along the axis, and as another one across it. */
const movedTo = (axis: Axis, [r, c]: Cell, at: number): Cell =>
  axis === 'rows' ? [at, c] : [r, at]

/** Gives the styles of cells the places that their rows or columns have now. */
function carry(table: Table, axis: Axis, to: (at: number) => number | undefined) {
  const side = sideOf(axis)
  const styles: [string, CellStyle][] = []
  for (const [key, style] of Object.entries(table.cellStyle)) {
    const cell = key.split(',').map(Number) as [number, number]
    const at = to(cell[side])
    if (at !== undefined) styles.push([cellKey(...movedTo(axis, cell, at)), style])
  }
  table.cellStyle = Object.fromEntries(styles)
}

/**
 * Inserts an empty row or column, as large as the one before it. The table grows for that by so much of
 * its size, at most by `room`; what it can't grow, the two share. Answers its growth.
 */
export function insertLine(table: Table, axis: Axis, at: number, room = 0): number {
  const [shares, side] = [sharesOf(table, axis), sideOf(axis)]
  const giver = Math.max(0, at - 1)
  const total = shares.reduce((sum, share) => sum + share, 0)
  const more = Math.min(shares[giver], room * total)
  shares[giver] = (shares[giver] + more) / 2
  shares.splice(at, 0, shares[giver])
  if (axis === 'rows') table.cells.splice(at, 0, new Array(table.cols).fill(''))
  else for (const row of table.cells) row.splice(at, 0, '')
  table[axis] += 1
  carry(table, axis, (line) => (line >= at ? line + 1 : line))
  for (const block of table.merge) {
    if (block[side] >= at) block[side] += 1
    if (block[side + 2] >= at) block[side + 2] += 1
  }
  return more / total
}

export const isFull = (table: Table, axis: Axis) => table[axis] >= MOST[axis]

/** Text and look of a block go on to the line after its first one, which is about to go. */
function saveFirstCell(table: Table, axis: Axis, block: Block) {
  const { cells, cellStyle } = table
  const [r, c] = firstOf(block)
  const [nextR, nextC] = movedTo(axis, [r, c], block[sideOf(axis)] + 1)
  cells[nextR][nextC] = cells[r][c]
  const style = cellStyle[cellKey(r, c)]
  if (style) cellStyle[cellKey(nextR, nextC)] = style
  else delete cellStyle[cellKey(nextR, nextC)]
}

/** Deletes a row or column; the last one stays. */
export function deleteLine(table: Table, axis: Axis, at: number) {
  if (table[axis] < 2) return
  const side = sideOf(axis)
  for (const block of table.merge) {
    if (block[side] === at && block[side + 2] > at) saveFirstCell(table, axis, block)
  }
  const shares = sharesOf(table, axis)
  shares.splice(at, 1)
  if (!shares.some(Boolean)) shares.fill(1)
  if (axis === 'rows') table.cells.splice(at, 1)
  else for (const row of table.cells) row.splice(at, 1)
  table[axis] -= 1
  carry(table, axis, (line) => (line === at ? undefined : line > at ? line - 1 : line))
  for (const block of table.merge) {
    if (block[side] > at) block[side] -= 1
    if (block[side + 2] >= at) block[side + 2] -= 1
  }
  const isBlock = ([r0, c0, r1, c1]: Block) => r1 >= r0 && c1 >= c0 && (r1 > r0 || c1 > c0)
  table.merge = table.merge.filter(isBlock)
}

const contains = ([r0, c0, r1, c1]: Block, [r, c]: Cell) => r0 <= r && r <= r1 && c0 <= c && c <= c1

/**
 * Makes one cell of a rectangle that cuts no block. Only the text of its first cell stays; the answer
 * says how many others were lost.
 */
export function mergeCells(table: Table, span: Block): number {
  const { cells } = table
  table.merge = [...table.merge.filter((block) => !contains(span, firstOf(block))), span]
  const lost = cellsIn(span)
    .slice(1)
    .filter(([r, c]) => cells[r][c])
  for (const [r, c] of lost) cells[r][c] = ''
  return lost.length
}

/** Takes a block apart. Its text stays in its first cell. False when the cell is in none. */
export function splitAt(table: Table, cell: Cell): boolean {
  const block = blockAt(table, cell)
  const isBlock = table.merge.includes(block)
  table.merge = table.merge.filter((other) => other !== block)
  return isBlock
}
