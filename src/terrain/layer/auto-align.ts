import type { Affine, Grid } from '../../core/state/records'
import type { Layer } from '../../core/state/state'
import { affineBetween } from '../grid/affine'
import { sampleGrid } from '../grid/sample-grid'

export interface Alignment {
  /** Whole cells of the base layer. */
  dx: number
  dy: number
  /** How alike the two terrains are there, -1 to 1. */
  score: number
}

/** Points of the terrain that is moved, in cells of the base grid, with their heights. */
interface Lattice {
  x: number[]
  y: number[]
  heights: number[]
  mean: number
}

const LATTICE_SIDE = 96
const LEAST_POINTS = 400
const FLAT = 1e-6

function takeLattice(grid: Grid, to: Affine): Lattice | undefined {
  const x: number[] = []
  const y: number[] = []
  const heights: number[] = []
  for (let j = 0; j < LATTICE_SIDE; j++) {
    for (let i = 0; i < LATTICE_SIDE; i++) {
      const column = ((i + 0.5) * grid.cols) / LATTICE_SIDE
      const row = ((j + 0.5) * grid.rows) / LATTICE_SIDE
      const height = sampleGrid(grid, column, row)
      if (!Number.isFinite(height)) continue
      x.push(to.ox + to.sx * column)
      y.push(to.oy + to.sy * row)
      heights.push(height)
    }
  }
  if (heights.length < LEAST_POINTS) return undefined
  const mean = heights.reduce((sum, height) => sum + height, 0) / heights.length
  return { x, y, heights, mean }
}

/** How well the lattice, moved by some cells, follows the ground of the base grid. */
function likeness(lattice: Lattice, base: Grid, dx: number, dy: number): number {
  const { heights, mean } = lattice
  let count = 0
  let lean = 0
  let spread = 0
  let sum = 0
  let squares = 0
  let products = 0
  for (let n = 0; n < heights.length; n++) {
    const x = lattice.x[n] + dx
    const y = lattice.y[n] + dy
    if (x < 0 || y < 0 || x > base.cols - 1 || y > base.rows - 1) continue
    // Heights count from the lattice's mean, so that high ground keeps its decimals.
    const ground = sampleGrid(base, x, y) - mean
    if (Number.isNaN(ground)) continue
    const height = heights[n] - mean
    count++
    lean += height
    spread += height * height
    sum += ground
    squares += ground * ground
    products += height * ground
  }
  if (count < heights.length / 4) return -1
  // Both variances are those of the common ground: its size must not sway the choice.
  const moved = spread - (lean * lean) / count
  const variance = squares - (sum * sum) / count
  if (moved < FLAT || variance < FLAT) return -1
  return (products - (lean * sum) / count) / Math.sqrt(moved * variance)
}

/**
 * Finds by how many cells a layer has to move so that its terrain lies on that of `base`, up to 29
 * each way. `undefined` where the two have too little in common. Changes neither layer.
 */
export function autoAlignLayer(
  layer: Layer | undefined,
  base: Layer | undefined,
): Alignment | undefined {
  const moved = layer?.work
  const ground = base?.work
  if (layer === base || !moved?.data || !ground?.data || !moved.geo || !ground.geo) return undefined
  const to = affineBetween(layer, base, true)
  const lattice = to && takeLattice(moved, to)
  if (!lattice) return undefined
  let best: Alignment = { dx: 0, dy: 0, score: -1 }
  const search = (around: Alignment, reach: number, step: number) => {
    for (let dy = around.dy - reach; dy <= around.dy + reach; dy += step) {
      for (let dx = around.dx - reach; dx <= around.dx + reach; dx += step) {
        const score = likeness(lattice, ground, dx, dy)
        if (score > best.score) best = { dx, dy, score }
      }
    }
  }
  search(best, 24, 6)
  search(best, 5, 1)
  return best.score > -1 ? best : undefined
}
