/*
 * Drives the whole workbench in a browser page: tests build a workspace by keys, drags and direct
 * state, take a snapshot, mostly wipe everything, restore and compare. Snapshots usually go
 * through JSON text first, so that only what a file can hold comes back and no object is shared
 * with the live state. The workbench is opened once and its state runs on from test to test;
 * several tests build on the pages and layers that the one before left, so their order matters.
 */
import { beforeAll, expect, test } from 'vitest'
import { cell, load, ridge } from '../../test/ridge'
import { drag, enter, idle, key, openWorkbench, press } from '../../test/workbench'
import { SYM_LIB, symDrawing, symGet, symRebuildIndex } from '../cartography/symbols/symbol-library'
import { importSymbolLib } from '../cartography/symbols/symbol-library-import'
import { redraw } from '../core/joints/redraw'
import { $ } from '../core/markup/element'
import { DEM } from '../core/state/dem'
import { curLayer, layerG } from '../core/state/layers'
import { S } from '../core/state/state'
import { tolSubPage } from '../embeds/inner/inner-page'
import { addFeatureLayer } from '../geodata/features/feature-layer'
import { addSlide, lessonApply, lessonEnterSub } from '../lesson/deck/pages'
import { envClone } from '../lesson/records/environments'
import { newObjectId, type TextObject } from '../lesson/records/objects'
import { LESSON, type SubPage, slideObjects } from '../lesson/records/state'
import { addLayer, setCurLayer, takeOut } from '../mapview/hand/current-layer'
import { setView } from '../mapview/hand/tools'
import { pushUndo } from '../mapview/undo/history'
import { projWipeAll } from './dialogs/new-project'
import type { Snapshot } from './records/records'
import { f32B64 } from './records/samples-text'
import { listProjects, putProject } from './stores/library-store'
import { projRestore } from './workspace/restore'
import { projSnapshot, takeApart } from './workspace/snapshot'

beforeAll(openWorkbench)

/** Flat land with a hole of missing cells, without a place on the globe. */
function holed(): DEM {
  const data = new Float32Array(60 * 40).map((_, n) => 200 + (n % 60) * 3)
  // Cells 700 to 729 are the last 20 columns of row 11 and the first 10 of row 12, so the hole
  // runs across the end of a row.
  data.fill(Number.NaN, 700, 730)
  return new DEM(60, 40, data, { name: '洞', source: '测试' })
}

/**
 * Compares samples by their 32 bits, which also covers the exact pattern of missing cells. The
 * offset and length matter where the samples are only a stretch of a larger buffer.
 */
const bits = (data: Float32Array) => [...new Uint32Array(data.buffer, data.byteOffset, data.length)]

function addText(text: string) {
  pushUndo()
  slideObjects().push({ id: newObjectId(), type: 'text', text, x: 0.1, y: 0.1, w: 0.4, h: 0.2 })
}

/** A project without what differs between two saves of the same work. */
function lasting(value: unknown): unknown {
  // The replacer runs at every depth, so the ids of layers, pages and objects drop out along with
  // that of the project. A test that cares for ids has to look at them itself.
  const text = JSON.stringify(value, (name, field) =>
    ['ts', 'id', 'pageCur', 'thumb', 'thumbV', '__thumbAt'].includes(name) ? undefined : field,
  )
  return JSON.parse(text)
}

// Each of three pages gets something of its own: sight lines and a text on the first, contours, a
// shifted layer and the 3D view on the second, terrain with a hole on the third. The second is
// open when the project is saved.
test('a saved workspace comes back whole, and saving it again gives the same', async () => {
  await load(ridge('甲'))
  addText('黄土高原')
  key('o')
  press(cell(50, 50))
  // The viewshed arrives some time after the press, so the test waits for it before it goes on to
  // the line of sight.
  await expect.poll(() => S.viewshed).toBeDefined()
  await idle()
  key('k')
  drag([cell(60, 20), cell(150, 70)])
  // Kept now, because the next page changes what `S` shows; the last lines compare it once the
  // first page is open again.
  const seen = [S.viewshed!.vis, S.los, S.losLine]
  addSlide()
  enter('ctInterval', '20')
  await expect.poll(() => S.contours?.interval).toBe(20)
  curLayer()!.align = { dx: 3, dy: -2 }
  setView('3d')
  S.cam3d.yaw = 1.5
  addSlide()
  await load(holed())
  lessonApply(1)
  const data = LESSON.slides[2].env!.layers.at(-1)!.dem!.data
  Object.assign(LESSON, { showRuler: true, showGuides: false, showGrid: true })
  const saved = JSON.parse(JSON.stringify(await projSnapshot('地貌')))
  // The ridge and the land with the hole: each terrain is in the pool once, however many pages
  // show it.
  expect(Object.keys(saved.demPool)).toHaveLength(2)

  // Without the wipe and the check after it, values left from before could pass for restored ones.
  projWipeAll()
  expect([LESSON.slides.length, S.layers.length, S.dem]).toEqual([1, 1, undefined])
  expect(await projRestore(structuredClone(saved))).toBe(true)
  expect([LESSON.cur, S.contours?.interval, S.view3d, S.cam3d.yaw]).toEqual([1, 20, true, 1.5])
  // JSON has no NaN, so this holds only if the samples travel in another form than plain numbers.
  // The third page isn't open here; its terrain has to be whole all the same.
  expect(bits(LESSON.slides[2].env!.layers.at(-1)!.dem!.data)).toEqual(bits(data))
  expect(LESSON.slides[0].env!.layers[0].contours).toBeDefined()
  // A second save that differed would mean that something is lost or altered each time a project
  // is opened and saved.
  expect(lasting(await projSnapshot('地貌'))).toEqual(lasting(saved))
  lessonApply(0)
  expect([S.viewshed!.vis, S.los, S.losLine]).toEqual(seen)
})

// Starts from a good snapshot and spoils field after field with wrong types, nulls and a huge
// number. Restoring must still succeed, drop the entries that can't be read and keep their good
// neighbours.
test('what cannot be used in a project stays out, and the rest can be saved again', async () => {
  const markup = '<img src=x onerror=alert(1)>'
  const saved = await projSnapshot(markup)
  const { layers, demPool } = JSON.parse(JSON.stringify(saved))
  const line = { type: 'line', pts: [{ x: 1, y: 2 }], color: '#f00', w: 2 }
  // Of the four annotations only the first is whole; the others are null, have a text for points,
  // or have no points at all.
  const layer = {
    ...layers[0],
    name: markup,
    annotations: [line, null, { ...line, pts: 'x' }, { type: 'text' }],
    routes: 'x',
    symbols: null,
    opacity: null,
    itemOn: 7,
    labHidden: [],
    // Computed so often, it would have no end; neither would a pie with such letters.
    ui: { ...layers[0].ui, ctSmooth: '999999999' },
  }
  const place = { x: 0.1, y: 0.1, w: 0.2, h: 0.2 }
  // Five entries, of which the null goes and four stay: a text of null becomes an empty one, and a
  // missing place or a wrong list inside doesn't cost the object.
  const deco = [
    null,
    { id: 'a', type: 'text', text: null, ...place },
    { type: 'text', text: markup, x: null },
    { id: 'b', type: 'page', deco: {}, ...place },
    { id: 'c', type: 'chart', kind: 'pie', values: [1, 2], letters: 1e12, ...place },
  ]
  const page = { title: 5, deco, env: { layers: [layer], cur: 0.5 }, view: { x: null }, params: 1 }
  const bad = {
    id: {},
    name: markup,
    layers: [layer],
    demPool,
    views: [null],
    pages: 'x',
    ui: null,
  }
  expect(await projRestore({ ...bad, lesson: { slides: [page, 3], cur: 'x' } })).toBe(true)

  // The terrain is still found through the untouched pool, though nearly everything around it is
  // spoilt.
  expect([S.layers[0].name, S.dem?.name, S.annotations]).toEqual([markup, '甲', [line]])
  expect(slideObjects().map((object) => (object as TextObject).text)).toEqual([
    '',
    markup,
    undefined,
    undefined,
  ])
  // The 3 among the slides is no page, so one is left. The name has to appear as plain text: read
  // as markup, it would have put an element with that attribute into the document.
  expect([LESSON.slides.length, document.querySelector('[onerror]')]).toEqual([1, null])
  const again = await projSnapshot()
  expect([again.name, again.layers[0].annotations]).toEqual([markup, [line]])
  // What was mended while opening must itself be a project that opens.
  expect(await projRestore(again)).toBe(true)
})

test('a foreign lesson asks nobody for pictures and colours', async () => {
  const place = { x: 0.1, y: 0.1, w: 0.2, h: 0.2 }
  const address = 'http://127.0.0.1/who'
  // In CSS `\72` is an escape for the letter r, so the second spelling is the same function as the
  // first. A search for the plain word would miss it.
  const colors = ['url', 'u\\72l'].map((call) => `${call}(${address})`)
  const deco = [
    {
      id: 'a',
      type: 'text',
      text: '渭河',
      color: '#123',
      bg: colors[0],
      hilite: colors[1],
      ...place,
    },
    { id: 'b', type: 'shape', fill: 'rgb(1, 2, 3)', stroke: `var(--x, ${colors[0]})`, ...place },
    { id: 'c', type: 'img', src: address, borderColor: colors[0], ...place },
  ]
  const line = { type: 'line', pts: [], color: colors[0], w: 2 }
  const layer = { name: '甲', annotations: [line], ui: { ctColor: colors[0] } }
  const slides = [{ title: '一', deco, env: { layers: [layer] }, thumb: address }]
  await projRestore({ name: '', layers: [layer], lesson: { slides } })
  // Searching the whole text covers every place at once: object colours, the picture, the drawn
  // line, the contour colour and the thumbnail of the page.
  expect(JSON.stringify(await projSnapshot())).not.toContain(address)
  // Plain colours must survive, or dropping all of them would pass too. The picture stays as an
  // object with an empty source.
  expect(slideObjects()).toMatchObject([{ color: '#123' }, { fill: 'rgb(1, 2, 3)' }, { src: '' }])
})

// While the inner page is open, `S.layers` holds its layers and not those of the page around it.
// The snapshot has to put each set where it belongs, and the project opens on the outer page.
test('a page inside a page that is open while saving keeps its map, and the page around it too', async () => {
  const frame = { id: newObjectId(), x: 0.5, y: 0.5, w: 0.3, h: 0.3 }
  const inner: SubPage = { ...frame, type: 'page', title: '小图', deco: [], env: envClone() }
  slideObjects().push(inner)
  const around = S.layers.map(({ name }) => name)
  lessonEnterSub(inner)
  await load(ridge('内'))
  const saved = JSON.parse(JSON.stringify(await projSnapshot()))
  projWipeAll()
  await projRestore(saved)
  expect(S.layers.map(({ name }) => name)).toEqual(around)
  // Looked up afresh, since the restored page is a new object built from the text; `inner` still
  // belongs to the wiped workspace.
  const { env } = slideObjects().at(-1) as SubPage
  expect(env!.layers.at(-1)).toMatchObject({
    name: '内',
    contours: { interval: expect.anything() },
  })
})

// Here the terrain lies in its layer instead of a pool, ids are numbers, and pages have no map of
// their own. Grid lines and the sun are changed beforehand, so that leftovers would show.
test('a project of an old version opens with what it has, and nothing of the one before', async () => {
  const grid = {
    cols: 3,
    rows: 2,
    cellSize: 30,
    name: '小丘',
    data: f32B64(Float32Array.of(1, 2, 3, 4, 5, 6)),
  }
  const river = { kind: 'river', t: 'line', name: '渭河', coords: [104, 34, 105, 34.2] }
  const page = (id: string) => ({ id, title: id, deco: [] })
  LESSON.showGrid = true
  const old = {
    name: '旧项目',
    layers: [
      { name: '底' },
      { id: 7, name: '丘', dem: grid, ui: { ctInterval: '2' } },
      { id: 9, name: '水系', feat: { crs: 'gcj02', items: [river] }, pinToId: 7 },
    ],
    cur: 1,
    cam3d: { v: 1, yaw: 3, pitch: 1, dist: 9, tx: 0, ty: 0, th: 0 },
    ui: { baseMode: 'gray', vsObsH: '99' },
    pages: [{}, { name: '乙' }, {}, {}, {}],
    lesson: { cur: 9, slides: [page('一'), page('二')] },
  }
  const values = () => ['baseMode', 'vsObsH', 'sunAz'].map((id) => $<HTMLInputElement>(id).value)
  enter('sunAz', '90')
  expect(await projRestore(old as unknown as Snapshot)).toBe(true)
  expect(S.layers.map(({ name }) => name)).toEqual(['底', '丘', '水系'])
  // Page 9 doesn't exist, so the last of the two opens, index 1. The interval comes from the
  // layer's own text '2', while the yaw of 3 isn't taken over.
  expect([LESSON.cur, S.contours?.interval, S.cam3d.yaw]).toEqual([1, 2, 0.42])
  // Of five views four remain, and one without a name gets the usual one.
  expect([S.pages.length, S.pages[0].name, LESSON.showGrid]).toEqual([4, '页面', false])
  // Neither the light of the project before nor what isn't kept for a whole project.
  expect(values()).toEqual(['gray', '20', '315'])
  lessonApply(0)
  expect(S.dem?.name).toBe('小丘')
  // The pin is compared with the id that the hill has now, so the link is tested and not the
  // number 7.
  const [, hill, water] = (await projSnapshot()).layers
  expect(water).toMatchObject({ feat: { crs: 'gcj02', items: [river] }, pinToId: hill.id })
})

test('a project that is saved with a page inside a page open has the settings of the page', async () => {
  projWipeAll()
  await load(ridge())
  enter('baseMode', 'gray')
  tolSubPage.add()
  lessonEnterSub(slideObjects()[0] as SubPage)
  enter('baseMode', 'shade')
  await idle()
  const saved = JSON.parse(JSON.stringify(await projSnapshot())) as Snapshot
  const [{ params, deco }] = saved.lesson!.slides
  const inner = deco[0] as SubPage
  // The settings in the panels are those of the inner page at this moment. Outer page and project
  // must still say 'gray', and only the inner page 'shade'.
  expect([saved.ui, params, inner.params].map((texts) => texts?.baseMode)).toEqual([
    'gray',
    'gray',
    'shade',
  ])
  // Old projects have nothing else.
  for (const layer of saved.layers) delete layer.ui
  // Without layer settings and pages, `saved.ui` is all that is left to take the map style from.
  delete saved.lesson
  expect(await projRestore(saved)).toBe(true)
  expect($<HTMLSelectElement>('baseMode').value).toBe('gray')
})

test('features come back with their names, switches and terrain; a second page adds none', async () => {
  projWipeAll()
  await load(ridge())
  const river = {
    kind: 'river',
    t: 'line' as const,
    name: '渭河',
    coords: [119.1, 31.02, 119.15, 31.06],
  }
  const layer = addFeatureLayer('水系', [river])!
  const name = {
    text: '渭河',
    kind: 'river',
    itemIdx: 0,
    pts: [[119.1, 31.02] as [number, number]],
  }
  Object.assign(layer, { fLabels: [name], kindOn: { river: false }, featClip: false })
  addSlide()
  addSlide()
  const saved = JSON.parse(JSON.stringify(await projSnapshot()))
  // Two pieces mean that the number occurs once: three pages show the river, but its coordinates
  // are written a single time. The label doesn't contain this number.
  expect(JSON.stringify(saved).split('119.15').length).toBe(2)
  projWipeAll()
  expect(await projRestore(saved)).toBe(true)
  const [terrain, water] = S.layers
  const { pts, ...rest } = water.fLabels![0]
  // Label places are rounded to six decimals, as they needn't come back to the last bit.
  expect([rest, pts[0].map((place) => Number(place.toFixed(6)))]).toEqual([
    { text: '渭河', kind: 'river', itemIdx: 0 },
    name.pts[0],
  ])
  expect(water).toMatchObject({ kindOn: { river: false }, featClip: false, pinToId: terrain.id })
  // `toBe` asks for the same object, not an equal one: pages share the features again after
  // opening instead of each having a copy.
  expect(LESSON.slides[0].env!.layers[1].feat).toBe(water.feat)
})

// Goes on with the three pages of the test before, the last of them open. Terrain, features and
// picture are each emptied in a different way, and the message must name all three.
test('a project opens without the terrain, features and pictures that are gone, and names them', async () => {
  const place = { x: 0.1, y: 0.1, w: 0.2, h: 0.2 }
  slideObjects().push({ id: newObjectId(), type: 'img', src: 'data:image/png;base64,AA', ...place })
  const { lesson, ...saved } = JSON.parse(JSON.stringify(await projSnapshot()))
  for (const layer of saved.layers) if (layer.feat) layer.feat.items = undefined
  delete lesson.slides.at(-1).deco.at(-1).src
  expect(await projRestore({ ...saved, lesson, demPool: {} })).toBe(true)
  const [terrain, water] = S.layers
  expect(water.feat).toBeUndefined()
  expect($('toast').textContent).toMatch(
    `缺少图层「${terrain.name}」的数据、图层「${water.name}」的数据、第 3 页的图片或影片`,
  )
})

test('a project brings along the imported symbols that it uses', async () => {
  importSymbolLib(
    '[{"name":"泵房","svg":"<circle r=\\"4\\"/>"},{"name":"多余","d":"M0 0"}]',
    '校园',
  )
  const [pump] = SYM_LIB.at(-1)!.items
  S.symbols.push({ sym: pump.id, name: '一号泵房', x: 1, y: 1 })
  const saved = JSON.parse(JSON.stringify(await projSnapshot('校园')))
  // `toMatchObject` also compares the lengths of lists, so the second imported symbol, which
  // nothing on the map uses, must be left out.
  expect(saved.symbols).toMatchObject([{ cat: '校园', items: [{ name: '泵房' }] }])
  // The import put its group last. Taking it away isn't enough, since `symGet` finds symbols
  // through the index until that is rebuilt.
  SYM_LIB.pop()
  symRebuildIndex()
  expect(symGet(pump.id)).toBeNull()
  // The drawing must come back with the circle alone, whatever else its text in the file holds.
  saved.symbols[0].items[0].svg += '<script>alert(1)</script>'
  await projRestore(saved)
  expect(symDrawing(symGet(pump.id)!).innerHTML).toBe('<circle r="4"></circle>')
})

test('a project without views shows the whole map, and raises its terrain as much as at first', async () => {
  await load(ridge())
  const { d3Exag } = curLayer()!.settings
  // Leaves the field out at every depth, in layers as well as in pages, so no copy of it can
  // supply the value.
  const withoutIt = (name: string, value: unknown) => (name === 'd3Exag' ? undefined : value)
  const saved: Snapshot = JSON.parse(JSON.stringify(await projSnapshot(), withoutIt))
  delete saved.lesson
  saved.views = []
  projWipeAll()
  expect(await projRestore(saved)).toBe(true)
  const { cols, rows } = S.work!
  // The middle of the view lies at half the columns and half the rows, which is the middle of the
  // map.
  expect([S.view.x / cols, S.view.y / rows]).toEqual([0.5, 0.5])
  expect(curLayer()!.settings.d3Exag).toBe(d3Exag)
})

test('keys do nothing beneath a project that is coming', async () => {
  // Not awaited on purpose: the key has to fall while the restore is under way. The same key
  // afterwards shows that it works otherwise.
  const coming = projRestore(await projSnapshot())
  key('t')
  expect(S.tool).not.toBe('text')
  await coming
  key('t')
  expect(S.tool).toBe('text')
})

test('the library shows the picture of a project that came from a file', async () => {
  const thumb = `data:image/jpeg;base64,${'A'.repeat(20_000)}`
  await putProject(takeApart({ ...(await projSnapshot()), id: 'p1', thumb }))
  // Expects exactly one card, so no test before this one may put a project into the library.
  expect((await listProjects()).map((card) => card.thumb)).toEqual([thumb])
})

/** Where the mark of a layer is on the screen; nothing while it isn't seen. */
function markOn(layer: string): number[] | undefined {
  const group = layerG(
    S.layers.find(({ name }) => name === layer),
    'anno',
  )
  // A group that is hidden or empty has no width. Whole pixels keep tiny differences of
  // calculation from counting.
  const { x, y, width } = group!.getBoundingClientRect()
  return width ? [x, y, width].map(Math.round) : undefined
}

// The land with the hole has no place on the globe, so marks made on the ridge can't be laid there
// and must vanish, while marks on the basemap stay. Both must hold after saving and opening, too.
test('marks keep their true place while terrain is seen that nobody can lay there, also in a file', async () => {
  projWipeAll()
  const names = () => S.layers.map(({ name }) => name)
  const choose = (name: string) => setCurLayer(names().indexOf(name))
  const addMark = (name: string) => {
    addLayer(name)
    key('l')
    // The line runs 60 pixels to the right of the middle of the view, so it has a width; `markOn`
    // takes a mark without one for unseen.
    drag([cell(S.view.x, S.view.y), { x: cell(S.view.x, S.view.y).x + 60, y: 400 }])
  }
  addMark('底图上')
  const onBasemap = markOn('底图上')
  await load(holed())
  expect(markOn('底图上')).toEqual(onBasemap)
  await load(ridge())
  addMark('山脊上')
  const onRidge = markOn('山脊上')
  choose('洞')
  // Zooms while the hole is shown, so that the place of the basemap mark differs from the first
  // one and the file has to carry it.
  S.view.k *= 1.7
  redraw()
  expect(markOn('山脊上')).toBe(undefined)
  const seen = markOn('底图上')
  const saved = JSON.parse(JSON.stringify(await projSnapshot('地貌')))
  projWipeAll()
  await projRestore(saved)
  expect([markOn('山脊上'), markOn('底图上')]).toEqual([undefined, seen])

  choose('山脊上')
  // The ridge mark returns to its old place on the screen, although the view was zoomed and the
  // project reopened in between.
  expect(markOn('山脊上')).toEqual(onRidge)
  // Removes the terrains that have a place on the globe, here the ridge; the land with the hole
  // stays and receives the next line.
  takeOut(S.layers.filter(({ dem }) => dem?.geoInfo()))
  expect(markOn('山脊上')).toBe(undefined)
  key('l')
  drag([cell(20, 20), cell(30, 25)])
  expect(names()[S.cur]).toBe('洞')
  expect(S.annotations).toHaveLength(1)
})
