/*
 * Fits a page of two terrains through the shared `S` and checks middle, scale and `isFitted`, in
 * cells of the first terrain.
 */
import { expect, test } from 'vitest'
import { DEM } from '../../core/state/dem'
import { type Layer, makeLayer, S } from '../../core/state/state'
import { buildWorkGrid } from '../../terrain/grid/work-grid'
import { fitMapFrame, isFitted } from './fits'

/** 200 × 100 cells of a thousandth of a degree. */
function terrain(xll: number): Layer {
  const about = { xll, xur: xll + 0.2, yll: 31, yur: 31.1, cellSize: 100 }
  const dem = new DEM(200, 100, new Float32Array(20_000), about)
  return Object.assign(makeLayer(dem), { work: buildWorkGrid(dem, 1024) })
}

const alone = { from: 0, to: 200 }

// Side by side, 400 units get 2.5 pixels each against 5 for one terrain, more than a third; at
// 119.8 the span of 1000 units gets 1, too little.
test.each<[string, west: number, other: Partial<Layer>, seen: { from: number; to: number }]>([
  ['beside it', 119.2, {}, { from: 0, to: 400 }],
  ['on its other side', 118.8, {}, { from: -200, to: 200 }],
  ['that is hidden', 119.2, { visible: false }, alone],
  ['on the other canvas page', 119.2, { page: 1 }, alone],
  ['so far off that both would be small', 119.8, {}, alone],
  ['in another part of the world', 6, {}, alone],
])('a page shows its terrain whole, and with it another one %s', (_, west, other, { from, to }) => {
  const layers = [terrain(119), Object.assign(terrain(west), other)]
  Object.assign(S, { layers, cur: 0, _W: 1000, _H: 600 })
  fitMapFrame({ silent: true })
  const { x, y, k } = S.view
  expect([x, y]).toEqual([expect.closeTo((from + to) / 2), expect.closeTo(50)])
  // Width limits the scale: the share is 0.92, or 0.9 where the neighbour would make both too
  // small.
  const share = (k * (to - from)) / 1000
  expect([share > 0.85, share < 0.95]).toEqual([true, true])
  // Five units are over 11 pixels, where less than 2 passes; the scale may differ by under 1%.
  const moves = [{}, { x: x + 5 }, { k: 1.1 * k }].map((move) => {
    S.view = { ...S.view, x, y, k, ...move }
    return isFitted()
  })
  expect(moves).toEqual([true, false, false])
})
