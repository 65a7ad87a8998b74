/*
 * Checks `trace` on grids small enough to work out by hand: a single cell for the cases of corners
 * above and below a level, and six cells for smoothing. Points are in cell units, x to the east
 * and y to the south.
 */
import { expect, test } from 'vitest'
import { trace } from './trace'

/** The lines at level 10 through one cell, whose corners run clockwise from the north-west. */
function linesThrough([a, b, c, d]: number[]): number[] {
  // Data runs row by row, so the south-west corner `d` comes before the south-east `c`.
  const data = Float32Array.of(a, b, d, c)
  const { segments } = trace({ cols: 2, rows: 2, data, smooth: 0, base: 10, interval: 10, kMax: 0 })
  return [...segments[0]]
}

/**
 * Between 12 and 8 level 10 is crossed halfway; between 12 and 9 at (10 - 12) / (9 - 12) = 2/3.
 */
const [north, east, south, west] = [
  [0.5, 0],
  [1, 0.5],
  [0.5, 1],
  [0, 0.5],
]

test.each([
  ['one corner', [12, 8, 8, 8], [west, north]],
  ['the next one', [8, 12, 8, 8], [north, east]],
  ['the one across', [8, 8, 12, 8], [east, south]],
  ['the last one', [8, 8, 8, 12], [south, west]],
  ['one corner, seen from the other side', [8, 12, 12, 12], [north, west]],
  ['two corners', [12, 12, 8, 8], [west, east]],
  ['a saddle with a low middle', [12, 8, 12, 8], [west, north, east, south]],
  [
    'a saddle with a high middle',
    [12, 9, 12, 9],
    [
      [2 / 3, 0],
      [1, 1 / 3],
      [1 / 3, 1],
      [0, 2 / 3],
    ],
  ],
  ['the other saddle', [8, 12, 8, 12], [north, east, south, west]],
  ['a corner at the level counts as below', [10, 10, 10, 10], []],
  ['one corner above others at the level', [12, 10, 10, 10], [[0, 1], [1, 0]]], // biome-ignore format: pairs
  ['a missing corner', [12, 8, Number.NaN, 8], []],
])('%s', (_, corners, places) => {
  expect(linesThrough(corners)).toEqual(places.flat().map((value) => expect.closeTo(value, 6)))
})

test('smoothing keeps missing cells missing and leaves them out of the means', () => {
  const data = Float32Array.of(0, 8, Number.NaN, 0, 0, 0)
  const job = { cols: 3, rows: 2, data, smooth: 1, base: 0, interval: 1, kMax: 0 }
  // The second cell is (4 * 8 + 0 + 0) / 6: its missing neighbour adds neither height nor weight.
  expect([...trace(job).data]).toEqual([8 / 6, 32 / 6, Number.NaN, 0, 8 / 7, 0].map(Math.fround))
  expect(data[1]).toBe(8)
})
