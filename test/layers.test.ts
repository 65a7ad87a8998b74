/*
 * Runs layers through creation, moving, removal, hiding and late loading, and checks that the
 * current layer, the list in S and the drawn groups still agree. The tests share one workbench and
 * one state S, so each starts from what the one before it left behind. The first two end with no
 * layers, while the later ones leave terrain on two canvas pages.
 */
import { beforeAll, expect, test } from 'vitest'
import { $ } from '../src/core/markup/element'
import { curLayer, moveLayer, newLayer, pageCurLayer, removeLayer } from '../src/core/state/layers'
import { S } from '../src/core/state/state'
import { setCurLayer, showLayer, takeOut } from '../src/mapview/hand/current-layer'
import { setView } from '../src/mapview/hand/tools'
import { loadDEMFile } from '../src/terrain/files/read-dem'
import { load, ridge } from './ridge'
import { enter, idle, openWorkbench } from './workbench'

beforeAll(openWorkbench)

const drawn = () => [...$('gLayers').children].map((group) => Number(group.id.slice(3)))
const listed = () => S.layers.map((layer) => layer.id)

test('the current layer, the list and the drawn groups belong together', () => {
  const upper = newLayer(undefined, '上层')
  expect(curLayer()).toBe(upper)
  expect(drawn()).toEqual(listed())

  // Index 1 is the last of two layers, so a step up is refused. The step down swaps both, and the
  // current layer has to follow the object, not the index.
  expect(moveLayer(1, 1)).toBe(false)
  expect(moveLayer(1, -1)).toBe(true)
  expect(curLayer()).toBe(upper)
  expect(drawn()).toEqual(listed())

  // S.annotations stands for the list of the current layer, so this lands in upper; with no layer
  // left it reads as undefined.
  S.annotations = [{ type: 'line', pts: [], color: '#d92b2b', w: 3 }]
  expect(upper.annotations).toHaveLength(1)

  removeLayer(0)
  expect(pageCurLayer(0)).toBe(S.layers[0])
  removeLayer(0)
  expect(S.cur).toBe(-1)
  expect(S.annotations).toBeUndefined()
  expect(drawn()).toEqual([])
})

test('a new layer looks as the one before, and stays current while others go', () => {
  const [below, layer, above] = ['下', '中', '上'].map((name) => {
    const made = newLayer(undefined, name)
    enter('ctWidth', name === '中' ? '2.1' : '1.1')
    return made
  })
  expect(above.settings.colorScheme).toBe(below.settings.colorScheme)
  S.cur = 1
  // The fourth layer copies the 2.1 of index 1, not the 1.1 of the last one made. It is appended
  // at index 3 and becomes current, hence the reset of S.cur below.
  expect(newLayer().settings.ctWidth).toBe(2.1)
  removeLayer(3)
  S.cur = 1
  // Removing index 2 leaves the index of the kept layer alone; removing index 0 then shifts it
  // from 1 to 0.
  for (const other of [above, below]) {
    removeLayer(S.layers.indexOf(other))
    expect(curLayer()).toBe(layer)
  }
  removeLayer(0)
})

test('the finished map stays on the canvas page that alone has terrain', async () => {
  newLayer()
  $('pageAdd').click()
  await load(ridge())
  setView('map')
  expect(S.curPage).toBe(1)
  setView('2d')
  $('cv2dA').dispatchEvent(new PointerEvent('pointerdown'))
  await load(ridge())
  $('cv2dB').dispatchEvent(new PointerEvent('pointerdown'))
  setView('map')
  expect(S.curPage).toBe(0)
})

test('terrain that comes late lands on the canvas page that asked for it, which the message names', async () => {
  setView('2d')
  const turnTo = (stage: string) => $(stage).dispatchEvent(new PointerEvent('pointerdown'))
  turnTo('cv2dB')
  const rows = ['ncols 3', 'nrows 3', 'cellsize 30', '1 2 3 4 5 6 7 8 9']
  // Not awaited yet, so that the page turns from 1 to 0 while the file is still being read.
  const reading = loadDEMFile(new File([rows.join('\n')], '迟.asc'))
  turnTo('cv2dA')
  await reading
  await idle()
  expect([S.curPage, S.layers.find(({ name }) => name === '迟')?.page]).toEqual([0, 1])
  expect($('toast').textContent).toContain(`「${S.pages[1].name}」已载入 迟`)
})

test('the field of the interval shows what the map has, whatever was typed', async () => {
  setView('2d')
  const field = $<HTMLInputElement>('ctInterval')
  for (const typed of ['20', '0', '-5', '0.0001', '10']) {
    enter('ctInterval', typed)
    await idle()
    await expect.poll(() => field.value).toBe(String(S.contours!.interval))
  }
  expect(field.value).toBe('10')
})

test('while the current terrain is hidden, the one in the middle of the map stands in for it', async () => {
  const lands = []
  for (const [n, name] of ['西', '中', '东'].entries()) {
    const xll = 119 + 0.2 * n
    await load(Object.assign(ridge(name), { xll, xur: xll + 0.2 }))
    lands.push(curLayer()!)
  }
  const [west, middle, east] = lands
  setCurLayer(S.layers.indexOf(middle))
  S.view.x = 250
  // Hiding 中 passes to 东, hiding 东 to 西. Showing 中 brings it back as the current one, and showing
  // 东 then changes nothing.
  const steps = [[middle, false], [east, false], [middle, true], [east, true]] as const // biome-ignore format: pairs
  const current = steps.map(([layer, isShown]) => {
    showLayer(layer, isShown)
    return curLayer()!.name
  })
  expect(current).toEqual(['东', '西', '中', '中'])
  showLayer(west, false)
  takeOut([middle])
  expect([S.layers.includes(middle), curLayer()!.visible]).toEqual([false, true])
})
