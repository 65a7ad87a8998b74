import type { Grid3d } from './terrain-grid'

/** A piece of the relief for the graphics card, which counts its corners in 16 bits. */
export interface Block {
  /** Eight numbers a corner, as `FIELDS` says. */
  corners: Float32Array
  /** Three corners a triangle. */
  triangles: Uint16Array
}

/** Numbers that a corner has of each kind, in this order. */
export const FIELDS = {
  /** Column, height in metres, row. */
  aPos: 3,
  /** Points out of the ground; for the slopes in metres a cell, not of unit length. */
  aNrm: 3,
  /** Metres that the ground rises with a cell to the east and to the south. */
  aGrad: 2,
}

const SIZE = 8
const MOST_CORNERS = 65000
const MOST_WALLS = 16000

/** The first known height in the rings around a cell; 0 when both have none. */
function heightNear({ cols, rows, data }: Grid3d, i: number, j: number): number {
  for (let ring = 1; ring <= 2; ring++) {
    for (let dj = -ring; dj <= ring; dj++) {
      const row = Math.min(rows - 1, Math.max(0, j + dj)) * cols
      for (let di = -ring; di <= ring; di++) {
        if (Math.max(Math.abs(di), Math.abs(dj)) !== ring) continue
        const height = data[row + Math.min(cols - 1, Math.max(0, i + di))]
        if (height - height === 0) return height
      }
    }
  }
  return 0
}

/** The heights with the holes' edges filled, so that the ground beside a hole doesn't fall. */
function filledHeights(grid: Grid3d): Float32Array {
  const { cols, data } = grid
  const heights = data.slice()
  for (let at = 0; at < data.length; at++) {
    if (data[at] - data[at] !== 0) heights[at] = heightNear(grid, at % cols, Math.floor(at / cols))
  }
  return heights
}

/** For each corner along a side the cell that it reads at this distance, kept inside the grid. */
function cellsAt(length: number, distance: number): Int32Array {
  return Int32Array.from({ length: length + 1 }, (_, n) =>
    Math.min(length - 1, Math.max(0, n + distance)),
  )
}

/** All corners of the ground, row after row, one more than cells along each side. */
function groundCorners(grid: Grid3d): Float32Array {
  const { cols, rows } = grid
  const heights = filledHeights(grid)
  const [west2, west, here, east, east2] = [-2, -1, 0, 1, 2].map((by) => cellsAt(cols, by))
  const [north2, north, row, south, south2] = [-2, -1, 0, 1, 2].map((by) => cellsAt(rows, by))
  const corners = new Float32Array(SIZE * (cols + 1) * (rows + 1))
  let n = 0
  for (let j = 0; j <= rows; j++) {
    const line = row[j] * cols
    for (let i = 0; i <= cols; i++) {
      const column = here[i]
      corners[n] = i
      corners[n + 1] = heights[line + column]
      corners[n + 2] = j
      // Slopes over four cells keep the light free of stripes; the lines need the true slope.
      corners[n + 3] = (heights[line + west2[i]] - heights[line + east2[i]]) / 4
      corners[n + 4] = 1
      corners[n + 5] = (heights[north2[j] * cols + column] - heights[south2[j] * cols + column]) / 4
      corners[n + 6] = (heights[line + east[i]] - heights[line + west[i]]) / 2
      corners[n + 7] = (heights[south[j] * cols + column] - heights[north[j] * cols + column]) / 2
      n += SIZE
    }
  }
  return corners
}

/** Marks the squares between four known heights: the ground is drawn only there. */
function knownSquares({ cols, rows, data }: Grid3d): Uint8Array {
  const squares = new Uint8Array(cols * rows)
  for (let j = 0; j < rows; j++) {
    const below = Math.min(rows - 1, j + 1) * cols
    for (let i = 0; i < cols; i++) {
      const next = Math.min(cols - 1, i + 1)
      const sum = data[j * cols + i] + data[j * cols + next] + data[below + i] + data[below + next]
      if (sum - sum === 0) squares[j * cols + i] = 1
    }
  }
  return squares
}

/** The ground in strips of rows that share their border row. */
function groundBlocks(grid: Grid3d, corners: Float32Array, squares: Uint8Array): Block[] {
  const { cols, rows } = grid
  const width = cols + 1
  const strip = Math.max(1, Math.floor(MOST_CORNERS / width) - 1)
  const blocks: Block[] = []
  for (let first = 0; first < rows; first += strip) {
    const end = Math.min(rows, first + strip)
    const triangles = new Uint16Array(6 * cols * (end - first))
    let n = 0
    for (let j = first; j < end; j++) {
      for (let i = 0; i < cols; i++) {
        if (!squares[j * cols + i]) continue
        const at = (j - first) * width + i
        triangles[n++] = at
        triangles[n++] = at + 1
        triangles[n++] = at + width + 1
        triangles[n++] = at
        triangles[n++] = at + width + 1
        triangles[n++] = at + width
      }
    }
    if (!n) continue
    blocks.push({
      corners: corners.subarray(SIZE * first * width, SIZE * (end + 1) * width),
      triangles: triangles.subarray(0, n),
    })
  }
  return blocks
}

/** The sides of a square: the way to its neighbour, then the two corners between them. */
const SIDES = [
  [0, -1, 0, 0, 1, 0],
  [0, 1, 1, 1, 0, 1],
  [-1, 0, 0, 0, 0, 1],
  [1, 0, 1, 1, 1, 0],
]

/** The height in metres at which the walls end, below all ground. */
export function wallBase({ min, max }: Grid3d): number {
  return min - Math.max(1, 0.16 * (max - min))
}

type IsGround = (i: number, j: number) => boolean

/** Cells around a corner that tell where the ground ends there. */
const REACH = 5

/**
 * The way out of the ground at a corner of its edge, east and south. An edge that runs aslant goes in
 * steps; looked at over some cells it is smooth, and so is the light on its wall.
 */
function wayOut(isGround: IsGround, x: number, z: number): [east: number, south: number] {
  let east = 0
  let south = 0
  for (let dj = -REACH; dj < REACH; dj++) {
    for (let di = -REACH; di < REACH; di++) {
      if (isGround(x + di, z + dj)) continue
      east += di + 0.5
      south += dj + 0.5
    }
  }
  return [east, south]
}

/** The walls that the ground stands on, wherever it ends: four corners each. */
function wallCorners(grid: Grid3d, corners: Float32Array, squares: Uint8Array): number[] {
  const { cols, rows } = grid
  const base = wallBase(grid)
  const walls: number[] = []
  const isGround: IsGround = (i, j) =>
    i >= 0 && j >= 0 && i < cols && j < rows && squares[j * cols + i] === 1
  /** The wall's corners at the ground and at its foot. */
  const edge = (x: number, z: number) => {
    const [east, south] = wayOut(isGround, x, z)
    const height = corners[SIZE * (z * (cols + 1) + x) + 1]
    return [height, base].map((y) => [x, y, z, east, 0, south, 0, 0])
  }
  for (let at = 0; at < squares.length; at++) {
    if (!squares[at]) continue
    const i = at % cols
    const j = (at - i) / cols
    const isRim = i === 0 || j === 0 || i === cols - 1 || j === rows - 1
    const around = squares[at - 1] + squares[at + 1] + squares[at - cols] + squares[at + cols]
    if (!isRim && around === SIDES.length) continue
    for (const [di, dj, x0, z0, x1, z1] of SIDES) {
      if (isGround(i + di, j + dj)) continue
      const [top, foot] = edge(i + x0, j + z0)
      const [nextTop, nextFoot] = edge(i + x1, j + z1)
      walls.push(...top, ...nextTop, ...nextFoot, ...foot)
    }
  }
  return walls
}

function wallBlocks(walls: number[]): Block[] {
  const blocks: Block[] = []
  for (let first = 0; first < walls.length; first += 4 * SIZE * MOST_WALLS) {
    const corners = Float32Array.from(walls.slice(first, first + 4 * SIZE * MOST_WALLS))
    const triangles = new Uint16Array((corners.length / SIZE / 4) * 6)
    for (let n = 0, at = 0; n < triangles.length; at += 4) {
      for (const corner of [0, 1, 2, 0, 2, 3]) triangles[n++] = at + corner
    }
    blocks.push({ corners, triangles })
  }
  return blocks
}

/** The relief as triangles: the ground, and the walls around it and around its holes. */
export function buildMesh(grid: Grid3d): { ground: Block[]; walls: Block[] } {
  const corners = groundCorners(grid)
  const squares = knownSquares(grid)
  return {
    ground: groundBlocks(grid, corners, squares),
    walls: wallBlocks(wallCorners(grid, corners, squares)),
  }
}
