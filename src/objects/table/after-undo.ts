import { selectObjects } from '../../lesson/page/selection'
import type { PageObject } from '../../lesson/records/objects'
import { LESSON, slideObjects } from '../../lesson/records/state'
import { selectedTable } from './change'
import type { Cell } from './grid'
import { markCells, markedIn } from './marked'
import { type TableObject, tableOf } from './record'

const isTable = (object: PageObject): object is TableObject => object.type === 'table'

/** The texts of the tables on the page, by the ids of these. */
const textsNow = () =>
  new Map(
    slideObjects()
      .filter(isTable)
      .map((table) => [table.id, tableOf(table).cells]),
  )

/** The first cell that has another text than before. */
function changedCell(cells: string[][], before: string[][]): Cell | undefined {
  if (cells.length !== before.length || cells[0].length !== before[0].length) return undefined
  const row = cells.findIndex((texts, r) => String(texts) !== String(before[r]))
  return row < 0 ? undefined : [row, cells[row].findIndex((text, c) => text !== before[row][c])]
}

/** A cell that was marked, unless its table or its place there is gone. */
function stillThere(tables: TableObject[], id: string, cell: Cell) {
  const object = tables.find((table) => table.id === id)
  const [row, col] = cell
  return object && tableOf(object).cells[row]?.[col] !== undefined ? { object, cell } : undefined
}

/**
 * The layer for undo and redo. Whoever types into cells goes on there: in the one whose text came back, else
 * in the one that was marked. Without a marked cell the letters would choose tools of the map.
 */
export function thenMarkCell(step: () => boolean) {
  return (): boolean => {
    const marked = markedIn(selectedTable())
    const before = textsNow()
    const isDone = step()
    if (!isDone || LESSON.mode !== 'prep') return isDone
    const tables = slideObjects().filter(isTable)
    const changed = tables.flatMap((object) => {
      const cell = changedCell(tableOf(object).cells, before.get(object.id) ?? [[]])
      return cell ? [{ object, cell }] : []
    })
    const next = changed[0] ?? (marked && stillThere(tables, marked.object.id, marked.from))
    if (!next) return isDone
    selectObjects([next.object])
    markCells(next.object, next.cell)
    return isDone
  }
}
