import { beforeAll, beforeEach, expect, test } from 'vitest'
import { allAreas } from '../../../test/services/areas'
import { disturb, requests } from '../../../test/services/own-services'
import { enter, openWorkbench, press } from '../../../test/workbench'
import { openDataWindow } from '../../core/data-window'
import { $ } from '../../core/element'
import { S } from '../../core/state'
import { lonLatToMap } from '../../mapview/mercator'
import { featureLayers } from '../features/feature-layer'
import { tilesOf } from './fetch-features'
import type { Bounds } from './overpass'
import { limitBox, queryBox } from './query-box'

beforeAll(async () => {
  await openWorkbench()
  openDataWindow('online')
  enter('olBBox', 'view')
  const [x, y] = lonLatToMap(104, 30.5)
  S.view = { ...S.view, x, y, k: 0.002 }
  tick('olRiver', 'olRoad')
})
beforeEach(() => disturb({}))

const isBusy = () => $('loading').classList.contains('show')
const status = () => $('olStat').textContent
const tick = (...kinds: string[]) => {
  for (const box of $('onlineSec').querySelectorAll<HTMLInputElement>('.ol-kinds input')) {
    enter(box.id, kinds.includes(box.id))
  }
}

/** Presses the button and waits until the window is free. */
async function load() {
  press('btnOlFetch')
  await expect.poll(isBusy, { timeout: 9000 }).toBe(false)
  return featureLayers().at(-1)
}

/** What was asked about tiles, without the questions whether a server knows the country. */
const questions = async () =>
  (await requests('interpreter')).filter(({ body }) => !/timeout%3A12/.test(body))

/** By these numbers a question is about one of these tiles. */
const about = (tiles: Bounds[]) =>
  tiles.map(({ s, w }) => `\\(${s.toFixed(5)},${w.toFixed(5)}`).join('|')

test.each([
  ['a server without data of the country', { only: 'features[12]', json: { elements: [] } }],
  ['one that ran out of time', { only: 'features1', json: { elements: [], remark: 'timed out' } }],
  ['one that takes two requests at a time', { only: 'features1', atOnce: 2, delay: 60 }],
  ['the login page of the network', { only: 'features2', page: true }],
])('%s does not stand in the way of the others', async (_, faults) => {
  await disturb(faults)
  // Another region each time: what was fetched lately is not asked for again.
  S.view = { ...S.view, x: S.view.x + 90_000 }
  const layer = await load()
  expect(status()).toContain('已新建图层')
  expect(status()).not.toContain('已跳过')
  expect(layer!.feat.items.length).toBeGreaterThan(50)
})

test('what is ticked comes as one layer; missing tiles are told, and only they are asked for again', async () => {
  S.view = { ...S.view, x: S.view.x + 90_000 }
  const box = queryBox('view')!
  const tiles = tilesOf(limitBox(box, 60))
  expect(tiles).toHaveLength(9)
  await disturb({ about: about([tiles[2], tiles[7]]), status: 504 })
  const first = await load()
  expect(status()).toContain('2 块节点超时，已跳过')
  await disturb({})
  const whole = await load()
  const asked = new Set((await questions()).map(({ body }) => body))
  expect(asked.size).toBe(2)
  expect(status()).not.toContain('已跳过')
  expect(whole!.feat.items.length).toBeGreaterThan(first!.feat.items.length)
})

test('cancelling frees the window at once, and nothing comes later', async () => {
  await disturb({ delay: 700 })
  S.view = { ...S.view, x: S.view.x + 90_000 }
  const count = S.layers.length
  press('btnOlFetch')
  await expect.poll(isBusy).toBe(true)
  press('loadCancel')
  await expect.poll(isBusy, { timeout: 200 }).toBe(false)
  expect(status()).toContain('已取消拉取')
  await new Promise((resolve) => setTimeout(resolve, 900))
  expect(S.layers).toHaveLength(count)
})

test('without a network it says so', async () => {
  await disturb({ body: 'cut' })
  S.view = { ...S.view, x: S.view.x + 90_000 }
  await load()
  expect(status()).toMatch(/拉取失败：网络不通/)
})

const county = allAreas().find(({ level }) => level === 'district')!

test.each([
  ['四川省', 9, '行政区边界 四川省'],
  ['台湾省', 1, '行政区边界 台湾省'],
  [`${county.name}（${county.code}）`, 1, `行政区边界 ${county.name}`],
])(
  'the border of %s comes with its parts, or alone when it has none',
  async (name, count, title) => {
    await disturb({ only: '710000_full', status: 404 })
    tick('olBound')
    enter('olArea', name)
    const layer = await load()
    expect([layer!.name, layer!.feat.items.length]).toEqual([title, count])
  },
)

test('a table with commas in names, as Chinese spreadsheets save it, becomes points', async () => {
  const gbk = [0xc3, 0xfb, 0xb3, 0xc6]
  const rest = ',lon,lat,type\n"A, B",104.5,30.5,x\nfar,4500000,300000,x\n,,,\n'
  const file = new File([new Uint8Array([...gbk, ...new TextEncoder().encode(rest)])], 'shops.csv')
  const files = new DataTransfer()
  files.items.add(file)
  const chooser = $<HTMLInputElement>('olPoiInput')
  chooser.files = files.files
  chooser.dispatchEvent(new Event('change'))
  await expect.poll(() => featureLayers().at(-1)!.name).toBe('点数据 shops')
  const { items } = featureLayers().at(-1)!.feat
  expect(items).toEqual([{ kind: 'poi', t: 'point', name: 'A, B', coords: [104.5, 30.5] }])
})
