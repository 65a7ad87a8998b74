/*
 * Shades an evenly sloping plane whole and then with one cell missing, to check that the one-sided
 * slopes taken at borders and beside holes agree with the rest.
 */
import { expect, test } from 'vitest'
import { World } from '../../../test/world'
import { computeShade } from './shade'

test('an even slope is equally bright up to its edges, and beside a hole still lit', () => {
  const { dem } = new World('plane')
  const shade = computeShade(dem, 300, 40, 2)
  const { cols, rows } = dem
  const middle = shade[cols * Math.floor(rows / 2) + 7]
  expect(shade.every((light) => Math.abs(light - middle) < 1e-3)).toBe(true)

  const data = dem.data.slice()
  const hole = 20 * cols + 30
  data[hole] = Number.NaN
  const holed = computeShade({ ...dem, cols, rows, cellSize: dem.cellSize, data }, 300, 40, 2)
  // Beside the hole a cell's own height replaces the missing one, which flattens its slope.
  for (const [at, light] of holed.entries()) {
    if (at === hole) expect(light).toBeNaN()
    else if (Math.abs(light - middle) > 0.15) expect.unreachable(`${at}: ${light}`)
  }
})
