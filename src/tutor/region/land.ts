import { clamp } from '../../core/basics/numbers'
import type { Box, WorkGrid } from '../../core/state/records'
import { cellHeights, type Heights, heightsOf } from './heights'
import { isHollow, middleAndRim, takeSamples } from './samples'

/**
 * The land that a piece of ground belongs to: a small frame on a mountain is still mountain. Heights are in whole
 * metres, as they are told: what follows from them mustn't contradict them.
 */
export interface Land {
  /** It reaches beyond the piece. */
  isWider: boolean
  /** Its highest ground. */
  top: number
  /** The mean relief of its squares, and about how many kilometres wide these are. */
  relief: number
  square: number
  /** Its middle lies lower than all around. */
  isHollow: boolean
}

/** How wide the land around is at least, and about how wide the squares are, in metres. */
const WIDTH = 5000

/** Cells that a square has at least in a row, and about how many of them tell its relief. */
const LEAST_CELLS = 4
const READ_CELLS = 60

/** Widens a span of cells around its middle, and moves it inwards at the edge of the map. */
function widened(from: number, to: number, least: number, last: number): [number, number] {
  const length = Math.min(last, Math.max(to - from, least))
  const start = clamp(Math.round((from + to - length) / 2), 0, last - length)
  return [start, start + length]
}

function landAround({ cols, rows, cellSize }: WorkGrid, win: Box): Box {
  const least = Math.ceil(WIDTH / cellSize)
  const [x0, x1] = widened(win.x0, win.x1, least, cols - 1)
  const [y0, y1] = widened(win.y0, win.y1, least, rows - 1)
  return { x0, y0, x1, y1 }
}

/** Cuts a span of cells into equal pieces; neighbours share the cell between them. */
function cut(from: number, to: number, cellSize: number): [number, number][] {
  const length = to - from
  const most = Math.floor(length / LEAST_CELLS)
  const count = Math.max(1, Math.min(most, Math.round((length * cellSize) / WIDTH)))
  const border = (piece: number) => from + Math.round((piece * length) / count)
  return Array.from({ length: count }, (_, piece) => [border(piece), border(piece + 1)])
}

/** `heights` are those of the piece: its land may be no wider. */
export function landOf(grid: WorkGrid, win: Box, heights: Heights): Land {
  const around = landAround(grid, win)
  const columns = cut(around.x0, around.x1, grid.cellSize)
  const rows = cut(around.y0, around.y1, grid.cellSize)
  const step = Math.ceil((columns[0][1] - columns[0][0]) / READ_CELLS)
  let [sum, known] = [0, 0]
  for (const [y0, y1] of rows) {
    for (const [x0, x1] of columns) {
      const { area, mn, mx } = cellHeights(grid, { x0, y0, x1, y1 }, step)
      // Of squares at the border of a clipped map only a part is known: they count by that.
      if (area) sum += area * (mx - mn)
      known += area
    }
  }
  const isSame =
    around.x0 === win.x0 && around.x1 === win.x1 && around.y0 === win.y0 && around.y1 === win.y1
  const { mn, mx, mean } = isSame ? heights : heightsOf(grid, around)
  const { hollow } = middleAndRim(takeSamples(grid, around), mean)
  return {
    isWider: !isSame,
    top: Math.round(mx),
    relief: Math.round(sum / known),
    square: ((around.x1 - around.x0) * grid.cellSize) / columns.length / 1000,
    isHollow: isHollow(hollow, mx - mn),
  }
}
