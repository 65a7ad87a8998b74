import { expect, test } from 'vitest'
import { carryPlaces } from './regrid'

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
