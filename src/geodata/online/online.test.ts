/*
 * Tests the online panel by pressing its buttons in a real workbench with test services behind it,
 * and its helpers for tiles, outlines, thinning, area names and degrees with small inputs. The
 * workbench is opened once, so ticks, the limit in km and the view pass from one test to the next,
 * and the order of the tests matters. `disturb` sets the faults of the services and has to come
 * before the press that should meet them. Most fetches first move the view, because whole tiles
 * are kept for minutes and would otherwise not be asked for again.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { allAreas } from '../../../test/services/areas'
import { disturb, requests } from '../../../test/services/own-services'
import { enter, openWorkbench, press } from '../../../test/workbench'
import { openDataWindow } from '../../core/joints/data-window'
import { $ } from '../../core/markup/element'
import { featureExtent } from '../../core/state/features'
import { S } from '../../core/state/state'
import { lonLatToMap } from '../../mapview/view/mercator'
import { demToScreen, lonLatToView, stageSize } from '../../mapview/view/view'
import { featureLayers } from '../features/feature-layer'
import { areaChoices, areasNamed } from './borders'
import { readDegrees } from './degrees'
import { sizeInKm, tilesOf } from './fetch-features'
import { type Bounds, featuresOf } from './overpass'
import { pointsFromTable } from './points'
import { limitBox, queryBox } from './query-box'
import { thinLine } from './thin'

beforeAll(async () => {
  await openWorkbench()
  openDataWindow('online')
  // Makes the view the region that is asked about, so that a test picks a new region by moving
  // `S.view`.
  enter('olBBox', 'view')
  const [x, y] = lonLatToMap(104, 30.5)
  S.view = { ...S.view, x, y, k: 0.002 }
  tick('olRiver', 'olRoad')
})
// The promise is returned, so a test begins after the faults of the last one are gone.
beforeEach(() => disturb({}))

const isBusy = () => $('loading').classList.contains('show')
const status = () => $('olStat').textContent
/**
 * Sets every box of the group: what isn't named is unticked, so no ticks are left over from an
 * earlier test.
 */
const tick = (...kinds: string[]) => {
  for (const box of $('onlineSec').querySelectorAll<HTMLInputElement>('.ol-kinds input')) {
    enter(box.id, kinds.includes(box.id))
  }
}

/** Presses the button and waits until the window is free. */
async function load() {
  // `fetchTicked` calls `showLoading` before its first wait, so the poll for the end doesn't start
  // ahead of the work.
  press('btnOlFetch')
  await expect.poll(isBusy, { timeout: 9000 }).toBe(false)
  // The topmost feature layer, which is an older one if this fetch added none. Tests that expect a
  // failure therefore look at the status instead.
  return featureLayers().at(-1)
}

/** What was asked about tiles, without the questions whether a server knows the country. */
const questions = async () =>
  (await requests('interpreter')).filter(({ body }) => !/timeout%3A12/.test(body))

/** By these numbers a question is about one of these tiles. */
const about = (tiles: Bounds[]) =>
  tiles.map(({ s, w }) => `\\(${s.toFixed(5)},${w.toFixed(5)}`).join('|')

// An empty answer from a server not known to have data proves nothing, an answer with a remark
// counts as cut off, and a page that isn't JSON is refused. In each case another server has to
// supply the whole answer. The pattern `features[12]` strikes two servers at once.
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
  // These words would appear if even one tile had failed or been cut off.
  expect(status()).not.toContain('已跳过')
  expect(layer!.feat.items.length).toBeGreaterThan(50)
  // A river and a road are ticked, which are of two categories.
  expect(layer!.name).toMatch(/^在线要素 /)
})

test('what is ticked comes as one layer; missing tiles are told, and only they are asked for again', async () => {
  S.view = { ...S.view, x: S.view.x + 90_000 }
  const box = queryBox('view')!
  // The view is larger than the limit, so 60 by 60 km are left: 60 / 28 rounds up to 3 tiles each
  // way.
  const tiles = tilesOf(limitBox(box, 60))
  expect(tiles).toHaveLength(9)
  // Counted from the south-west, row by row, these are the eastern tile of the first row and the
  // middle one of the third. Every server refuses them, so asking the next pair doesn't help.
  await disturb({ about: about([tiles[2], tiles[7]]), status: 504 })
  const first = await load()
  expect(status()).toContain('2 块节点超时，已跳过')
  expect(status()).toContain('已按上限裁剪')
  await disturb({})
  // The view has not moved: seven tiles come from what was kept, and the two that failed are asked
  // for again.
  const whole = await load()
  // A question goes to two servers at once with the same body, so bodies are counted once.
  const asked = new Set((await questions()).map(({ body }) => body))
  expect(asked.size).toBe(2)
  expect(status()).not.toContain('已跳过')
  expect(whole!.feat.items.length).toBeGreaterThan(first!.feat.items.length)
})

test('a region is asked for in tiles without gaps, and one that is too large about its middle', () => {
  const region = { w: 104, s: 30, e: 104.6, n: 30.3 }
  const tiles = tilesOf(region)
  // 58 km by 33 km.
  expect(tiles).toHaveLength(6)
  const edges = (side: keyof Bounds) => [...new Set(tiles.map((tile) => tile[side].toFixed(3)))]
  // Each eastern edge is the western edge of the next column, so neither gaps nor overlaps are
  // left. The same holds for the rows below.
  expect([edges('w'), edges('e')]).toEqual([
    ['104.000', '104.200', '104.400'],
    ['104.200', '104.400', '104.600'],
  ])
  expect([edges('s'), edges('n')]).toEqual([
    ['30.000', '30.150'],
    ['30.150', '30.300'],
  ])
  const { isCut, ...cut } = limitBox(region, 40)
  const [across, down] = sizeInKm(cut)
  // Only the side that is too long is cut: 58 km become 40, while 33.2 km stay.
  expect([isCut, across, down]).toEqual([true, expect.closeTo(40, 1), expect.closeTo(33.2, 1)])
  // The sum of two opposite edges is twice the middle: 104 + 104.6 = 208.6 before and after, so
  // the region was cut evenly on both sides.
  expect([cut.w + cut.e, cut.s + cut.n]).toEqual([expect.closeTo(208.6), expect.closeTo(60.3)])
  expect(limitBox(region, 60)).toMatchObject({ w: 104, e: 104.6, isCut: false })
  // Now the height is too much, 0.6° or about 66 km, while the width of about 29 km stays as it
  // is.
  const high = limitBox({ ...region, e: 104.3, n: 30.6 }, 40)
  expect(high).toMatchObject({ w: 104, e: expect.closeTo(104.3), isCut: true })
  expect(sizeInKm(high)[1]).toBeCloseTo(40, 1)
})

test('an outline is put together from its ways, whichever way they run, without its islands', () => {
  const way = (role: string, ...places: number[][]) => ({
    type: 'way',
    role,
    geometry: places.map(([lon, lat]) => ({ lon, lat })),
  })
  // The ways are out of order, and the one without a role runs against the others. It still
  // belongs to the outline, unlike the inner ring.
  const members = [
    way('outer', [0, 0], [4, 0]),
    way('inner', [1, 1], [2, 1], [2, 2], [1, 1]),
    way('', [0, 0], [0, 3]),
    way('outer', [4, 0], [4, 3], [0, 3]),
  ]
  const tags = { natural: 'water', name: 'Lake', 'name:zh': '鏡湖', 'name:zh-Hans': '镜湖' }
  const lake = { type: 'relation', id: 7, tags, members }
  const [{ feature }, ...others] = featuresOf(lake, ['water'])
  expect(feature).toMatchObject({ kind: 'water', t: 'poly', name: '镜湖' })
  // From 0,0 along the first way, on along the last one to 0,3, then back to the start along the
  // way without a role, read backwards. The ring ends where it began.
  expect(feature.coords).toEqual([0, 0, 4, 0, 4, 3, 0, 3, 0, 0])
  expect([others, featuresOf(lake, ['wetland', 'river'])]).toEqual([[], []])
  // Neither a spring nor a way with two corners has an outline, and no relation is a river.
  const { geometry } = members[0]
  // The first way has two places only, too few for an area but enough for the river that follows
  // below.
  const none = [
    { type: 'node', tags, geometry },
    { type: 'way', tags, geometry },
    { type: 'relation', tags: { waterway: 'river' }, geometry, members },
  ]
  expect(none.flatMap((element) => featuresOf(element, ['water', 'river']))).toEqual([])
  const stream = { type: 'way', tags: { waterway: 'river', name: '小河' }, geometry }
  expect(featuresOf(stream, ['river'])).toMatchObject([{ feature: { t: 'line', name: '小河' } }])
})

test('a line with too many places keeps its ends and its bends', () => {
  // Runs level up to place 300, at 0.3, and climbs from there, so that is the one bend that
  // thinning has to keep.
  const places = Array.from({ length: 900 }, (_, n) => [n / 1000, n < 300 ? 0 : (n - 300) / 1000])
  const thin = thinLine(places.flat(), 20)
  expect(thin.length).toBeLessThanOrEqual(40)
  // Longitudes stand at even positions, and the number after one is its latitude, which is still
  // about 0 at the bend.
  const corner = thin.findIndex((value, n) => n % 2 === 0 && Math.abs(value - 0.3) < 0.002)
  expect([thin.slice(0, 2), thin.slice(-2), thin[corner + 1]]).toEqual([
    [0, 0],
    [0.899, 0.599],
    expect.closeTo(0, 2),
  ])
  // As many places as allowed are no reason to leave any out.
  expect(thinLine(places.flat(), 900)).toEqual(places.flat())
})

test('an area is found by its name, its beginning or its code, and only then chosen for the user', () => {
  const areas = [
    { name: '江苏省', adcode: '320000' },
    { name: '鼓楼区', adcode: '320106' },
    { name: '鼓楼区', adcode: '350102' },
    { name: '南京市', adcode: '320100' },
  ]
  expect(areaChoices(areas)).toEqual(['江苏省', '鼓楼区（320106）', '鼓楼区（350102）', '南京市'])
  // A full name finds both districts, and a label with its code finds one. 南京 is the beginning of
  // a name, while 南京市玄武 begins with one; a blank finds nothing instead of everything.
  const found = ['鼓楼区', '鼓楼区（350102）', '南京', '南京市玄武', ' ', '北京'].map((text) =>
    areasNamed(areas, text).map(({ adcode }) => adcode),
  )
  expect(found).toEqual([['320106', '350102'], ['350102'], ['320100'], ['320100'], [], []])
})

/** How names of waters end, by what they are. */
const WATERS = {
  olRiver: ['江', '溪'],
  olWater: ['水库', '湖'],
  olWetland: ['湿地'],
  olRiverbank: ['江'],
}

test('each water comes as what it is, and alone when nothing else is ticked', async () => {
  S.view = { ...S.view, x: S.view.x + 90_000 }
  await disturb({})
  enter('olMaxKm', '100')
  const alone: string[] = []
  // The region stays the same, and the kinds alone change from one round to the next.
  for (const [id, endings] of Object.entries(WATERS)) {
    tick(id)
    const { feat, name } = (await load())!
    expect(name).toMatch(/^水系 /)
    const { items } = feat
    // A name with an unexpected ending stays whole and so shows up in the comparison. The endings
    // above are listed in the order in which `sort` puts them.
    const names = items.map(({ name }) => endings.find((ending) => name!.endsWith(ending)) ?? name)
    expect([...new Set(names)].sort()).toEqual(endings)
    const { kind } = $(id).dataset
    expect(items.filter((item) => item.kind !== kind)).toEqual([])
    alone.push(...items.map((item) => JSON.stringify(item)))
  }
  tick(...Object.keys(WATERS))
  const all = (await load())!.feat.items.map((item) => JSON.stringify(item))
  // What reaches into several tiles, or is asked for under several kinds, must come once.
  expect(new Set(all).size).toBe(all.length)
  // Together the kinds bring exactly what they brought one by one: nothing is lost, and nothing
  // changes its kind.
  expect(all.sort()).toEqual(alone.sort())
  // Their operators want to know which website asks, but not more.
  const sites = new Set((await questions()).map(({ headers }) => headers.referer))
  expect([...sites]).toEqual([`${location.origin}/`])
  // Later tests count on the limit and the ticks that stood before.
  enter('olMaxKm', '60')
  tick('olRiver', 'olRoad')
})

test('names of several scripts are written in the Chinese one', async () => {
  const { view } = S
  const [x, y] = lonLatToMap(87, 48.7)
  S.view = { ...view, x, y }
  const names = (await load())!.feat.items.map(({ name }) => name!)
  // Filtering leaves the offending names, so a failure shows them. A missing name is tested as the
  // word "undefined" and fails as well.
  expect(names.filter((name) => !/^\p{Script=Han}+$/u.test(name))).toEqual([])
  S.view = view
})

test('cancelling frees the window at once, and nothing comes later', async () => {
  await disturb({ delay: 700 })
  S.view = { ...S.view, x: S.view.x + 90_000 }
  const count = S.layers.length
  press('btnOlFetch')
  await expect.poll(isBusy).toBe(true)
  press('loadCancel')
  // Far less than the 700 ms that the answers take, so the window can't have been freed by their
  // arrival.
  await expect.poll(isBusy, { timeout: 200 }).toBe(false)
  expect(status()).toContain('已取消拉取')
  // Longer than the delay: an answer still on its way would have come by now and added its layer.
  await new Promise((resolve) => setTimeout(resolve, 900))
  expect(S.layers).toHaveLength(count)
})

test('without a network it says so', async () => {
  await disturb({ body: 'cut' })
  S.view = { ...S.view, x: S.view.x + 90_000 }
  await load()
  // No server was heard at all, so the first failure ends the whole fetch and its words reach the
  // status.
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
    // Set for every case but met by one: the province whose file of parts is missing has to come
    // as a single area.
    await disturb({ only: '710000_full', status: 404 })
    tick('olBound')
    enter('olArea', name)
    const layer = await load()
    // The title has the bare name even where the label with its code was typed, since it comes
    // from the area that was found.
    expect([layer!.name, layer!.feat.items.length]).toEqual([title, count])
  },
)

test('the whole country is in sight, and no line of it is named by a code', async () => {
  // 25 times closer than before: the country fits the stage only if the fetch itself changes the
  // view.
  S.view = { ...S.view, k: 0.05 }
  tick('olBound')
  enter('olArea', '中华人民共和国')
  const { feat } = (await load())!
  const { xll, yll, xur, yur } = featureExtent(feat)!
  // The north-west corner gives left and top, the south-east one right and bottom, as latitude
  // grows upwards and the screen downwards.
  const [left, top] = demToScreen(...lonLatToView(xll, yur)!)
  const [right, bottom] = demToScreen(...lonLatToView(xur, yll)!)
  const [W, H] = stageSize()
  // The smallest of the four margins is above 0, so all of them are.
  expect(Math.min(left, top, W - right, H - bottom)).toBeGreaterThan(0)
  $('btnOlAutoLabel').scrollIntoView()
  press('btnOlAutoLabel')
  const names = featureLayers()
    .at(-1)!
    .fLabels!.map(({ text }) => text)
  // A line labelled with its code would contain digits and be listed here.
  expect(names.filter((name) => !/^\p{Script=Han}+$/u.test(name))).toEqual([])
  S.view = { ...S.view, k: 0.002 }
})

test('servers that run out of time are no proof that there is nothing', async () => {
  tick('olRiver')
  // All servers are struck this time, so no better answer replaces the ones that were cut off.
  await disturb({ json: { elements: [], remark: 'timed out' } })
  S.view = { ...S.view, x: S.view.x + 90_000 }
  await load()
  expect(status()).toMatch(/超时/)
})

/** Chooses a file of points and answers what the user is told. */
async function importFile(name: string, ...parts: BlobPart[]): Promise<string> {
  const files = new DataTransfer()
  files.items.add(new File(parts, name))
  const chooser = $<HTMLInputElement>('olPoiInput')
  // Emptied first, or the poll below would take the message of an earlier import for the new one.
  $('toast').textContent = ''
  chooser.files = files.files
  // Setting `files` from a script fires no event.
  chooser.dispatchEvent(new Event('change'))
  await expect.poll(() => $('toast').textContent).not.toBe('')
  return $('toast').textContent!
}

const points = () => featureLayers().at(-1)!.feat.items

test('a table with commas in names, as Chinese spreadsheets save it, becomes points', async () => {
  // These bytes are not valid UTF-8, so the heading can only be read in the other encoding.
  const gbk = new Uint8Array([0xc3, 0xfb, 0xb3, 0xc6])
  const rest = ',lon,lat,type\n"A, B",104.5,30.5,x\nfar,4500000,300000,x\n,,,\n'
  // The comma in quotes doesn't split the name. The row in metres is off the globe and counts as
  // left out, while the row of bare commas is skipped without being counted.
  expect(await importFile('shops.csv', gbk, rest)).toMatch(/已导入 1 个点.*另有 1 处/)
  expect(featureLayers().at(-1)!.name).toBe('点数据 shops')
  expect(points()).toEqual([{ kind: 'poi', t: 'point', name: 'A, B', coords: [104.5, 30.5] }])
})

// Minutes count as sixtieths and seconds as 3600ths: 116 + 58/60 + 40/3600 = 116.97778. Minutes
// and seconds stay below 60, and a fraction may stand in the last part only. A direction is given
// once, not together with a sign, and has to suit the axis. Any other words make the text
// unreadable, which is better than a place that is slightly wrong.
test.each<[string, number | undefined, ('lon' | 'lat')?]>([
  ['116°58′40″', 116.97778],
  ['116º 58’ 40.5”', 116.97792],
  ['116 58 40', 116.97778],
  ['116：58．5', 116.975],
  ['东经118度3分', 118.05],
  ['E117.104', 117.104],
  ['117.104°e', 117.104],
  ["70° 30' W", -70.5],
  ['西经70度', -70],
  ['－70.5', -70.5],
  ['1.165E+02', 116.5],
  ['116°58′40″左右', undefined],
  ['116°78′', undefined],
  ['116.5°30′', undefined],
  ['116°60′', undefined],
  ['116°58′60″', undefined],
  ['116°58.5′40″', undefined],
  ['东经116度E', undefined],
  ['-70°W', undefined],
  ['北纬30度', undefined],
  ['北纬30度', 30, 'lat'],
  ['30°30′S', -30.5, 'lat'],
  ['南纬30度', -30, 'lat'],
  ['东经30度', undefined, 'lat'],
  ['约116', undefined],
  ['', undefined],
])('"%s" is %s', (text, degrees, axis = 'lon') => {
  const read = readDegrees(text, axis)
  if (degrees === undefined) expect(read).toBeUndefined()
  else expect(read).toBeCloseTo(degrees, 4)
})

test('places of a table lie on the globe, as what their kind says, and one slip exchanges no columns', () => {
  // The pole at -180, -90 is just within range, while 90.5 and 361 are beyond it. The last row
  // looks exchanged, but 87.6 is a possible latitude, so it is kept.
  const rows = [
    '一中,104.5,30.5,中学',
    '极点,-180,-90,',
    '云,10,90.5,',
    '远,361,10,',
    '乌市,43.8,87.6,商店',
  ]
  const read = (head: string) => pointsFromTable([head, ...rows].join('\n'))
  const { features, ...told } = read('名称,经度,纬度,类型')!
  expect(features.map(({ name, kind }) => `${name} ${kind}`)).toEqual([
    '一中 school',
    '极点 poi',
    '乌市 shop',
  ])
  expect(told).toEqual({ leftOut: 2, areSwapped: false })
  // Without a column for either coordinate there is no table of points, which is different from a
  // table without usable rows.
  expect([read('名称,经度,高,类型'), read('名称,长,纬度,类型')]).toEqual([undefined, undefined])
})

test('a field trip in degrees and minutes lies where it was, and doubts are told', async () => {
  // 104度30分 is 104.5. The second row has the letter O in place of a zero and must be left out, not
  // guessed.
  const trip = '名称,经度(°),北纬\n渡口,104度30分,30°30′\n山顶,104度3O分,30°31′\n'
  expect(await importFile('考察.csv', trip)).toMatch(/已导入 1 个点.*另有 1 处经纬度无法识别/)
  expect(points()[0].coords).toEqual([104.5, 30.5])
  // A latitude of 116.4 is impossible and fits once the columns are exchanged. The other row
  // passes as it stands, so the user is warned instead of silently getting a wrong place.
  const swapped = 'name,lon,lat\n乌鲁木齐,43.8,87.6\n北京,39.9,116.4\n'
  expect(await importFile('城市.csv', swapped)).toMatch(/填反/)
  expect(await importFile('城市.xlsx', 'PK\u0003\u0004')).toMatch(/另存为 CSV/)
  const old = new Uint8Array([0xd0, 0xcf, 0x11, 0xe0])
  expect(await importFile('城市.xls', old)).toMatch(/另存为 CSV/)
  // Begins with P like a workbook, but the second byte differs, and both have to match.
  expect(await importFile('places.csv', 'Place name,lon,lat\n渡口,104.5,30.5\n')).toMatch(
    /已导入 1 个点/,
  )
  expect(await importFile('坏.geojson', '{"type": ')).toMatch(/不是完整的 JSON/)
  const place = (type: string, coordinates: unknown, name: string) => ({
    type: 'Feature',
    properties: { name },
    geometry: { type, coordinates },
  })
  const stops = [[104.6, 30.6], [104.7, 30.8]] // biome-ignore format: pairs
  const features = [place('Point', [104.5, 30.5], '渡口'), place('MultiPoint', stops, '车站')]
  // The name says text, so the opening bracket has to give the format away. One point and a group
  // of two make three, and both of the group carry its name.
  const json = JSON.stringify({ type: 'FeatureCollection', features })
  expect(await importFile('考察.txt', json)).toMatch(/已导入 3 个点/)
  expect(points().map(({ name, coords }) => [name, ...coords])).toEqual([
    ['渡口', 104.5, 30.5],
    ['车站', 104.6, 30.6],
    ['车站', 104.7, 30.8],
  ])
})
