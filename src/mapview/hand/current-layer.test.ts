/*
 * Puts small terrains straight into the shared `S`, then checks which layer is current and what
 * ground is in view after a switch or a removal.
 */
import { expect, test } from 'vitest'
import { DEM } from '../../core/state/dem'
import { makeLayer, S } from '../../core/state/state'
import { buildWorkGrid } from '../../terrain/grid/work-grid'
import { lonLatToView, screenToDem, viewToLonLat } from '../view/view'
import { setCurLayer, takeOut } from './current-layer'

/**
 * 200 cells over 0.2° make each cell, and so each view unit, 0.001°.
 */
function terrain(xll: number) {
  const about = { xll, xur: xll + 0.2, yll: 31, yur: 31.1, cellSize: 100 }
  const dem = new DEM(200, 100, new Float32Array(20_000), about)
  return Object.assign(makeLayer(dem), { work: buildWorkGrid(dem, 1024) })
}

test('the map stays where it is when another terrain in sight becomes current, and goes to one elsewhere', () => {
  const layers = [119, 119.2, 121].map(terrain)
  Object.assign(S, { layers, cur: 0, _W: 1000, _H: 600, view: { x: 150, y: 50, k: 5 } })
  const middle = () => viewToLonLat(...screenToDem(500, 300))!.map((at) => +at.toFixed(4))
  // From x 150 the stage reaches 100 units either way: the second terrain starts 50 units off and
  // stays in sight, the third 1850 off and is fitted.
  const seen = [1, 0, 2].map((index) => {
    setCurLayer(index)
    return [S.cur, ...middle()]
  })
  expect(seen).toEqual([
    [1, 119.15, 31.05],
    [0, 119.15, 31.05],
    [2, 121.1, 31.05],
  ])
  // Features are looked at, not worked on.
  layers[0].isFeat = true
  setCurLayer(0)
  // View units still start at the top left corner of the third terrain.
  expect([S.cur, lonLatToView(121, 31.1)]).toEqual([2, [0, 0].map((at) => expect.closeTo(at))])
})

test('when a layer goes, one that is seen follows it; features alone leave room for a new one', () => {
  const [hidden, gone, seen] = [119, 119, 119].map(terrain)
  hidden.visible = false
  Object.assign(S, { layers: [hidden, gone, seen], cur: 1 })
  takeOut([gone])
  // The hidden layer comes first by nearness, yet a visible one wins.
  expect([S.layers, S.layers[S.cur]]).toEqual([[hidden, seen], seen])
  const features = Object.assign(makeLayer(undefined, '水系'), { isFeat: true })
  Object.assign(S, { layers: [features, seen], cur: 1 })
  takeOut([seen])
  expect([S.layers.length, S.layers[0], S.layers[S.cur].name]).toEqual([2, features, '新图层'])
})
