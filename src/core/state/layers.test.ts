/*
 * Checks the layer list against the shared state `S`, which is filled anew before each test.
 * Within a test the steps build on each other, so their order matters.
 */
import { beforeEach, expect, test } from 'vitest'
import { hasDrawings, isLayerShown, moveLayer, pageCurLayer, removeLayer } from './layers'
import { type Layer, makeLayer, S } from './state'

let layers: Layer[]

beforeEach(() => {
  layers = ['甲', '乙', '丙'].map((name) => makeLayer(undefined, name))
  // A copy, because moving and removing change `S.layers` in place.
  S.layers = [...layers]
})

const names = () => S.layers.map(({ name }) => name).join('')

test('the same layer stays current while others move and go; the next one follows it', () => {
  S.cur = 1
  const steps = [
    () => moveLayer(1, 1),
    () => moveLayer(0, 1),
    () => moveLayer(2, 1),
    () => removeLayer(0),
    () => removeLayer(1),
    () => removeLayer(5),
  ].map((act) => [act(), names(), S.layers[S.cur]?.name])
  // Removing 乙 at index 1 leaves one layer, so `S.cur` becomes min(1, 0) = 0, which is 甲.
  expect(steps).toEqual([
    [true, '甲丙乙', '乙'],
    [true, '丙甲乙', '乙'],
    [false, '丙甲乙', '乙'],
    [true, '甲乙', '乙'],
    [true, '甲', '甲'],
    [false, '甲', '甲'],
  ])
})

test('each canvas page has its own layers and a current one: that of the last time, else the topmost', () => {
  const [one, two, three] = layers
  Object.assign(three, { page: 1 })
  Object.assign(two, { visible: false })
  expect(layers.map(isLayerShown)).toEqual([true, false, false])
  // 乙 is current on page 0 although hidden: visibility plays no part.
  expect([0, 1, 2].map(pageCurLayer)).toEqual([two, three, undefined])
  S.pageCur[0] = one.id
  expect(pageCurLayer(0)).toBe(one)
  // The remembered id is no longer in the list, so the topmost layer is taken.
  S.layers = [two]
  expect(pageCurLayer(0)).toBe(two)
})

test('whatever was drawn on a layer counts', () => {
  const kinds = ['annotations', 'symbols', 'elevMarks', 'routes', 'boxSel'] as const
  // `boxSel` is a selection, not a drawing, and gives false.
  const isDrawnOn = kinds.map((kind) => hasDrawings(Object.assign(makeLayer(), { [kind]: [{}] })))
  expect([...isDrawnOn, hasDrawings(makeLayer())]).toEqual([true, true, true, true, false, false])
})
