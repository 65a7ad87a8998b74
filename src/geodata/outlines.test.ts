/*
 * Drives the opened workbench as a user would, by keys, presses and drags given in terrain cells,
 * and compares the shared state `S` and the drawn SVG with what is expected. It covers routes and
 * regions from the first corner to the finished shape, and how undo, redo and Escape treat them
 * beside other marks and on other pages. The workbench is opened once and shared, so each test
 * starts from newly loaded terrain and an empty history, and several end with Escape to leave
 * nothing half drawn.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { cell, load, ridge } from '../../test/ridge'
import { doublePress, drag, key, openWorkbench, press, redo, undo } from '../../test/workbench'
import { runCommand } from '../core/joints/commands'
import { $ } from '../core/markup/element'
import { isInClass } from '../core/state/mode'
import { S } from '../core/state/state'
import { clearAllSel, setTool, setView } from '../mapview/hand/tools'
import { clearHistory, HIST } from '../mapview/undo/history'
import { draw2d } from '../mapview/view/frame'
import { outlineRegions } from './region'

beforeAll(openWorkbench)

// The history is cleared after the terrain is loaded, so that undo steps are counted from nothing.
beforeEach(async () => {
  setView('2d')
  await load(ridge())
  clearHistory()
})

/**
 * Begins a region: the last call starts the drawing, and its corners come from the presses that
 * follow.
 */
const outline = (sym: string) =>
  outlineRegions()({ id: sym, name: '森林', area: true, fill: '', stroke: '', mark: '', gap: 7 })()

test('a route is drawn by taps, finished by a double press and goes with one undo', () => {
  key('r')
  for (const [x, y] of [
    [20, 20],
    [60, 50],
  ]) {
    press(cell(x, y))
  }
  // The double press sets the third corner itself and then finishes, so two presses and it make
  // three places.
  doublePress(cell(90, 20))
  const [{ pts }] = S.layers[S.cur].routes!
  expect(pts.map((point) => point.map(Math.round))).toEqual([
    [20, 20],
    [60, 50],
    [90, 20],
  ])
  expect([S.tool, S.routePend]).toEqual(['select', undefined])

  clearAllSel()
  // (100, 60) lies off the route, while (40, 35) is the middle of its first side, from (20, 20) to
  // (60, 50).
  press(cell(100, 60))
  expect(S.selObj).toBe(null)
  press(cell(40, 35))
  expect(S.selObj?.kind).toBe('route')
  key('Delete')
  expect(S.layers[S.cur].routes).toEqual([])
  undo()
  expect(S.layers[S.cur].routes).toHaveLength(1)
  const layer = S.layers[S.cur]
  layer.visible = false
  clearAllSel()
  press(cell(40, 35))
  expect(S.selObj).toBe(null)
  layer.visible = true
  layer.routes![0].off = true
  press(cell(40, 35))
  expect(S.selObj).toBe(null)
  // Hiding the layer and switching the route off were plain writes to the state, so the step
  // undone here is the drawing of the route.
  undo()
  expect(S.layers[S.cur].routes ?? []).toEqual([])
})

test('each route has a colour of its own and its name at its middle, and the bar counts them', () => {
  const layer = S.layers[S.cur]
  for (const top of [15, 45]) {
    key('r')
    // Each route falls gently: with `top` 45 its corners lie at rows 47, 51 and 55. Its upper edge
    // is therefore `top + 2`, and its middle corner is (60, 51).
    for (const x of [20, 60, 100]) press(cell(x, top + x / 10))
    key('Enter')
  }
  key('r')
  expect($('routeN').textContent).toBe('2 条 · 共 6 个落点')
  key('Escape')
  const [first, second] = layer.routes!
  expect(first.color).not.toBe(second.color)
  second.name = '考察路线'
  draw2d()
  // The stroke colour is what tells the two paths apart, which works only because the colours
  // differ.
  const lines = [first, second].map(({ color }) => {
    const { left, right, top } = $('gScreen')
      .querySelector(`path[stroke="${color}"]`)!
      .getBoundingClientRect()
    return [left, right, top]
  })
  expect(lines).toEqual(
    [15, 45].map((top) =>
      [cell(20, 0).x, cell(100, 0).x, cell(0, top + 2).y].map((side) =>
        expect.toSatisfy((at) => Math.abs(at - side) < 4),
      ),
    ),
  )
  // The x of a circle's box is its left edge, a radius left of the corner, hence the wider
  // tolerance.
  const corners = $('gScreen').querySelectorAll(`circle[stroke="${second.color}"]`)
  expect([...corners].map((corner) => Math.round(corner.getBoundingClientRect().x))).toEqual(
    [20, 60, 100].map((x) => expect.toSatisfy((at) => Math.abs(at - cell(x, 0).x) < 7)),
  )
  const names = [...$('gScreen').querySelectorAll('text')]
  const name = names.find(({ textContent }) => textContent === '考察路线')!.getBoundingClientRect()
  // The name is centred on the middle corner and ends less than 15 pixels above it.
  expect(Math.abs(name.x + name.width / 2 - cell(60, 0).x)).toBeLessThan(3)
  expect(cell(0, 51).y - name.bottom).toBeGreaterThan(0)
  expect(cell(0, 51).y - name.bottom).toBeLessThan(15)
})

test.each([
  ['a route', () => key('r'), () => S.routePend?.pts.length ?? 0],
  ['a region', () => outline('area_forest'), () => S.symArea?.pts.length ?? 0],
])(
  'undo takes back the corners of %s before any mark, and redo all in turn',
  (_, begin, corners) => {
    // The mark comes first, so that the history holds a step older than the corners.
    key('a')
    drag([cell(130, 20), cell(140, 25), cell(160, 30)])
    begin()
    press(cell(20, 20))
    press(cell(60, 50))
    const state = () => [corners(), S.annotations.length]
    const [back, again] = ['tUndoAll', 'tRedoAll'].map(
      (act) => document.querySelector<HTMLButtonElement>(`[data-act=${act}]`)!,
    )
    undo()
    expect(state()).toEqual([1, 1])
    // Undoing all takes the corner that is left but stops at the mark; that needs another undo.
    press(back)
    expect(state()).toEqual([0, 1])
    undo()
    expect([...state(), back.disabled]).toEqual([0, 0, true])
    // Together these bring back the mark and one corner. The second corner takes one more redo,
    // after which the button has nothing left.
    redo()
    press(again)
    expect(state()).toEqual([1, 1])
    redo()
    expect([...state(), again.disabled]).toEqual([2, 1, true])
    undo()
    // A new corner discards the undone one: if it didn't, the redo would make three.
    press(cell(80, 20))
    redo()
    expect(state()).toEqual([2, 1])
    key('Escape')
  },
)

test('an edit that was made beside a route is undone before its corners', () => {
  key('r')
  press(cell(20, 20))
  // Taking up another tool drops a begun area but leaves a route waiting, so its corner can still
  // be undone after the mark.
  key('a')
  drag([cell(130, 20), cell(140, 25), cell(160, 30)])
  const state = () => [S.routePend?.pts.length, S.annotations.length]
  const steps = [undo, undo, redo, redo].map((step) => {
    step()
    return state()
  })
  expect(steps).toEqual([
    [1, 0],
    [0, 0],
    [1, 0],
    [1, 1],
  ])
  key('Escape')
})

test('a box that waits to be cropped to is undone in its turn, and no mark in its place', () => {
  const arrow = (y: number) => {
    key('a')
    drag([cell(20, y), cell(60, y)])
  }
  arrow(20)
  key('b')
  drag([cell(30, 10), cell(120, 80)])
  arrow(40)
  const now = () => [S.annotations.length, !!S.boxSel]
  const undone = [1, 2, 3].map(() => {
    undo()
    return now()
  })
  expect(undone).toEqual([
    [1, true],
    [1, false],
    [0, false],
  ])
  // The button must be enabled before each of the three steps, whether a mark or the box comes
  // back next.
  for (const _ of undone) {
    expect($<HTMLButtonElement>('btnRedo').disabled).toBe(false)
    press('btnRedo')
  }
  expect(now()).toEqual([2, true])
  // One that was given up doesn't come back.
  key('Escape')
  undo()
  redo()
  expect(now()).toEqual([2, false])
})

test('what is undone while a route waits on another page can be redone', () => {
  runCommand('prepDupSlide')
  const arrow = (y: number) => {
    key('a')
    drag([cell(130, y), cell(140, y), cell(160, y)])
  }
  arrow(20)
  key('r')
  press(cell(20, 20))
  press($('spList').children[0])
  arrow(40)
  // Pages are told apart by the identity of their layers.
  const there = S.layers
  const states = [undo, undo, undo, redo, redo, redo].map((step) => {
    step()
    return [S.layers === there, S.annotations.length, S.routePend?.pts.length]
  })
  // The route waits on the other page when the second undo is asked for, so that undo turns there
  // and takes the older mark first. The corner goes with the third, and the redos run through the
  // same states backwards.
  expect(states).toEqual([
    [true, 0, 1],
    [false, 0, 1],
    [false, 0, 0],
    [false, 0, 1],
    [false, 1, 1],
    [true, 1, 1],
  ])
  // Escape gives up a route only on the page where it was begun.
  press($('spList').children[1])
  key('Escape')
})

test('a double press sets one corner: two places are no region', () => {
  outline('area_forest')
  press(cell(20, 20))
  // If both presses counted, there would be three places here and a region would be made.
  doublePress(cell(60, 50))
  expect([S.symbols, S.symArea, HIST.u.length]).toEqual([[], undefined, 0])
  outline('area_forest')
  press(cell(20, 20))
  press(cell(60, 50))
  doublePress(cell(100, 20))
  expect(S.symbols.map(({ poly }) => poly?.length)).toEqual([3])
})

test('another tool ends a region that was begun; Escape ends it, too', () => {
  setView('3d')
  outline('area_forest')
  // Regions are outlined on the map, so beginning one leaves the 3D view.
  expect(S.shown).toBe('2d')
  press(cell(20, 20))
  setTool('query')
  expect(S.symArea).toBe(undefined)
  outline('area_forest')
  key('Escape')
  expect(S.symArea).toBe(undefined)
})

test('in class Escape gives up a route, and only the next one ends the class', () => {
  key('F5')
  press('teachTools')
  key('r')
  press(cell(20, 20))
  key('Escape')
  expect([S.routePend, isInClass()]).toEqual([undefined, true])
  key('Escape')
  expect(isInClass()).toBe(false)
})

test('a route drawn on the terrain lies at the same cells on the map', () => {
  setView('3d')
  setTool('route')
  const { x, y, width, height } = document.getElementById('cv3d')!.getBoundingClientRect()
  press({ x: x + 0.45 * width, y: y + 0.5 * height })
  press({ x: x + 0.55 * width, y: y + 0.5 * height })
  key('Enter')
  const [{ pts }] = S.layers[S.cur].routes!
  setView('2d')
  // The cells hit in 3D aren't known beforehand. The middle between the two recorded corners must
  // lie on the straight route, whatever they are.
  press(cell((pts[0][0] + pts[1][0]) / 2, (pts[0][1] + pts[1][1]) / 2))
  expect(S.selObj?.ref).toBe(S.layers[S.cur].routes![0])
})
