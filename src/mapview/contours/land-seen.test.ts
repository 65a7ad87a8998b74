/*
 * Checks what the legend and the interval text say of terrains that lie side by side. Each test
 * first calls the helper, which replaces the layers, stage size and view in the shared state that
 * the tested functions read.
 */
import { expect, test } from 'vitest'
import { DEM } from '../../core/state/dem'
import { makeLayer, S } from '../../core/state/state'
import { computeContours } from '../../terrain/contours/contours'
import { buildWorkGrid } from '../../terrain/grid/work-grid'
import { intervalsOf, keysOfMap, linedLands } from './land-seen'

const NAMES = ['甲', '乙', '丙', '丁']

/** Shows terrains beside each other, each from one height on, the first of which is current. */
function show(lows: number[]) {
  const layers = lows.map((low, n) => {
    const xll = 119 + 0.2 * n
    // Heights rise from `low` to `low + 199` across the columns, so equal lows give equal terrain.
    const heights = Float32Array.from({ length: 20_000 }, (_, cell) => low + (cell % 200))
    const about = { xll, xur: xll + 0.2, yll: 31, yur: 31.1, cellSize: 100 }
    const dem = new DEM(200, 100, heights, about)
    return Object.assign(makeLayer(dem, NAMES[n]), { work: buildWorkGrid(dem, 1024) })
  })
  const width = 200 * lows.length
  // The whole row takes 900 of the 1000 stage pixels, so every terrain is in view.
  const view = { x: width / 2, y: 50, k: 900 / width }
  Object.assign(S, { layers, cur: 0, _W: 1000, _H: 600, view })
  return layers
}

test.each([
  ['one terrain', [100], [''], ''],
  ['two that are alike', [100, 100], [''], ''],
  ['two alike and another one', [100, 100, 500], ['甲、乙', '丙'], ''],
  ['three', [100, 500, 900], ['甲', '丙', '乙'], ''],
  ['four', [100, 500, 900, 1300], ['甲', '丁', '丙'], '另有 1 种地形颜色未列出'],
])(
  'the legend tells whose colours it has, for as many as it has room: %s',
  (_, lows, names, note) => {
    show(lows)
    // The current terrain comes first, then the others from the top: of four, 乙 is last and finds
    // no room.
    const told = keysOfMap()
    expect([told.keys.map(({ of }) => of), told.note]).toEqual([names, note])
  },
)

test('only lines that are switched on have an interval, each once', () => {
  const layers = show([100, 100, 100, 100])
  for (const [n, interval] of [50, 20, 50, 2.5].entries())
    layers[n].contours = computeContours(layers[n].work, { interval, smooth: 0, indexEvery: 5 })
  // Its lines stay computed, so only the switch keeps 20 out. The second 50 merges with the first.
  layers[1].sub = { ...layers[1].sub, ct: false }
  expect(intervalsOf(linedLands())).toBe('50 / 2.5 m')
})
