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

const NAMED =
  '西北|左上 (?<![东西左右])[北上] 东北|右上 西(?!北|南)|左(?!上|下) 中 东(?!北|南)|右(?!上|下) 西南|左下 (?<![东西左右])[南下] 东南|右下'
    .split(' ')
    .map((names) => new RegExp(`(${names})[部角央]|(图中?|这里)的?(${names})[边面间]`))

/** The ninth of the map that a question names. */
export function partNamed(question: string, { cols, rows }: WorkGrid) {
  const part = NAMED.findIndex((name) => name.test(question))
  if (part < 0) return undefined
  const third = (n: number, size: number) => [
    Math.ceil((n * size) / 3),
    Math.ceil(((n + 1) * size) / 3) - 1,
  ]
  const [[x0, x1], [y0, y1]] = [third(part % 3, cols), third(Math.floor(part / 3), rows)]
  return { win: { x0, y0, x1, y1 }, name: `图的${PARTS[part]}` }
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
