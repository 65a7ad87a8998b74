/*
 * Checks what undo and redo bring back when more has happened than the step itself: terrain
 * loaded, layers deleted, results worked out later, the ground cropped. `pushUndo` records the
 * state before a change in `HIST.u`, and undoing moves a step over to `HIST.r`. The history is
 * emptied before each test, but layers and settings stay, so the order of the tests counts.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { cell, load, ridge } from '../../test/ridge'
import { drag, enter, idle, key, openWorkbench, press, redo, undo } from '../../test/workbench'
import { $ } from '../core/element'
import { curLayer, layerG, removeLayer } from '../core/layers'
import { S } from '../core/state'
import { addLayer, setCurLayer } from './current-layer'
import { clearHistory, HIST, pushUndo } from './history'

beforeAll(async () => {
  await openWorkbench()
  await load(ridge('甲'))
})

beforeEach(clearHistory)

const names = () => S.layers.map((layer) => layer.name)

/** Answers when the edit is over, as the next event of a user would find it. */
async function drawArrow() {
  // There is no await in here. The one of the caller is what lets the microtasks queued by the
  // drag run first.
  key('a')
  drag([cell(40, 40), cell(60, 50)])
}

test('terrain that came after a step is there all along', async () => {
  const first = curLayer()!
  await drawArrow()
  // Makes the next load add a layer instead of replacing the terrain of the current one.
  S.nextLoadNewLayer = true
  await load(ridge('乙'))
  undo()
  expect([names(), first.annotations.length, curLayer()]).toEqual([['甲', '乙'], 0, first])
  redo()
  expect([names(), first.annotations.length]).toEqual([['甲', '乙'], 1])
})

test('a deleted layer comes back with everything on it', async () => {
  await drawArrow()
  const layer = curLayer()!
  const place = S.cur
  // Recorded by hand before the removal, so that the step still holds the layer.
  pushUndo()
  removeLayer(place)
  expect(names()).toHaveLength(1)
  undo()
  expect([S.layers[place], curLayer()]).toEqual([layer, layer])
  expect(layerG(layer, 'anno')!.childElementCount).toBe(layer.annotations.length)
  expect(layerG(layer, 'ct')!.childElementCount).toBeGreaterThan(0)
  redo()
  expect(names()).toHaveLength(1)
  // Leaves the layer in place for the tests that follow.
  undo()
})

test('the interval is undone in the panel and on the map', async () => {
  enter('ctInterval', '50')
  // Contours are worked out later, so each interval has to arrive before the next is entered.
  await expect.poll(() => S.contours?.interval).toBe(50)
  enter('ctInterval', '100')
  await expect.poll(() => S.contours?.interval).toBe(100)
  undo()
  await expect.poll(() => S.contours?.interval).toBe(50)
  expect($<HTMLInputElement>('ctInterval').value).toBe('50')
})

test('what a choice changed beside itself stays when the next change is undone', async () => {
  await idle()
  enter('bmStyle', 'sat')
  // Read after the choice, which sets the opacity too. Undoing the colour mustn't bring back the
  // older value.
  const opacity = $<HTMLInputElement>('baseOpacity').value
  enter('ctColor', '#112233')
  undo()
  const values = ['ctColor', 'baseOpacity'].map((id) => $<HTMLInputElement>(id).value)
  expect(values).toEqual(['#5a3a1a', opacity])
  undo()
  expect($<HTMLSelectElement>('bmStyle').value).toBe('street')
})

test('an observer is undone with the tint of what it sees', async () => {
  await idle()
  const bare = S.baseCanvas!.toDataURL()
  key('o')
  press(cell(50, 50))
  await expect.poll(() => S.baseCanvas!.toDataURL()).not.toBe(bare)
  expect($('btnViewshed').textContent).toBe('隐藏通视范围')
  undo()
  // Compared at once, without polling: the picture has to be back together with the state.
  expect([S.observer, S.viewshed, S.baseCanvas!.toDataURL()]).toEqual([undefined, undefined, bare])
  expect($('btnViewshed').textContent).toBe('显示通视范围')
})

test('a step is put back where it was on the ground after the terrain was cropped', async () => {
  await drawArrow()
  const before = cellToLon(S.annotations.at(-1)!.pts[0].x)
  await drawArrow()
  key('b')
  // Column 30 becomes column 0, so the arrow's start moves from 40 to 10. Only its longitude can
  // be compared.
  drag([cell(30, 20), cell(90, 80)])
  key('Enter')
  await expect.poll(() => S.work?.cols).toBeLessThan(65)
  undo()
  expect(cellToLon(S.annotations.at(-1)!.pts[0].x)).toBeCloseTo(before, 6)
})

test('what is drawn on a layer without terrain stays on its ground when the terrain is cropped', async () => {
  await load(ridge())
  const terrain = S.cur
  const layer = addLayer()
  key('l')
  drag([cell(60, 50), cell(70, 60)])
  setCurLayer(terrain)
  key('b')
  drag([cell(30, 20), cell(90, 80)])
  key('Enter')
  await expect.poll(() => S.work?.cols).toBeLessThan(65)
  const { left } = layerG(layer, 'anno')!.getBoundingClientRect()
  // The line began at column 60, now 30. A precision of -1 allows 5 pixels.
  expect(left - cell(30, 0).x).toBeCloseTo(0, -1)
})

function cellToLon(x: number): number {
  // Reads the terrain of the moment, so the same call works before and after a crop.
  const { geo, cols } = S.work!
  return geo!.xll + (x / cols) * (geo!.xur - geo!.xll)
}

test('fifty steps are kept, and a new one ends the way forward', () => {
  // Two more than are kept, so the oldest two drop out. Undoing one leaves 49 and 1.
  for (let i = 0; i < 52; i++) pushUndo()
  undo()
  expect([HIST.u.length, HIST.r.length]).toEqual([49, 1])
  pushUndo()
  expect([HIST.u.length, HIST.r.length]).toEqual([50, 0])
})
