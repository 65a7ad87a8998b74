/*
 * Drives the whole workbench in a page, with real presses and keys, and checks how features are
 * drawn, named, hit, switched, explained in legends and credited. One terrain and one `layer` with
 * a river, a road and a school are set up once and shared through `S` by all tests. Layers that a
 * test adds are therefore taken out again, and the view and switches that it changes are put back,
 * because later tests start from that state. An expectation that fails midway skips this and can
 * upset the tests after it.
 */
import { beforeAll, expect, test } from 'vitest'
import { load, ridge } from '../../../test/ridge'
import { enter, idle, key, nextEvent, openWorkbench, press, undo } from '../../../test/workbench'
import { legToggle, rowsIn } from '../../cartography/legend/parts'
import { runCommand } from '../../core/joints/commands'
import { $, h } from '../../core/markup/element'
import { curLayer, labelG, layerG, removeLayer } from '../../core/state/layers'
import type { Feature } from '../../core/state/records'
import { S } from '../../core/state/state'
import { wholeStage } from '../../mapview/contours/land-seen'
import { setView } from '../../mapview/hand/tools'
import { copyMapVectors, legendOfPicture } from '../../mapview/pictures/export-png'
import { draw2d } from '../../mapview/view/frame'
import {
  demToScreen,
  lonLatToView,
  screenToDem,
  stageSize,
  viewToLonLat,
  zoomAt,
} from '../../mapview/view/view'
import { cropToSelection, showWholeTerrain } from '../../terrain/cut/crop'
import { reachesBeyondTerrain } from '../online/query-box'
import { bringIntoView } from '../online/show-layer'
import { placeJump } from '../place-search'
import { addFeatureLayer, type FeatureLayer } from './feature-layer'
import { featureAt } from './hit-feature'
import { nameAutomatically } from './names'

/** A river across the land from west to east, and a road from north to south. */
const line = (kind: string, name: string, coords: number[]): Feature => ({
  kind,
  name,
  coords,
  t: 'line',
})
/**
 * The river swings 0.01 degrees to either side of 31.05. Over its 0.177 degrees of longitude the
 * sine runs through about 7 radians, a little more than one full wave.
 */
const lat = (lon: number) => 31.05 + 0.01 * Math.sin(40 * lon)
const bends = Array.from({ length: 60 }, (_, n) => 119.01 + n * 0.003)
const river = line(
  'river',
  '清水河',
  bends.flatMap((lon) => [lon, lat(lon)]),
)
/**
 * The middle point is also the centre of the straight line, which lets `error` compare the middle
 * of the drawn path with the place 119.05, 31.05.
 */
const road = line('road', '云岭大道', [119.05, 31.09, 119.05, 31.05, 119.05, 31.01])
const school: Feature = { kind: 'school', t: 'point', name: '第一中学', coords: [119.15, 31.08] }

let layer: FeatureLayer

// The terrain has to be loaded before the layer is added, because `addFeatureLayer` pins new
// features to the current terrain and tests whether they reach onto it. `draw2d` comes last, so
// that the first test finds shapes and names on the page.
beforeAll(async () => {
  await openWorkbench()
  await load(ridge())
  layer = addFeatureLayer('要素', [river, road, school])!
  nameAutomatically(layer)
  draw2d()
})

const texts = (of = layer) => [...labelG(of, 'lgFeatLab')!.querySelectorAll('text')]
const named = (text: string) => texts().find(({ textContent }) => textContent === text)!
const middle = (element: Element) => {
  const { x, y, width, height } = element.getBoundingClientRect()
  return { x: x + width / 2, y: y + height / 2, width, height }
}
/** Where a place of the globe lies on the screen. */
function at(lon: number, north: number) {
  // `S.view` holds the place at the middle of the map and the scale `k`. A place 10 units east of
  // the middle lies 20 pixels to the right of it when `k` is 2.
  const [[x, y], map] = [lonLatToView(lon, north)!, $('cv2d').getBoundingClientRect()]
  const { view } = S
  return {
    x: map.x + map.width / 2 + (x - view.x) * view.k,
    y: map.y + map.height / 2 + (y - view.y) * view.k,
  }
}

/** How many pixels the road lies beside its place. */
function error(): number {
  // The stroke is the colour of roads in `KINDS`, which tells the road from the river. Paths with
  // a `display` attribute are passed over. Only x is compared, since the road runs from north to
  // south.
  const drawn = layerG(layer, 'feat')!.querySelector('[stroke="#e5a83c"] path:not([display])')!
  return Math.abs(middle(drawn).x - at(119.05, 31.05).x)
}

test('features stay on their ground while the grid under them changes', async () => {
  expect(error()).toBeLessThan(1)
  enter('workRes', [...$<HTMLSelectElement>('workRes').options].at(-1)!.value)
  await expect.poll(error).toBeLessThan(1)
  // The selection keeps the western 60 percent of the columns. Of 201 columns about 121 remain,
  // hence the bound of 130 below. The road at 119.05 lies within the part that is kept.
  S.boxSel = { x0: 0, y0: 0, x1: S.work!.cols * 0.6, y1: S.work!.rows }
  cropToSelection()
  // The grid is replaced some time after the call, so the test waits for the new number of columns
  // before it measures the road again.
  await expect.poll(() => S.dem!.cols).toBeLessThan(130)
  expect(error()).toBeLessThan(1)
  showWholeTerrain()
  await expect.poll(() => S.dem!.cols).toBe(201)
  expect(error()).toBeLessThan(1)
  await idle()
})

test('what lies in a corner of the land is drawn when the map is zoomed in on it', () => {
  // Two longitudes times two latitudes give the four corners, each with a road 0.002 degrees long.
  // The view is centred on one corner after the other, and a path must have its middle within 2
  // pixels of the middle of that road.
  const ends = [119.01, 119.19].flatMap((lon) => [31.01, 31.09].map((north) => [lon, north]))
  const roads = ends.map(([lon, north]) => line('road', '', [lon, north, lon + 0.002, north]))
  const corners = addFeatureLayer('角', roads)!
  const { view } = S
  const isDrawn = ends.map(([lon, north]) => {
    const [x, y] = lonLatToView(lon, north)!
    S.view = { ...view, x, y, k: 30 }
    draw2d()
    const place = at(lon + 0.001, north)
    const paths = [...layerG(corners, 'feat')!.querySelectorAll('path:not([display])')].map(middle)
    return paths.some((path) => Math.hypot(path.x - place.x, path.y - place.y) < 2)
  })
  expect(isDrawn).toEqual([true, true, true, true])
  S.view = view
  removeLayer(S.layers.indexOf(corners))
  draw2d()
})

test('names keep their size at every zoom, and one that would touch another is left out', () => {
  expect(texts().map(({ textContent }) => textContent)).toContain('清水河')
  const before = middle(named('第一中学'))
  zoomAt(400, 200, 1.7)
  const after = middle(named('第一中学'))
  expect(after.width).toBeCloseTo(before.width, 0)
  const names = layer.fLabels!
  // The second name gets the place of the school's own name, so the two must collide and the later
  // one is left out. The array is replaced rather than added to, which lets `names` restore it.
  layer.fLabels = [...names, { ...names.find(({ kind }) => kind === 'school')!, text: '第二中学' }]
  draw2d()
  expect(named('第二中学')).toBeUndefined()
  const row = $('legendPanel').querySelector(`[data-leg="flab:${layer.id}"]`)!
  // The legend has to count the names that are written, not the entries of `fLabels`, which holds
  // one more at this point.
  expect(row.textContent).toContain(`标注×${texts().length}`)
  layer.fLabels = names
  // Zooming by the inverse factor about the same pixel undoes the zoom above.
  zoomAt(400, 200, 1 / 1.7)
})

test('the name of a steep line is written downwards, one upright letter close below the other', () => {
  const name = named('云岭大道')
  const size = Number(name.getAttribute('font-size'))
  const places = [0, 1, 2, 3].map((letter) => name.getStartPositionOfChar(letter))
  // `slice(1)` shifts the index by one, so `places[n]` is the letter before the one at hand. Each
  // step is thus the way from one letter to the next, across and down.
  const steps = places.slice(1).map(({ x, y }, n) => [x - places[n].x, y - places[n].y])
  for (const [across, down] of steps) {
    expect(Math.abs(across)).toBeLessThan(0.3 * size)
    expect(down / size).toBeGreaterThan(0.95)
    expect(down / size).toBeLessThan(1.4)
  }
  expect([0, 3].map((letter) => name.getRotationOfChar(letter))).toEqual([0, 0])
})

test('names along lines that go on beyond the land stay on it, and none is bent or beyond the edge', () => {
  // The river starts on the land and runs on to 119.5, far past the eastern edge near 119.2. Its
  // name must end west of 119.201. The road at 31.099 lies so close to the northern edge that no
  // name is expected on it.
  const out = line('river', '出山河', [119.12, 31.03, 119.19, 31.03, 119.3, 31.03, 119.5, 31.03])
  const edge = line('road', '北界路', [119.02, 31.099, 119.1, 31.099, 119.18, 31.099])
  // No name can follow a hairpin.
  const bend = line('river', '折返河', [119.02, 31.07, 119.1, 31.072, 119.02, 31.074])
  const lines = addFeatureLayer('边缘', [out, edge, bend])!
  nameAutomatically(lines)
  draw2d()
  const names = texts(lines)
  expect(names.map(({ textContent }) => textContent)).toEqual(['出山河'])
  expect(names[0].getBoundingClientRect().right).toBeLessThan(at(119.201, 31).x)
  removeLayer(S.layers.indexOf(lines))
})

test('whole names are written once, the longest line first, and none on a mere stroke or what is hidden', () => {
  const along = (north: number, places: number, to = 119.18) =>
    Array.from({ length: places }, (_, n) => [
      119.02 + ((to - 119.02) * n) / (places - 1),
      north,
    ]).flat()
  const items = [
    line('road', '长街', along(31.02, 5)),
    line('road', '短', along(31.03, 5)),
    line('road', '两点路', along(31.04, 2)),
    line('road', '藏路', along(31.05, 5)),
    line('river', '大江', along(31.06, 4)),
    line('road', '长街', along(31.07, 9)),
  ]
  const lines = addFeatureLayer('名', items)!
  // Only the entry of 藏路 is given, as `false`. The features without an entry count as shown.
  lines.itemOn = { 3: false } as never
  nameAutomatically(lines)
  const found = () => lines.fLabels!.map(({ text, itemIdx }) => `${text} ${itemIdx}`)
  // The river comes first although it has only 4 points. Of the two roads called 长街, the one with
  // 9 points precedes the one with 5. The line of two points and the hidden one get no name.
  const names = ['大江 4', '长街 5', '长街 0']
  expect(found()).toEqual(names)
  // A second run must not write the same names again; it leaves the list as it is and tells that
  // the other features have no name.
  nameAutomatically(lines)
  expect([found(), $('toast').textContent]).toEqual([
    names,
    expect.stringContaining('其余要素没有名称'),
  ])
  removeLayer(S.layers.indexOf(lines))
})

test('what reaches beyond the terrain has its name on it, and is hit there alone', () => {
  const { view } = S
  const lake = (name: string, west: number): Feature => {
    const coords = [west, 31.02, 119.4, 31.02, 119.4, 31.05, west, 31.05, west, 31.02]
    return { kind: 'water', t: 'poly', name, coords }
  }
  // The road runs from 119.05 to 119.5, so it begins on the terrain and ends far beyond it. Of the
  // lakes, 半湖 reaches onto the terrain from the east and 外湖 lies wholly outside.
  const lons = Array.from({ length: 10 }, (_, n) => 119.05 + n / 20)
  const out = line(
    'road',
    '出山路',
    lons.flatMap((lon) => [lon, 31.07]),
  )
  const beyond = addFeatureLayer('外', [lake('半湖', 119.15), lake('外湖', 119.3), out])!
  // Also when the middle of the map lies elsewhere.
  S.view = { ...view, x: lonLatToView(119.4, 31.05)![0] }
  nameAutomatically(beyond)
  // The middle point of each name stands for its place. It has to lie west of 119.21, thus on the
  // terrain or at its very edge, though the view is centred on 119.4.
  const names = beyond.fLabels!.map(({ text, pts }) => [text, pts[pts.length >> 1][0] < 119.21])
  expect(names).toEqual([['半湖', true], ['出山路', true]]) // biome-ignore format: pairs
  const hits = [119.12, 119.28].map((lon) => {
    // Both places lie on the road, which is item 2. `featureAt` leaves out what is outside the
    // clip box of the layer, so the press at 119.28 finds nothing of it and gives `false`.
    const found = featureAt(...demToScreen(...lonLatToView(lon, 31.07)!))
    return found?.layer === beyond && found.index
  })
  expect(hits).toEqual([2, false])
  S.view = view
  removeLayer(S.layers.indexOf(beyond))
  draw2d()
})

test('elevation numbers make room for the marker of a place, and for its name', () => {
  const numbers = () => [...labelG(S.layers[0])!.querySelectorAll('text')].map(middle)
  const { x, y } = numbers()[0]
  const box = $('cv2d').getBoundingClientRect()
  // The position of an elevation number on the screen is turned back into longitude and latitude,
  // so that the clinic stands exactly where that number was. The corner of the canvas is taken off
  // first, as `screenToDem` wants pixels of the stage.
  const [lon, north] = viewToLonLat(...screenToDem(x - box.x, y - box.y))!
  const clinic = { ...school, name: '人民医院门诊部', coords: [lon, north] }
  const places = addFeatureLayer('医院', [clinic])!
  draw2d()
  const isNear = (at: { x: number; y: number }) => Math.hypot(at.x - x, at.y - y) < 10
  expect(numbers().some(isNear)).toBe(false)
  // The marker is tested alone before this. The name then covers a wider area, and no number may
  // have its middle inside the box of that name.
  nameAutomatically(places)
  draw2d()
  const name = texts(places)[0].getBoundingClientRect()
  const isOver = (at: { x: number; y: number }) =>
    at.x > name.left && at.x < name.right && at.y > name.top && at.y < name.bottom
  expect(numbers().some(isOver)).toBe(false)
  // What isn't seen needs no room.
  places.kindOn = { school: false }
  draw2d()
  expect(numbers().some(isNear)).toBe(true)
  removeLayer(S.layers.indexOf(places))
})

test('a name is selected by a press, goes with Delete and comes back with an undo', () => {
  const { x, y, width, height } = middle(named('第一中学'))
  // Four presses go beside the name, above, below and 20 pixels past either end, and must not
  // select it. The press on its middle comes last, so that the name is selected when Delete
  // follows.
  const around = [[0, height + 12], [0, -height - 12], [width / 2 + 20, 0], [-width / 2 - 20, 0]] // biome-ignore format: pairs
  for (const [across, down] of [...around, [0, 0]]) {
    press({ x: x + across, y: y + down })
    expect(S.selObj?.kind === 'flabel').toBe(!across && !down)
  }
  key('Delete')
  expect(named('第一中学')).toBeUndefined()
  undo()
  expect(named('第一中学')).toBeDefined()
})

test('a feature is named where it is pressed; what is hidden can not be hit', async () => {
  // 119.13 is one of the river's own points, 119.01 + 40 × 0.003, so the press falls on the drawn
  // line and not merely near a bend.
  const place = at(119.13, lat(119.13))
  runCommand('tFlabel')
  press(place)
  const field = document.activeElement as HTMLInputElement
  expect(field.value).toBe('清水河')
  field.value = '老河'
  key('Enter')
  await expect.poll(() => named('老河')).toBeDefined()
  layer.kindOn = { river: false }
  draw2d()
  expect(named('老河')).toBeUndefined()
  // With rivers hidden, the same press must open no dialog, which shows that `featureAt` passes
  // over kinds that are switched off.
  press(place)
  expect(document.querySelector('.dialog-mask')).toBeNull()
  layer.kindOn = undefined
  const unnamed = addFeatureLayer('无名', [
    line('road', '', [119.02, 31.03, 119.1, 31.03, 119.18, 31.03]),
  ])!
  draw2d()
  if (S.tool !== 'flabel') runCommand('tFlabel')
  press(at(119.13, 31.03))
  // A feature without a name is offered the name of its kind, here that of `road` in `KINDS`.
  expect((document.activeElement as HTMLInputElement).value).toBe('国省干道')
  key('Escape')
  removeLayer(S.layers.indexOf(unnamed))
  draw2d()
})

test('a box in the list of layers hides its kind of features, and no other', () => {
  const row = () => $('lyrList').querySelector(`[data-i="${S.layers.indexOf(layer)}"]`)!
  const boxes = () =>
    ['river', 'road'].map((kind) => row().querySelector<HTMLInputElement>(`[data-kind=${kind}]`)!)
  // Four answers in a fixed order: river drawn, road drawn, river ticked, road ticked. The colours
  // are those of the two kinds in `KINDS`, so the map itself is checked besides the boxes.
  const state = () => {
    draw2d()
    const isDrawn = ['#3b8ec4', '#e5a83c'].map(
      (colour) =>
        !!layerG(layer, 'feat')!.querySelector(`[stroke="${colour}"] path:not([display])`),
    )
    return [...isDrawn, ...boxes().map(({ checked }) => checked)]
  }
  // The boxes may be folded away; the row is opened only then, since a click on an open one could
  // close it.
  if (!boxes()[0]) row().querySelector<HTMLElement>('[data-row=exp]')!.click()
  expect(state()).toEqual([true, true, true, true])
  boxes()[0].click()
  expect(state()).toEqual([false, true, false, true])
  undo()
  expect(state()).toEqual([true, true, true, true])
})

test('the row of a layer takes its names away, writes them anew and cuts its features to the terrain', () => {
  const own = () => $('lyrList').querySelector(`[data-i="${S.layers.indexOf(layer)}"]`)!
  const names = layer.fLabels
  // The clicks run one after the other: the first removes the names, the second writes them anew.
  // The names from before are kept in `names` and put back at the end.
  const counts = ['rellabel', 'autolabel'].map((act) => {
    own().querySelector<HTMLElement>(`[data-row=${act}]`)!.click()
    draw2d()
    return texts().length > 0
  })
  expect(counts).toEqual([false, true])
  // The features reach onto the terrain, so the layer starts out cut to it. The first click takes
  // the clip path away and the second brings it back.
  const cut = [1, 2].map(() => {
    own().querySelector<HTMLElement>('[data-fclip]')!.click()
    draw2d()
    return layerG(layer, 'feat')!.outerHTML.includes('clip-path')
  })
  expect(cut).toEqual([false, true])
  layer.fLabels = names
  draw2d()
})

test('the data box finds features by words, and switches those that it lists', async () => {
  const row = $('lyrList').querySelector(`[data-i="${S.layers.indexOf(layer)}"]`)!
  row.querySelector<HTMLElement>('[data-row=databox]')!.click()
  // Gives the listed names, then one sign each for river, road and school, '#' for drawn and '·'
  // for not, and the status line. Comparing all three shows that dialog and map agree.
  const state = () => {
    draw2d()
    const listed = [...$('fbList').querySelectorAll('[data-item]')].map(
      (box) => box.nextElementSibling!.textContent,
    )
    const isDrawn = ['#3b8ec4', '#e5a83c', '#2b6cb0'].map(
      (colour) =>
        !!layerG(layer, 'feat')!.querySelector(`[stroke="${colour}"] path:not([display])`),
    )
    return [listed.join(), isDrawn.map((is) => (is ? '#' : '·')).join(''), $('fbStat').textContent]
  }
  /** What the list of layers and the legend say of the roads. */
  const roads = () => {
    const own = $('lyrList').querySelector(`[data-i="${S.layers.indexOf(layer)}"]`)!
    const box = own.querySelector('[data-kind=road]')!.closest('label')!
    const isExplained = !!$('legendPanel').querySelector(`[data-leg="feat:${layer.id}:road"]`)
    return [box.querySelector('.lyr-count')!.textContent, isExplained]
  }
  const all = '清水河,云岭大道,第一中学'
  const box = (selector: string) => $('fbList').querySelector<HTMLElement>(selector)!
  expect(state()).toEqual([all, '###', '显示 3 / 3 条要素'])
  enter('fbSearch', '大道')
  await nextEvent()
  expect(state()[0]).toBe('云岭大道')
  expect(roads()).toEqual(['1', true])
  // The search for 大道 finds the road alone, so the button hides just that. Inverting without a
  // search then turns all three: river and school go, the road returns, and the signs change from
  // '#·#' to '·#·'.
  press('fbNone')
  expect(state()).toEqual(['云岭大道', '#·#', '显示 2 / 3 条要素（筛选到 1 条）'])
  expect(roads()).toEqual(['0 / 1', false])
  enter('fbSearch', '')
  await nextEvent()
  press('fbInv')
  expect(state()).toEqual([all, '·#·', '显示 1 / 3 条要素'])
  box('[data-item="0"]').click()
  expect(state()[1]).toBe('##·')
  box('[data-kind=school]').click()
  expect(state()[1]).toBe('###')
  // The river was shown again by its own box, so its heading is ticked by now and this click hides
  // the kind.
  box('[data-kind=river]').click()
  expect(state()[1]).toBe('·##')
  press('fbAll')
  expect(state()[1]).toBe('###')
  press('fbDone')
  expect($('featBox')).toBeNull()
  layer.itemOn = undefined
})

test('finished maps and pictures explain features and routes, but not what is switched off', () => {
  curLayer()!.routes = [{ pts: [[20, 20], [80, 60]], color: '#1a6fd4', name: '考察路线' }] // biome-ignore format: pairs
  draw2d()
  const samples = ['road', 'river'].map((kind) =>
    $('legendPanel')
      .querySelector(`[data-leg="feat:${layer.id}:${kind}"] path`)
      ?.getAttribute('stroke'),
  )
  expect(samples).toEqual(['#e5a83c', '#3b8ec4'])
  setView('map')
  const legends = () => [$('aroundMap').textContent, legendOfPicture()?.textContent]
  const all = expect.stringMatching(/国省干道.*考察路线/)
  expect(legends()).toEqual([all, all])
  // One row of the features and one of the routes are switched off, each as a step of its own in
  // the history. Hence the two calls of `undo` below.
  for (const row of [`feat:${layer.id}:road`, `route:${curLayer()!.id}:0`]) legToggle(row)
  draw2d()
  const rest = expect.not.stringMatching(/国省干道|考察路线/)
  expect(legends()).toEqual([rest, rest])
  undo()
  undo()
  setView('2d')
})

test('legends list no features beside the terrain, of hidden layers or, on the sheet, out of sight', () => {
  // A closed triangle 0.01 degrees wide. The water at 119.17 lies on the terrain and the wetland
  // at 119.4 beside it, so the legend may list `water` alone.
  const pond = (lon: number) => [lon, 31.02, lon + 0.01, 31.02, lon + 0.01, 31.03, lon, 31.02]
  const lakes = addFeatureLayer('湖', [
    { kind: 'water', t: 'poly', name: '', coords: pond(119.17) },
    { kind: 'wetland', t: 'poly', name: '', coords: pond(119.4) },
  ])!
  const listed = () => {
    draw2d()
    const rows = [
      ...$('legendPanel').querySelectorAll<HTMLElement>(`[data-leg^="feat:${lakes.id}"]`),
    ]
    return rows.map(({ dataset }) => dataset.leg!.split(':')[2]).join()
  }
  expect(listed()).toBe('water')
  const isOnSheet = (x: number) => {
    // `view` is declared further down, so this function may be called only after that line. It
    // keeps the y that is set there and moves only x, at eight times the scale, which puts the
    // pond in sight or out of it.
    S.view = { ...S.view, x, k: 8 * view.k }
    draw2d()
    return rowsIn([wholeStage()]).some(({ key }) => key === `feat:${lakes.id}:water`)
  }
  const { view } = S
  const [x, y] = lonLatToView(119.175, 31.025)!
  S.view = { ...view, y }
  expect([isOnSheet(x), isOnSheet(20)]).toEqual([true, false])
  S.view = view
  lakes.visible = false
  expect(listed()).toBe('')
  removeLayer(S.layers.indexOf(lakes))
  draw2d()
})

test('whose data is on the map stands there once, in pictures too', () => {
  const credits = (...parts: Element[]) =>
    parts.map(({ textContent }) => textContent!.split('© OpenStreetMap').length - 1)
  const [bar, credit] = ['scaleBar', 'dataCredit'].map((id) => $(id).getBoundingClientRect())
  expect(credit.top).toBeGreaterThanOrEqual(bar.bottom)
  const picture = () => h('div', {}, ...copyMapVectors())
  expect(credits($('uiLayer'), picture())).toEqual([1, 1])
  setView('map')
  expect(credits($('uiLayer'), $('aroundMap'), picture())).toEqual([0, 1, 1])
  // Switching off the sheet's own credit must not remove that of the data, as features are still
  // on the map.
  enter('mapCredit', false)
  expect(credits($('aroundMap'))).toEqual([1])
  enter('mapCredit', true)
  setView('2d')
  const { x } = S.view
  // So far to the side, none of the features is in sight and the credit must go. The same is
  // expected below when the layer is hidden in its place.
  S.view.x = x + 1e6
  draw2d()
  expect(credits($('uiLayer'))).toEqual([0])
  S.view.x = x
  layer.visible = false
  draw2d()
  expect(credits($('uiLayer'))).toEqual([0])
  layer.visible = true
  draw2d()
})

test('all features are cleared at once, without the terrain, and come back with an undo', async () => {
  const kinds = () => S.layers.map(({ isFeat }) => !!isFeat)
  const before = kinds()
  $('btnOlClear').click()
  // The removal waits for an answer in a dialog, so the test presses the button that agrees and
  // then polls until the layers are gone.
  press(document.querySelector('.dialog-mask .danger, .dialog-mask .primary')!)
  await expect.poll(kinds).toEqual(before.filter((isFeat) => !isFeat))
  undo()
  expect(kinds()).toEqual(before)
})

test('new features beside the terrain are shown whole, those that reach onto it are cut', () => {
  const onMap = (...coords: number[]) => {
    const added = addFeatureLayer('新', [line('road', '路', coords)])!
    removeLayer(S.layers.indexOf(added))
    // Cut to the terrain is the normal state, and only a stored `false` means shown whole. The
    // layer is already removed here, but the object still tells.
    return added.featClip !== false
  }
  // The first two roads have both ends outside and merely cross the terrain, so looking at their
  // end points would not do. The other two pass by in the north and in the east.
  expect(onMap(118.9, 31.05, 119.3, 31.05)).toBe(true)
  expect(onMap(119.05, 30.9, 119.15, 31.3)).toBe(true)
  expect(onMap(118.9, 31.2, 119.3, 31.2)).toBe(false)
  expect(onMap(119.3, 30.9, 119.3, 31.3)).toBe(false)
})

/** Places beside the terrain on each side, and one on it. */
const BESIDE = [[118.99, 31.05], [119.21, 31.05], [119.1, 30.99], [119.1, 31.11], [119.1, 31.05]] // biome-ignore format: pairs

test('what lies beyond any side of the terrain is known to do so, and a place there is told', () => {
  const { view } = S
  const { xll: w, yll: s, xur: e, yur: n } = S.work!.geo!
  const told = BESIDE.map(([lon, north]) => {
    placeJump(lon, north, '渡口')
    // The box of the terrain is stretched just far enough to hold the place. For 118.99 only `w`
    // moves; for the last place nothing does, and the terrain's own box must not count as reaching
    // beyond it.
    const box = {
      w: Math.min(w, lon),
      s: Math.min(s, north),
      e: Math.max(e, lon),
      n: Math.max(n, north),
    }
    return [reachesBeyondTerrain(box), $('toast').textContent!.includes('范围之外')]
  })
  expect(told).toEqual(BESIDE.map((_, at) => [at < 4, at < 4]))
  S.findPin = undefined
  S.view = view
})

test('the map turns to new features on whichever side they lie, and stays when it shows them', () => {
  const { view } = S
  const places = addFeatureLayer('新', [school])!
  const [x, y] = lonLatToView(school.coords[0], school.coords[1])!
  const [W, H] = stageSize()
  const ways = [[1, 0], [-1, 0], [0, 1], [0, -1], [0.1, 0.1]] // biome-ignore format: pairs
  const turned = ways.map(([across, down]) => {
    // The view is moved by shares of the stage. A whole stage puts the school half a stage outside
    // the edge, while 0.1 leaves it in sight. In that last case alone `bringIntoView` must keep
    // both x and scale.
    S.view = { ...view, x: x + (across * W) / view.k, y: y + (down * H) / view.k }
    const before = S.view.x
    bringIntoView(places)
    const [sx, sy] = demToScreen(x, y)
    return [sx > 0 && sx < W && sy > 0 && sy < H, S.view.x === before && S.view.k === view.k]
  })
  expect(turned).toEqual(ways.map((_, at) => [true, at === 4]))
  removeLayer(S.layers.indexOf(places))
  S.view = view
})
