/*
 * Centres the view on a latitude, with no layers, and compares what scaleText answers for the full
 * stage height of 600 pixels.
 */
import { expect, test } from 'vitest'
import { S } from '../../core/state/state'
import { lonLatToMap } from '../view/mercator'
import { scaleText } from './scale-bar'

// At k = 600 / 1e7 those 600 pixels span 1e7 map units, at 600 / 1e5 a hundredth of that.
test.each([
  ['a county', 31, 600 / 1e5, 500, '500 m'],
  ['a county', 31, 600 / 1e5, 1000, '1 km'],
  ['Africa', 3, 600 / 1e7, 500_000, '500 km（赤道）'],
  ['the Sahara', 22, 600 / 1e7, 500_000, '500 km（北纬 22°）'],
  ['the south of Africa', -22, 600 / 1e7, 500_000, '500 km（南纬 22°）'],
])(
  'on a map of %s at %d° the scale says where it holds, if not everywhere',
  (_, lat, k, metres, told) => {
    const [x, y] = lonLatToMap(20, lat)
    Object.assign(S, { layers: [], view: { x, y, k }, _W: 960, _H: 600 })
    expect(scaleText(metres, 0, 600)).toBe(told)
  },
)
