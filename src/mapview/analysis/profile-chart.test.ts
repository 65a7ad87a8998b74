/*
 * Checks zooming, stretching and finding samples in the profile chart. The view lives in the
 * shared S, so each test resets it first, and the steps within a test build on one another.
 */
import { expect, test } from 'vitest'
import type { Profile } from '../../core/state/records'
import { S } from '../../core/state/state'
import { pfViewReset, pfYScale, pfZoomAt, sampleAt } from './profile-chart'

/** Places of the plot, larger by how much, and what of the line is shown then. */
const ZOOMS: [place: number, factor: number, from: number, to: number][] = [
  [0.25, 2, 0.125, 0.625],
  [1, 2, 0.375, 0.625],
  [0, 0.5, 0.375, 0.875],
  [0, 0.7, 0.286, 1],
  [0.5, 0.5, 0, 1],
]

test('the place under the pointer stays while a profile is zoomed, as far as the line reaches', () => {
  pfViewReset()
  // Each row goes on from the view the last one left. In the fourth, a width of 0.714 from 0.375
  // would pass the end, so the start moves back to 0.286.
  const shown = ZOOMS.map(([place, factor]) => {
    pfZoomAt(place, factor)
    return [place, factor, S.pfX0, S.pfX1]
  })
  expect(shown).toEqual(ZOOMS.map((row) => row.map((value) => expect.closeTo(value))))
})

test('the chart tells of the sample under the pointer, up to both ends', () => {
  const pts = Array.from({ length: 101 }, (_, d) => ({ d, e: 0, x: 0, y: 0 }))
  const told = () => [0, 0.5, 1].map((place) => sampleAt({ pts } as Profile, place).d)
  pfViewReset()
  expect(told()).toEqual([0, 50, 100])
  pfZoomAt(1, 2)
  expect(told()).toEqual([50, 75, 100])
})

test('heights are stretched within limits, and not at all once the chart is reset', () => {
  pfViewReset()
  // Factors multiply: 2 × 100 is held at 40, and 40 / 1000 at 0.2.
  const factors = [2, 100, 1 / 1000].map((factor) => {
    pfYScale(factor)
    return S.pfYExag
  })
  expect(factors).toEqual([2, 40, 0.2])
  // Zooming out from the whole line resets the view, and the stretching with it.
  pfZoomAt(0.5, 0.5)
  expect(S.pfYExag).toBe(1)
})
