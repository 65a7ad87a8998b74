/*
 * Checks the extent of features on both sides of 180°, and that names come back from project cells
 * where they were.
 */
import { expect, test } from 'vitest'
import { featureExtent, namesFromCells, namesToCells } from './features'
import type { Feature } from './records'

const line = (...coords: number[]): Feature => ({ kind: 'river', t: 'line', coords })

test('features are counted on from the meridian that they are looked at from', () => {
  const feat = { items: [line(-179, 10, -170, 12), line(175, 5, 176, 6)] }
  expect(featureExtent(feat, 180)).toEqual({ xll: 175, yll: 5, xur: 190, yur: 12 })
  expect(featureExtent(feat)).toEqual({ xll: -179, yll: 5, xur: 176, yur: 12 })
  expect(featureExtent({ items: [] })).toBeNull()
})

test('names keep their place in the cells of a project, which are seconds of arc', () => {
  const feat = { items: [line(118, 31, 118.5, 31.25)] }
  const names = [{ text: '长江', kind: 'river', pts: [[118.25, 31.2]] as [number, number][] }]
  const inCells = namesToCells(feat, names)
  // 0.25° from the west edge are 900 seconds of arc, and 0.05° from the north edge are 180.
  expect(inCells[0].pts).toEqual([[expect.closeTo(900), expect.closeTo(180)]])
  const [lon, lat] = namesFromCells(feat, inCells)[0].pts[0]
  expect([lon, lat]).toEqual([expect.closeTo(118.25), expect.closeTo(31.2)])
  // A lone river may run due south.
  const meridian = { items: [line(118, 31, 118, 31.25)] }
  const there = [{ ...names[0], pts: [[118, 31.2]] as [number, number][] }]
  // This river has no width. Its span counts as 1e-6° instead, so that the column becomes 0 and
  // not 0 / 0, which is NaN.
  const [back] = namesFromCells(meridian, namesToCells(meridian, there))
  expect(back.pts).toEqual([[118, expect.closeTo(31.2)]])
})
