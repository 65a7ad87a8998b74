import { $, setText } from './element'
import { fmt } from './numbers'
import type { WorkGrid } from './records'
import { S } from './state'

/**
 * Writes scale and extent beside the map. `grid` is the one that the view is in the cells of; without
 * it the view is in metres.
 */
export function updateHud(grid: WorkGrid | undefined) {
  const metres = grid?.cellSize ?? 1
  setText($('hudScale'), `比例 ${fmt(metres / S.view.k)} m/px`)
  if (!grid) return setText($('hudExtent'), '')
  const box = S.boxSel ?? { x0: 0, y0: 0, x1: grid.cols, y1: grid.rows }
  const km = (cells: number) => fmt((Math.abs(cells) * metres) / 1000)
  setText($('hudExtent'), `范围 ${km(box.x1 - box.x0)} × ${km(box.y1 - box.y0)} km`)
}
