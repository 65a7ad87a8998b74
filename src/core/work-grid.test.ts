/*
 * Checks how `buildWorkGrid` picks its step and averages blocks of samples, also where samples are
 * unknown.
 */
import { expect, test } from 'vitest'
import { DEM } from './dem'
import { buildWorkGrid } from './work-grid'

// 105 / 102 rounds up to a step of 2, and 105 / 2 down to 52 cells. A single row still gives two.
test.each([
  [300, 100, 102, [3, 100, 33]],
  [105, 105, 102, [2, 52, 52]],
  [60, 40, 102, [1, 60, 40]],
  [60, 1, 102, [1, 60, 2]],
])('%d x %d cells with a side of at most %d', (cols, rows, side, expected) => {
  // Each sample holds its column, so with a step of 3 block 1 averages 3, 4 and 5 to 4.
  const data = Float32Array.from({ length: cols * rows }, (_, n) => n % cols)
  const work = buildWorkGrid(new DEM(cols, rows, data, { cellSize: 10 }), side)
  const [step] = expected
  expect([work.step, work.cols, work.rows]).toEqual(expected)
  expect([work.cellSize, work.data![1]]).toEqual([10 * step, step + (step - 1) / 2])
})

test('a block counts its known samples and is missing without any', () => {
  const none = Number.NaN
  const data = Float32Array.of(1, none, none, none, 3, none, none, none, 5, 5, 6, 6, 5, 5, 6, 6)
  const work = buildWorkGrid(new DEM(4, 4, data), 2)
  expect([...work.data!]).toEqual([2, none, 5, 6])
  expect([work.valid, work.min, work.max]).toEqual([3, 2, 6])
})
