/*
 * Drives the border panel by its controls in one workbench, then compares its lists, badge, rows
 * and drawn paths with what was asked for. The tests build on each other: the province chosen in
 * one is what a later press on `bcLoad` loads, and `bcStack` stays checked. Those that load
 * borders therefore end with `bcClear`, and new tests must keep to this order.
 */
import { beforeAll, expect, test } from 'vitest'
import { load, ridge } from '../../../test/ridge'
import { disturb, requests } from '../../../test/services/own-services'
import { enter, openWorkbench, press } from '../../../test/workbench'
import { openDataWindow } from '../../core/joints/data-window'
import { $ } from '../../core/markup/element'
import { S } from '../../core/state/state'
import { correctDatum } from '../../mapview/tools/datum'
import { draw2d } from '../../mapview/view/frame'
import { demToScreen, lonLatToView } from '../../mapview/view/view'
import { geomRings } from '../../terrain/online/online-areas'
import { placeJump, placeQuery } from '../place-search'
import { addBorders, borderSets } from './sets'

beforeAll(openWorkbench)

const options = (id: string) => $<HTMLSelectElement>(id).options.length
const badge = () => $('bcBadge').textContent

test('lists load with their window, again after a failure, and for the newest choice only', async () => {
  // Only the parts of the first province fail. The list of provinces is there by then, so opening
  // the window again takes the path of `askAgain`.
  await disturb({ only: '110000_full', status: 503 })
  openDataWindow('boundary')
  await expect.poll(badge).toBe('省数据不可用')
  await disturb({})
  openDataWindow('boundary')
  // Heads count as options: provinces have none, cities only theirs, and districts one before nine
  // areas, which makes 10.
  await expect
    .poll(() => [options('bcProv'), options('bcCity'), options('bcDist'), badge()])
    .toEqual([34, 1, 10, '已选 北京市'])

  await disturb({ only: '510000_full', delay: 300 })
  enter('bcProv', '510000')
  enter('bcProv', '320000')
  await expect.poll(badge).toBe('已选 江苏省')
  const cities = $('bcCity').textContent
  // Outlasts the delay of 300 ms, so the answer for the province chosen first has come and must
  // have been dropped.
  await new Promise((resolve) => setTimeout(resolve, 400))
  expect($('bcCity').textContent).toBe(cities)
})

test('borders are stacked, hidden and removed in rows below the layers', async () => {
  press('bcLoad')
  await expect.poll(badge).toBe('1 层边界')
  enter('bcStack', true)
  enter('bcFind', '四川')
  press('bcFindGo')
  // Finding a province only selects it in the list, and that after an await. A press on `bcLoad`
  // before this badge would load the former choice again.
  await expect.poll(badge).toContain('已定位到 四川省')
  press('bcLoad')
  await expect.poll(() => $('boundG').childElementCount).toBe(2)
  const names = [...$('bcRows').querySelectorAll('b')].map((name) => name.textContent)
  expect(names).toEqual(['江苏省', '四川省'])
  press($('bcRows').querySelector('input')!)
  expect($('boundG').childElementCount).toBe(1)
  press('bcClear')
  expect([$('bcGroup').hidden, $('boundG').childElementCount, badge()]).toEqual([true, 0, '未加载'])
})

test('the same borders stand there once, and others only when they are to stay', () => {
  const load = (label: string, keepsOthers: boolean) => {
    // The key is the first character, so 甲二 has the key of 甲 and takes its place in front of 乙
    // instead of joining at the end.
    addBorders({ key: label[0], label, areas: [], isShown: true }, keepsOthers)
    return borderSets.map((set) => set.label).join()
  }
  const loaded = [load('甲', false), load('乙', true), load('甲二', true), load('丙', false)]
  expect(loaded).toEqual(['甲', '甲,乙', '甲二,乙', '丙'])
  press('bcClear')
})

test('borders are shown whole, and look as their window says', async () => {
  enter('bcFind', '四川')
  press('bcFindGo')
  await expect.poll(badge).toContain('已定位到 四川省')
  press('bcLoad')
  await expect.poll(badge).toBe('1 层边界')
  const path = $('boundG').querySelector('path')!
  const [land, stage] = [path, $('cv2d')].map((part) => part.getBoundingClientRect())
  // Only the larger share tells how well the borders fit, as their shape differs from that of the
  // stage. Below 1 nothing is cut off.
  const shares = [land.width / stage.width, land.height / stage.height]
  expect(Math.max(...shares)).toBeGreaterThan(0.7)
  expect(Math.max(...shares)).toBeLessThan(1)
  expect(Math.abs(land.x + land.width / 2 - stage.x - stage.width / 2)).toBeLessThan(3)
  expect(Math.abs(land.y + land.height / 2 - stage.y - stage.height / 2)).toBeLessThan(3)
  const look = () => {
    const { stroke, fill, strokeWidth, strokeDasharray } = getComputedStyle(path)
    return [stroke, fill, Number.parseFloat(strokeWidth), strokeDasharray !== 'none']
  }
  const [, , width] = look()
  enter('bcColor', '#102030')
  enter('bcFill', '#405060')
  enter('bcWidth', '2.4')
  enter('bcDash', '1')
  // The width is compared with the one drawn before, not with 2.4 itself. `path` was looked up
  // once, so this also needs a redraw to keep the element: one taken out of the page has no
  // computed style.
  expect(look()).toEqual(['rgb(16, 32, 48)', 'rgb(64, 80, 96)', 2 * Number(width), true])
  press('bcClear')
})

/** Pixels between the place where the first corner of the borders is drawn and where it belongs. */
function offBy(): number {
  const path = $('boundG').querySelector('path')!
  // Takes the first corner from the path data: "M3 4L5 6" gives x = 3 and y = 4.
  const [x, y] = path.getAttribute('d')!.slice(1).split(/[ L]/).map(Number)
  const drawn = new DOMPoint(x, y).matrixTransform(path.getCTM()!)
  const place = demToScreen(...lonLatToView(...geomRings(borderSets[0].areas[0].geom)[0][0])!)
  return Math.hypot(drawn.x - place[0], drawn.y - place[1])
}

test('borders lie on their ground, whatever terrain comes and however it is moved', async () => {
  press('bcLoad')
  await expect.poll(badge).toBe('1 层边界')
  expect(offBy()).toBeLessThan(1)
  // The borders aren't loaded again from here on: the same set has to follow new terrain, the
  // corrected datum and the changed view.
  await load(ridge())
  expect(offBy()).toBeLessThan(1)
  correctDatum(S.layers[S.cur])
  draw2d()
  expect(offBy()).toBeLessThan(1)
  S.view = { ...S.view, k: 5 * S.view.k }
  draw2d()
  expect(offBy()).toBeLessThan(1)
  press('bcClear')
})

test('places are asked for in Chinese alone, and shown', async () => {
  const { features = [] } = await placeQuery('北京市')
  const [asked] = await requests('/api/?')
  expect([asked.address, asked.headers['accept-language']]).toEqual([
    `/api/?limit=6&q=${encodeURIComponent('北京市')}`,
    'zh-CN',
  ])
  // An empty answer fails here, since there is no first feature to read.
  const [lon, lat] = features[0].geometry!.coordinates!
  placeJump(lon, lat, '北京市')
  expect([S.view.x, S.view.y]).toEqual(lonLatToView(lon, lat))
  expect($('gScreen').textContent).toContain('北京市')
})
