/*
 * Checks that stored places, shapes, removed labels and views stay on the same ground when the
 * cells under them change. `placeAffine` finds the offset and scale between two grids, and the
 * carrying functions apply them to records, many of them in place. The last test runs this path
 * through `regridLayer` and the shared state `S`.
 */
import { expect, test } from 'vitest'
import { setPageCurLayer } from '../../core/state/layers'
import { makeLayer, S } from '../../core/state/state'
import { carry, plainEdges } from './affine'
import { carryContent, carryPlaces, carryView, labelKey, placeAffine, regridLayer } from './regrid'

test('all places in a record come along, however deep they lie and whatever they are called', () => {
  const record = {
    x: 1,
    y: 1,
    ax: 2,
    y0: 3,
    labelX: 4,
    labelY: 4,
    e: 500,
    size: 6,
    max: 7,
    name: 'x',
    at: { x: 1, y: 2 },
    offset: { dx: 1, dy: 1 },
    outlines: [{ corners: [[2, 5]] }],
    off: true,
    worst: undefined,
  }
  // Kept from before the carrying, to prove below that the nested record is changed and not
  // replaced: a selection may point to it.
  const { at } = record
  // Places get offset and scale, so `ax` becomes 10 + 2 * 2 = 14; distances such as `dx` get the
  // scale alone. `max` and `e` are not named after an axis and stay.
  carryPlaces(record, { ox: 10, oy: 20, sx: 2, sy: 3 })
  expect(record).toEqual({
    x: 12,
    y: 23,
    ax: 14,
    y0: 29,
    labelX: 18,
    labelY: 32,
    e: 500,
    size: 6,
    max: 7,
    name: 'x',
    at: { x: 12, y: 26 },
    offset: { dx: 2, dy: 3 },
    outlines: [{ corners: [[14, 35]] }],
    off: true,
    worst: undefined,
  })
  expect(record.at).toBe(at)
})

test('a place keeps its ground in the cells of another grid, by its terrain or by its degrees', () => {
  const geo = { xll: 10, xur: 10.2, yll: 60, yur: 60.1 }
  const whole = { cols: 100, rows: 100, grid: 1, x: 0, y: 0, width: 200, height: 100, geo }
  const part = { cols: 25, rows: 20, grid: 1, x: 20, y: 30, width: 100, height: 40 }
  const other = { ...part, grid: 2, geo: { xll: 10.02, xur: 10.12, yll: 60.03, yur: 60.07 } }
  // The shift counts in cells of the shifted grid, which are twice as large here: 2 and 3 cells
  // move the place by 4 and 6, from 20, 40 to 24, 46.
  const moved = { ...other, align: { dx: 2, dy: 3 } }
  const near = (...place: number[]) => place.map((at) => expect.closeTo(at))
  for (const [grid, at] of [
    [part, [20, 40]],
    [other, [20, 40]],
    [moved, [24, 46]],
  ] as const) {
    expect(carry(placeAffine(grid, whole), [5, 5])).toEqual(near(...at))
    expect(carry(placeAffine(whole, grid), [...at])).toEqual(near(5, 5))
  }
  // Terrains of files have no numbers, and their cells begin anew.
  const [file, piece] = [whole, other].map((grid) => ({ ...grid, grid: undefined, x: 0, y: 0 }))
  // Two absent numbers must not count as the same terrain. Going by their own cells, both
  // beginning at 0, would give 10, 10; the degrees give 20, 40.
  expect(carry(placeAffine(piece, file), [5, 5])).toEqual(near(20, 40))
})

test('drawings keep their size, and deleted numbers stay away, in the cells of another grid', () => {
  const to = { ox: 6, oy: 0, sx: 2, sy: 2 }
  const shape = () => ({ type: 'line' as const, pts: [{ x: 1, y: 2 }], color: '#d92b2b', w: 3 })
  const content = {
    annotations: [shape(), { ...shape(), scale: 3 }],
    pending: shape(),
    labHidden: { [labelKey(500, 12, 6)]: true },
  }
  carryContent(content, to)
  const { annotations, pending, labHidden } = content
  // A shape without a scale counts as 1, so it becomes 2, and 3 becomes 6.
  expect([...annotations, pending]).toMatchObject([{ scale: 2 }, { scale: 6 }, { scale: 2 }])
  expect(pending.pts).toEqual([{ x: 8, y: 4 }])
  // Asks with a place in the old cells, which is carried over and looked up by its new key. The
  // old block spans 9 to 15 across and 3 to 9 down; it becomes blocks 4 to 6 and 1 to 3.
  const isHidden = (height: number, x: number, y: number) =>
    !!labHidden[labelKey(height, ...carry(to, [x, y]))]
  // All of the block that the number stood in.
  const block = [[9.1, 3.1], [14.9, 8.9], [12, 6]] // biome-ignore format: pairs
  expect(block.map(([x, y]) => isHidden(500, x, y))).toEqual([true, true, true])
  expect([isHidden(600, 12, 6), isHidden(500, 20, 6), isHidden(500, 12, 14)]).toEqual([false, false, false]) // biome-ignore format: one line
})

test('a view shows the same ground in other cells, as large as their height has it', () => {
  // The scale across is 2 and that down is 4; the zoom is divided by the latter, 4 / 4 = 1.
  const seen = carryView({ x: 10, y: 20, k: 4 }, { ox: 1, oy: 2, sx: 2, sy: 4 })
  expect(seen).toEqual({ x: 21, y: 82, k: 1 })
})

test('edges beyond 180° are told as people say them, but for those of the whole globe', () => {
  const edges = [[170, 190], [-180, 180], [0, 360]] // biome-ignore format: pairs
  const told = edges.map(([xll, xur]) => plainEdges({ xll, xur, yll: 0, yur: 1 }))
  // Wrapping 360 as well would give 0 to 0, an extent without width.
  expect(told).toEqual([[170, -170], [-180, 180], [0, 360]]) // biome-ignore format: pairs
})

test('the view goes with the layer that it is of, and not with others', () => {
  const fine = { cols: 100, rows: 100, grid: 1, x: 0, y: 0, width: 100, height: 100 }
  const layers = [makeLayer(), makeLayer()]
  S.layers = layers
  setPageCurLayer(0, layers[1])
  S.views[0] = { x: 40, y: 60, k: 2 }
  const seen = layers.map((layer) => {
    // Half as many cells across the same terrain halve the place and double the zoom. The layer
    // that the page does not show comes first, so its result still has the old view.
    regridLayer(layer, fine, { ...fine, cols: 50, rows: 50 })
    return S.views[0]
  })
  expect(seen).toEqual([{ x: 40, y: 60, k: 2 }, { x: 20, y: 30, k: 4 }]) // biome-ignore format: pairs
})
