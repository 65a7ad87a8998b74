/*
 * Compares `sampleGrid`, which keeps places inside the grid, with `heightAt`, which knows nothing
 * beyond the edges.
 */
import { expect, test } from 'vitest'
import { heightAt, sampleGrid } from './sample-grid'

const none = Number.NaN
/** Rises by 10 m to the east and by 100 m to the south; one corner is missing. */
const grid = {
  cols: 4,
  rows: 3,
  cellSize: 30,
  data: Float32Array.of(0, 10, 20, 30, 100, 110, 120, 130, 200, 210, 220, none),
}

test.each<[string, x: number, y: number, sampled: number, known: number]>([
  ['between four cells', 0.5, 0.25, 30, 30],
  ['beside a hole', 2.5, 1.5, 120, 120],
  ['in the last column', 3.5, 0.5, 30, 30],
  ['on the last edge', 4, 1, 130, 130],
  ['in a hole', 3.2, 2.2, none, none],
  ['west of all', -0.5, 1, 100, none],
  ['north of all', 1, -0.5, 10, none],
  ['east of all', 4.1, 1, 130, none],
  ['south of all', 1, 3.1, 210, none],
])('the height %s', (_, x, y, sampled, known) => {
  // Between four cells, 5 in the north and 105 in the south give 5 + 100 * 0.25 = 30. Beside the
  // hole, the cell at 2, 1 answers alone.
  expect([sampleGrid(grid, x, y), heightAt(grid, x, y)]).toEqual([sampled, known])
})
