/*
 * Places copies of one terrain at wrong coordinates and checks that `autoAlignLayer` finds the way
 * back, and that `affineBetween` heeds the found shift, missing places and pins. Since the heights
 * are the same, the right shift is known exactly.
 */
import { expect, test } from 'vitest'
import { DEM } from '../../core/state/dem'
import { makeLayer } from '../../core/state/state'
import { genTerrain } from '../files/sample-terrain'
import { affineBetween, IDENT_AFF } from '../grid/affine'
import { buildWorkGrid } from '../grid/work-grid'
import { autoAlignLayer } from './auto-align'

const terrain = genTerrain('mountain', 300)
const pitch = { x: (terrain.xur! - terrain.xll!) / 300, y: (terrain.yur! - terrain.yll!) / 300 }

/** The same terrain, but said to lie some cells farther east and south. */
function misplaced(east: number, south: number) {
  // Rows count southwards but latitudes northwards, hence the minus for `south`.
  const dem = new DEM(300, 300, terrain.data, {
    xll: terrain.xll! + east * pitch.x,
    xur: terrain.xur! + east * pitch.x,
    yll: terrain.yll! - south * pitch.y,
    yur: terrain.yur! - south * pitch.y,
  })
  return Object.assign(makeLayer(dem), { work: buildWorkGrid(dem, 1024) })
}

test('terrain that lies some cells off is moved back onto its base', () => {
  const base = misplaced(0, 0)
  const layer = misplaced(7, -26)
  const found = autoAlignLayer(layer, base)!
  // The coarse search goes only to 24 cells in steps of 6; the fine one around its best adds the
  // last 2 rows to reach 26.
  expect(found).toMatchObject({ dx: -7, dy: 26, score: expect.closeTo(1, 3) })
  expect(affineBetween(layer, base)).toMatchObject({ ox: expect.closeTo(7), sx: expect.closeTo(1) })
  layer.align = found
  expect(affineBetween(layer, base)!.ox).toBeCloseTo(0)
  const back = affineBetween(base, layer)!
  expect([back.ox, back.oy]).toEqual([expect.closeTo(0), expect.closeTo(0)])
  // Only 10 of 300 columns overlap, and 39 after the largest shift of 29: less than the quarter of
  // the points that `likeness` asks for.
  expect(autoAlignLayer(misplaced(290, 0), base)).toBeUndefined()
})

test('layers that know their place lie apart from those that do not', () => {
  const dem = new DEM(300, 300, terrain.data)
  const nowhere = () => Object.assign(makeLayer(dem), { work: buildWorkGrid(dem, 1024) })
  expect(affineBetween(misplaced(0, 0), nowhere())).toBeUndefined()
  expect(affineBetween(nowhere(), nowhere())).toBe(IDENT_AFF)
})

test('terrain that is pinned to another lies on that, and only there', () => {
  // Both grounds lie at the same place, so only the pin can make the answers differ.
  const [base, other] = [misplaced(0, 0), misplaced(0, 0)]
  const layer = Object.assign(misplaced(7, 0), { pinToId: base.id })
  const east = [base, other].map((ground) => affineBetween(layer, ground)!.ox)
  expect(east).toEqual([0, expect.closeTo(7)])
})
