import type { JoinedLines } from './joined-lines'

/** Tiles along each side of a work grid. The frame draws only those in view. */
export const CT_TILES = 6

/** The parts of lines that lie in a tile: first and last point of each, one after the other. */
export type Parts = number[]

/** Cuts lines at the borders of the tiles. Answers one list a tile, row by row. */
export function cutIntoTiles({ points, starts }: JoinedLines, cols: number, rows: number): Parts[] {
  const tiles: Parts[] = Array.from({ length: CT_TILES * CT_TILES }, () => [])
  const index = (middle: number, size: number) =>
    Math.max(0, Math.min(CT_TILES - 1, Math.floor((middle / size) * CT_TILES)))
  for (let line = 0; line + 1 < starts.length; line++) {
    const last = starts[line + 1] - 1
    let from = starts[line]
    let tile = -1
    for (let n = from; n < last; n++) {
      const column = index((points[2 * n] + points[2 * n + 2]) / 2, cols)
      const row = index((points[2 * n + 1] + points[2 * n + 3]) / 2, rows)
      const here = row * CT_TILES + column
      if (here === tile) continue
      if (tile >= 0) tiles[tile].push(from, n)
      from = n
      tile = here
    }
    if (tile >= 0) tiles[tile].push(from, last)
  }
  return tiles
}

/**
 * How many whole numbers make a cell in paths for a scale in pixels a cell. Nothing while those that
 * were written for another scale are neither too coarse nor too fine.
 */
export function unitsFor(scale: number, written: number): number | undefined {
  const change = scale / written
  if (change <= 1.7 && change >= 0.59) return undefined
  // At the closest zoom that the paths serve, a whole number is a tenth of a pixel or less.
  return 10 ** Math.ceil(Math.log10(17 * scale))
}

/**
 * The text of a path through parts of lines, in whole numbers of which `units` make a cell: they
 * are short to write and quick to read. Points nearer than `minStep` cells to the last one are left
 * out, but never the end of a part, where the next tile goes on.
 */
export function partsToPath(
  points: Float32Array,
  parts: Parts,
  units: number,
  minStep: number,
): string {
  const nearest = minStep * minStep
  let text = ''
  for (let part = 0; part < parts.length; part += 2) {
    const last = parts[part + 1]
    let n = parts[part]
    let x = points[2 * n]
    let y = points[2 * n + 1]
    let atX = Math.round(x * units)
    let atY = Math.round(y * units)
    text += `M${atX} ${atY}l`
    for (n++; n <= last; n++) {
      const dx = points[2 * n] - x
      const dy = points[2 * n + 1] - y
      if (n < last && dx * dx + dy * dy < nearest) continue
      x += dx
      y += dy
      const toX = Math.round(x * units)
      const toY = Math.round(y * units)
      text += `${toX - atX} ${toY - atY} `
      atX = toX
      atY = toY
    }
  }
  return text
}
