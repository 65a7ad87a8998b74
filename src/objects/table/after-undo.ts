import { selectObjects } from '../../lesson/page/selection'
import type { PageObject } from '../../lesson/records/objects'
import { slideDeco } from '../../lesson/records/state'
import { selectedTable } from './change'
import type { Cell } from './grid'
import { markCells, markedIn } from './marked'
import { type TableObject, tableOf } from './record'

const isTable = (object: PageObject): object is TableObject => object.type === 'table'

/** The texts of the tables on the page, by the ids of these. */
const textsNow = () =>
  new Map(
    slideDeco()
      .filter(isTable)
      .map((table) => [table.id, tableOf(table).cells]),
  )

/** The first cell that has another text than before. */
function changedCell(cells: string[][], before: string[][]): Cell | undefined {
  if (cells.length !== before.length || cells[0].length !== before[0].length) return undefined
  const row = cells.findIndex((texts, r) => String(texts) !== String(before[r]))
  return row < 0 ? undefined : [row, cells[row].findIndex((text, c) => text !== before[row][c])]
}

/**
 * The layer for undo and redo. Whoever types into cells goes on there: in the one whose text came back, else
 * in the one that was marked. Without a marked cell the letters would choose tools of the map.
 */
export function thenMarkCell(step: () => boolean) {
  return (): boolean => {
    const table = selectedTable()
    const marked = markedIn(table)
    if (!table || !marked) return step()
    const before = textsNow()
    const isDone = step()
    const tables = slideDeco().filter(isTable)
    const changed = tables.flatMap((object) => {
      const cell = changedCell(tableOf(object).cells, before.get(object.id) ?? [[]])
      return cell ? [{ object, cell }] : []
    })
    const same = tables.find(({ id }) => id === table.id)
    const [row, col] = marked.from
    const isThere = same && tableOf(same).cells[row]?.[col] !== undefined
    const next = changed[0] ?? (isThere && { object: same, cell: marked.from })
    if (!next) return isDone
    selectObjects([next.object])
    markCells(next.object, next.cell)
    return isDone
  }
}
