import { expect, test } from 'vitest'
import type { Grid } from '../../core/state/records'
import { computeLOS } from './sight-line'
import { computeViewshed } from './viewshed'

function plain(side: number): Grid & { data: Float32Array } {
  return { cols: side, rows: side, cellSize: 30, data: new Float32Array(side * side).fill(100) }
}

test.each([
  [60, 60, 2, 40],
  [60.5, 59.7, 40, 2],
  [3.2, 118.9, 0, 0],
])('on flat land everything around (%d, %d) is seen', (x, y, observer, target) => {
  const { vis, R, hidN } = computeViewshed(plain(120), x, y, observer, target, 50)!
  const missed: string[] = []
  for (let j = 0; j < 120; j++) {
    for (let i = 0; i < 120; i++) {
      if (Math.hypot(i - x, j - y) < R - 1 && vis[j * 120 + i] !== 1) missed.push(`${i} ${j}`)
    }
  }
  expect(missed).toEqual([])
  expect(hidN).toBe(0)
})

test('a wall hides what is lower than the look over it', () => {
  const grid = plain(41)
  for (let j = 0; j < 41; j++) grid.data[j * 41 + 25] = 130
  const at = (target: number) => computeViewshed(grid, 20, 20, 20, target, 40)!.vis[20 * 41 + 30]
  expect([at(2), at(39), at(41)]).toEqual([2, 2, 1])
})

test('a sight line that ends where no height is known is refused', () => {
  const grid = plain(10)
  grid.data[0] = Number.NaN
  expect(() => computeLOS(grid, 0, 0, 5, 5, 2, 2)).toThrow('没有高程数据')
  expect(computeLOS(grid, 1, 1, 5, 5, 2, 2)).toMatchObject({ blocked: false, eA: 100 })
})
