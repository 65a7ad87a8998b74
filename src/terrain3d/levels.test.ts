/*
 * Checks the arithmetic behind the 3D relief: round contour heights, coarser grids, filled holes
 * and the tiles for an extent. Terrain comes from simple formulas or hand-set cells, so that
 * expected heights follow by calculation. Reliefs pass through buildWorkGrid and build3dGrid,
 * except in the hole test, which writes its small grid directly.
 */
import { expect, test } from 'vitest'
import { DEM } from '../core/state/dem'
import { buildWorkGrid } from '../terrain/grid/work-grid'
import { d3ContourData, d3Levels, d3NiceStep, d3StepDown } from './levels'
import { landEverywhere } from './nearest-land'
import { satelliteTiles } from './satellite'
import { build3dGrid, type Grid3d, type TerrainWork } from './terrain-grid'

// For 12.3 to 87.9 and five lines, the raw step 75.6 / 4.65 = 16.3 becomes 20, which gives only
// four heights; the next finer step, 10, gives seven, and the middle five stay.
test.each([
  [0, 1000, 5, [200, 400, 600, 800, 1000]],
  [12.3, 87.9, 5, [30, 40, 50, 60, 70]],
  [100, 101, 3, [100.25, 100.5, 100.75]],
  [0, 1, 8, [0.2, 0.3, 0.4, 0.5, 0.6, 0.7, 0.8, 0.9]],
  [512, 2870, 8, [1000, 1250, 1500, 1750, 2000, 2250, 2500, 2750]],
  [-430, -10, 4, [-400, -300, -200, -100]],
])('between %d and %d m stand %d lines at round heights', (lo, hi, count, heights) => {
  expect(d3Levels({ lo, hi }, count)).toEqual(heights)
})

test('steps are round', () => {
  expect([0, 14.9, 15, 29, 44, 69, 71].map(d3NiceStep)).toEqual([1, 10, 20, 20, 25, 50, 100])
  const steps = [200]
  while (steps.at(-1)! > 5) steps.push(d3StepDown(steps.at(-1)!))
  expect(steps).toEqual([200, 100, 50, 25, 20, 10, 5])
})

test('large terrain is drawn in fewer cells, each as high as the land there', () => {
  const [cols, rows] = [900, 500]
  const heightAt = (x: number, y: number) => 4000 + 3 * x - 2 * y
  const data = Float32Array.from({ length: cols * rows }, (_, n) =>
    heightAt(n % cols, Math.floor(n / cols)),
  )
  // Three source rows are more than one coarse row takes in (500 / 213 = 2.35), so the first
  // coarse row has no land.
  data.fill(Number.NaN, 0, 3 * cols)
  const grid = build3dGrid(buildWorkGrid(new DEM(cols, rows, data), 1024) as TerrainWork, 0)
  expect([grid.cols, grid.rows, grid.cellSize]).toEqual([384, 213, expect.closeTo(30 * 2.344, 1)])
  expect(grid.data[7]).toBeNaN()
  for (const [i, j] of [
    [0, 200],
    [380, 5],
    [100, 150],
  ]) {
    // biome-ignore format: pairs
    const [x, y] = [((i + 0.5) * cols) / 384, ((j + 0.5) * rows) / 213]
    // The plane climbs 3 × 2.344 = 7 m over one coarse cell to the east, more than this tolerance.
    expect(Math.abs(grid.data[j * 384 + i] - heightAt(x, y))).toBeLessThan(6)
  }
})

test('where there is no land, that of the nearest stands in for it', () => {
  const [cols, rows] = [13, 9]
  const land = [[1, 1], [11, 2], [5, 7]] // biome-ignore format: pairs
  const data = new Float32Array(cols * rows).fill(Number.NaN)
  // The height is the land's own number, so the result tells which land each cell took.
  for (const [n, [x, y]] of land.entries()) data[y * cols + x] = n
  const whole = landEverywhere({ cols, rows, data } as Grid3d).data
  const tooFar = [...whole].filter((taken, at) => {
    const ways = land.map(([x, y]) => Math.hypot((at % cols) - x, Math.floor(at / cols) - y))
    // Distances are compared, not numbers, because two lands can be equally near.
    return ways[taken] > Math.min(...ways)
  })
  expect(tooFar).toEqual([])
})

test.each([
  [[118, 31.6, 118.5, 32], { z: 11, columns: 4, rows: 4 }],
  [[110, 28, 112, 30], { z: 9, columns: 4, rows: 4 }],
  [[73, 18, 135, 54], { z: 5, columns: 7, rows: 5 }],
  [[60, 0, 150, 60], undefined],
])('few satellite tiles cover %j', ([xll, yll, xur, yur], tiles) => {
  const found = satelliteTiles({ xll, yll, xur, yur }, false)
  if (tiles) expect(found).toMatchObject(tiles)
  else expect(found).toBeUndefined()
})

test('the relief has as many lines as are asked for, at heights that it reaches', () => {
  const data = Float32Array.from({ length: 2500 }, (_, n) => 20 * (n % 50))
  const grid = build3dGrid(buildWorkGrid(new DEM(50, 50, data), 1024) as TerrainWork, 0)
  // The levels kept for a grid are those of the last heights, so the second 3 must trace anew
  // after the 5.
  const heights = [3, 5, 3].map((count) =>
    d3ContourData(grid, { lo: 0, hi: 980 }, count).map(({ v }) => v),
  )
  expect(heights.map(({ length }) => length)).toEqual([3, 5, 3])
  // Steps of 250 give 750, 1000, 1250 and 1500; the relief ends at 980, so the upper three have no
  // points and drop out.
  expect(d3ContourData(grid, { lo: 500, hi: 1500 }, 4).every(({ v }) => v < 980)).toBe(true)
})
