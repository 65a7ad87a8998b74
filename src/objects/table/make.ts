import { boxOf } from '../../lesson/page/object-box'
import { newObjectId } from '../../lesson/records/objects'
import { blocksOf, edgesOf } from './grid'
import { linesOf } from './lines'
import { LINE, lookOf } from './look'
import { cropFound, type Found } from './outside'
import { putTable, type TableObject, tableOf } from './record'

/** What a new table can have. Later it may grow. */
export const MOST_NEW = { rows: 40, cols: 14 }

/** A table grows with its rows and columns until the page is nearly full. */
function boxFor(rows: number, cols: number) {
  const w = Math.min(0.9, 0.4 * Math.max(1, cols / 3))
  const h = Math.min(0.88, 0.24 * Math.max(1, rows / 3))
  return { x: (1 - w) / 2, y: h <= 0.4 ? 0.3 : Math.max(0.05, (1 - h) / 2), w, h }
}

/** Whether a word or a number goes on in the next line. */
const isBroken = (lines: string[]) =>
  lines.some((line, at) => /[\w.,%]$/.test(line) && /^\w/.test(lines[at + 1] ?? ''))

/** Whether all texts can be read in letters of this size. */
function fits(object: TableObject, font: number): boolean {
  const table = tableOf(object)
  table.tbStyle.font = font
  const { w, h } = boxOf(object)
  const [xs, ys] = [edgesOf(table.colW, w), edgesOf(table.rowH, h)]
  const blocks = blocksOf(table).map((block) => {
    const { text, lineHeight } = lookOf(table, block)
    const [r0, c0, r1, c1] = block
    const most = Math.floor((ys[r1 + 1] - ys[r0] - 1) / lineHeight)
    return { text, width: xs[c1 + 1] - xs[c0], most }
  })
  const lines = linesOf({}, blocks)
  return lines.every((all, at) => all.length <= blocks[at].most && !isBroken(all))
}

const SIZES = [16, 14, 12, 11, 10, 9, 8, 7]

/** A new table with these texts. Where letters of the usual size have no room, it gets smaller ones. */
export function makeTable(found: Found): TableObject {
  const cols = Math.min(MOST_NEW.cols, Math.max(1, ...found.cells.map((row) => row.length)))
  const rows = Math.min(MOST_NEW.rows, Math.max(1, found.cells.length))
  const content = { ...cropFound(found, [0, 0, rows, cols]), rows, cols }
  const object: TableObject = { id: newObjectId(), type: 'table', ...boxFor(rows, cols) }
  const table = tableOf(content)
  putTable(object, table)
  const { h } = boxOf(object)
  // Sizes whose lines are higher than the rows needn't be tried.
  const sizes = SIZES.filter((size) => size * LINE < h / rows - 1)
  const font = sizes.find((size) => fits(object, size)) ?? sizes.find((size) => size <= 10)
  table.tbStyle.font = font ?? SIZES.at(-1)!
  putTable(object, table)
  return object
}
