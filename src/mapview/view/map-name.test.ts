/*
 * Checks that terrain names lose a known file ending, at their end or before `（` alone.
 */
import { expect, test } from 'vitest'
import { terrainName } from './map-name'

test.each([
  ['泰山.tif', '泰山'],
  ['泰山.TIFF（选区）', '泰山（选区）'],
  ['泰山 1.5', '泰山 1.5'],
  ['泰山.tif.bak', '泰山.tif.bak'],
  ['示例地形 · 山地', '示例地形 · 山地'],
])('terrain of %s is called %s on maps', (name, told) => {
  expect(terrainName(name)).toBe(told)
})
