/*
 * Checks the hemisphere letters that `placeText` gives, also for grids that reach past 180° east.
 */
import { expect, test } from 'vitest'
import type { WorkGrid } from '../../core/state/records'
import { placeText } from './point-query'

test.each([
  ['China', [110, 30, 112, 32], '110.5000°E 31.0000°N'],
  ['Chile', [-71, -35, -69, -33], '70.5000°W 34.0000°S'],
  ['the Pacific', [179, -1, 183, 1], '180.0000°E 0.0000°N'],
  ['its east', [181, -1, 183, 1], '178.5000°W 0.0000°N'],
])('a place in %s has the letters of its side of the globe', (_, [xll, yll, xur, yur], told) => {
  // Place (10, 10) is then a quarter across and halfway down: 181 to 183 gives 181.5, told as
  // 178.5°W.
  const grid = { cols: 40, rows: 20, geo: { xll, yll, xur, yur } } as WorkGrid
  expect(placeText(grid, 10, 10).join(' ')).toBe(told)
})
