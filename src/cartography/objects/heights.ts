import { nearestOn } from '../../core/basics/corners'
import { fmtInt } from '../../core/basics/numbers'
import { curLayer } from '../../core/state/layers'
import type { Cell, ElevMark } from '../../core/state/records'
import { S } from '../../core/state/state'
import { toast } from '../../core/windows/messages'
import { selectOnMap } from '../../mapview/hand/tools'
import { pushUndo } from '../../mapview/undo/history'
import { isSamePlace } from '../../terrain3d/same-place'

interface OnContour extends ElevMark {
  /** Cells away from the place that was asked for. */
  d: number
}

/** The place nearest to this one that lies on a contour line of the current layer. */
function nearestContour(x: number, y: number): OnContour | undefined {
  let best: OnContour | undefined
  for (const { elev, seg } of S.contours?.levels ?? []) {
    for (let n = 0; n < seg.length; n += 4) {
      const [px, py] = nearestOn(x, y, seg[n], seg[n + 1], seg[n + 2], seg[n + 3])
      const d = Math.hypot(x - px, y - py)
      if (!best || d < best.d) best = { x: px, y: py, e: elev, d }
    }
  }
  return best
}

/** The height of the cell nearest to a place, on the ground that the contours were traced on. */
function groundAt(x: number, y: number): number | undefined {
  const grid = S.contours?.grid ?? S.work
  const [column, row] = [Math.round(x), Math.round(y)]
  if (!grid?.data || column < 0 || row < 0 || column >= grid.cols || row >= grid.rows)
    return undefined
  const height = grid.data[row * grid.cols + column]
  return Number.isFinite(height) ? height : undefined
}

/** Pixels from which a mark is drawn to a contour line. */
const PULL = 16

/** What a mark near a place says: the height of the line beside it, else that of the ground. */
export function heightNear({ x, y }: Cell): ElevMark | undefined {
  const line = nearestContour(x, y)
  if (line && line.d <= PULL / S.view.k) return { x: line.x, y: line.y, e: Math.round(line.e) }
  const height = groundAt(x, y)
  if (height !== undefined) return { x, y, e: Math.round(height) }
  toast('这里不在等高线上，换个位置点一下', 2600)
  return undefined
}

/** Sets the height of a place on the map. */
export function addElevMarkAt(place: Cell) {
  const mark = heightNear(place)
  const layer = curLayer()
  if (!mark || !layer) return
  // The second of two quick presses is for the mark that the first has set.
  const there = layer.elevMarks.find((other) => isSamePlace(other, mark))
  if (there) return selectOnMap({ kind: 'elev', ref: there })
  pushUndo()
  layer.elevMarks.push(mark)
  if (layer.sub.emk === false) layer.sub = { ...layer.sub, emk: true }
  selectOnMap({ kind: 'elev', ref: mark })
  toast(`已添加高程标注 ${fmtInt(mark.e)} m（选中后右键可删除）`)
}
