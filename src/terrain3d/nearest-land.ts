import type { Grid3d } from './terrain-grid'

const isLand = (height: number) => height - height === 0

/**
 * Heights that are known everywhere: where a relief has no land, that of the nearest. Each cell asks its
 * neighbours where theirs is, on the way down and on the way up.
 */
function spread({ cols, rows, data }: Grid3d): Float32Array {
  const nearest = Int32Array.from(data, (height, at) => (isLand(height) ? at : -1))
  const distance = (land: number, i: number, j: number) =>
    land < 0
      ? Number.POSITIVE_INFINITY
      : ((land % cols) - i) ** 2 + (Math.trunc(land / cols) - j) ** 2
  const ask = (i: number, j: number, di: number, dj: number) => {
    const [x, y] = [i + di, j + dj]
    if (x < 0 || y < 0 || x >= cols || y >= rows) return
    const at = j * cols + i
    const land = nearest[y * cols + x]
    if (distance(land, i, j) < distance(nearest[at], i, j)) nearest[at] = land
  }
  for (const way of [-1, 1]) {
    for (let row = 0; row < rows; row++) {
      const j = way < 0 ? row : rows - 1 - row
      for (let i = 0; i < cols; i++) {
        if (isLand(data[j * cols + i])) continue
        for (const [di, dj] of [[-1, 0], [-1, way], [0, way], [1, way]]) ask(i, j, di, dj) // biome-ignore format: pairs
      }
      for (let i = cols - 1; i >= 0; i--) if (!isLand(data[j * cols + i])) ask(i, j, 1, 0)
    }
  }
  return data.map((height, at) =>
    nearest[at] < 0 ? 0 : isLand(height) ? height : data[nearest[at]],
  )
}

const known = new WeakMap<Grid3d, Grid3d>()

/** The relief without its holes, for what is drawn over them. */
export function landEverywhere(grid: Grid3d): Grid3d {
  let whole = known.get(grid)
  if (!whole) {
    whole = grid.data.every(isLand) ? grid : { ...grid, data: spread(grid) }
    known.set(grid, whole)
  }
  return whole
}
