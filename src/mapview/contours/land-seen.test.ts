import { expect, test } from 'vitest'
import { DEM } from '../../core/state/dem'
import { makeLayer, S } from '../../core/state/state'
import { buildWorkGrid } from '../../terrain/grid/work-grid'
import { fitMapFrame } from '../hand/fits'
import { keysOfMap } from './land-seen'

const NAMES = ['甲', '乙', '丙', '丁']

/** Terrains beside each other, each from one height on, the first of which is current. */
test.each([
  ['one terrain', [100], [''], ''],
  ['two that are alike', [100, 100], [''], ''],
  ['two alike and another one', [100, 100, 500], ['甲、乙', '丙'], ''],
  ['three', [100, 500, 900], ['甲', '丙', '乙'], ''],
  ['four', [100, 500, 900, 1300], ['甲', '丁', '丙'], '另有 1 种地形颜色未列出'],
])(
  'the legend tells whose colours it has, for as many as it has room: %s',
  (_, lows, names, note) => {
    const layers = lows.map((low, n) => {
      const xll = 119 + 0.2 * n
      const heights = Float32Array.from({ length: 20_000 }, (_, cell) => low + (cell % 200))
      const about = { xll, xur: xll + 0.2, yll: 31, yur: 31.1, cellSize: 100 }
      const dem = new DEM(200, 100, heights, about)
      return Object.assign(makeLayer(dem, NAMES[n]), { work: buildWorkGrid(dem, 1024) })
    })
    Object.assign(S, { layers, cur: 0, _W: 1000, _H: 600 })
    fitMapFrame({ silent: true })
    // From so many on the map shows the current terrain alone.
    S.view = { ...S.view, x: 100 * lows.length, k: 900 / (200 * lows.length) }
    const told = keysOfMap()
    expect([told.keys.map(({ of }) => of), told.note]).toEqual([names, note])
  },
)
