/*
 * Draws a known piece of ground in the browser and compares pixels, SVG shapes and texts with what
 * that ground should give. Places are named in metres east and north of its middle; world.cell
 * turns them into grid cells, cell into screen positions, and screenToPage into positions on the
 * exported page, whereas the 3D tests go through d3WorldMapper. The tests share one workbench and
 * the state in S, so most load their terrain again, and those that add a feature layer remove it
 * at the end.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { $, h } from '../src/core/markup/element'
import { DEM } from '../src/core/state/dem'
import { labelG, removeLayer } from '../src/core/state/layers'
import type { Feature } from '../src/core/state/records'
import { S } from '../src/core/state/state'
import { addFeatureLayer } from '../src/geodata/features/feature-layer'
import { nameAutomatically } from '../src/geodata/features/names'
import { placeJump } from '../src/geodata/place-search'
import { pagePicture } from '../src/lesson/pictures/page-picture'
import { screenToPage } from '../src/lesson/records/page-scale'
import { setView } from '../src/mapview/hand/tools'
import { drawExportFrame } from '../src/mapview/pictures/export-frame'
import { draw2d, draw3d } from '../src/mapview/view/frame'
import { projWipeAll } from '../src/project/dialogs/new-project'
import { viewNow } from '../src/terrain3d/scene'
import { d3WorldMapper } from '../src/terrain3d/sight'
import { cell, load } from './ridge'
import { enter, openWorkbench } from './workbench'
import { turns, World } from './world'

const world = new World('ridge')

beforeAll(async () => {
  await openWorkbench()
  await load(world.dem)
})

const [WIDTH, HEIGHT] = [960, 540]

/** Where the needle points that pictures have in their upper right corner: the part of it furthest from its middle. */
function needle(): [x: number, y: number] {
  // A fresh canvas starts out transparent, so whatever is opaque here has been drawn by
  // drawExportFrame.
  const pen = h('canvas', { width: WIDTH, height: HEIGHT }).getContext('2d')!
  drawExportFrame(pen, WIDTH, HEIGHT)
  const REACH = 15
  // The window is 31 pixels square with (920, 30) in its middle, so it covers x from 905 to 935
  // and y from 15 to 45.
  const { data } = pen.getImageData(WIDTH - 40 - REACH, 30 - REACH, 2 * REACH + 1, 2 * REACH + 1)
  let [x, y] = [0, 0]
  // Pixels come row by row. For n = 480, the remainder by 31 is 15 and so is the quotient, which
  // gives the middle, (0, 0).
  for (let n = 0; n < data.length / 4; n++) {
    const [dx, dy] = [(n % (2 * REACH + 1)) - REACH, Math.floor(n / (2 * REACH + 1)) - REACH]
    // Ink is dark in its red channel and nearly opaque, so soft edges and light fillings don't
    // count.
    const isInk = data[4 * n] < 120 && data[4 * n + 3] > 200
    // The corners of the square lie about 21 pixels from the middle. Keeping to a circle stops
    // them from winning merely because the window is square. Without ink the result stays [0, 0].
    if (isInk && Math.hypot(dx, dy) > Math.hypot(x, y) && Math.hypot(dx, dy) <= REACH)
      [x, y] = [dx, dy]
  }
  return [x, y]
}

test('the needle on pictures points to the north of the ground', () => {
  // The scalar product over both lengths is the cosine of the angle between needle and direction.
  // More than 0.97 means within about 14 degrees. A needle of [0, 0] fails, because 0 is not
  // greater than 0.
  const isAlong = (dx: number, dy: number) => {
    const [x, y] = needle()
    return x * dx + y * dy > 0.97 * Math.hypot(x, y) * Math.hypot(dx, dy)
  }
  // Screen y grows downwards, so (0, -1) is up, where north lies on the flat map.
  expect(isAlong(0, -1)).toBe(true)
  setView('3d')
  for (const [yaw, pitch] of [
    [0, 0.7],
    [0.7, 0.4],
    [1.57, 1],
    [2.5, 0.7],
    [-0.8, 1.4],
  ]) {
    Object.assign(S.cam3d, { yaw, pitch })
    draw3d()
    // The mapper is made for the size of the picture, not of the canvas on the page, because the
    // needle is drawn for that size too.
    const at = d3WorldMapper(viewNow(WIDTH, HEIGHT)!)
    // The plain in the east is level.
    const [[x, y], [toX, toY]] = [at(...world.cell(2500, -500)), at(...world.cell(2500, 500))]
    // The two points differ by 1000 m in northing alone, so the way between their images is north
    // as the picture shows it.
    expect(isAlong(toX - x, toY - y), `from ${yaw}, ${pitch}`).toBe(true)
  }
  setView('2d')
})

test('pictures say what they are made of', () => {
  const pen = h('canvas').getContext('2d')!
  // The spy still lets the text be drawn; it just keeps the arguments of each call.
  const written = vi.spyOn(pen, 'fillText')
  drawExportFrame(pen, WIDTH, HEIGHT)
  // All texts become one string in drawing order, with commas between them. That is why the
  // pattern for 3D below has a comma between title and description.
  const words = written.mock.calls.map(([text]) => text).join()
  expect(words).toContain('等高距 50 m · 基于 DEM（121×81）')
  expect(words).toMatch(/^ridge 等高线地形图.*数据来源：测试/)
  setView('3d')
  enter('d3Exag', '2.5')
  // Forgets the texts of the flat map but keeps listening, so that the next check sees the 3D
  // picture alone.
  written.mockClear()
  drawExportFrame(pen, WIDTH, HEIGHT)
  const told = written.mock.calls.map(([text]) => text).join()
  expect(told).toMatch(/^ridge 三维地形图,三维地形图 · 垂直夸张 ×2\.5/)
  setView('2d')
})

/**
 * Reads the first length in a text as metres: "200 m" gives 200 and "1.5 km" gives 1500. A text
 * without a length throws.
 */
const metres = (text: string) => {
  const [, length, unit] = /([\d.]+) (k?)m/.exec(text)!
  return Number(length) * (unit ? 1000 : 1)
}

test('scale bars are as long on the ground as they say, and coordinates stand at their lines', () => {
  // A cell of this terrain is 50 m wide, so 200 m are 4 cells. Both positions are asked for anew
  // at each call, which lets the result follow the zoom.
  const pixels = (length: number) => cell(length / 50, 0).x - cell(0, 0).x
  const bar = () => $('scaleBar').querySelector('path')!.getBoundingClientRect().width
  const length = () => metres($('scaleBar').textContent)
  // A precision of -0.5 allows a difference of half of 10 to the power 0.5, about 1.6 pixels.
  expect(bar()).toBeCloseTo(pixels(length()), -0.5)
  // After zooming in, the old bar would be three times too long for its text, so bar and text have
  // to be worked out again together.
  S.view.k *= 3
  draw2d()
  expect(bar()).toBeCloseTo(pixels(length()), -0.5)

  setView('map')
  enter('mapGridNet', true)
  const texts = [...$('aroundMap').querySelectorAll('text')]
  const boxOf = (words: string) =>
    texts.find(({ textContent }) => textContent === words)!.getBoundingClientRect()
  const scale = texts.find(({ textContent }) => textContent === '比例尺')!.parentElement!
  // The first rectangle is left out. The others follow each other from left to right, so the bar
  // reaches from the left edge of the first of them to the right edge of the last.
  const parts = [...scale.querySelectorAll('rect')]
    .slice(1)
    .map((part) => part.getBoundingClientRect())
  expect(parts.at(-1)!.right - parts[0].left).toBeCloseTo(pixels(metres(scale.textContent)), -0.5)
  const north = texts.find(({ textContent }) => textContent === 'N')!.parentElement!
  const arrow = north.querySelector('path')!
  // Tests a point 3 units beside the arrow's axis, in the arrow's own coordinates. It lies outside
  // at y = -5 and inside at y = 5, so the shape narrows towards the top.
  const isWide = (y: number) => arrow.isPointInFill(new DOMPoint(3, y))
  expect([isWide(-5), isWide(5)]).toEqual([false, true])
  const middle = cell(...world.cell(10, -10))
  const [meridian, parallel] = [boxOf('119°0′E'), boxOf('31°0′N')]
  // A meridian fixes only the x of its label and a parallel only the y. The precision of -1 allows
  // 5 pixels.
  expect(meridian.x + meridian.width / 2).toBeCloseTo(middle.x, -1)
  expect(parallel.y + parallel.height / 2).toBeCloseTo(middle.y, -1)
})

/** The 3D view from the side that a way over the ground leads to. */
function lookFrom([east, north]: number[], pitch: number) {
  // Yaw 0 looks from the south: the way [0, -1] gives atan2(0, 1) = 0. The way [1, 0], to the
  // east, gives a quarter turn.
  Object.assign(S.cam3d, { yaw: Math.atan2(east, -north), pitch })
  draw3d()
  const { clientWidth, clientHeight } = $('cv3d')
  const at = d3WorldMapper(viewNow(clientWidth, clientHeight)!)
  /** The colour of a surface at a cell of the map. */
  return (surface: HTMLCanvasElement, place: number[]) => {
    // The mapper answers in CSS pixels, while a canvas may hold more pixels than that on a dense
    // screen.
    const scale = surface.width / clientWidth
    const [x, y] = at(place[0], place[1]).map((pixel) => Math.round(pixel * scale))
    // The surface is shifted until the wanted pixel falls on the single pixel of this canvas. Its
    // colour can so be read without asking the surface itself for a context.
    const copy = h('canvas', { width: 1, height: 1 }).getContext('2d')!
    copy.drawImage(surface, -x, -y)
    return [...copy.getImageData(0, 0, 1, 1).data]
  }
}

test.each(Object.keys(turns) as (keyof typeof turns)[])(
  'a ridge that lies %s hides what is behind it, and is lit from the north-west',
  async (turn) => {
    // The same ground is laid out in another direction. Everything below is placed with laid.cell
    // and laid.way, so the expectations turn along with it.
    const laid = new World('ridge', turn)
    await load(laid.dem)
    // Observer, forest and route all lie 1500 m to the same side of the ridge, so one look from
    // each side tells whether it covers them.
    const [x, y] = laid.cell(-1500, 0)
    S.observer = { x, y }
    const corners = [[-1900, -1800], [-1100, -1800], [-1100, -1200], [-1900, -1200]] // biome-ignore format: pairs
    const poly = corners.map(([east, north]) => laid.cell(east, north))
    S.symbols = [{ sym: 'area_forest', name: '', poly }]
    const pts = [600, 1600].map((north) => laid.cell(-1500, north))
    S.layers[S.cur].routes = [{ pts, color: '#ff0000', name: '山路' }]
    setView('3d')
    // Contour lines could run through the sampled pixels and change their colours.
    enter('d3Contour', false)
    const above = $<HTMLCanvasElement>('cv3dTop')
    const pen = above.getContext('2d')!
    // Side -1 looks from where the things lie, side 1 across the ridge. The low pitch of 0.2 lets
    // the ridge stand in the way.
    const sides = [-1, 1].map((side) => {
      let word = 0
      let isNamed = false
      // Texts are noted instead of drawn, so no label covers a sampled pixel. The opacity has to
      // be read at the moment of the call, since the pen's state changes afterwards.
      const written = vi.spyOn(pen, 'fillText').mockImplementation((text) => {
        if (text === '观察点') word = pen.globalAlpha
        if (text === '山路') isNamed = true
      })
      const colourAt = lookFrom(laid.way(side, 0), 0.2)
      // These are the middles of both: the forest reaches from -1800 to -1200 and the route from
      // 600 to 1600.
      const [forest, route] = [-1500, 1100].map((north) => colourAt(above, laid.cell(-1500, north)))
      written.mockRestore()
      return [word, isNamed, forest[3] > 0, route[0] > 200 && route[1] < 80]
    })
    // Seen across the ridge, the observer's label is still written, but faintly, while forest,
    // route and route name are gone.
    expect(sides).toEqual([[1, true, true, true], [expect.closeTo(0.35), false, false, false]]) // biome-ignore format: pairs

    const colourAt = lookFrom([0, -1], 1.5)
    const slopes = [-300, 300].map((east) => colourAt($('cv3d'), laid.cell(east, 1000)))
    const [west, east] = slopes.map(([red, green, blue]) => red + green + blue)
    const [toEast, toNorth] = laid.way(-1, 0)
    // The way is where the ground's western slope faces. Light from the north-west favours slopes
    // that face north or west, so north minus east tells which is brighter: a way of [-1, 0] gives
    // 1, and west must win.
    expect(west > east).toBe(toNorth - toEast > 0)
    expect(Math.abs(west - east)).toBeGreaterThan(40)
    enter('d3Contour', true)
    setView('2d')
  },
)

test('roads and rivers have the colours of the legend, and their names run along them', async () => {
  await load(world.dem)
  const kinds = ['river', 'high', 'road', 'cityroad']
  const place = (n: number, share: number) =>
    [4000 * share - 2000, 600 * n - 1000 + 600 * share] as const
  const features = kinds.map((kind, n): Feature => {
    // Some run to the west.
    const shares = n % 2 ? [0, 0.5, 1] : [1, 0.5, 0]
    const coords = shares.flatMap((share) => world.lonLat(...place(n, share)))
    return { kind, name: `${kind}一二三四`, t: 'line', coords }
  })
  const layer = addFeatureLayer('线', features)!
  nameAutomatically(layer)
  draw2d()
  // The picture is 1920 pixels wide, twice the page's 960 units, which is why page positions are
  // doubled before pixels are read.
  const picture = (await pagePicture(1920)).getContext('2d')!
  const names = [...labelG(layer, 'lgFeatLab')!.querySelectorAll('text')]
  expect(names.length).toBeGreaterThan(2)
  for (const [n, kind] of kinds.entries()) {
    const [west, at, east] = [0, 0.15, 1].map((share) => {
      const [column, row] = world.cell(...place(n, share))
      return cell(column + 0.5, row + 0.5)
    })
    const [x, y] = screenToPage(at.x, at.y)
    // Reads 3 by 3 pixels around the spot. A thin line with soft edges may miss the exact pixel,
    // so the best of the nine counts.
    const { data } = picture.getImageData(2 * x - 1, 2 * y - 1, 3, 3)
    const sample = $('legendPanel').querySelector(`[data-leg="feat:${layer.id}:${kind}"] path`)!
    // Splits a colour such as "#3a7bd5" into its pairs of digits, 3a, 7b and d5. The "#" is no
    // word character and drops out.
    const told = sample.getAttribute('stroke')!.match(/\w\w/g)!
    const errors = Array.from({ length: 9 }, (_, n) => {
      const parts = told.map((part, at) => Math.abs(data[4 * n + at] - Number.parseInt(part, 16)))
      return Math.max(...parts)
    })
    expect(Math.min(...errors), kind).toBeLessThan(30)
    // Measured from west to east whichever way the line was recorded, because a name should read
    // from left to right on both.
    const slope = (Math.atan2(east.y - west.y, east.x - west.x) * 180) / Math.PI
    const name = names.find(({ textContent }) => textContent!.startsWith(kind))
    // A name that found no room counts as not turned; the check above makes sure that at least
    // three are there. Taking the cosine makes 359 and 1 degrees close to each other, and 0.99
    // allows about 8 degrees.
    const turn = ((name?.getRotationOfChar(2) ?? slope) - slope) * (Math.PI / 180)
    expect(Math.cos(turn), kind).toBeGreaterThan(0.99)
  }
  removeLayer(S.layers.indexOf(layer))
})

test('a lake lets the land through, places bear the colour of the legend, and their names stand by them', async () => {
  await load(world.dem)
  // The ring is closed by repeating its first corner. Its middle is (2200, -700), where the lake's
  // name is looked for below.
  const shores = [[1600, -1200], [2800, -1200], [2800, -200], [1600, -200], [1600, -1200]] // biome-ignore format: pairs
  const at = (east: number, north: number) => {
    const [column, row] = world.cell(east, north)
    return cell(column + 0.5, row + 0.5)
  }
  const layer = addFeatureLayer('处', [
    {
      kind: 'water',
      name: '平湖',
      t: 'poly',
      coords: shores.flatMap(([east, north]) => world.lonLat(east, north)),
    },
    { kind: 'school', name: '中学', t: 'point', coords: world.lonLat(2000, 1000) },
  ])!
  nameAutomatically(layer)
  draw2d()
  const picture = (await pagePicture(1920)).getContext('2d')!
  // The offset beside is added on the screen, before the change to page units, so it counts screen
  // pixels and not metres.
  const colourAt = (east: number, north: number, beside = 0) => {
    const [x, y] = screenToPage(at(east, north).x + beside, at(east, north).y)
    return [...picture.getImageData(2 * x, 2 * y, 1, 1).data.slice(0, 3)]
  }
  const sample = (kind: string) =>
    $('legendPanel').querySelector(`[data-leg="feat:${layer.id}:${kind}"] :is(rect, circle)`)!
  // The pattern picks the numbers out of a fill such as "rgba(80, 160, 220, 0.5)"; the fourth is
  // how much the water covers.
  const [red, green, blue, cover] = sample('water')
    .getAttribute('fill')!
    .match(/[\d.]+/g)!
    .map(Number)
  // The bare land is sampled 600 m north of the lake's northern shore and stands for the land
  // beneath the water.
  const land = colourAt(2200, 400)
  for (const [n, part] of colourAt(1900, -1000).entries()) {
    // The usual mix of a translucent colour with its ground: a cover of 0.5 with 80 over 200 gives
    // 140.
    const told = cover * [red, green, blue][n] + (1 - cover) * land[n]
    expect(Math.abs(part - told)).toBeLessThan(12)
  }
  const school = sample('school').getAttribute('fill')!.match(/\w\w/g)!
  // Two spots, 3 pixels left and right of the marker's middle, give six channel values. The
  // legend's colour is therefore listed twice to compare them one by one.
  const disc = [-3, 3].flatMap((beside) => colourAt(2000, 1000, beside))
  const told = [...school, ...school].map((part) => Number.parseInt(part, 16))
  expect(Math.max(...disc.map((part, n) => Math.abs(part - told[n])))).toBeLessThan(50)

  const [lake, place] = ['平湖', '中学'].map((name) =>
    [...labelG(layer, 'lgFeatLab')!.querySelectorAll('text')]
      .find(({ textContent }) => textContent === name)!
      .getBoundingClientRect(),
  )
  const [middle, marker] = [at(2200, -700), at(2000, 1000)]
  expect(Math.abs(lake.x + lake.width / 2 - middle.x)).toBeLessThan(20)
  expect(Math.abs(lake.y + lake.height / 2 - middle.y)).toBeLessThan(20)
  // The name begins to the right of its marker, near enough to belong to it and without touching
  // its middle.
  expect(place.left - marker.x).toBeGreaterThan(3)
  expect(place.left - marker.x).toBeLessThan(15)
  removeLayer(S.layers.indexOf(layer))
})

test('features end where their terrain does, until they are to be seen whole', async () => {
  await load(world.dem)
  // The terrain is 121 cells of 50 m wide and so ends 3025 m east of its middle. The road goes on
  // to 4200 m, which puts the sample at 2500 m inside and the one at 3500 m outside.
  const road = [-2000, 4200].flatMap((east) => world.lonLat(east, 500))
  const layer = addFeatureLayer('路', [{ kind: 'high', name: '', t: 'line', coords: road }])!
  const seen = async () => {
    draw2d()
    const picture = (await pagePicture(1920)).getContext('2d')!
    return [2500, 3500].map((east) => {
      const [column, row] = world.cell(east, 500)
      const at = cell(column + 0.5, row + 0.5)
      const [x, y] = screenToPage(at.x, at.y)
      const [red, , blue] = picture.getImageData(2 * x, 2 * y, 1, 1).data
      // The road's colour has far more red than blue, which sets it apart from the ground at both
      // samples.
      return red - blue > 90
    })
  }
  expect(await seen()).toEqual([true, false])
  // Switches off the clipping of this layer. The next call of seen draws again, so the change
  // shows in a new picture.
  $('lyrList').querySelector<HTMLElement>('[data-fclip]')!.click()
  expect(await seen()).toEqual([true, true])
  removeLayer(S.layers.indexOf(layer))
})

test('scales are those of the latitude that is seen, and say so where they differ', async () => {
  // The height is the column number, a plain slope. The scale checks need just the extent: 40 by
  // 30 cells of one degree each.
  const heights = Float32Array.from({ length: 40 * 30 }, (_, n) => n % 40)
  const extent = { xll: 20, yll: -55, xur: 60, yur: -25, cellSize: 111_320, inDegrees: true }
  await load(new DEM(40, 30, heights, extent))
  setView('2d')
  const degree = (cell(S.work!.cols, 0).x - cell(0, 0).x) / 40
  const { width } = $('scaleBar').querySelector('path')!.getBoundingClientRect()
  // The terrain reaches from 55 to 25 degrees south, and its middle is at 40.
  expect($('scaleBar').textContent).toContain('（南纬 40°）')
  // The bar's width in degrees of longitude, times the kilometres in a degree at this latitude:
  // 111.32 × cos 40° is about 85.3. Leaving out the cosine would make the bar about 30 % too long.
  const ground = (width / degree) * 111.32 * Math.cos((40 * Math.PI) / 180)
  expect(ground / (metres($('scaleBar').textContent) / 1000)).toBeCloseTo(1, 1)

  await load(world.dem)
  placeJump(119, 31)
  expect($('hudScale').textContent).toBe('每像素 12.0 m')
  // 121 by 81 cells of 50 m are 6.05 by 4.05 km, told with one decimal.
  expect($('hudExtent').textContent).toBe('范围 6.1 × 4.1 km')
  // With the terrain gone the scale has to come from the basemap's tiles: 19.1 m times the cosine
  // of 32 degrees, about 0.848, is 16.2 m.
  projWipeAll()
  // The basemap around Nanjing, whose tiles have 19.1 m a pixel at the equator.
  expect($('hudScale').textContent).toBe('每像素 16.2 m')
})

test('a place beside the terrain is said to lie there', async () => {
  await load(world.dem)
  // The terrain reaches 3025 m to the east and west and 2025 m to the north and south. The places
  // lie shortly within or beyond these edges.
  const places = [[2900, 0], [3200, 0], [-3200, 0], [0, -1900], [0, -2200], [0, 2200]] // biome-ignore format: pairs
  const told = places.map(([east, north]) => {
    // The message is read straight after each jump, before the next one can replace it.
    placeJump(...world.lonLat(east, north))
    return $('toast').textContent!.includes('范围之外')
  })
  expect(told).toEqual([false, true, true, false, true, true])
})

test('a place just found is marked in 3D as well, with its name beside it', async () => {
  await load(world.dem)
  placeJump(...world.lonLat(1200, 900), '山顶')
  setView('3d')
  const pen = $<HTMLCanvasElement>('cv3dTop').getContext('2d')!
  // Set before draw3d, so that the name is caught with the position it is written at.
  const written = vi.spyOn(pen, 'fillText')
  draw3d()
  const { clientWidth, clientHeight } = $('cv3d')
  const [x, y] = d3WorldMapper(viewNow(clientWidth, clientHeight)!)(...world.cell(1200, 900))
  const name = written.mock.calls.find(([text]) => text === '山顶')!
  // In a call of fillText, arguments 1 and 2 are x and y. The name has to start 5 to 40 pixels
  // right of the place and at about its height.
  expect([name[1] > x + 5, name[1] < x + 40, Math.abs(name[2] - y) < 30]).toEqual([
    true,
    true,
    true,
  ])
  written.mockRestore()
  setView('2d')
})
