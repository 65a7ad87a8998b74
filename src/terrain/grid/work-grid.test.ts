/*
 * Checks how a DEM is reduced to a work grid: its size, the means of its blocks, the statistics
 * over them, and square cells for grids in degrees.
 */
import { expect, test } from 'vitest'
import { DEM } from '../../core/state/dem'
import { buildWorkGrid } from './work-grid'

test.each([
  [300, 100, 102, [3, 100, 33]],
  [105, 105, 102, [2, 52, 52]],
  [60, 40, 102, [1, 60, 40]],
  [60, 1, 102, [1, 60, 2]],
])('%d x %d cells with a side of at most %d', (cols, rows, side, expected) => {
  // Heights equal their column, so the second block at step 3 averages 3, 4 and 5 to 4. A single
  // row still gives two, the second without samples.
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

test.each([
  ['lie closer to each other', 6.96, 62],
  ['stand further apart', 8.4, 155],
  ['are square already', 7.487, 96],
])('columns of a grid in degrees that %s', (_, xur, cols) => {
  const data = Float32Array.from({ length: 96 * 60 }, (_, n) => 2 * (n % 96))
  // One missing sample may cost one cell at most, as the weights of the known ones are summed
  // separately.
  data[50] = Number.NaN
  const extent = { xll: 6, xur, yll: 49.5, yur: 50.1 }
  const dem = new DEM(96, 60, data, { ...extent, cellSize: 1113.2, inDegrees: true })
  const work = buildWorkGrid(dem, 200)
  expect([work.cols, work.rows]).toEqual([cols, 60])
  expect(work.valid).toBeGreaterThan(cols * 60 - 2)
  // Width in kilometres at the middle latitude.
  const ground = (xur - 6) * 111.32 * Math.cos((49.8 * Math.PI) / 180)
  expect((work.cols * work.cellSize) / 1000 / ground).toBeCloseTo(1, 2)
  // Taken in the second row, clear of the hole. Samples rise by 2 over 96 columns, 192 in all, so
  // each new column must rise by 192 / `cols`.
  const slopes = [10, 30, 50].map((x) => work.data![cols + x + 1] - work.data![cols + x])
  for (const slope of slopes) expect(slope).toBeCloseTo(192 / cols, 4)
})
