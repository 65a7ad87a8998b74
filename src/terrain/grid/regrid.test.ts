import { expect, test } from 'vitest'
import { carry } from './affine'
import { carryPlaces, placeAffine } from './regrid'

test('all places in a record come along, however deep they lie and whatever they are called', () => {
  const record = {
    x: 1,
    y: 1,
    ax: 2,
    y0: 3,
    labelX: 4,
    labelY: 4,
    e: 500,
    size: 6,
    max: 7,
    name: 'x',
    at: { x: 1, y: 2 },
    offset: { dx: 1, dy: 1 },
    outlines: [{ corners: [[2, 5]] }],
    off: true,
    worst: undefined,
  }
  const { at } = record
  carryPlaces(record, { ox: 10, oy: 20, sx: 2, sy: 3 })
  expect(record).toEqual({
    x: 12,
    y: 23,
    ax: 14,
    y0: 29,
    labelX: 18,
    labelY: 32,
    e: 500,
    size: 6,
    max: 7,
    name: 'x',
    at: { x: 12, y: 26 },
    offset: { dx: 2, dy: 3 },
    outlines: [{ corners: [[14, 35]] }],
    off: true,
    worst: undefined,
  })
  expect(record.at).toBe(at)
})

test('a place keeps its ground in the cells of another grid, by its terrain or by its degrees', () => {
  const geo = { xll: 10, xur: 10.2, yll: 60, yur: 60.1 }
  const whole = { cols: 100, rows: 100, grid: 1, x: 0, y: 0, width: 200, height: 100, geo }
  const part = { cols: 25, rows: 20, grid: 1, x: 20, y: 30, width: 100, height: 40 }
  const other = { ...part, grid: 2, geo: { xll: 10.02, xur: 10.12, yll: 60.03, yur: 60.07 } }
  const moved = { ...other, align: { dx: 2, dy: 3 } }
  const near = (...place: number[]) => place.map((at) => expect.closeTo(at))
  for (const [grid, at] of [
    [part, [20, 40]],
    [other, [20, 40]],
    [moved, [24, 46]],
  ] as const) {
    expect(carry(placeAffine(grid, whole), [5, 5])).toEqual(near(...at))
    expect(carry(placeAffine(whole, grid), [...at])).toEqual(near(5, 5))
  }
})
