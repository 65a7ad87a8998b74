import { expect, test } from 'vitest'
import { inRing, nearestOn } from './corners'
import { fmt, fmtInt, fmtStep, inMetres, readNumber, spanText, toldDifference } from './numbers'
import { multiples, roundStep } from './round-steps'

test.each<[told: unknown, known: unknown]>([
  [fmt(1234.56), '1,234.6'],
  [fmt(-1.25, 2), '-1.25'],
  [fmt(-0.04), '0.0'],
  [fmt(undefined), '—'],
  [fmtInt(12345.5), '12,346'],
  [fmtInt(Number.NaN), '—'],
  [fmtStep(12.5, 50, 2.5), '12.5'],
  [fmtStep(1250, 50), '1,250'],
  [inMetres(1999.6), '2,000 m'],
  [spanText(4503), '75:03'],
  [spanText(-3), '00:00'],
  // 1,001 m less 350 m, as both are told.
  [toldDifference(1000.6, 350.4), 651],
  [toldDifference(10.26, 5.14, 1), 5.2],
  [readNumber('2.5 km'), 2.5],
  [readNumber('km'), undefined],
  // Few round steps: five of 200 span 870, four of 0.25 span 0.9.
  [roundStep(870, 5), 200],
  [roundStep(1000, 5), 200],
  [roundStep(0.9, 4), 0.25],
  [multiples(-30, 45, 20), [-20, 0, 20, 40]],
])('a number is written, and read, as pupils do it: %j', (told, known) => {
  expect(told).toEqual(known)
})

test('a place lies in a ring, or beside it', () => {
  // An L that lies on its side.
  const ring: [number, number][] = [[1, 1], [9, 1], [9, 3], [4, 3], [4, 6], [1, 6]] // biome-ignore format: pairs
  const places = [[2, 5], [8, 2], [6, 5], [0, 2], [10, 2], [2, 7], [2, 0]] // biome-ignore format: pairs
  const isInside = places.map(([x, y]) => inRing(x, y, ring))
  expect(isInside).toEqual([true, true, false, false, false, false, false])
})

test('the nearest place of a line lies below, or is one of its ends', () => {
  const nearest = [[5, 9], [0, 0], [20, 5]].map(([x, y]) => nearestOn(x, y, 2, 1, 10, 5)) // biome-ignore format: pairs
  expect(nearest).toEqual([[7.6, 3.8].map((at) => expect.closeTo(at)), [2, 1], [10, 5]]) // biome-ignore format: pairs
})
