/*
 * Builds the menu entries for one table cell. The pointer's place becomes a row and column, the
 * marks are adjusted to it, and one reading of the table then settles wording and limits. The
 * entries keep that cell in their closures, so a later choice acts on it wherever the pointer has
 * gone.
 */
import colLeftSvg from 'lucide-static/icons/columns-2-plus-left.svg?raw'
import colRightSvg from 'lucide-static/icons/columns-2-plus-right.svg?raw'
import headSvg from 'lucide-static/icons/panel-top.svg?raw'
import editSvg from 'lucide-static/icons/pencil.svg?raw'
import rowBelowSvg from 'lucide-static/icons/rows-2-plus-bottom.svg?raw'
import rowTopSvg from 'lucide-static/icons/rows-2-plus-top.svg?raw'
import zebraSvg from 'lucide-static/icons/rows-4.svg?raw'
import colDelSvg from 'lucide-static/icons/table-columns-split.svg?raw'
import rowDelSvg from 'lucide-static/icons/table-rows-split.svg?raw'
import type { MenuEntry } from '../../core/windows/menu'
import { insert, remove, toggle } from './actions'
import { editCell } from './cell-editor'
import { blockAt } from './grid'
import { markCells, markedIn } from './marked'
import { cellAt } from './pointer'
import { type TableObject, tableOf } from './record'

/** What the menu offers for the cell under the pointer, which is then marked. */
export function cellEntries(object: TableObject, at: { x: number; y: number }): MenuEntry[] {
  const cell = cellAt(object, { clientX: at.x, clientY: at.y })
  const [r, c] = cell
  const [r0, c0, r1, c1] = markedIn(object)?.span ?? [1, 1, 0, 0]
  if (r < r0 || r > r1 || c < c0 || c > c1) markCells(object, cell)
  const table = tableOf(object)
  // Inserting after goes by the block's end: for one over rows 2 to 4 the index is 5, which leaves
  // its span uncut.
  const [, , lastR, lastC] = blockAt(table, cell)
  const { head, zebra } = table.tbStyle
  return [
    { label: '编辑这一格', icon: editSvg, run: () => editCell(object, cell) },
    'line',
    { label: '上方插入行', icon: rowTopSvg, run: () => insert(object, 'rows', r) },
    { label: '下方插入行', icon: rowBelowSvg, run: () => insert(object, 'rows', lastR + 1) },
    { label: '左侧插入列', icon: colLeftSvg, run: () => insert(object, 'cols', c) },
    { label: '右侧插入列', icon: colRightSvg, run: () => insert(object, 'cols', lastC + 1) },
    {
      label: '删除本行',
      icon: rowDelSvg,
      disabled: table.rows < 2,
      // The limit above matches `deleteLine`, which refuses to take a table's last row.
      run: () => remove(object, 'rows', r),
    },
    {
      label: '删除本列',
      icon: colDelSvg,
      disabled: table.cols < 2,
      run: () => remove(object, 'cols', c),
    },
    'line',
    {
      label: head ? '取消表头样式' : '把第一行当表头',
      icon: headSvg,
      run: () => toggle(object, 'head'),
    },
    {
      label: zebra ? '关闭隔行底色' : '打开隔行底色',
      icon: zebraSvg,
      run: () => toggle(object, 'zebra'),
    },
  ]
}
