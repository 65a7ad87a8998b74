import { clamp } from '../core/basics/numbers'
import { sampleGrid } from '../terrain/grid/sample-grid'
import type { View3d } from './camera'
import { landEverywhere } from './nearest-land'
import { d3Work, type Grid3d } from './terrain-grid'

/** A place on screen in CSS pixels from the upper left corner of the 3D view. */
export type Point = [sx: number, sy: number]

/** Cells of the 3D grid that a cell of the work grid takes. */
export function gridScale({ cols, rows }: Grid3d): [kx: number, ky: number] {
  const work = d3Work()
  return work ? [cols / work.cols, rows / work.rows] : [1, 1]
}

/** The height in metres that the terrain has at a place; over a hole that of the nearest land. */
function groundAt(grid: Grid3d, gx: number, gy: number): number {
  return sampleGrid(landEverywhere(grid), Math.min(gx, grid.cols - 1), Math.min(gy, grid.rows - 1))
}

/** A place of the 3D grid, and a height in metres there. */
export type Spot = [gx: number, gy: number, height: number]

/**
 * Answers a function that finds the ground at places in work-grid cells. What lies beyond the terrain
 * comes to its edge.
 */
export function groundFinder({ grid }: View3d): (x: number, y: number) => Spot {
  const [kx, ky] = gridScale(grid)
  return (x, y) => {
    const gx = clamp(x * kx, 0, grid.cols)
    const gy = clamp(y * ky, 0, grid.rows)
    return [gx, gy, groundAt(grid, gx, gy)]
  }
}

/** Answers a function that finds the ground at places in work-grid cells on screen. */
export function d3WorldMapper(view: View3d): (x: number, y: number) => Point {
  const groundOf = groundFinder(view)
  return (x, y) => view.proj(...groundOf(x, y))
}

/** Cells between a point and the first sample: the slope that it lies on can't hide it. */
const FIRST = 2.4
const STEP = 1.4
/** Cells that terrain must stand above the line of sight to hide what lies behind. */
const TOLERANCE = 0.35

/** Whether terrain hides a height in metres at a place of the 3D grid from the camera. */
export function d3Blocked({ grid, f, ys }: View3d, gx: number, gy: number, height: number) {
  const { cols, rows, max } = grid
  for (let t = FIRST; ; t += STEP) {
    const x = gx + f[0] * t
    const z = gy + f[2] * t
    const sight = height * ys + f[1] * t + TOLERANCE
    // A missing number must end this too.
    const isInside = x >= 0 && z >= 0 && x <= cols && z <= rows && sight <= max * ys
    if (!isInside) return false
    if (sampleGrid(grid, Math.min(x, cols - 1), Math.min(z, rows - 1)) * ys > sight) return true
  }
}

/** Whether a spot lies in the ground. */
export function isBuried({ grid, ys }: View3d, [gx, gy, height]: Spot): boolean {
  return (sampleGrid(grid, gx, gy) - height) * ys > TOLERANCE
}

/** Whether a place in work-grid cells can be seen, `lift` metres above the ground. */
export function d3PointVisible(view: View3d, x: number, y: number, lift: number): boolean {
  const { grid } = view
  const [kx, ky] = gridScale(grid)
  const [gx, gy] = [x * kx, y * ky]
  if (gx < 0 || gy < 0 || gx > grid.cols || gy > grid.rows) return false
  return !d3Blocked(view, gx, gy, groundAt(grid, gx, gy) + lift)
}
