/*
 * Checks which terrain the view holds to, how zooming keeps its place and limits, and how the
 * scale follows the page width. All of it works on the shared `S`: size, page and view are set
 * anew before each test, but layers are not, so each test puts in its own.
 */
import { beforeEach, expect, test } from 'vitest'
import { DEM } from '../../core/state/dem'
import { type Layer, makeLayer, S } from '../../core/state/state'
import { buildWorkGrid } from '../../terrain/grid/work-grid'
import { lonLatToMap } from './mercator'
import { fitViewToFrame, metresPerPixel, screenToDem, viewLayer, zoomAt } from './view'

function terrain(name: string, west: number): Layer {
  const about = { name, xll: west, xur: west + 0.2, yll: 31, yur: 31.1, cellSize: 100 }
  const dem = new DEM(200, 100, new Float32Array(20_000), about)
  return Object.assign(makeLayer(dem, name), { work: buildWorkGrid(dem, 1024) })
}

beforeEach(() => {
  // The new view has no `w`, so no width noted by an earlier test rescales it.
  Object.assign(S, { _W: 800, _H: 600, curPage: 0, view: { x: 100, y: 50, k: 4 } })
})

test.each<[string, first: Partial<Layer>, second: Partial<Layer>, seen: string]>([
  ['is there', {}, {}, '甲'],
  ['is hidden beside another one', { visible: false }, {}, '乙'],
  ['is hidden, as all others are', { visible: false }, { visible: false }, '甲'],
  ['lies on another canvas page', { page: 1 }, {}, '乙'],
  ['lies there, beside mere features', { page: 1 }, { isFeat: true }, 'none'],
])(
  'while an empty layer is current the map goes on with the terrain before, if that %s',
  (_, first, second, seen) => {
    const layers = [terrain('甲', 119), terrain('乙', 119.2), makeLayer()]
    Object.assign(S, { layers, cur: 0 })
    // This call is needed: it makes `viewLayer` remember 甲 for this list. Without it the first row
    // would give 乙, the last terrain seen.
    expect(viewLayer()).toBe(layers[0])
    S.cur = 2
    Object.assign(layers[0], first)
    Object.assign(layers[1], second)
    expect(viewLayer()?.name ?? 'none').toBe(seen)
  },
)

/** How large the map is, how much larger it shall be, and what becomes of it. */
test.each([
  [4, 2, 8],
  [150, 2, 200],
  [0.03, 0.5, 0.02],
  // All layers together may be seen smaller than the wheel makes them.
  [0.005, 0.5, 0.005],
  [0.005, 2, 0.01],
])('a map of %d pixels a cell that is made %d times as large', (k, factor, made) => {
  Object.assign(S, { layers: [terrain('甲', 119)], cur: 0 })
  S.view.k = k
  // With k = 4 this is x = (100 - 400) / 4 + 100 = 25 and y = (500 - 300) / 4 + 50 = 100.
  const place = screenToDem(100, 500)
  zoomAt(100, 500, factor)
  expect(S.view.k).toBeCloseTo(made)
  expect(screenToDem(100, 500)).toEqual(place.map((at) => expect.closeTo(at)))
})

test('a map fills a wider page as it did before, and its scale holds in the middle', () => {
  S.layers = []
  const [x, y] = lonLatToMap(20, 60)
  S.view = { x, y, k: 1 / 100 }
  // At 60° the cosine is 0.5, and 0.5 / 0.01 = 50.
  expect(metresPerPixel()).toBeCloseTo(50, 1)
  // The first width is only noted; after that k goes by the ratio, at last 0.02 * 400 / 1600 =
  // 0.005.
  const sizes = [800, 1600, 1600, 400].map((width) => {
    fitViewToFrame(width)
    return S.view.k
  })
  expect(sizes).toEqual([0.01, 0.02, 0.02, 0.005])
})
