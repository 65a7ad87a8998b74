/*
 * Plays the atlas as a user does, in a real browser: it presses topics, ticks, names and provinces
 * in the opened workbench, then reads texts, boxes and colours back from the drawn SVG, the legend
 * and the title. What is expected comes from `CN_ATLAS`, from the projection or from tables beside
 * the tests. The workbench is opened once, and the atlas is shown and reset before each test.
 * Layer settings and the window size are shared, so tests that set them directly put them back or
 * end in a known state.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { asked, disturb } from '../../../test/services/own-services'
import {
  doublePress,
  drag,
  finger,
  idle,
  isOnTop,
  key,
  openWorkbench,
  press,
} from '../../../test/workbench'
import { clamp } from '../../core/basics/numbers'
import { runCommand } from '../../core/joints/commands'
import { h } from '../../core/markup/element'
import { S } from '../../core/state/state'
import { setView } from '../../mapview/hand/tools'
import { genTerrain } from '../../terrain/files/sample-terrain'
import { setDEM } from '../../terrain/layer/set-dem'
import { tolAtlas } from './atlas'
import { CN_ATLAS } from './base-data'
import { albers } from './projection'

const $ = (selector: string) => document.querySelector<HTMLElement>(selector)!
const topic = (name: string) => press($(`[data-topic=${name}]`))

/**
 * Clicks only when the tick differs from what is wanted, so it can be called in any state. The
 * real click matters: a tick set by hand is kept when the topic changes.
 */
function tickNames(on = true) {
  const tick = $('#asLayers .as-group:last-child label:last-child input') as HTMLInputElement
  if (tick.checked !== on) tick.click()
}

/** All that is written on the map, with its place on the screen. */
function writing() {
  const texts = [...document.querySelectorAll<SVGTextElement>('#atlasSvg text')]
  return texts.map((text) => ({
    text: text.textContent ?? '',
    isProvince: text.matches('.al-name'),
    isTurned: !!text.closest('[transform]'),
    box: text.getBoundingClientRect(),
  }))
}

/** Names that lie over each other. The box of a text is higher than its letters. */
function clashes(): string[] {
  // Turned texts are left out, since the upright box around slanted letters is much larger than
  // the letters and would report clashes that nobody sees.
  const letters = writing()
    .filter(({ isTurned }) => !isTurned)
    .map(({ text, box: { left, right, top, height } }) => {
      // Cuts a quarter off the top and a fifth off the bottom: a box 20 px high that starts at 100
      // counts from 105 to 116.
      return { text, left, right, top: top + 0.25 * height, bottom: top + 0.8 * height }
    })
  // Compares each pair once, as the second name is sought only after the first. The comparisons
  // are strict, so boxes that just touch don't clash. The pairs come back as words, so that a
  // failure names them.
  return letters.flatMap((one, at) =>
    letters
      .slice(at + 1)
      .filter((two) => one.left < two.right && two.left < one.right)
      .filter((two) => one.top < two.bottom && two.top < one.bottom)
      .map((two) => `${one.text} ${two.text}`),
  )
}

beforeAll(openWorkbench)
// The services are set anew first, so that a failure or delay one test asked for doesn't reach the
// next one.
beforeEach(async () => {
  await disturb({})
  setView('atlas')
  tolAtlas.reset()
})

test.each([
  [1366, 768],
  [1920, 1080],
])(
  'at %i × %i every topic has all names, none over another, and the whole country',
  async (...size) => {
    await page.viewport(...size)
    for (const name of ['pop', 'climate', 'relief']) {
      topic(name)
      tickNames()
      const provinces = writing().filter(({ isProvince }) => isProvince)
      // The set counts different names, so a province that is written twice can't hide another
      // that is missing.
      expect(new Set(provinces.map(({ text }) => text)).size).toBe(34)
      expect(clashes(), name).toEqual([])
      const { top, bottom } = $('#atlasMap').getBoundingClientRect()
      // The outline is found by its path data, which must therefore reach the SVG unchanged from
      // `CN_ATLAS`.
      const country = $(`#atlasSvg [d='${CN_ATLAS.outline}']`).getBoundingClientRect()
      expect(country.top).toBeGreaterThanOrEqual(top)
      expect(country.bottom).toBeLessThanOrEqual(bottom)
    }
    // All layers over each other: the terrain group was on.
    for (const box of document.querySelectorAll<HTMLInputElement>('.as-all input:not(:checked)')) {
      // The list was taken before the first click and doesn't change, so each box is clicked once
      // although it stops matching as soon as it is checked.
      box.click()
    }
    expect(clashes()).toEqual([])
    // The tests below measure in this window size.
    await page.viewport(1366, 768)
  },
)

test('after the relief map the population map names all provinces and ten cities with their people', () => {
  const shown = () => writing().map(({ text }) => text)
  const cities = CN_ATLAS.cities.flatMap(({ n, v }) => [n, `${v} 万`])
  // Earlier tests have ticked the names by hand. Without clearing that mark the relief map would
  // keep them, and the next expectation would fail.
  Object.assign(tolAtlas.state().st, { name: true, _nameTouched: false })
  topic('relief')
  expect(shown()).not.toContain('安徽')
  topic('pop')
  expect(shown()).toEqual(expect.arrayContaining(['安徽', '台湾', ...cities]))
  // From here the tick counts as set by hand, so going to the relief and back must not bring the
  // names back, while the cities stay.
  tickNames(false)
  topic('relief')
  topic('pop')
  expect(shown()).not.toContain('安徽')
  expect(shown()).toEqual(expect.arrayContaining(cities))
  expect(clashes()).toEqual([])
  // Leaves the names ticked for the tests that follow.
  tickNames()
})

// Each row gives the topic, the layers switched on, the title after the country's name, the
// legend's bold heads joined together, and its first row. Elevation hides precipitation when both
// are on, but population and precipitation are told together.
test.each([
  ['pop', ['popOn'], '常住人口', '常住人口（万人）', '800 以下'],
  ['climate', ['band'], '年降水量', '年降水量（毫米）', '1600 以上'],
  ['climate', ['band', 'elev'], '地形地势', '高度（米）', '5000 以上'],
  [
    'pop',
    ['popOn', 'band'],
    '常住人口与年降水量',
    '常住人口（万人）叠加 · 年降水量（毫米）',
    '800 以下',
  ],
  ['pop', ['hui'], '省级行政区', '', '胡焕庸线'],
] as const)(
  'on the map of %s with %j title and legend tell what is seen',
  (name, keys, title, heads, first) => {
    const { st } = tolAtlas.state()
    // A deep copy, because `topicOn` is an object inside the settings and a shallow copy would
    // share it.
    const before = structuredClone(st)
    topic(name)
    Object.assign(st, { popOn: false, hui: false, band: false, iso: false, elev: false })
    // With all topics on, the layer keys alone decide what is seen.
    st.topicOn = { pop: true, climate: true, relief: true }
    for (const key of keys) st[key] = true
    // The settings were written directly, past the ticks, so the map has to be painted by hand.
    tolAtlas.paint()
    expect($('#asTitle b').textContent).toBe(`中国 · ${title}`)
    const told = [...document.querySelectorAll('#asLegend b')].map(({ textContent }) => textContent)
    expect([told.join(''), $('#asLegend div').textContent]).toEqual([heads, first])
    // Writes the old values into the same object, since the atlas goes on reading that one.
    Object.assign(st, before)
  },
)

test('the scale is that of the screen, also after it has changed', async () => {
  // Reads the number before 万, that is, in ten thousands: "1 : 2,500 万" gives 2500. One comma is
  // removed, enough for values below a million.
  const told = () =>
    Number(
      $('#asZoom')
        .textContent!.match(/1 : ([\d,]+) 万/)![1]
        .replace(',', ''),
    )
  const real = () => {
    const country = $(`#atlasSvg [d='${CN_ATLAS.outline}']`) as unknown as SVGPathElement
    // `getBBox` measures in the map's own kilometres, whatever the zoom. They become metres, then
    // ten thousands, to match the unit that is told.
    const metres = (1000 * country.getBBox().width) / 1e4
    // CSS counts 96 px to an inch of 0.0254 m. A country 5,000 km wide on 960 px gives 500 /
    // 0.254, about 1 : 1,969 万.
    return metres / ((country.getBoundingClientRect().width / 96) * 0.0254)
  }
  expect(Math.abs(told() / real() - 1)).toBeLessThan(0.05)
  await page.viewport(1920, 1080)
  // Polls, since the atlas may learn of the new window size only after the viewport call has
  // returned.
  await expect.poll(() => Math.abs(told() / real() - 1)).toBeLessThan(0.05)
  await page.viewport(1366, 768)
})

test('the atlas goes with the hand, and stays where it is zoomed', () => {
  const map = $('#atlasSvg') as unknown as SVGSVGElement
  const { left, top, width, height } = map.getBoundingClientRect()
  // Two points on the screen: one at 40 % of the width and 50 % of the height, the other at 55 %
  // and 65 %.
  const [from, to] = [0.4, 0.55].map((part) => ({
    x: left + part * width,
    y: top + (part + 0.1) * height,
  }))
  // Turns a screen point into kilometres on the map. The matrix is read at each call, so the same
  // point gives another place once the map has moved.
  const onMap = ({ x, y }: typeof from) =>
    new DOMPoint(x, y).matrixTransform(map.getScreenCTM()!.inverse())
  // Taken before the drag. From then on this place should lie under `to`, and `kilometres` tells
  // by how much it misses.
  const place = onMap(from)
  const kilometres = () => Math.hypot(onMap(to).x - place.x, onMap(to).y - place.y)
  const size = () => map.getScreenCTM()!.a
  // Goes down first and then across, so the map must follow the whole way and not just one step.
  drag([from, { x: from.x, y: to.y }, to])
  expect(kilometres()).toBeLessThan(9)
  const before = size()
  const turn = { clientX: to.x, clientY: to.y, deltaY: -100, cancelable: true }
  map.dispatchEvent(new WheelEvent('wheel', turn))
  expect(size()).toBeGreaterThan(before)
  // Zooming with the wheel keeps the place under the pointer where it is.
  expect(kilometres()).toBeLessThan(9)
  press('asZoomOut')
  // Compared with the size before the wheel was turned, so one press of the button must take back
  // more than one turn of the wheel gave.
  expect(size()).toBeLessThan(before)
})

/** Words on the map of each topic, of which one stands further west, and one further south. */
test.each([
  ['pop', ['腾冲', '黑河'], ['腾冲', '黑河']],
  ['pop', ['成都', '上海'], ['广州', '北京']],
  ['climate', ['新疆', '山东'], ['1600', '200']],
  ['relief', ['第一级阶梯', '第二级阶梯', '第三级阶梯'], ['第三级阶梯', '第二级阶梯']],
  ['relief', ['天山', '祁连山', '大兴安岭'], ['横断山', '昆仑山', '天山']],
])(
  'on the map of %s %j stand from west to east, and %j from south to north',
  (name, across, up) => {
    topic(name)
    tickNames()
    const places = Object.fromEntries(writing().map(({ text, box }) => [text, box]))
    // Strictly rising, so two words at the same place fail. The first value has none before it and
    // passes.
    const isSorted = (values: number[]) => values.every((value, n) => !n || value > values[n - 1])
    expect(isSorted(across.map((text) => places[text].x))).toBe(true)
    // Screen y grows downwards. Negated, it rises from south to north, the order in which the
    // words are listed.
    expect(isSorted(up.map((text) => -places[text].y))).toBe(true)
  },
)

/** Places whose values every atlas has. */
test.each([
  [
    'relief',
    { 拉萨: [91.1, 29.7], 武汉: [114.3, 30.6], 呼和浩特: [111.7, 40.8] },
    ['3000 – 5000', '0 – 200', '1000 – 2000'],
  ],
  [
    'climate',
    { 广州: [113.3, 23.2], 成都: [104.1, 30.7], 若羌: [88.2, 39] },
    ['1600 以上', '800 – 1600', '50 以下'],
  ],
  [
    'pop',
    { 广东: [113.3, 23.2], 西藏: [88, 31], 安徽: [117, 32] },
    ['8500 以上', '800 以下', '6000 – 8500'],
  ],
])('on the map of %s %j lie in the colours of their classes', async (name, places, classes) => {
  topic(name)
  // Precipitation and elevation are drawn as pictures, whose colours can only be read from pixels.
  // The population map has no picture, and there the province's fill is read.
  const picture = h('canvas', { width: 900, height: 1000 }).getContext('2d')!
  const image = document.querySelector<SVGImageElement>('#atlasSvg image')
  if (image) {
    const raster = h('img', { src: image.href.baseVal })
    // Without waiting for the decoding, the canvas could stay empty and every pixel would read as
    // black.
    await raster.decode()
    picture.drawImage(raster, 0, 0, 900, 1000)
  }
  const rows = [...$('#asLegend').querySelectorAll('div')]
  const told = Object.values(places).map(([lon, lat]) => {
    // The point is in kilometres of the map. Its share of the picture's box gives the pixel: if
    // the box is `BAND_RECT`, Beijing at (954, -610) falls on about (628, 323) of 900 × 1000.
    const at = new DOMPoint(...albers(lon, lat))
    let colour = ''
    if (image) {
      const { x, y, width, height } = image.getBBox()
      const { data } = picture.getImageData(
        (900 * (at.x - x)) / width,
        (1000 * (at.y - y)) / height,
        1,
        1,
      )
      // Written just as the browser writes `backgroundColor`, since the two are compared as
      // strings.
      colour = `rgb(${[...data.slice(0, 3)].join(', ')})`
    } else {
      const provinces = [...document.querySelectorAll<SVGPathElement>('#atlasSvg .al-p')]
      colour = getComputedStyle(provinces.find((province) => province.isPointInFill(at))!).fill
    }
    const row = rows.find((row) => row.querySelector('i')?.style.backgroundColor === colour)
    // A colour that is in no legend row is returned itself, so that a failure shows it.
    return row?.textContent ?? colour
  })
  expect(told).toEqual(classes)
})

test('isohyets are told apart by their colours, but on the map of the climate, whose legend names one', () => {
  const { st } = tolAtlas.state()
  const before = structuredClone(st)
  const colours = ['climate', 'relief'].map((name) => {
    topic(name)
    Object.assign(st, { iso: true })
    // On the relief map the isohyets belong to another topic, which must be on for them to be
    // seen.
    st.topicOn.climate = true
    tolAtlas.paint()
    const paths = [...document.querySelectorAll('#atlasSvg path')]
    // Should the same line be drawn more than once, the last path lies on top and is the one whose
    // colour is seen.
    const strokes = CN_ATLAS.isohyets.map(({ d }) =>
      paths.findLast((path) => path.getAttribute('d') === d)!.getAttribute('stroke'),
    )
    return [new Set(strokes).size, $('#asLegend').textContent!.includes('洋红线')]
  })
  // The climate map has one colour for all lines, and its legend names it. On the relief each line
  // has its own, and the legend doesn't speak of that colour.
  expect(colours).toEqual([[1, true], [CN_ATLAS.isohyets.length, false]]) // biome-ignore format: pairs
  Object.assign(st, before)
})

test('all districts of Chongqing bear their names, and the province is there before them', async () => {
  const loaded = tolAtlas.drill('重庆市')
  // Checked before the answer is awaited: the province must be drawn in the same step that opens
  // it.
  expect(document.querySelectorAll('#atlasSvg .al-own')).toHaveLength(1)
  await loaded
  expect($('#asNote').textContent).toContain('38 个区')
  expect(document.querySelectorAll('#atlasSvg .al-sub')).toHaveLength(38)
  expect(clashes()).toEqual([])
  press('asBack')
  expect(tolAtlas.state().drilled).toBe('')
})

/** Parts of Sichuan as squares in a row, with the class of their population. */
const PARTS = {
  攀枝花市: ['攀枝花', '121.2 万', '400 以下'],
  绵阳市: ['绵阳', '486.8 万', '400 – 600'],
  成都市: ['成都', '2093.8 万', '1000 以上'],
  无名市: ['无名', undefined, '暂无数据'],
}

test('a province fills the map, with the people of its parts in the colours of the legend', async () => {
  // The service is made to fail so that no real parts arrive, and the province is first measured
  // alone. Its parts are then set by hand.
  await disturb({ status: 503 })
  await tolAtlas.drill('四川省')
  const map = $('#atlasMap').getBoundingClientRect()
  const whole = $('#atlasSvg .al-own').getBoundingClientRect()
  // The side that fits more tightly decides: it must take up more than 72 % of the map, while the
  // checks below keep a margin on all four sides.
  expect(Math.max(whole.width / map.width, whole.height / map.height)).toBeGreaterThan(0.72)
  expect([whole.left > map.left, whole.right < map.right]).toEqual([true, true])
  expect([whole.top > map.top, whole.bottom < map.bottom]).toEqual([true, true])

  const [left, top] = albers(101, 31)
  // Squares of 140 km stand 150 km apart, which leaves gaps of 10 km, with the name's place in the
  // middle of each. Their names are the keys by which the population is found; 无名市 has none and
  // must show as unknown.
  CN_ATLAS.sub = Object.keys(PARTS).map((n, at) => {
    const [x, y] = [left + 150 * at, top]
    const d = `M${x},${y}L${x + 140},${y}L${x + 140},${y + 140}L${x},${y + 140}L${x},${y}Z`
    return { n, ad: at, d, x: x + 70, y: y + 70, a: 140 ** 2 }
  })
  tolAtlas.paint()
  const rows = [...$('#asLegend').querySelectorAll('div')]
  const boxOf = (element: Element) => element.getBoundingClientRect()
  const told = [...document.querySelectorAll('#atlasSvg .al-own')].map((part) => {
    const { left, right, top, bottom } = boxOf(part)
    // Words are given to a square by their horizontal place alone. One that sticks out above or
    // below is thus still found, and makes `isIn` false.
    const words = writing().filter(({ box }) => box.x > left && box.right < right)
    const isIn = words.every(({ box }) => box.top > top && box.bottom < bottom)
    // Sorted from top to bottom: the name stands above the number. Without a number `people` is
    // undefined, as in `PARTS`.
    const [name, people] = words.sort((one, other) => one.box.y - other.box.y)
    const { fill } = getComputedStyle(part)
    const row = rows.find((one) => one.querySelector('i')!.style.backgroundColor === fill)
    return [name.text, people?.text, row?.textContent, isIn]
  })
  expect(told).toEqual(Object.values(PARTS).map((part) => [...part, true]))
  expect($('#asTitle').textContent).toMatch(/^四川省 · 各地级市.*各地级市常住人口$/)
})

test.each([
  ['pop', { 胡焕庸线: '黑河', 前十人口城市: '广州', 省名标签: '新疆' }],
  ['climate', { 年等降水量线: '1600', 省名标签: '新疆' }],
  ['relief', { 地形单元: '天山' }],
])('a tick on the map of %s shows and hides what it names, and nothing else', (name, ticks) => {
  topic(name)
  // All listed layers must be on at the start. The relief row doesn't list the province names, so
  // there they are switched off.
  tickNames(name !== 'relief')
  const seen = () => {
    const words = writing().map(({ text }) => text)
    return Object.values(ticks).map((word) => words.includes(word))
  }
  const all = Object.keys(ticks).map(() => true)
  for (const [n, label] of Object.keys(ticks).entries()) {
    const tick = () =>
      [...document.querySelectorAll('#asLayers label')]
        .find(({ textContent }) => textContent === label)!
        .querySelector('input')!
        .click()
    tick()
    // Only the word of the layer just unticked may be missing; ticking it again must bring back
    // the full set before the next one is tried.
    expect(seen(), label).toEqual(all.with(n, false))
    tick()
    expect(seen(), label).toEqual(all)
  }
})

/** What title and legend say of a layer as long as it is ticked. */
const EXPLAINED: [topic: string, tick: string, title: string, legend: string][] = [
  ['pop', '人口分布（分级着色）', '常住人口', '常住人口（万人）'],
  ['pop', '胡焕庸线', '', '胡焕庸线'],
  ['climate', '年降水量色带', '年降水量', '年降水量（毫米）'],
  ['climate', '年等降水量线', '年等降水量线', '秦岭—淮河'],
  ['relief', '高程色带', '地形地势', '高度（米）'],
  ['relief', '三级阶梯界线', '三级阶梯', '三级阶梯界线'],
  ['relief', '地形单元', '主要地形单元', ''],
]

test('title and legend explain what is ticked, and nothing else', () => {
  for (const [name, label, ...words] of EXPLAINED) {
    topic(name)
    // Returns in how many of title and legend the expected words stand. An empty word means that
    // this part says nothing of the layer, and isn't counted.
    const tick = (on: boolean) => {
      const rows = [...document.querySelectorAll('#asLayers label')]
      const box = rows.find(({ textContent }) => textContent === label)!.querySelector('input')!
      if (box.checked !== on) box.click()
      const told = ['#asTitle', '#asLegend'].map((part) => $(part).textContent!)
      return told.filter((text, n) => words[n] && text.includes(words[n])).length
    }
    // The untick runs first, then the tick. 胡焕庸线 has words for the legend alone and gives [0, 1];
    // 常住人口 stands in both and gives [0, 2].
    expect([tick(false), tick(true)], label).toEqual([0, words.filter(Boolean).length])
  }
})

test('a city is named beside its dot, or a line leads there', () => {
  topic('pop')
  // Dots are told by their fill and must come in the order of `CN_ATLAS.cities`, as the index
  // joins them with the names.
  const dots = [...document.querySelectorAll('#atlasSvg circle[fill="#1b3a5e"]')]
  const far = CN_ATLAS.cities.flatMap(({ n }, at) => {
    const name = document.querySelectorAll('#atlasSvg .al-city')
    const box = [...name].find(({ textContent }) => textContent === n)?.getBoundingClientRect()
    if (!box) return []
    const dot = dots[at].getBoundingClientRect()
    // The way from the dot to the nearest point of the name's box, 0 in a direction where the dot
    // lies within it. Ways of 12 and 9 px make 15, which counts as far; 10 and 0 does not.
    const way = [dot.x + 3 - clamp(dot.x + 3, box.left, box.right), dot.y - clamp(dot.y, box.top, box.bottom + 12)] // biome-ignore format: pairs
    return Math.hypot(...way) > 14 ? [n] : []
  })
  const leaders = document.querySelectorAll('#atlasSvg path[stroke="#5d7085"]')
  // As many lines as far names: none is missing, and none leads to a name that is near anyway.
  expect(far).toHaveLength(leaders.length)
  expect(far.length).toBeLessThan(4)
})

test.each([
  ['重庆', '重庆市'],
  ['上海', '上海市'],
])('the name %s opens its province, though it stands beside it', (name, province) => {
  topic('pop')
  tickNames()
  const names = [...document.querySelectorAll('#atlasSvg .al-name')]
  doublePress(names.find(({ textContent }) => textContent === name)!)
  // The opening isn't awaited, so the province must be noted at once, by its full name and not by
  // the short one on the map.
  expect(tolAtlas.state().drilled).toBe(province)
})

test('what a finger has tapped is told until it taps elsewhere', () => {
  topic('pop')
  const map = $('#atlasSvg')
  finger('pointerdown', 1, map.querySelector('[data-p="新疆维吾尔自治区"]')!)
  finger('pointerup', 1, map)
  // A browser sends this when a finger is lifted. Unlike a mouse that leaves, it must not hide the
  // tip.
  map.dispatchEvent(new PointerEvent('pointerleave', { pointerType: 'touch' }))
  expect($('#asTip').checkVisibility()).toBe(true)
  expect($('#asTip').textContent).toMatch(/^新疆维吾尔自治区2585 万人/)
  const [tip, province] = ['#asTip', '#atlasSvg [data-p="新疆维吾尔自治区"]'].map((part) =>
    $(part).getBoundingClientRect(),
  )
  // The tip stands 16 px right of and below the tapped middle. A precision of -1 allows a
  // difference of less than 5 px.
  expect(tip.left - province.x - province.width / 2).toBeCloseTo(16, -1)
  expect(tip.top - province.y - province.height / 2).toBeCloseTo(16, -1)
  const { left, top } = map.getBoundingClientRect()
  finger('pointerdown', 1, { x: left + 30, y: top + 200 })
  finger('pointerup', 1, map)
  expect($('#asTip').checkVisibility()).toBe(false)
  // A mouse only has to lie there.
  map
    .querySelector('[data-p="广东省"]')!
    .dispatchEvent(new PointerEvent('pointermove', { bubbles: true }))
  expect($('#asTip').textContent).toMatch(/^广东省12601 万人/)
})

test('of two provinces the second one shows, whichever answer comes last', async () => {
  await disturb({ only: '/510000_full', delay: 600 })
  // Not awaited: Sichuan's answer is held back by 600 ms, so that Yunnan, opened later, is ready
  // first.
  const first = tolAtlas.drill('四川省')
  await tolAtlas.drill('云南省')
  const shown = $('#asNote').textContent
  expect(shown).toContain('已加载「云南省」9 个地级市')
  await first
  // The late answer has now arrived and must not have replaced what is shown.
  expect($('#asNote').textContent).toBe(shown)
  await tolAtlas.drill('四川省')
  expect($('#asNote').textContent).toContain('已加载「四川省」')
  // The answer that came too late was kept all the same: opening Sichuan again made no second
  // request.
  expect(await asked('/510000_full')).toHaveLength(1)
  await disturb({ only: '/330000_full', delay: 200 })
  const late = tolAtlas.drill('浙江省')
  // Goes back while the answer is still on its way. When it arrives it must neither change the
  // note nor open the province again.
  press('asBack')
  const back = $('#asNote').textContent
  await late
  expect([$('#asNote').textContent, tolAtlas.state().drilled]).toEqual([back, ''])
})

test('where the service fails the province stays, whole, and a double press beside it leads back', async () => {
  await disturb({ status: 503 })
  await tolAtlas.drill('福建省')
  expect($('#asNote').textContent).toContain('当前不可用')
  const province = $('#atlasSvg .al-own')
  // Pressed on the province itself nothing changes; only a double press beside it, here 40 px from
  // the map's right edge, leads back.
  doublePress(province)
  expect(tolAtlas.state().drilled).toBe('福建省')
  const { right, top } = $('#atlasMap').getBoundingClientRect()
  doublePress({ x: right - 40, y: top + 300 })
  expect(tolAtlas.state().drilled).toBe('')
})

test('a timer opens above the atlas, which stays', () => {
  setView('atlas')
  runCommand('tTimer')
  expect([S.shown, isOnTop($('#tTimerPanel'))]).toEqual(['atlas', true])
  // Run a second time to put the timer away again.
  runCommand('tTimer')
})

test('the map below hears nothing, and a 3D page comes back in 3D', async () => {
  setView('2d')
  setDEM(genTerrain('mountain', 64))
  await idle()
  setView('3d')
  // An unusual angle, by which the 3D view is recognised when it comes back.
  S.cam3d.yaw = 1.5
  const tool = S.tool
  press($('#viewSwitch [data-view=atlas]'))
  // Neither key is among those the atlas lets through, and with Ctrl only S is, so the tool below
  // must stay the same.
  key('p')
  key('e', { ctrlKey: true })
  expect([S.shown, S.tool]).toEqual(['atlas', tool])
  // The slide is made while the atlas covers the map, yet it must keep the 3D view that was seen
  // before.
  runCommand('prepNewSlide')
  setView('2d')
  press($('.sp2-card .sp2-thumb'))
  expect([S.shown, S.cam3d.yaw]).toEqual(['3d', 1.5])
  setView('atlas')
  // Escape asks for the 2D view, but the lesson's page restores the view it was seen in, so 3D
  // returns with its angle.
  key('Escape')
  expect([S.shown, S.cam3d.yaw]).toEqual(['3d', 1.5])
})
