/*
 * Compares two legends with what the map shows: the panels beside the 2D map and the legend on the
 * finished sheet. Tests change the ground colours, layers, symbols or view, then read the legend
 * texts back, switching the view or calling draw2d() first where the legend has to be renewed.
 * They share one workbench and its terrain. Tests that stack up layers note S.layers.length and
 * cut back to it at the end, which works only because new layers are appended.
 */
import { beforeAll, expect, test } from 'vitest'
import { onSheet } from '../src/cartography/around/draw'
import { mapFx } from '../src/cartography/around/settings'
import { SYM_LIB } from '../src/cartography/symbols/symbol-library'
import { fmt, fmtInt } from '../src/core/basics/numbers'
import { runCommand } from '../src/core/joints/commands'
import { $ } from '../src/core/markup/element'
import { DEM } from '../src/core/state/dem'
import { curLayer, layerG, newLayer } from '../src/core/state/layers'
import { S } from '../src/core/state/state'
import { addFeatureLayer } from '../src/geodata/features/feature-layer'
import { nameAutomatically } from '../src/geodata/features/names'
import { isHidden, landAbove } from '../src/mapview/contours/land-above'
import { setCurLayer, showLayer } from '../src/mapview/hand/current-layer'
import { setView } from '../src/mapview/hand/tools'
import { draw2d } from '../src/mapview/view/frame'
import { viewAffine } from '../src/mapview/view/view'
import { colourAt, schemeColours } from '../src/terrain/ground/height-colours'
import { tolSlopeToggle } from '../src/tutor/classroom/slope-colours'
import { duplicateLayer } from '../src/workbench/layer-actions'
import { cell, load, ridge } from './ridge'
import { enter, idle, key, nextEvent, openWorkbench, press, undo } from './workbench'

beforeAll(async () => {
  await openWorkbench()
  await load(ridge())
})

/** What the legend beside the map says of the ground, and the one on the finished map. */
function explained() {
  // The panel is read in the 2D view and the sheet in the map view. The last switch returns to 2D,
  // where callers go on working.
  setView('2d')
  const told = [...$('lfRamps').querySelectorAll('p.hint, span')]
  const box = told.map(({ textContent }) => textContent).join(' ')
  setView('map')
  const texts = [...$('aroundMap').querySelectorAll('text')].map(({ textContent }) => textContent)
  // Only headings of heights, slopes and contour intervals are kept, so names of symbols don't
  // disturb the comparison. join() without an argument puts a comma between them, as in "高程
  // (m),等高距 10 m".
  const sheet = texts.filter((text) => /^(高程|坡度|等高距)/.test(text!)).join()
  setView('2d')
  return [box, sheet]
}

test('legends explain the colours that the ground has, and no others', () => {
  expect(explained()).toEqual(['高程 (m) 100 200 300', '高程 (m),等高距 10 m'])
  enter('baseMode', 'gray')
  expect(explained()).toEqual(['高程 (m) 100 200 300', '高程 (m),等高距 10 m'])
  expect($('lfRamps').querySelector('i')!.style.background).toMatch(
    /rgb\(25, 25, 25\) 0%, rgb\(240, 240, 240\) 100%/,
  )
  // Neither mode colours by height, so the ramp disappears from both legends while the contour
  // interval stays on the sheet.
  for (const mode of ['shade', 'none']) {
    enter('baseMode', mode)
    expect(explained()).toEqual(['', '等高距 10 m'])
  }
  // The base mode is still "none" here: slope colours come with a legend of their own, whatever
  // the mode is.
  tolSlopeToggle()
  expect(explained()).toEqual(['坡度 (°) 0 25 50 以上', '坡度 (°),等高距 10 m'])
  tolSlopeToggle()
  enter('baseMode', 'hyps')
  const layer = curLayer()!
  const { sub } = layer
  // A new object replaces sub, so the old one stays unchanged and can be put back at the end.
  layer.sub = { ...sub, base: false }
  expect(explained()).toEqual(['', '等高距 10 m'])
  layer.sub = sub
})

test('slope colours and a viewshed are never seen together, nor explained', async () => {
  await idle()
  const rows = () => $('legendPanel').textContent
  // Places an observer, whose viewshed takes the place of the slope colours, just as tSlope takes
  // the place of the viewshed. The test goes through both directions.
  const look = () => {
    key('o')
    press(cell(50, 50))
    return idle()
  }
  await look()
  expect(rows()).toContain('通视可见区域')
  runCommand('tSlope')
  expect([explained()[0], rows()]).toEqual([
    '坡度 (°) 0 25 50 以上',
    expect.not.stringContaining('通视'),
  ])
  await look()
  expect([explained()[0], rows()]).toEqual([
    '高程 (m) 100 200 300',
    expect.stringContaining('通视可见区域'),
  ])
})

test('ground beyond the ends of the ramp is told', async () => {
  const { cols, rows, data } = ridge()
  // Two single cells lie far outside the other heights. The ramp isn't stretched to reach them, so
  // its end marks have to read "以下" and "以上".
  data[0] = 50
  data[9] = 350
  await load(new DEM(cols, rows, data))
  expect(explained()[0]).toMatch(/^高程 \(m\) \d+ 以下 \d+ \d+ 以上$/)
})

test('the colours of an island in a flat sea reach up to its top', async () => {
  const { cols, rows, data } = ridge()
  // Only the 40 cells from 5000 to 5039 rise to 800, the others are 0. Even so rare a height must
  // not be cut off as beyond the ramp, so the marks are 0, 400 and 800.
  await load(new DEM(cols, rows, data.fill(0).fill(800, 5000, 5040)))
  expect(explained()[0]).toBe('高程 (m) 0 400 800')
})

/** The heights below the colours of the legend on the sheet, and how far apart they stand. */
function marksOnSheet(lowest: string) {
  setView('map')
  const texts = [...$('aroundMap').querySelectorAll('text')]
  // The lowest mark gives the height of the row on the screen. Texts within a pixel of it are the
  // other marks, sorted from left to right below.
  const { y } = texts.find(({ textContent }) => textContent === lowest)!.getBoundingClientRect()
  const marks = texts
    .map((text) => ({ text: text.textContent, box: text.getBoundingClientRect() }))
    .filter(({ box }) => Math.abs(box.y - y) < 1)
    .sort((one, other) => one.box.x - other.box.x)
  setView('2d')
  const [left, middle, right] = marks.map(({ box }) => box)
  // Where the centre of the second mark lies between the left edge of the first and the right edge
  // of the third: 0.5 is the middle. The row needs three marks for this.
  const share = (middle.x + middle.width / 2 - left.x) / (right.right - left.x)
  return [...marks.map(({ text }) => text), share]
}

test('blue is sea, and nothing else is', async () => {
  const before = S.layers.length
  const { cols, rows, data, ...rest } = ridge()
  const told: string[] = []
  // The ridge runs from 100 to 300, so these levels give -50 to 150 with land and sea, 0 to 200
  // with a bare shore, and 80 to 280 without sea.
  for (const seaLevel of [150, 100, 20]) {
    const heights = data.map((height) => height - seaLevel)
    await load(new DEM(cols, rows, heights, rest))
    enter('colorScheme', 'ocean')
    await idle()
    const pixels = curLayer()!.baseCanvas!.getContext('2d')!.getImageData(0, 50, cols, 1).data
    // Each pixel has four bytes, green at 4n + 1 and blue at 4n + 2. The pixels are of row 50 and
    // the heights below of row 0, which fit as long as the ridge has the same heights in each row.
    // A height of exactly 0 counts as sea.
    const isBlue = Array.from({ length: cols }, (_, n) => pixels[4 * n + 2] > pixels[4 * n + 1])
    expect(isBlue).toEqual([...heights.slice(0, cols)].map((height) => height <= 0))
    told.push(explained()[0])
    // By height, 0 would stand a quarter of the way from -50 to 150. It is expected at the middle,
    // where the blue half of the ramp ends.
    if (seaLevel === 150)
      expect(marksOnSheet('-50')).toEqual(['-50', '0', '150', expect.closeTo(0.5, 1)])
  }
  // A layer that remains has to be current before the splice, or S.cur would point past the end of
  // the list.
  setCurLayer(before - 1)
  S.layers.splice(before)
  expect(told).toEqual(['高程 (m) -50 0 150', '高程 (m)  0 200', '高程 (m) 80 180 280'])
})

test('a sea without a floor has one blue, also where noise roughens it', () => {
  const work = { ...S.work!, min: -1, max: 200 }
  // Odd cells get 200, even ones 0, or -1 where the index also divides by three: cells 0 to 6 are
  // -1, 200, 0, 200, 0, 200, -1. The sea is thus only a metre of noise, which must not show as two
  // blues.
  work.data = work.data!.map((_, n) => (n % 2 ? 200 : n % 3 ? 0 : -1))
  const colours = schemeColours(work, 'ocean')
  expect(colourAt(colours, -1)).toEqual(colourAt(colours, 0))
})

test('the rows of the contours stay while an empty layer is current', () => {
  const rows = () => $('legendPanel').textContent
  const before = rows()
  expect(before).toMatch(/首曲线.*计曲线/)
  newLayer()
  setView('2d')
  expect(rows()).toBe(before)
  press($('legendPanel').querySelector('[data-leg="ctb"]')!)
  expect(rows()).toMatch(/计曲线.*已隐藏/)
  undo()
  // Hiding the plain contours takes the index contours along, while the press on "ctb" above hid
  // only those. Each press is undone before the next, so the rows end as they began.
  press($('legendPanel').querySelector('[data-leg="ct"]')!)
  expect(rows()).toMatch(/首曲线.*已隐藏计曲线.*已隐藏/)
  undo()
  expect(rows()).toBe(before)
})

test('a press on a row hides what it names, another one shows it, and both are told', async () => {
  const [before, current] = [S.layers.length, S.cur]
  await load(ridge())
  const layer = curLayer()!
  // One thing of each kind, so that each kind gets its row and can be pressed in the loop below.
  layer.symbols = [{ sym: 'pt_school', name: '学校', x: 20, y: 20, size: 30 }]
  layer.routes = [{ pts: [[20, 20], [80, 60]], color: '#1a6fd4', name: '考察路线' }] // biome-ignore format: pairs
  layer.elevMarks = [{ x: 50, y: 60, e: 200 }]
  layer.losLine = { ax: 10, ay: 10, bx: 90, by: 90, blocked: false, hA: 2, hB: 2 }
  const river = { kind: 'river', t: 'line', name: '清水河' } as const
  // Twenty points along one latitude, from 119.02 to about 119.18, flattened into a single list of
  // longitude and latitude in turn.
  const coords = Array.from({ length: 20 }, (_, n) => [119.02 + n / 120, 31.07]).flat()
  const features = addFeatureLayer('水系', [{ ...river, coords }])!
  nameAutomatically(features)
  draw2d()
  const keys = [...$('legendPanel').querySelectorAll<HTMLElement>('[data-leg]')].map(
    ({ dataset }) => dataset.leg,
  )
  // Some keys carry more after a colon; the part before it is the kind. The order expected below
  // is that of the rows in the legend.
  const kinds = keys.map((key) => key!.split(':')[0])
  expect(kinds).toEqual(['ct', 'ctb', 'feat', 'flab', 'emk', 'sym', 'route', 'los'])
  // Looks the row up anew for each use, since a redraw may replace the element.
  const row = (key = '') => $('legendPanel').querySelector<HTMLElement>(`[data-leg="${key}"]`)!
  for (const key of keys) {
    // The first press must dim the row and announce it, the second must undo both. For one kind of
    // row the message speaks of bold lines given up instead of something hidden.
    const told = [1, 2].map(() => {
      row(key).click()
      draw2d()
      return [row(key).matches('.dim'), /隐藏|取消加粗/.test($('toast').textContent)]
    })
    expect(told, key).toEqual([[true, true], [false, false]]) // biome-ignore format: pairs
    await nextEvent()
    // A third press hides the row again, set apart from the others by nextEvent(). A single undo
    // then has to leave no row dim.
    row(key).click()
    await nextEvent()
    undo()
    expect($('legendPanel').querySelector('.dim'), `${key} after an undo`).toBeNull()
  }
  setCurLayer(current)
  S.layers.splice(before)
})

test('rows name the most frequent symbols first, with their number and colour', () => {
  const layer = curLayer()!
  // Two symbols that stand at a point and one that covers ground: the kinds differ in whether they
  // take the colour set on the map.
  const [one, other] = SYM_LIB.flatMap(({ items }) => items).filter(({ area }) => !area)
  const ground = SYM_LIB.flatMap(({ items }) => items).find(({ area }) => area)!
  const put = ({ id, name }: { id: string; name: string }, x: number, color: string) =>
    layer.symbols.push({ sym: id, name, x, y: 40, size: 30, color })
  put(one, 20, '#12ab34')
  put(ground, 40, '#12ab34')
  // Placed last but three times, so it has to lead the symbols. Those that occur once follow in
  // the order they were placed and carry no number.
  for (const x of [60, 90, 120]) put(other, x, '#ab1234')
  layer.elevMarks = [50, 80].map((x) => ({ x, y: 60, e: 200 }))
  draw2d()
  const rows = [...$('legendPanel').querySelectorAll('[data-leg^=sym], [data-leg^=emk]')]
  expect(rows.map(({ textContent }) => textContent)).toEqual([
    '128高程注记×2',
    `${other.name}×3`,
    one.name,
    ground.name,
  ])
  expect(rows.slice(1).map((row) => /#12ab34|#ab1234/.exec(row.innerHTML)?.[0])).toEqual([
    '#ab1234',
    '#12ab34',
    // A ground cover keeps its own colours, as on the map.
    undefined,
  ])
  Object.assign(layer, { symbols: [], elevMarks: [] })
})

test('of terrains without a place only the current one is seen, and the legend tells of it', async () => {
  const hills = (height: number) => {
    // Heights rise with the column, from 0 to 49 or, ten times as steep, to 490. The options name
    // no corner coordinates, so these terrains have no place on the map.
    const data = Float32Array.from({ length: 2500 }, (_, n) => height * (n % 50))
    return new DEM(50, 50, data, { cellSize: 30, source: '测试数据' })
  }
  const before = S.layers.length
  await load(hills(1))
  const low = curLayer()!
  await load(hills(10))
  const high = curLayer()!
  const seen = () => [low, high].map((layer) => !!viewAffine(layer))
  expect(seen()).toEqual([false, true])
  // With the earlier layers hidden, hiding "high" leaves "low" as the only one that can become
  // current.
  for (const layer of S.layers.slice(0, before)) showLayer(layer, false)
  showLayer(high, false)
  expect([curLayer(), seen()[0]]).toEqual([low, true])
  expect($('legendPanel').textContent).toContain(`首曲线（${low.contours!.interval} m）`)
  showLayer(low, false)
  setView('2d')
  expect($('legendPanel').textContent).not.toContain('首曲线')
  for (const layer of S.layers) showLayer(layer, true)
  setCurLayer(S.layers.indexOf(low))
  expect(seen()).toEqual([true, false])
  expect($('legendPanel').textContent).toContain(`首曲线（${low.contours!.interval} m）`)
  expect(explained()[1]).toContain(`等高距 ${low.contours!.interval} m`)
  // A shift set by hand counts as a place, so both can be seen at once; without it only the
  // current one is.
  high.align = { dx: 5, dy: 0 }
  expect(seen()).toEqual([true, true])
  high.align = undefined
  setCurLayer(S.layers.indexOf(high))
  // The copy must not push its original out of sight, although neither of them has a place.
  duplicateLayer()
  await idle()
  expect(seen()).toEqual([false, true])
  setCurLayer(0)
  S.layers.splice(before)
})

test('lines and numbers end where other terrain lies over them, as long as it is seen', async () => {
  const before = S.layers.length
  const lower = curLayer()!
  // The west of it has no heights, so that what lies below is seen there.
  const heights = ridge().data.slice(0, 2500)
  // Columns 0 to 24 are empty and the others twice as high as the ridge, which gives this terrain
  // a ramp of its own, 200 to 600.
  const data = heights.map((height, cell) => (cell % 50 < 25 ? Number.NaN : 2 * height))
  await load(new DEM(50, 50, data, { cellSize: 100, xll: 119, yll: 31, xur: 119.1, yur: 31.07 }))
  const upper = curLayer()!
  setCurLayer(0)
  const { cols, rows } = lower.work!
  // Shares of the lower terrain, from west and north. At 0.1 the upper one has no heights, so the
  // lower is seen; at 0.4 it covers it. It ends at 31.07 in the north, which leaves the shares 0.1
  // and 0.25 southwards open, but not 0.35 and 0.95.
  const isSeen = (east: number, south = 0.5) =>
    !isHidden(landAbove(lower), cols * east, rows * south)
  const cut = () => layerG(lower, 'ct')!.getAttribute('clip-path')
  expect([isSeen(0.1), isSeen(0.4), cut()]).toEqual([true, false, expect.any(String)])
  const southwards = [0.1, 0.25, 0.35, 0.95].map((south) => isSeen(0.4, south))
  expect(southwards).toEqual([true, true, false, false])
  // Both names are too long for a heading and begin alike, so they are cut at the front, where
  // nothing tells them apart. The copy below differs at its end, which has to survive the cut as
  // well.
  lower.name = '秦岭北麓地形调查区第5幅_裁剪成果.tif'
  upper.name = '秦岭北麓地形调查区第6幅_裁剪成果.tif'
  expect(explained()).toEqual([
    '高程 (m) · …形调查区第5幅_裁剪成果 100 200 300 高程 (m) · …形调查区第6幅_裁剪成果 200 400 600',
    '高程 (m) · …形调查区第5幅_裁剪成果,高程 (m) · …形调查区第6幅_裁剪成果,等高距 10 / 50 m',
  ])
  upper.name = '秦岭北麓地形调查区第5幅_裁剪成果 副本'
  expect(explained()[1]).toContain('…形调查区第5幅_裁剪成果,高程 (m) · …区第5幅_裁剪成果 副本')
  const lineRows = () => $('legendPanel').querySelectorAll('[data-leg^="ct"]').length
  const looksAlike = lineRows()
  // Contours that look alike share their two rows. Once the colour differs, each terrain needs its
  // own pair, four in all.
  upper.settings = { ...upper.settings, ctColor: '#0044ff' }
  draw2d()
  expect([looksAlike, lineRows()]).toEqual([2, 4])
  // What the user calls the colours of one terrain isn't said of the other one's.
  const headings = () => {
    setView('2d')
    setView('map')
    return onSheet.legend!.texts.slice(0, 2)
  }
  const [, { key }] = headings()
  // "title" renames the first heading, which keeps its terrain's name because two ramps are shown.
  // The other heading has its own key, so it keeps its words even when it is the only one left.
  mapFx().rows = { title: '海拔', [key]: '第六幅' }
  expect(headings().map(({ text }) => text)).toEqual(['海拔 · …形调查区第5幅_裁剪成果', '第六幅'])
  lower.visible = false
  expect(headings()[0].text).toBe('第六幅')
  lower.visible = true
  mapFx().rows = {}
  // This terrain has the grid and extent of the ridge and hides both others. Only its ramp, 50 to
  // 300, is explained, although layer 0 is the current one.
  await load(new DEM(201, 101, ridge().data.fill(50, 0, 9000), { ...ridge(), name: '上' }))
  setCurLayer(0)
  expect(explained()).toEqual(['高程 (m) 50 175 300', '高程 (m),等高距 10 m'])
  S.layers.pop()
  const { x } = S.view
  // Moves all terrain out of the view: what isn't seen gets no ramp.
  S.view.x = 1e5
  draw2d()
  expect($('lfRamps').childElementCount).toBe(0)
  S.view.x = x
  // With the cover hidden, the lower contours must lose their clip path altogether.
  upper.visible = false
  draw2d()
  expect([isSeen(0.4), cut()]).toEqual([true, null])
  S.layers.splice(before)
})

test('a finished map in class tells of terrain at its right edge, too', async () => {
  const before = S.layers.length
  const heights = new Float32Array(400).map((_, n) => 400 + n)
  // A strip along the eastern edge of the ridge, 0.02 degrees wide.
  const extent = { xll: 119.18, yll: 31, xur: 119.2, yur: 31.1 }
  await load(new DEM(20, 20, heights, { cellSize: 100, ...extent }))
  setCurLayer(0)
  setView('map')
  const width = S._W
  key('F5')
  // In class the sheet takes another width. Waiting for it keeps the legend from being read in its
  // old layout, and the wait after Escape does the same for the cleaning up.
  await expect.poll(() => S._W).not.toBe(width)
  const colours = onSheet.legend!.texts.filter(({ text }) => text.startsWith('高程 (m)'))
  expect(colours).toHaveLength(2)
  key('Escape')
  await expect.poll(() => S._W).toBe(width)
  setView('2d')
  S.layers.splice(before)
})

test('what rounds to zero has no minus', () => {
  // A minus goes only where the digits shown are all zero: -0.04 with one decimal gives "0.0",
  // while -1.2 keeps its sign.
  expect([fmt(-0.4, 0), fmt(-0.04), fmtInt(-0.4), fmt(-1.2)]).toEqual(['0', '0.0', '0', '-1.2'])
})

test('a symbol has its colour of the map', () => {
  const { id, name } = SYM_LIB.flatMap(({ items }) => items).find(({ area }) => !area)!
  S.symbols = [{ sym: id, name, x: 10, y: 10, size: 30, color: '#12ab34' }]
  setView('map')
  expect($('aroundMap').innerHTML).toContain('#12ab34')
  setView('2d')
})

test('legends name what stands on the land that is seen, and sheets what lies in their frame', async () => {
  const before = S.layers.length
  const [near, far] = SYM_LIB[0].items
  const told = () => {
    setView('2d')
    const box = $('legendPanel').textContent!
    setView('map')
    const sheet = $('aroundMap').textContent!
    setView('2d')
    return [box, sheet].map((text) => [near, far].map(({ name }) => text.includes(name)))
  }
  // Names beside the symbols are switched off, since they would put the same words on the sheet as
  // its legend does.
  const unnamed = { y: 50, showName: false }
  // The columns are 20 and 180 of 201, so the two stand near opposite edges, and both are in view.
  S.symbols = [near, far].map(({ id, name }, n) => ({ sym: id, name, x: 20 + 160 * n, ...unnamed }))
  draw2d()
  expect(told()).toEqual([[true, true], [true, true]]) // biome-ignore format: pairs
  await load(Object.assign(ridge('别处'), { xll: 6, xur: 6.2 }))
  expect(told()).toEqual([[false, false], [false, false]]) // biome-ignore format: pairs
  setCurLayer(before - 1)
  S.layers.splice(before)
  S.symbols = []
})

test('a line of sight is explained as long as its layer shows it', () => {
  S.losLine = { ax: 10, ay: 10, bx: 90, by: 90, blocked: false, hA: 2, hB: 2 }
  const sheet = () => {
    // Leaving the map view and entering it again renews the sheet, so that it reflects the layer
    // as it is now.
    setView('2d')
    setView('map')
    return $('aroundMap').textContent
  }
  expect(sheet()).toContain('通视线')
  curLayer()!.visible = false
  expect(sheet()).not.toContain('通视线')
  setView('2d')
})
