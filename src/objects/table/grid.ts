import type { Block, Table } from './record'

/** A cell by its row and column. */
export type Cell = readonly [r: number, c: number]

/** Where rows or columns begin, and where the last one ends, from 0 to `length`. */
export function edgesOf(shares: readonly number[], length: number): number[] {
  const total = shares.reduce((sum, share) => sum + share, 0)
  let passed = 0
  const ends = shares.map((share) => ((passed += share) / total) * length)
  return [0, ...ends.slice(0, -1), length]
}

/** The row or column at a place. What lies beside the table counts as the one at its edge. */
export function indexAt(edges: readonly number[], place: number): number {
  const next = edges.findIndex((edge) => edge > place)
  return next < 0 ? edges.length - 2 : Math.max(0, next - 1)
}

/** The merged cells that a cell belongs to, or the cell itself. */
export function blockAt({ merge }: Pick<Table, 'merge'>, [r, c]: Cell): Block {
  const isIn = ([r0, c0, r1, c1]: Block) => r0 <= r && r <= r1 && c0 <= c && c <= c1
  return merge.find(isIn) ?? [r, c, r, c]
}

/** The cell below another one, or below the block that it is in; nothing below the last row. */
export function cellBelow(table: Pick<Table, 'merge' | 'rowH'>, [r, c]: Cell): Cell | undefined {
  const next = blockAt(table, [r, c])[2] + 1
  return next < table.rowH.length ? [next, c] : undefined
}

/** The cell that has the text and the look of a block. */
export const firstOf = ([r0, c0]: Block): Cell => [r0, c0]

/** How many rows and columns it has: "2×3". */
export const sizeOf = ([r0, c0, r1, c1]: Block) => `${r1 - r0 + 1}×${c1 - c0 + 1}`

export const cellsIn = ([r0, c0, r1, c1]: Block): Cell[] =>
  Array.from({ length: r1 - r0 + 1 }, (_, r) =>
    Array.from({ length: c1 - c0 + 1 }, (_, c) => [r0 + r, c0 + c] as const),
  ).flat()

/** All that can be seen as one cell, in reading order. */
export function blocksOf(table: Table): Block[] {
  const { rows, cols, merge } = table
  const place = ([r, c]: Cell) => r * cols + c
  const covered = new Set(merge.flatMap((block) => cellsIn(block).slice(1).map(place)))
  return cellsIn([0, 0, rows - 1, cols - 1])
    .filter((cell) => !covered.has(place(cell)))
    .map((cell) => blockAt(table, cell))
}

/** How many rows the heading has: as many as its highest cell, unless that is as high as the table. */
export function headRows({ rows, merge, tbStyle }: Table): number {
  if (!tbStyle.head) return 0
  const high = merge.filter(([r0]) => r0 === 0).map(([, , r1]) => r1 + 1)
  const most = Math.max(1, ...high)
  return most < rows ? most : 1
}

/** The smallest rectangle that holds both cells and no part of a merged block. */
export function spanOf(table: Table, one: Cell, other: Cell): Block {
  let span: Block = [
    Math.min(one[0], other[0]),
    Math.min(one[1], other[1]),
    Math.max(one[0], other[0]),
    Math.max(one[1], other[1]),
  ]
  for (let size = 0; size !== cellsIn(span).length; ) {
    size = cellsIn(span).length
    for (const [r0, c0, r1, c1] of table.merge) {
      if (r0 > span[2] || r1 < span[0] || c0 > span[3] || c1 < span[1]) continue
      span = [
        Math.min(r0, span[0]),
        Math.min(c0, span[1]),
        Math.max(r1, span[2]),
        Math.max(c1, span[3]),
      ]
    }
  }
  return span
}

/** The next cell that can be seen, in reading order or against it; after the last comes the first. */
export function nextCell(table: Table, from: Cell, way: 1 | -1): Cell {
  const blocks = blocksOf(table)
  const [r, c] = firstOf(blockAt(table, from))
  const now = blocks.findIndex(([r0, c0]) => r0 === r && c0 === c)
  return firstOf(blocks.at((now + way) % blocks.length)!)
}
