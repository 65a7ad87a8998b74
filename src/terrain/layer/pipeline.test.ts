/*
 * Types into the panel, presses its buttons and loads terrains in one opened workbench, then
 * compares the state `S`, the panel's texts and the toast with what a run should leave behind. The
 * tests share that workbench and lean on each other's order: layers, settings and the current
 * layer stay as the test before left them. An interval of 100 m, for example, is put back by one
 * test and expected by the next ones. Runs end later than the input that starts them, so results
 * are awaited or polled before they are read.
 */
import { beforeAll, expect, test } from 'vitest'
import { enter, idle, openWorkbench } from '../../../test/workbench'
import { putSettings, showSettings } from '../../core/input/panels'
import { $ } from '../../core/markup/element'
import { DEM } from '../../core/state/dem'
import { newLayer } from '../../core/state/layers'
import { S } from '../../core/state/state'
import { genTerrain } from '../files/sample-terrain'
import { computeTerrain, recompute } from './pipeline'
import { setDEM } from './set-dem'

beforeAll(openWorkbench)

const interval = () => $<HTMLInputElement>('ctInterval').value

test('the sample terrain has the heights and the lines that it promises', async () => {
  setDEM(genTerrain('mountain'))
  // `setDEM` starts a run without handing out its promise. This second run overtakes that one, and
  // once it has settled the terrain has landed.
  await recompute()
  const { dem, work, contours } = S
  expect([dem!.cols, dem!.rows, dem!.cellSize]).toEqual([512, 512, 30])
  expect(work!.min).toBeCloseTo(316.55, 1)
  expect(work!.max).toBeCloseTo(1496.12, 1)
  expect(contours!.interval).toBe(50)
  // Levels without any segment are left out. Between 316.55 and 1496.12 m the multiples of 50 go
  // from 350 to 1450, which makes (1450 - 350) / 50 + 1 = 23.
  const live = contours!.levels.filter((level) => level.seg.length)
  expect([live.length, live[0].elev, live.at(-1)!.elev]).toEqual([23, 350, 1450])
  expect(S.baseCanvas!.width).toBe(512)
  const { xll, xur, yll, yur } = dem!.geoInfo()!
  const middle = [(xll + xur) / 2, (yll + yur) / 2]
  expect(middle).toEqual([expect.closeTo(119.42), expect.closeTo(30.96)])
  // Degrees become kilometres at 111.32 km each, and those of longitude shrink by the cosine of
  // the latitude: 0.5404 radians are 30.96°. Both sides must give 512 cells × 30 m = 15.36 km.
  expect([(xur - xll) * Math.cos(0.5404), yur - yll].map((side) => 111.32 * side)).toEqual([
    expect.closeTo(15.36, 1),
    expect.closeTo(15.36, 1),
  ])
})

test('the panel tells how many lines there are, and offers fewer only where they are dense', () => {
  expect($('ctStat').textContent).toMatch(/等高距 50 m · 共 23 条.*高程范围 350 ~ 1,4[59]0/)
  expect([$('ctBadge').textContent, $('ctDenseRow').hidden]).toEqual(['23 条', true])
})

// Nothing is awaited between the two entries. A run that finds a newer one noted for its layer
// returns without landing, so 20 m must not replace 100 m afterwards.
test('of two quick changes the last one counts, on the map and in the panel', async () => {
  enter('ctInterval', '20')
  enter('ctInterval', '100')
  await expect.poll(() => S.contours!.interval).toBe(100)
  expect(interval()).toBe('100')
})

test('a press makes dense lines fewer', async () => {
  $('btnCtCoarsen').click()
  await expect.poll(() => S.contours!.interval).toBe(200)
  expect([interval(), $('toast').textContent]).toEqual(['200', expect.stringContaining('200 m')])
  // Puts back the 100 m that the next tests expect. That run isn't awaited here, which is why the
  // next test begins with `idle`.
  enter('ctInterval', '100')
})

test('an interval that is refused starts nothing, also when the button is pressed for it', async () => {
  await idle()
  // The events come in the order of a real press: pointer down, change of the box, click. The
  // value is set before the first of them, so the button already meets the refused 0 at pointer
  // down.
  const button = $('btnCtIntervalOk')
  $<HTMLInputElement>('ctInterval').value = '0'
  button.dispatchEvent(new PointerEvent('pointerdown'))
  // The press takes the focus from the box, which tells of its change before the click.
  enter('ctInterval', '0')
  button.click()
  expect($('toast').textContent).toBe('等高距必须是正数')
  expect($('loading').classList.contains('show')).toBe(false)
  expect(S.contours!.interval).toBe(100)
})

// A base of 900 is fine while the top is empty; only the top of 600 makes the range impossible.
// Lowering the base to 400 mends it, and both ends then carry a line of their own.
test('lines that end below their beginning are refused', async () => {
  enter('ctBase', '900')
  enter('ctTop', '600')
  await idle()
  expect($('toast').textContent).toBe('终止高程必须大于起始高程')
  expect($('ctStat').textContent).toBe('无可绘制的等高线')
  enter('ctBase', '400')
  await idle()
  const { levels } = S.contours!
  expect([levels[0].elev, levels.at(-1)!.elev]).toEqual([400, 600])
  // Empty boxes mean no limits, so the later tests trace the whole range of heights again.
  enter('ctBase', '')
  enter('ctTop', '')
  await idle()
})

test('a trace lands on its own layer when another one became current', async () => {
  const first = S.layers[0]
  const second = newLayer(genTerrain('mountain', 200))
  // `recompute` takes the current layer before it first waits, so the run belongs to `second`
  // although `S.cur` changes on the following lines.
  const landed = recompute(true)
  const view = { ...S.view }
  S.cur = 0
  showSettings()
  await landed
  expect(second.contours!.grid.cols).toBe(200)
  expect(first.contours!.interval).toBe(100)
  // The run was asked to fit the view, but that wish counts only while its layer is the current
  // one. Panel and view therefore stay with the first layer.
  expect([interval(), S.view]).toEqual(['100', view])

  putSettings({ ctInterval: 200 }, second)
  // `computeTerrain` neither draws nor speaks: the other layer gets its 200 m while the box keeps
  // the 100 of the current one.
  await computeTerrain(second)
  expect([second.contours!.interval, interval()]).toEqual([200, '100'])
  enter('ctWidth', '1.3')
  expect($('ctStat').textContent).toContain('本页另有 1 个图层也在画等高线（200 m）')
})

test('new terrain in an old layer inherits nothing of the old one', async () => {
  const [layer, features] = S.layers
  // With the box unchecked the terrain goes into the current layer, which is the first since the
  // test before. The second one is pinned to it, and that tie must go too.
  $<HTMLInputElement>('lyrNewOnLoad').checked = false
  Object.assign(layer, { align: { dx: 3, dy: 4 }, labHidden: { '400|1|1': true }, routes: [] })
  features.pinToId = layer.id
  setDEM(genTerrain('mountain', 100))
  await recompute()
  expect(S.dem!.cols).toBe(100)
  expect([layer.align, layer.labHidden, layer.routes, features.pinToId]).toEqual(
    Array(4).fill(undefined),
  )
})

test('what was drawn before any terrain came stays', async () => {
  $<HTMLInputElement>('lyrNewOnLoad').checked = true
  // A layer with a drawing isn't free even without a DEM, so with the box checked the terrain gets
  // a new layer at the end of the list.
  const drawing = newLayer()
  drawing.annotations.push({ type: 'text', pts: [{ x: 1, y: 1 }], color: '#d92b2b', w: 3 })
  setDEM(genTerrain('mountain', 100))
  await recompute()
  expect(drawing.annotations).toHaveLength(1)
  expect(S.layers.at(-1)!.work!.cols).toBe(100)
})

test('an interval that is too small gives way to one that the land carries, with one message', async () => {
  // An even slope that climbs 8.2 m with each column, from 0 to 811.8 m.
  const slope = Float32Array.from({ length: 10_000 }, (_, n) => 8.2 * (n % 100))
  setDEM(new DEM(100, 100, slope, { cellSize: 30, name: '坡', source: '测试数据' }))
  await idle()
  enter('ctInterval', '1')
  expect(interval()).toBe('2')
  await idle()
  expect($('toast').textContent).toContain('1 m 会生成几十万条线），已按 2 m')
  // The text is emptied so that a repeated message would show: 2 m is accepted as it is and must
  // bring none.
  $('toast').textContent = ''
  enter('ctInterval', interval())
  await idle()
  expect($('toast').textContent).toBe('')

  const [side, told] = [300, [] as (string | null)[]]
  // Hills and hollows between about 0 and 1200 m. Their lines are so many that the interval is
  // widened further than on the slope.
  const hills = Float32Array.from({ length: side * side }, (_, n) => {
    return 600 * (1 + Math.sin((n % side) / 50) * Math.sin(n / side / 50))
  })
  setDEM(new DEM(side, side, hills, { cellSize: 30, name: '丘', source: '测试数据' }))
  await idle()
  // The toast keeps only its last text, so an observer collects what appears in between. A run
  // with a typed interval that is too small must name just the final one, not each widening on the
  // way.
  const watch = new MutationObserver(() => told.push($('toast').textContent))
  watch.observe($('toast'), { childList: true, characterData: true, subtree: true })
  enter('ctInterval', '1')
  await idle()
  watch.disconnect()
  // Lines that are too many are told, with a way to have fewer.
  expect($('ctStat').textContent).toContain('线段过多')
  expect($('ctDenseRow').hidden).toBe(false)
  expect(told).toEqual(['等高距太小（1 m 会生成几十万条线），已按 5 m 计算'])
  expect(interval()).toBe('5')
})
