import type { Box, WorkGrid } from '../../core/state/records'
import { placeText } from '../../mapview/tools/point-query'

const PARTS = ['西北部', '北部', '东北部', '西部', '中部', '东部', '西南部', '南部', '东南部']

const placeOf = ({ cols }: WorkGrid, at: number) => [at % cols, Math.floor(at / cols)]

/** The part of the map that a cell lies in. */
export function partOf(grid: WorkGrid, at: number): string {
  const [x, y] = placeOf(grid, at)
  const part = 3 * Math.floor((3 * y) / grid.rows) + Math.floor((3 * x) / grid.cols)
  return `图的${PARTS[part]}`
}

/** The same with longitude and latitude, where they are known. */
export function whereIs(grid: WorkGrid, at: number): string {
  const [x, y] = placeOf(grid, at)
  const degrees = grid.geo ? `（${placeText(grid, x + 0.5, y + 0.5).join('，')}）` : ''
  return partOf(grid, at) + degrees
}

/** The cells with the lowest and the highest ground of a window; -1 where nothing is known. */
export function extremesOf({ data, cols }: WorkGrid, { x0, y0, x1, y1 }: Box) {
  let [lowest, highest] = [-1, -1]
  for (let j = y0; j <= y1; j++) {
    for (let at = j * cols + x0; at <= j * cols + x1; at++) {
      const height = data![at]
      if (Number.isNaN(height)) continue
      if (lowest < 0 || height < data![lowest]) lowest = at
      if (highest < 0 || height > data![highest]) highest = at
    }
  }
  return { lowest, highest }
}
