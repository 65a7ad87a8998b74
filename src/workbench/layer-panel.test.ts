/*
 * Drives the layer list through presses, keys and drags in one opened workbench, and checks the
 * rows, the map and the undo steps against each other. Two grids that touch are loaded once, and
 * the tests run on that shared state in the order they stand in. Most therefore undo what they
 * did, so that the next one finds the layers it counts on. Lists read from the panel run from the
 * top layer down, lists read from `S.layers` from the bottom up.
 */
import { beforeAll, expect, test } from 'vitest'
import { load, ridge } from '../../test/ridge'
import {
  choose,
  doublePress,
  enter,
  idle,
  key,
  openWorkbench,
  press,
  redo,
  rightPress,
  undo,
} from '../../test/workbench'
import { $ } from '../core/markup/element'
import { DEM } from '../core/state/dem'
import { layerG } from '../core/state/layers'
import { S } from '../core/state/state'
import { addLayer, setCurLayer, takeOut } from '../mapview/hand/current-layer'
import { draw2d } from '../mapview/view/frame'
import { demToScreen } from '../mapview/view/view'

/** The same land further east. */
function neighbour(name: string, xll = 119.2): DEM {
  // Only the name and the west and east edges differ from the ridge, so any difference between the
  // layers on the map comes from their place or their settings.
  const west = ridge()
  return new DEM(west.cols, west.rows, west.data, { ...west, name, xll, xur: xll + 0.2 })
}

// Each colour is entered right after a load, while the layer just loaded is current, so red
// belongs to 西 and blue to 东. The tests tell by this value whose settings the panel shows.
beforeAll(async () => {
  await openWorkbench()
  await load(ridge('西'))
  enter('ctColor', '#ff0000')
  await load(neighbour('东'))
  enter('ctColor', '#0000ff')
})

/**
 * Rows are looked up by name on every call, as the tests rename, move and delete layers between
 * calls.
 */
const row = (name: string) =>
  [...document.querySelectorAll<HTMLElement>('.lyr-item')].find(
    (item) => item.querySelector('.lyr-name')?.textContent === name,
  )!
const part = (name: string, selector: string) => row(name).querySelector<HTMLElement>(selector)!
const names = () => [...document.querySelectorAll('.lyr-name')].map((name) => name.textContent)
const marked = () => document.querySelector('.lyr-item.cur .lyr-name')?.textContent
const layerOf = (name: string) => S.layers.find((layer) => layer.name === name)!
const stroke = (name: string) => layerG(layerOf(name), 'ct')!.getAttribute('stroke')

/** Where the corner between the two grids lies on the screen. */
const seam = () => demToScreen(S.work!.geo!.xll < 119.1 ? 201 : 0, 0).map(Math.round)

test('two neighbours lie side by side, and the panel shows the values of the one that is current', () => {
  // The corner is column 201 of the western grid and column 0 of the eastern one. The same screen
  // point before and after the press means that the view was converted to the cells of the newly
  // current layer and the map did not jump.
  const before = seam()
  expect([marked(), $<HTMLInputElement>('ctColor').value]).toEqual(['东', '#0000ff'])
  expect($('lyrHint').textContent).toContain('自动对齐 2 个图层')
  press(part('西', '.lyr-name'))
  expect([marked(), $<HTMLInputElement>('ctColor').value]).toEqual(['西', '#ff0000'])
  expect([stroke('西'), stroke('东')]).toEqual(['#ff0000', '#0000ff'])
  expect(seam()).toEqual(before)
})

test('a name is typed where it stands; blanks and Escape keep the old one', () => {
  // The double press puts the focus in a text field, which is why the active element takes the new
  // name.
  const rename = (text: string, end: string) => {
    doublePress(part('西', '.lyr-name'))
    ;(document.activeElement as HTMLInputElement).value = text
    key(end)
  }
  rename('  ', 'Enter')
  rename('别的', 'Escape')
  expect(names()).toEqual(['东', '西'])
  rename(' 西部 ', 'Enter')
  expect(names()).toEqual(['东', '西部'])
  // One undo is enough, because a blank name returns from `renameLayer` before it makes an undo
  // step.
  undo()
  expect(names()).toEqual(['东', '西'])
})

test('parts are switched once a press, and only their layer changes', () => {
  press(part('东', '[data-row="exp"]'))
  // The press goes to the label around the box. The panel ignores clicks on labels and acts on the
  // change event, so the part switches once and 西 stays current.
  press(part('东', '[data-sub="ct"]').parentElement!)
  expect(layerG(layerOf('东'), 'ct')!.getAttribute('display')).toBe('none')
  expect(layerG(layerOf('西'), 'ct')!.getAttribute('display')).toBeNull()
  expect(marked()).toBe('西')
  undo()
  expect(part('东', '[data-sub="ct"]')).toHaveProperty('checked', true)
})

test('a drag of the slider is one step', () => {
  // Two input events stand for the movement and one change event for the release. A single undo
  // has to lead from 0.4 past 0.8 back to 1.
  const slider = part('东', '[data-op]') as HTMLInputElement
  for (const value of ['0.8', '0.4']) {
    slider.value = value
    slider.dispatchEvent(new Event('input', { bubbles: true }))
  }
  slider.dispatchEvent(new Event('change', { bubbles: true }))
  expect(part('东', 'output').textContent).toBe('40%')
  undo()
  expect([layerOf('东').opacity, part('东', 'output').textContent]).toEqual([1, '100%'])
})

test('a lock is seen in a row at rest, and stays in its place when all other buttons come', () => {
  const lock = part('东', '[data-row="lock"]')
  // Counts the buttons that can really be seen, as hidden ones stay in the row as elements.
  const shown = () =>
    [...row('东').querySelectorAll('.lyr-acts > *')].filter((one) =>
      one.checkVisibility({ visibilityProperty: true }),
    )
  press(part('东', '.lyr-name'))
  press(lock)
  expect([lock.title, $('toast').textContent]).toEqual(['解锁', '已锁定图层「东」'])
  // Making the other layer current leaves the row of 东 at rest, where the lock alone remains since
  // it is closed.
  press(part('西', '.lyr-name'))
  const { x } = lock.getBoundingClientRect()
  expect(shown()).toEqual([lock])
  part('东', '.lyr-name').focus()
  // The four are up, down, lock and delete.
  expect(shown()).toHaveLength(4)
  expect(lock.getBoundingClientRect().x).toBe(x)
  press(lock)
  expect([layerOf('东').locked, $('toast').textContent]).toEqual([false, '已解锁图层「东」'])
})

test('the order on the map is the order of the list', () => {
  // Takes the layer's number from the group's id. Later groups are painted over earlier ones, so
  // this order runs from the bottom up, against that of the names.
  const drawn = () => [...$('gLayers').children].map((group) => Number(group.id.slice(3)))
  press(part('西', '[data-row="up"]'))
  expect([names(), marked()]).toEqual([['西', '东'], '西'])
  expect(drawn()).toEqual([layerOf('东').id, layerOf('西').id])
  undo()
  expect(names()).toEqual(['东', '西'])
  rightPress(part('西', '.lyr-name'))
  const top = [...document.querySelectorAll('.menu button')].find(
    ({ textContent }) => textContent === '置于顶层',
  )!
  press(top)
  expect([names(), marked()]).toEqual([['西', '东'], '西'])
  undo()
  // 东 goes from index 1 to 0, and the drag below takes it back up from 0 to 1. These are two
  // steps, hence the two undos at the end.
  rightPress(part('东', '.lyr-name'))
  choose('置于底层')
  expect(names()).toEqual(['西', '东'])
  const move = (type: string, name: string) =>
    row(name).dispatchEvent(new DragEvent(type, { bubbles: true, cancelable: true }))
  move('dragstart', '东')
  move('dragover', '西')
  move('drop', '西')
  expect(names()).toEqual(['东', '西'])
  undo()
  undo()
})

test('the menu of a row is about its layer', async () => {
  const act = (name: string, entry: string) => {
    rightPress(part(name, '.lyr-name'))
    choose(entry)
  }
  press(part('东', '.lyr-name'))
  expect([$('lyrTitle').textContent, $('lyrBadge').textContent]).toEqual(['图层 · 东', '2'])
  // The entry is chosen on a row that is not current: 西 has to become current first, as the copy
  // is made from the current layer.
  act('西', '复制图层')
  await idle()
  expect([names(), marked()]).toEqual([['西 副本', '东', '西'], '西 副本'])
  act('东', '隐藏图层')
  // From the bottom up these are 西, 东 and the copy, so the hidden one is in the middle.
  expect(S.layers.map(({ visible }) => visible)).toEqual([true, false, true])
  act('东', '显示图层')
  act('西 副本', '删除图层')
  expect(names()).toEqual(['东', '西'])
  act('西', '重命名')
  ;(document.activeElement as HTMLInputElement).value = '西部'
  key('Enter')
  expect(names()).toEqual(['东', '西部'])
  undo()
})

test('one button shows all layers, the other the current one', () => {
  press(part('西', '.lyr-name'))
  // Two neighbours together are about twice as wide as one, so fitting one alone should draw it
  // nearly twice as large; 1.5 leaves room for margins. `draw2d` draws the new view before it is
  // measured.
  const [alone, besideOther] = ['lyrCurFit', 'lyrFit'].map((button) => {
    press(button)
    draw2d()
    return layerG(layerOf('西'), 'ct')!.getBoundingClientRect().width
  })
  expect(alone / besideOther).toBeGreaterThan(1.5)
})

test('nobody works on a hidden layer while another one is seen, until it is shown again', () => {
  const eye = (name: string) => press(part(name, '[data-row="vis"]'))
  press(part('东', '.lyr-name'))
  enter('bmStyle', 'sat')
  // The name, the colour and the corner on the screen together show that list, settings and view
  // all changed to the same layer.
  const now = () => [marked(), $<HTMLInputElement>('ctColor').value, ...seam()]
  const place = seam()
  const [east, west] = [
    ['东', '#0000ff', ...place],
    ['西', '#ff0000', ...place],
  ]
  eye('东')
  expect(now()).toEqual(west)
  undo()
  expect(now()).toEqual(east)
  redo()
  expect(now()).toEqual(west)
  // Now both are hidden. Showing 东 again makes it current, since 西 can't be seen; showing 西
  // afterwards changes nothing, since 东 can.
  eye('西')
  eye('东')
  expect(now()).toEqual(east)
  eye('西')
  expect(now()).toEqual(east)
  expect($<HTMLInputElement>('bmStyle').value).toBe('sat')
  eye('东')
  // Choosing a hidden layer by its name shows it as well.
  press(part('东', '.lyr-name'))
  expect([...now(), layerOf('东').visible]).toEqual([...east, true])
})

test('of several terrains the one in the middle of the map follows a hidden one', async () => {
  await load(neighbour('远东', 119.4))
  // Columns count in cells of 东: -10 lies just west of it, on 西, and 211 is ten cells past its
  // eastern edge at 201, on 远东. The second press on the eye shows 东 again for the next round.
  const followers = [-10, 211].map((column) => {
    press(part('东', '.lyr-name'))
    S.view.x = column
    press(part('东', '[data-row="vis"]'))
    const next = marked()
    press(part('东', '[data-row="vis"]'))
    return next
  })
  expect(followers).toEqual(['西', '远东'])
  press(part('远东', '.lyr-name'))
  press('lyrDel')
  expect(marked()).toBe('东')
})

test('the next layer follows a deleted one, and the last one leaves an empty layer', () => {
  press(part('西', '.lyr-name'))
  const before = seam()
  press('lyrDel')
  expect([names(), marked(), $<HTMLInputElement>('ctColor').value]).toEqual([
    ['东'],
    '东',
    '#0000ff',
  ])
  expect(seam()).toEqual(before)
  press('lyrDel')
  expect([names(), marked(), S.work]).toEqual([['新图层'], '新图层', undefined])
  // Each deletion is one step, and the empty layer that replaced the last terrain goes with the
  // second one.
  undo()
  undo()
  expect([names(), marked(), $<HTMLInputElement>('ctColor').value]).toEqual([
    ['东', '西'],
    '西',
    '#ff0000',
  ])
  expect(seam()).toEqual(before)
})

test('choosing a layer whose terrain lies elsewhere leads there', async () => {
  // Ten degrees further west, so that 东 is far outside the view until it is chosen.
  const far = { ...ridge(), name: '远', xll: 109, xur: 109.2 }
  await load(new DEM(far.cols, far.rows, far.data, far))
  press(part('东', '.lyr-name'))
  // Column 100.5 is half of 201: the middle of the chosen grid has to be in the middle of the map.
  const [x, y] = demToScreen(100.5, 50.5).map(Math.round)
  expect([x, y]).toEqual([S._W / 2, S._H / 2].map(Math.round))
})

test('a layer says when it is on and can not be laid over the current one', async () => {
  layerOf('西').visible = false
  await load(
    new DEM(
      20,
      20,
      new Float32Array(400).map((_, n) => n),
      { name: '无坐标', cellSize: 30 },
    ),
  )
  // Only 东 is both switched on and impossible to place. 西 is hidden, and the grid without
  // coordinates is the current layer itself.
  const isWarned = ['东', '西', '无坐标'].map((name) => part(name, '.lyr-warn').checkVisibility())
  expect(isWarned).toEqual([true, false, false])
})

/** Layers from the lowest to the highest: which one is deleted, which are hidden, and which is current then. */
const DELETIONS: [deleted: string, hidden: string, next: string][] = [
  ['丙', '', '乙'],
  ['甲', '', '乙'],
  ['丁', '', '丙'],
  ['丙', '乙', '甲'],
  ['乙', '甲', '丙'],
  ['丙', '甲乙', '丁'],
  ['丙', '甲乙丁', '乙'],
]

test('the nearest layer that is seen follows a deleted one, from below rather than from above', async () => {
  // Taking out all layers leaves one empty layer, which becomes 甲; the others are stacked on it in
  // the order of their names.
  takeOut([...S.layers])
  S.layers[0].name = '甲'
  for (const name of '乙丙丁') addLayer(name)
  const followers = DELETIONS.map(([deleted, hidden]) => {
    // Visibility is set anew for each case and without an undo step, so the undo below takes back
    // the deletion alone. With 甲乙 hidden, 丙 has nothing visible below it and 丁 follows; with all
    // hidden, its direct neighbour 乙 does.
    for (const layer of S.layers) layer.visible = !hidden.includes(layer.name)
    setCurLayer(S.layers.indexOf(layerOf(deleted)))
    press('lyrDel')
    const next = marked()
    undo()
    return next
  })
  expect(followers).toEqual(DELETIONS.map(([, , next]) => next))
  // 甲 is not current here, so deleting it must leave the mark on 丙.
  part('甲', '[data-row="del"]').click()
  expect([names(), marked()]).toEqual([['丁', '丙', '乙'], '丙'])
  press('lyrDelAll')
  press(document.querySelector('.dialog-mask .danger, .dialog-mask .primary')!)
  // The deletion waits for the answer to the question, so the list is polled instead of read once.
  await expect.poll(names).toEqual(['新图层'])
  undo()
  expect(names()).toEqual(['丁', '丙', '乙'])
})
