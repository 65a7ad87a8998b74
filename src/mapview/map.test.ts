/*
 * Checks the map in a running page by measuring what is drawn: where basemap tiles, contours,
 * numbers and marks lie on screen, against places worked out from their coordinates. One workbench
 * is opened before the first test and shared by all of them through `S` and the page. The tests
 * therefore need their order: terrain loaded in the second test serves the later ones, and several
 * tests end by putting an interval, a style or a visibility back for the next. Contours and tiles
 * arrive late, so their results are polled for, while moves and switches are checked right after a
 * redraw.
 */
import { beforeAll, expect, test } from 'vitest'
import { cell, load, ridge } from '../../test/ridge'
import { asked, disturb } from '../../test/services/own-services'
import { drag, enter, idle, key, openWorkbench, press } from '../../test/workbench'
import { gcj02ToWgs84, latOfPx, lonOfPx, pxOfLat, pxOfLon } from '../core/basics/geodesy'
import { openDataWindow } from '../core/joints/data-window'
import { redraw } from '../core/joints/redraw'
import { $ } from '../core/markup/element'
import { labelG, layerG } from '../core/state/layers'
import { makeLayer, S } from '../core/state/state'
import { genTerrain } from '../terrain/files/sample-terrain'
import { hitCtLabel } from './contours/contour-labels'
import { newAnnotation } from './tools/annotate'
import { MERC_C } from './view/mercator'
import { demToScreen, screenToDem } from './view/view'

beforeAll(openWorkbench)

type Point = [x: number, y: number]

/** How far the tiles lie from where their ground is, in pixels at most. */
function tileError(onStage: (lon: number, lat: number) => Point): number {
  const tiles = [...$('bmLayer').querySelectorAll('img')]
  // Without tiles `Math.max` would give -Infinity below and pass every upper limit, so an empty
  // basemap has to fail here.
  expect(tiles.length).toBeGreaterThan(3)
  const errors = tiles.map(({ src, style }) => {
    const [x, y, z] = ['x', 'y', 'z'].map((name) => Number(new URL(src).searchParams.get(name)))
    const world = 256 * 2 ** z
    // A tile's number gives its upper left corner in pixels of a world that is 256 * 2^z wide.
    // Tiles are cut in GCJ-02, so the corner is turned into WGS-84 before `onStage` says where
    // that ground belongs.
    const [left, top] = onStage(...gcj02ToWgs84(lonOfPx(256 * x, world), latOfPx(256 * y, world)))
    return Math.hypot(Number.parseFloat(style.left) - left, Number.parseFloat(style.top) - top)
  })
  return Math.max(...errors)
}

/** Whether ground of the basemap lies under every part of the stage. */
function isCovered(): boolean {
  const { left, top, width, height } = $('cv2d').getBoundingClientRect()
  const boxes = [...$('bmLayer').querySelectorAll('img')].map((tile) =>
    tile.getBoundingClientRect(),
  )
  const isUnder = (x: number, y: number) =>
    boxes.some((box) => x >= box.left && x <= box.right && y >= box.top && y <= box.bottom)
  // Five shares each way make 25 points. They stop at 1% and 99% so that rounding at the very edge
  // of the stage doesn't count as a gap.
  const shares = [0.01, 0.25, 0.5, 0.75, 0.99]
  return shares.every((x) => shares.every((y) => isUnder(left + x * width, top + y * height)))
}

/** By the corners of the terrain, which the contours keep to. */
function overTerrain(lon: number, lat: number): Point {
  // Takes the last layer, not the current one, because a later test makes an empty layer current.
  // Row 0 is the northern edge, so latitude is measured downwards from `yur`.
  const { geo, cols, rows } = S.layers.at(-1)!.work!
  const [left, top] = demToScreen(0, 0)
  const [right, bottom] = demToScreen(cols, rows)
  return [
    left + ((lon - geo!.xll) / (geo!.xur - geo!.xll)) * (right - left),
    top + ((geo!.yur - lat) / (geo!.yur - geo!.yll)) * (bottom - top),
  ]
}

/**
 * The terrain columns at the left and right edge of the stage. If both stay equal, neither the
 * horizontal position nor the zoom has changed.
 */
const sides = () => [screenToDem(0, 0), screenToDem(S._W, 0)].map(([x]) => x.toFixed(3))

test('without terrain the map opens on the basemap of its home', () => {
  // Width of the whole world in screen pixels at the present zoom. The home is expected in the
  // middle of the stage, and every other place as far from it as the two lie apart in that world.
  const world = S.view.k * MERC_C
  const error = tileError((lon, lat) => [
    S._W / 2 + pxOfLon(lon, world) - pxOfLon(118.7969, world),
    S._H / 2 + pxOfLat(lat, world) - pxOfLat(32.0603, world),
  ])
  expect(error).toBeLessThan(1)
  // However large the window is, a tile of the thirteenth zoom has its own size.
  expect(world / 2 ** 13).toBeCloseTo(256)
})

test('the basemap lies under the terrain, also after moving, zooming and a new frame size', async () => {
  await load(genTerrain('mountain'))
  expect(tileError(overTerrain)).toBeLessThan(1)
  const shown = sides()
  press('pgIn')
  expect($('cv2d').clientWidth).toBe(S._W)
  expect(sides()).toEqual(shown)

  key('h')
  drag([cell(256, 256), cell(200, 280)])
  $('cv2d').dispatchEvent(new WheelEvent('wheel', { deltaY: -100, bubbles: true }))
  // `tileError` reads only each tile's own left and top, so it would be wrong while the layer
  // still carries a transform from zooming.
  await expect.poll(() => $('bmLayer').style.transform).toBe('')
  expect(tileError(overTerrain)).toBeLessThan(1)
  const { view } = S
  // Shifts the view by 600, then by -900, with half as much the other way vertically, and back to
  // the start. Coverage is measured straight after each redraw, without waiting for anything.
  const isThere = [0, 600, -900, 0].map((away) => {
    S.view = { ...view, x: view.x + away, y: view.y - away / 2 }
    redraw()
    return isCovered()
  })
  expect(isThere).toEqual(Array(4).fill(true))

  press('psGcj')
  // `tileError` reckons with the GCJ-02 shift, so switching the correction off must show as an
  // error of more than 5 pixels, and switching it on again must remove it.
  expect([$('psGcj').textContent, tileError(overTerrain) > 5]).toEqual(['纠偏 关', true])
  press('psGcj')
  expect([$('psGcj').textContent, tileError(overTerrain) < 1]).toEqual(['纠偏 开', true])
})

test('every line carries its number while the map has room, and a number can be hit', async () => {
  key('f', { ctrlKey: true })
  enter('ctInterval', '100')
  const numbers = () => [...$('lgCtLab').querySelectorAll('text')]
  // A height may be written at several places, so a set is compared.
  const heights = () => new Set(numbers().map((text) => Number(text.textContent.replace(',', ''))))
  const expected = [4, 5, 6, 7, 8, 9, 10, 11, 12, 13].map((hundred) => hundred * 100)
  await expect.poll(() => [...heights()].sort((a, b) => a - b)).toEqual(expected)
  const [number] = numbers()
  const box = number.getBoundingClientRect()
  const map = $('cv2d').getBoundingClientRect()
  // `hitCtLabel` wants coordinates of the stage, while boxes are measured in the window; hence the
  // map's own corner is taken off.
  const hit = hitCtLabel(box.x + box.width / 2 - map.x, box.y + box.height / 2 - map.y)
  expect(hit?.ref.e.toLocaleString()).toBe(number.textContent)
})

test('a deleted number leaves its place empty, and all others stay', () => {
  const numbers = () =>
    [...$('lgCtLab').querySelectorAll('text')].map((text) => ({
      text: text.textContent,
      box: text.getBoundingClientRect(),
    }))
  const [deleted, ...others] = numbers()
  const map = $('cv2d').getBoundingClientRect()
  const [x, y] = [deleted.box.x + deleted.box.width / 2, deleted.box.y + deleted.box.height / 2]
  const layer = S.layers[S.cur]
  layer.labHidden = { [hitCtLabel(x - map.x, y - map.y)!.ref.key]: true }
  redraw()
  expect(numbers()).toEqual(others)
  const { k } = S.view
  // Another zoom can lead to other places being chosen, so the same height must not turn up again
  // within 66 pixels of where the deleted number stood.
  S.view.k *= 1.3
  redraw()
  const isNear = ({ box }: typeof deleted) => Math.hypot(box.x - x, box.y - y) < 66
  expect(numbers().some((other) => other.text === deleted.text && isNear(other))).toBe(false)
  S.view.k = k
  layer.labHidden = undefined
  redraw()
  expect(numbers()).toEqual([deleted, ...others])
})

test('numbers have the decimals of their interval and keep off what the teacher wrote', async () => {
  enter('ctInterval', '12.5')
  await expect.poll(() => S.contours?.interval).toBe(12.5)
  const numbers = () => [...$('lgCtLab').querySelectorAll('text')]
  const boxes = () => numbers().map((text) => text.getBoundingClientRect())
  expect(numbers().some((text) => text.textContent.endsWith('.5'))).toBe(true)
  const [{ left, top }] = boxes()
  const { x, y } = $('cv2d').getBoundingClientRect()
  const [column, row] = screenToDem(left - x, top - y)
  // The text starts at the left edge of the first number and is centred on its top edge, so it
  // would cover that number if the number stayed.
  S.annotations.push({ ...newAnnotation('text', [{ x: column, y: row }]), text: '太行山脉' })
  redraw()
  // Annotation groups stand in the order of their list, so the last one is the text just added.
  const written = layerG(S.layers[S.cur], 'anno')!.lastElementChild!.getBoundingClientRect()
  const covers = (box: DOMRect) =>
    box.left < written.right &&
    box.right > written.left &&
    box.top < written.bottom &&
    box.bottom > written.top
  // Makes sure that numbers are left at all; otherwise the next check would pass on a bare map.
  expect(numbers().length).toBeGreaterThan(5)
  expect(boxes().some(covers)).toBe(false)
  S.annotations.pop()
  enter('ctInterval', '100')
  await expect.poll(() => S.contours?.interval).toBe(100)
})

test('of many lines the index lines alone carry numbers, unless these are too few', async () => {
  const heights = () => {
    const texts = [...$('lgCtLab').querySelectorAll('text')].map(({ textContent }) => textContent)
    return [...new Set(texts)].sort()
  }
  enter('ctInterval', '50')
  // Every fifth line of 50 m is an index line, which gives steps of 250 m. The texts are sorted as
  // strings, so '1000' comes before '500'. With every tenth line only 500 and 1000 would be left,
  // so other lines get numbers too; 0 leaves none.
  await expect.poll(heights).toEqual(['1000', '1250', '500', '750'])
  enter('ctIndex', '10')
  await expect.poll(() => heights().length).toBeGreaterThan(6)
  enter('ctIndex', '0')
  await expect.poll(heights).toEqual([])
  enter('ctIndex', '5')
  enter('ctInterval', '100')
  await expect.poll(() => S.contours?.interval).toBe(100)
})

/** Where the drawn contours of a layer lie, in window coordinates. */
const drawnBox = (id: number) => $(`lg_${id}`).querySelector('.lg-ct')!.getBoundingClientRect()

test('terrains keep their place beside each other, whichever layer is current', async () => {
  const mountain = S.layers[0]
  await load(ridge())
  const [hill] = S.layers.slice(-1)
  const scale = cell(1, 0).x - cell(0, 0).x
  // Distance between the western edges in degrees, divided by the 0.001 degrees of a cell and
  // multiplied by the pixels of a cell. The precision of -1 in the next line allows 5 pixels of
  // difference.
  const east = ((mountain.dem!.xll! - hill.dem!.xll!) / 0.001) * scale
  expect(drawnBox(mountain.id).left - cell(0, 0).x).toBeCloseTo(east, -1)
  const numbers = [mountain, hill].map((layer) => [...labelG(layer)!.querySelectorAll('text')])
  for (const [number] of numbers) {
    const { a, b } = number.getScreenCTM()!
    // The font size is given in the units of the transformed group, so it is multiplied by the
    // scale of the screen matrix to get pixels.
    const size = Number(number.parentElement!.getAttribute('font-size')) * Math.hypot(a, b)
    expect([size > 8, size < 20]).toEqual([true, true])
  }

  const before = [mountain, hill].map(({ id }) => drawnBox(id).left)
  // An empty layer in front moves both terrains up by one index and becomes current, yet nothing
  // may shift on screen. It stays in the list, which is why the hill is number 2 afterwards.
  S.layers.unshift(makeLayer())
  S.cur = 0
  redraw()
  expect([mountain, hill].map(({ id }) => drawnBox(id).left)).toEqual(before)
  expect(tileError(overTerrain)).toBeLessThan(1)
  S.cur = 2
})

test('a hidden current layer takes its marks along, not the place just found', () => {
  S.observer = { x: 5, y: 5 }
  S.findPin = { lon: 119.1, lat: 31.05, name: '山顶', t: performance.now() }
  redraw()
  expect($('gScreen').textContent).toMatch(/观察点.*山顶/)
  S.layers[S.cur].visible = false
  redraw()
  expect($('gScreen').textContent).toMatch(/^(?!.*观察点).*山顶/)
  S.layers[S.cur].visible = true
})

test('a moved terrain stays moved through a new trace, until it is taken back', async () => {
  // Degrees east of 119 for the terrain and for its work grid, which have to move together.
  // Rounding to seven decimals hides floating point noise.
  const west = () => [S.dem!, S.work!.geo!].map(({ xll }) => +(xll! - 119).toFixed(7))
  openDataWindow('bm')
  press('demFixBtn')
  const corrected = west()
  expect(corrected[0]).toBeLessThan(-0.003)
  press($('demFitRow').querySelector('[data-demfit="-1,0"]')!)
  const nudged = west()
  // One step is 50 m. At 0.5419 radians, about 31.05 degrees north, that makes roughly 0.000524
  // degrees of longitude.
  expect(corrected[0] - nudged[0]).toBeCloseTo(50 / (111320 * Math.cos(0.5419)), 6)

  enter('ctInterval', '50')
  await expect.poll(() => S.contours!.interval).toBe(50)
  expect(west()).toEqual(nudged)
  // Two undos take back the interval and the nudge, but not the correction before them.
  key('z', { ctrlKey: true })
  key('z', { ctrlKey: true })
  expect(west()).toEqual(corrected)
  await idle()
  press('demFixBtn')
  expect(west()).toEqual([0, 0])
  const ways = ['西', '东', '北', '南'].map((side) => {
    const { xll, yll } = S.dem!
    const buttons = [...$('demFitRow').querySelectorAll<HTMLElement>('[data-demfit]')]
    buttons.find(({ title }) => title.includes(`向${side}`))!.click()
    // Metres of ground, in steps of 50.
    const [east, north] = [S.dem!.xll! - xll!, S.dem!.yll! - yll!].map((way) => way * 111_000)
    // Adding 0 turns -0 into 0, which `toEqual` would otherwise tell apart.
    return [Math.round((east * Math.cos(0.5419)) / 50) + 0, Math.round(north / 50) + 0]
  })
  expect(ways).toEqual([[-1, 0], [1, 0], [0, 1], [0, -1]]) // biome-ignore format: pairs
})

/** What the basemap is made of, lowest first, by its style and what is switched on over it. */
const BASEMAPS: [style: string, roads: boolean, names: boolean, made: string][] = [
  ['street', true, false, 'bare street'],
  ['street', false, true, 'street'],
  ['sat', true, false, 'satellite roads'],
  ['sat', false, true, 'satellite names'],
  ['sat', true, true, 'satellite roads names'],
  ['none', true, true, ''],
]

test('the basemap has the roads and names that are chosen', () => {
  const made = BASEMAPS.map(([style, roads, names]) => {
    enter('bmStyle', style)
    enter('bmRoadOn', roads)
    enter('bmLabelOn', names)
    const kinds = [...$('bmLayer').querySelectorAll('img')].map(({ src }) => {
      const query = new URL(src).searchParams
      // A tile with a known `ltype` is an overlay, whatever its style says; the others are named
      // by their style. The set keeps the order of the page, so the joined names also prove what
      // lies above what.
      const over = { 11: 'roads', 12: 'names' }[query.get('ltype') ?? '']
      return over ?? { 6: 'satellite', 7: 'bare street', 8: 'street' }[query.get('style')!]
    })
    return [style, roads, names, [...new Set(kinds)].join(' ')]
  })
  expect(made).toEqual(BASEMAPS)
  enter('bmStyle', 'street')
})

test('tiles that fail leave the ground bare until they come, at once when the network is back', async () => {
  await disturb({ only: 'satellite', status: 503, times: 2 })
  enter('bmStyle', 'sat')
  const tiles = [...$('bmLayer').querySelectorAll<HTMLImageElement>('img[src*="satellite"]')]
  expect(tiles.length).toBeGreaterThan(3)
  const seen = () => tiles.filter((tile) => tile.checkVisibility()).length
  await expect.poll(seen).toBe(0)
  const requests = async () => (await asked('satellite')).length
  // Each tile has then been asked for twice and failed twice, which uses up the disturbance. The
  // `online` event below sets off the request that succeeds, and the same image elements must
  // become visible.
  await expect.poll(requests, { timeout: 9000 }).toBe(2 * tiles.length)
  window.dispatchEvent(new Event('online'))
  await expect.poll(seen, { timeout: 7000 }).toBe(tiles.length)
})

test('terrain far from the others is shown alone, not as a speck on the map of all', async () => {
  const far = ridge()
  // Both edges move by 9 degrees, so the terrain keeps its width. At 0.001 degrees a cell, a view
  // of everything would span over 9000 cells, and 201 of them would fill only about 2% of the
  // stage.
  far.xll! -= 9
  far.xur! -= 9
  await load(far)
  expect(cell(201, 0).x - cell(0, 0).x).toBeGreaterThan(S._W / 2)
})
