/*
 * Drives an opened workbench through its 3D view with keys, pointers and panel inputs, and checks
 * the camera, the tools and the pixels that come out. The tests share one page and run in order:
 * tool and camera are reset before each, while layers, marks and panel settings carry over to the
 * next. Places are given in cells of the current layer and go through the same projection as the
 * view, so a test can press on a cell or read its colour. Colours of the ground come from an
 * exported picture, those of marks and legend from the canvas over the terrain, and words from a
 * spy on its pen.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { load, ridge } from '../../test/ridge'
import { drag, enter, finger, key, openWorkbench, press } from '../../test/workbench'
import { World } from '../../test/world'
import type { TolvaneBridge } from '../app/bridge-types'
import { gcj02ToWgs84, latOfPx, lonOfPx } from '../core/basics/geodesy'
import { $, h } from '../core/markup/element'
import { DEM } from '../core/state/dem'
import { S } from '../core/state/state'
import { addLayer, setCurLayer } from '../mapview/hand/current-layer'
import { setTool, setView } from '../mapview/hand/tools'
import { draw3dTo } from '../mapview/pictures/export-png'
import { draw3d, pixelRatio } from '../mapview/view/frame'
import { autoMapTitle } from '../mapview/view/map-name'
import { sampleGrid } from '../terrain/grid/sample-grid'
import { wallBase } from './mesh'
import { aroundBox } from './on-ground'
import { d3Pick } from './pick'
import { satelliteNow } from './satellite'
import { viewNow } from './scene'
import { d3WorldMapper } from './sight'
import { build3dGrid, d3Land, type TerrainWork } from './terrain-grid'

// The tests below rely on `viewNow` having an answer, which it has only with a terrain and a
// surface that has a size.
beforeAll(async () => {
  await openWorkbench()
  await load(ridge())
  setView('3d')
})

// In the 3D view this button frames the whole terrain again; in another view it would switch to 3D
// instead. It only requests a frame, so a test that reads pixels has to draw for itself.
beforeEach(() => {
  setTool('pan')
  $('d3Reset').click()
})

/**
 * Measured anew at each call, in CSS pixels of the page, because a test may change the width of
 * the page.
 */
const surface = () => $('cv3d').getBoundingClientRect()

/**
 * Sets the camera directly, angles in radians, and draws at once instead of waiting for a frame. A
 * smaller `dist` is nearer, and 1 is the distance after a reset.
 */
function look(yaw: number, pitch: number, dist = 1) {
  Object.assign(S.cam3d, { yaw, pitch, dist })
  draw3d()
}

/** Where a cell of the current layer lies on the screen. */
function spot(x: number, y: number) {
  // The mapper counts from the corner of the view but pointers from that of the page, so the place
  // of the surface is added.
  const { left, top, width, height } = surface()
  const [sx, sy] = d3WorldMapper(viewNow(width, height)!)(x, y)
  return { x: left + sx, y: top + sy }
}

/** The 3D view as a picture, and the colour at a cell of the current layer. */
function picture(scale = 1, { width: W, height: H } = surface()) {
  // The canvas is measured in its own pixels, while drawing and projection get the size in CSS
  // pixels, with the scale apart.
  const canvas = h('canvas', { width: Math.round(W * scale), height: Math.round(H * scale) })
  const pen = canvas.getContext('2d', { willReadFrequently: true })!
  draw3dTo(pen, W, H, scale, true)
  // Answers CSS pixels even in a scaled picture: callers multiply by the scale themselves, as
  // `colorAt` does. A place at 100.3 in a picture of scale 2 is read at pixel 201.
  const at = d3WorldMapper(viewNow(W, H)!)
  const colorAt = (x: number, y: number) => {
    const [sx, sy] = at(x, y).map((place) => Math.round(place * scale))
    return [...pen.getImageData(sx, sy, 1, 1).data.slice(0, 3)]
  }
  return { pen, at, colorAt }
}

/** Large enough for its colours: the larger one is, the longer it takes. */
const smallPicture = () => picture(1, new DOMRect(0, 0, 480, 300))

/**
 * A sum from 0 to 765, not a mean; the thresholds in the tests are meant for that.
 */
const brightness = ([red, green, blue]: number[]) => red + green + blue

test.each([
  [0.42, 0.72, 1],
  [0.42, 0.72, 0.5],
  [1.57, 0.4, 1],
  [1.57, 0.4, 0.5],
  [-0.8, 1.2, 1],
  [-0.8, 1.2, 0.5],
])('a press on a slope finds its cell (yaw %d, pitch %d, zoom %d)', (yaw, pitch, dist) => {
  look(yaw, pitch, dist)
  key('q')
  // A positive yaw looks from the east and a negative one from the west. The cells are on the
  // slope that faces the camera, since a press can't reach the one behind the crest.
  for (const [x, y] of [
    [yaw > 0 ? 110 : 90, 50],
    [yaw > 0 ? 107.3 : 92.4, 41.6],
  ]) {
    press(spot(x, y))
    // The two cells are more than two columns apart, so a point left over from the first press
    // would fail here for the second.
    expect(Math.abs(S.queryPt!.x - x)).toBeLessThan(0.5)
    expect(Math.abs(S.queryPt!.y - y)).toBeLessThan(0.5)
  }
})

test.each([
  [0.42, 0.72],
  [0.785, 0.3],
  [2.5, 1.4],
])('the whole block is in the picture (yaw %d, pitch %d)', (yaw, pitch) => {
  look(yaw, pitch)
  // The size is given rather than taken from the page, so the middle lies at 800, 450 in any
  // window.
  const view = viewNow(1600, 900)!
  const { grid, proj } = view
  const { cols, rows, max } = grid
  const foot = wallBase(grid)
  const corners = [0, cols].flatMap((x) => [proj(x, 0, foot), proj(x, rows, foot)])
  // The points that reach out farthest: the four corners at the foot of the walls, and both ends
  // of the crest, which runs from north to south through the middle.
  for (const [sx, sy] of [...corners, proj(cols / 2, 0, max), proj(cols / 2, rows, max)]) {
    expect(Math.abs(sx - 800)).toBeLessThan(800)
    expect(Math.abs(sy - 450)).toBeLessThan(450)
  }
  // Drawings reach up to its edges, where the land is 100 m high.
  for (const [x, y] of [
    [0, 0],
    [cols, rows],
  ]) {
    // biome-ignore format: pairs
    const [left, top] = proj(x, y, 100)
    // The edge lies at `cols` and `rows`, one beyond the last sample. The height is read from that
    // last sample, yet the point must land on the edge itself, to within half a pixel.
    expect(d3WorldMapper(view)(x, y)).toEqual([expect.closeTo(left, 0), expect.closeTo(top, 0)])
  }
})

/** What is seen on the right and at the back from each side. */
test.each([
  ['south', 0, 'east', 'north'],
  ['east', Math.PI / 2, 'north', 'west'],
  ['north', Math.PI, 'west', 'south'],
  ['west', -Math.PI / 2, 'south', 'east'],
])('from the %s the land lies as who stands there sees it', (_, yaw, right, back) => {
  look(yaw, 0.8)
  // Four places around cell (60, 50), clear of the crest at column 100, so that only the direction
  // of the view decides their order on screen.
  const places = { east: [80, 50], north: [60, 10], west: [40, 50], south: [60, 90] }
  const seen = Object.entries(places).map(([side, [x, y]]) => ({ side, ...spot(x, y) }))
  const [rightmost] = seen.toSorted((one, other) => other.x - one.x)
  // Screen heights count downwards, so the smallest y is the farthest back.
  const [highest] = seen.toSorted((one, other) => one.y - other.y)
  expect([rightmost.side, highest.side]).toEqual([right, back])
})

test('beside the terrain a press finds nothing and says so', () => {
  // Points of earlier tests stay in the state; without this the check below could meet an old one.
  S.queryPt = undefined
  key('q')
  // After the reset the whole block fits into the view, which leaves its upper left corner to the
  // background.
  press({ x: surface().left + 5, y: surface().top + 5 })
  expect(S.queryPt).toBeUndefined()
  expect($('hudTip').textContent).toBe('这里没有地形，换个位置再试')
})

test('a tool of the map alone says so', () => {
  key('t')
  // Pressed on ground, so that the hint can't be the one about missing terrain.
  press(spot(92, 50))
  expect($('hudTip').textContent).toBe('这个工具只在二维图上用：请先切到「二维等高线」')
})

interface Written {
  /** From the upper left corner of the view. */
  at: [x: number, y: number]
  /**
   * Numbers on contour lines are written centred and the heights in the legend are not; the tests
   * tell the two apart by this.
   */
  isCentred: boolean
  /** How strongly it is written, up to 1. */
  alpha: number
  /** Radians by which it is turned clockwise. */
  angle: number
}

/** The texts that the next frame has over the terrain. */
function textsNow(): [text: string, Written][] {
  const found: [string, Written][] = []
  const pen = $<HTMLCanvasElement>('cv3dTop').getContext('2d')!
  const written = vi.spyOn(pen, 'fillText').mockImplementation((text, left, top) => {
    // Transform, alpha and alignment belong to the pen and change from one text to the next, so
    // they are read during the call.
    const transform = pen.getTransform()
    const { x, y } = transform.transformPoint({ x: left, y: top })
    const angle = Math.atan2(transform.b, transform.a)
    // The transform leads to pixels of the canvas; dividing by the pixel ratio gives CSS pixels,
    // in which `d3Pick` and `spot` count.
    const at: Written['at'] = [x / pixelRatio(), y / pixelRatio()]
    found.push([text, { at, angle, isCentred: pen.textAlign === 'center', alpha: pen.globalAlpha }])
  })
  // Draws before it returns, so all texts are found by the time the spy is taken off.
  draw3d()
  written.mockRestore()
  return found
}

test('numbers stand on ground of their height along their line, from every side: never on a hidden one', () => {
  // Both sides of the ridge, seen from low down, so that the crest hides the slope behind it.
  for (const yaw of [0.3, 1.57, 2.6, 4.7]) {
    look(yaw, 0.3)
    const numbers = textsNow().filter(([, { isCentred }]) => isCentred)
    expect(numbers.length).toBeGreaterThan(0)
    // The lines run from north to south.
    const [north, south] = [spot(100, 20), spot(100, 80)]
    const slope = Math.atan2(south.y - north.y, south.x - north.x)
    for (const [height, { at, angle }] of numbers) {
      // The sine ignores half a turn, as a number may run either way along its line: 1.5 against
      // -1.6 differs by 3.1 and gives 0.04. The limit of 0.1 allows nearly 6 degrees.
      expect(Math.abs(Math.sin(angle - slope))).toBeLessThan(0.1)
      // The ground found under the number must have the height that it names. For a number of a
      // line behind the ridge, the ground in front would be found, at another height.
      const ground = d3Pick(...at)!
      expect(Math.abs(sampleGrid(S.work!, ...ground) - Number(height))).toBeLessThan(12)
    }
  }
})

test('the legend grows with the page, also when that gets its size in 3D', () => {
  const pen = $<HTMLCanvasElement>('cv3dTop').getContext('2d')!
  const growthAt = (width: number) => {
    $('pageWrap').style.width = `${width}px`
    // Stays 0 when the legend isn't written, which fails the test instead of passing unnoticed.
    let growth = 0
    const written = vi.spyOn(pen, 'fillText').mockImplementation((text) => {
      // `a` is the horizontal scale of the pen. Without the pixel ratio the growth of the legend
      // remains: 2 on a page of 1920 pixels, 1 on one of 960.
      if (text.startsWith('高程')) growth = pen.getTransform().a / pixelRatio()
    })
    draw3d()
    written.mockRestore()
    return growth
  }
  const before = $('pageWrap').style.width
  expect([growthAt(1920), growthAt(960)]).toEqual([2, 1])
  // Later tests project with the size of the page, so it goes back to what it was.
  $('pageWrap').style.width = before
  draw3d()
})

test('the legend has the colours of the lowest and the highest ground above their heights', () => {
  // A contour line on a sampled cell would give its ink instead of the colour of the height.
  enter('d3Contour', false)
  for (const palette of ['sandbox', 'follow']) {
    enter('d3Palette', palette)
    look(0, 1.5)
    const texts = textsNow()
    const words = texts.map(([text]) => text).join()
    expect(words).toMatch(/高程 100 ~ 300 m.*垂直夸张 ×55\.3/)
    const { colorAt } = smallPicture()
    // Column 50 is low level ground at 100 m and column 100 the crest at 300 m. The last number
    // moves the sample a little inwards from the end of the colour bar.
    for (const [height, x, inwards] of [
      ['100', 50, 2],
      ['300', 100, -2],
    ] as const) {
      const [, { at }] = texts.find(([text]) => text === height)!
      const { left, top } = surface()
      // The bar lies above its numbers, hence 12 pixels up from where the text is written.
      const legend = overlayAt({ x: left + at[0] + inwards, y: top + at[1] - 12 })
      // Level ground is lit nearly in full.
      const ground = colorAt(x, 50).map((part) => part / 0.95)
      for (const [n, part] of ground.entries()) expect(Math.abs(part - legend[n])).toBeLessThan(12)
    }
  }
  enter('d3Palette', 'sandbox')
  enter('d3Contour', true)
})

test('lines have the ink that the legend gives their height, and pictures the chosen background', () => {
  // With so little exaggeration the slope is shaded almost like level ground, so the ink of its
  // line stays close to that in the legend.
  enter('d3Exag', '2')
  look(0, 1.5)
  const { left, top } = surface()
  const [, { at }] = textsNow().find(([text, { isCentred }]) => text === '200' && !isCentred)!
  // Half a pixel above the foot of the text lies the sample of the line, and four pixels higher
  // the ground of the legend beside it.
  const [ink, ground] = [0.5, 4.5].map((above) =>
    overlayAt({ x: left + at[0] - 12, y: top + at[1] - above }),
  )
  // Makes sure that ink was hit: two equal samples of bare legend would make the comparison below
  // worthless.
  expect(Math.abs(brightness(ink) - brightness(ground))).toBeGreaterThan(100)
  const corners = ['light', 'dark'].map((background) => {
    enter('d3Bg', background)
    const { pen, at } = picture(2, new DOMRect(0, 0, 480, 300))
    // The stretch from column 89 to 91 crosses the line at 200 m, half way up the western slope.
    // `at` answers CSS pixels, hence the factor 2.
    const [[west, y], [east]] = [at(89, 50), at(91, 50)].map((spot) => spot.map((pixel) => Math.round(2 * pixel))) // biome-ignore format: pairs
    const { data } = pen.getImageData(west, y, east - west, 1)
    // For each pixel the difference in the channel that is farthest off; a pixel matches the ink
    // only if all three are near.
    const away = Array.from({ length: east - west }, (_, n) =>
      Math.max(...[0, 1, 2].map((part) => Math.abs(data[4 * n + part] - ink[part]))),
    )
    expect(Math.min(...away)).toBeLessThan(20)
    // A pixel in the corner, which the terrain doesn't reach.
    return brightness([...pen.getImageData(2, 2, 1, 1).data])
  })
  expect([corners[0] > 600, corners[1] < 200]).toEqual([true, true])
})

/** How many pixels the line at 200 m is wide, half way up a slope that faces the viewer. */
function lineWidth(): number {
  // Four pixels of the picture to a CSS pixel, so that widths are told in quarters.
  const SCALE = 4
  const slope = () => {
    const { pen, at } = picture(SCALE, new DOMRect(0, 0, 480, 300))
    const [[x, top], [, bottom]] = [at(109, 50), at(111, 50)]
    // A strip one pixel wide, running down the screen from column 109 to 111. The caller looks
    // from the east, so a higher column lies lower on screen.
    const box = [x, top, 1 / SCALE, bottom - top].map((place) => Math.round(place * SCALE))
    const { data } = pen.getImageData(box[0], box[1], 1, box[3])
    return Array.from({ length: box[3] }, (_, n) => data[4 * n])
  }
  enter('d3Contour', true)
  const lined = slope()
  enter('d3Contour', false)
  // The same strip with and without lines: what differs is the line alone, whatever the shading of
  // the slope.
  const changes = slope().map((value, n) => Math.abs(value - lined[n]))
  // Pixels that change by more than half of the greatest change count, so soft edges are cut at
  // their middle. Six such pixels are a width of 1.5.
  return changes.filter((change) => change > Math.max(...changes) / 2).length / SCALE
}

test('contour lines are one to two pixels wide, however high the terrain is drawn', () => {
  // A number on the line would cover the strip that is measured. Labels stay off for the tests
  // that follow.
  enter('d3CtLabels', false)
  for (const [exaggeration, pitch, dist] of [
    [3, 1.2, 0.35],
    [20, 0.9, 0.5],
    [60, 0.6, 1],
    [60, 0.6, 0.35],
  ]) {
    enter('d3Exag', String(exaggeration))
    // From the east, so that the slope around column 110, where the width is taken, faces the
    // camera.
    look(Math.PI / 2, pitch, dist)
    const width = lineWidth()
    expect(width).toBeGreaterThanOrEqual(1)
    expect(width).toBeLessThanOrEqual(2)
  }
})

test('light comes from where the panel says, also from 0 degrees', () => {
  enter('d3Contour', false)
  const slopes = () => {
    const { colorAt } = picture()
    // One cell on the western and one on the eastern slope, equally high.
    return [90, 110].map((x) => brightness(colorAt(x, 50)))
  }
  look(0, 1.5, 0.6)
  const [west, east] = slopes()
  // The light begins at 315 degrees, the northwest, so the western slope is the brighter one.
  expect(west).toBeGreaterThan(east + 50)
  enter('d3Az', '0')
  const [west0, east0] = slopes()
  // Light from the north runs along the ridge and favours neither slope. A 0 that was taken for a
  // missing value would leave the west brighter.
  expect(Math.abs(west0 - east0)).toBeLessThan(30)
  look(0, 0.5)
  const southWall = () => {
    const { pen, at } = picture()
    // Row 101 is the southern edge; six pixels below it on screen lies the wall, which faces south
    // and so shows light from 180 degrees.
    const [x, y] = at(100, 101)
    return brightness([...pen.getImageData(x, y + 6, 1, 1).data])
  }
  const fromNorth = southWall()
  enter('d3Az', '180')
  expect(southWall()).toBeGreaterThan(fromNorth + 50)
  enter('d3Az', '315')
  enter('d3Contour', true)
})

/** The colour that lies over the terrain at a place of the screen. */
function overlayAt(place: { x: number; y: number }): number[] {
  const { left, top } = surface()
  const pen = $<HTMLCanvasElement>('cv3dTop').getContext('2d')!
  // Turns a place of the page into a pixel of the canvas. Callers also use the fourth value,
  // alpha, which is 0 where nothing is drawn.
  const [sx, sy] = [place.x - left, place.y - top].map((at) => Math.round(at * pixelRatio()))
  return [...pen.getImageData(sx, sy, 1, 1).data]
}

/** The same at a cell of the current layer. */
const overGround = (x: number, y: number) => overlayAt(spot(x, y))

test('a profile line lies on the ground, however high that is drawn', () => {
  S.profile = { ax: 20, ay: 50, bx: 180, by: 50 }
  for (const exaggeration of ['5', '60']) {
    enter('d3Exag', exaggeration)
    look(0, 0.9)
    // Level ground, the western slope, the crest and the eastern slope: a line at the wrong height
    // would miss its cells on some of them.
    for (const x of [60, 92, 100, 108]) {
      const [red, green, blue] = overGround(x, 50)
      // The purple of a profile is (124, 58, 237): its blue exceeds green by 179 and red by 113,
      // which leaves room for soft edges.
      expect(blue - green).toBeGreaterThan(100)
      expect(blue - red).toBeGreaterThan(50)
    }
  }
  S.profile = undefined
})

test('a ridge hides a region behind it', () => {
  const corners = aroundBox({ x: 60, y: 20 }, { x: 88, y: 80 }).slice(1)
  const poly = corners.map(({ x, y }): [number, number] => [x, y])
  S.symbols = [{ sym: 'area_forest', name: '', poly }]
  // First from the west, the side where the region lies, then from the east with the ridge in
  // between.
  const isSeen = [-1, 1].map((side) => {
    look((side * Math.PI) / 2, 0.3)
    return overGround(80, 40)[3] > 0
  })
  expect(isSeen).toEqual([true, false])
  S.symbols = []
})

/** How strongly each word over the terrain is written. */
const wordsNow = (): Record<string, number> =>
  Object.fromEntries(textsNow().map(([text, { alpha }]) => [text, alpha]))

test('what is known of a place stands beside it', () => {
  look(0.5, 1.1)
  // Keeps the charts of both lines shut, so that they don't cover the view.
  S.losClosed = S.pfClosed = true
  S.observer = { x: 40, y: 20 }
  S.queryPt = { x: 160, y: 25, e: 123.4 }
  S.elevMarks = [{ x: 130, y: 85, e: 456 }]
  S.annotations = [{ type: 'text', text: '东谷', pts: [{ x: 180, y: 60 }], color: '#d92b2b', w: 4 }]
  const known = { 观察点: [40, 20], '123 m': [160, 25], 456: [130, 85], 东谷: [180, 60] }
  const line = { ax: 20, ay: 80, bx: 70, by: 60 }
  const ends = { A: [20, 80], B: [70, 60] }
  const expectBeside = (places: Record<string, number[]>) => {
    const { left, top } = surface()
    const texts = Object.fromEntries(textsNow())
    for (const [text, [x, y]] of Object.entries(places)) {
      // A word that isn't written has no entry, and taking its place apart fails the test.
      const { at } = texts[text]
      const place = spot(x, y)
      expect(Math.hypot(at[0] + left - place.x, at[1] + top - place.y), text).toBeLessThan(30)
    }
  }
  S.losLine = { ...line, blocked: false, hA: 2, hB: 2 }
  expectBeside({ ...known, ...ends })
  // What stands in the way is marked in red.
  S.losClosed = false
  const worst = { x: 30, y: 76, d: 0, e: 0, line: 0, over: 9 }
  S.losLine = { ...line, blocked: true, hA: 2, hB: 2, worst }
  draw3d()
  const { x, y } = spot(30, 76)
  // The mark may fall between two pixels, so the neighbours on both sides count as well.
  const isRed = [-1, 0, 1].some((beside) => {
    const [red, green, blue] = overlayAt({ x: x + beside, y })
    return red > green + 80 && red > blue + 80
  })
  expect(isRed).toBe(true)
  // The ends of a profile are also named A and B. The line of sight has to go first, or its
  // letters could be found instead.
  S.losLine = undefined
  S.profile = line
  expectBeside(ends)
  S.annotations = S.elevMarks = []
  S.observer = S.queryPt = S.profile = undefined
})

/** Whether shapes from one place to another pass a corner of the box between them, the middle of its side, and its own. */
test.each([
  ['rect', [true, true, false]],
  ['ellipse', [false, true, false]],
  ['line', [true, false, true]],
] as const)('a %s on the ground has its form', (type, covers) => {
  S.annotations = [{ type, pts: [{ x: 20, y: 20 }, { x: 70, y: 80 }], color: '#d92b2b', w: 4 }] // biome-ignore format: pairs
  look(0, 1.5)
  // The corner (20, 20), the middle of the upper side at column 45, and the centre at row 50.
  // Neither the rectangle nor the ellipse is filled, so the centre stays empty for both.
  const places = [[20, 20], [45, 20], [45, 50]] // biome-ignore format: pairs
  expect(places.map(([x, y]) => overGround(x, y)[3] > 0)).toEqual(covers)
  S.annotations = []
})

test('an arrow has its head where it was drawn to', () => {
  S.annotations = [
    { type: 'arrow', pts: [{ x: 20, y: 50 }, { x: 80, y: 50 }], color: '#d92b2b', w: 4 }, // biome-ignore format: pairs
  ]
  look(0, 1.5)
  const barbs = [
    [20, 9],
    [80, -9],
  ].map(([x, along]) => {
    // biome-ignore format: pairs
    const { x: left, y } = spot(x, 50)
    // Five pixels to each side of the shaft is beyond its own width, so only the barbs of a head
    // can be there.
    return [-5, 5].map((beside) => overlayAt({ x: left + along, y: y + beside })[3] > 0)
  })
  expect(barbs).toEqual([[false, false], [true, true]]) // biome-ignore format: pairs
  S.annotations = []
})

test('a ridge hides names, heights and arrows behind it; the ends of lines shine through', () => {
  const style = { color: '#d92b2b', w: 4 }
  const west = { x: 60, y: 50 }
  S.annotations = [
    { type: 'text', text: '西谷', pts: [west], ...style },
    { type: 'arrow', pts: [{ x: 60, y: 20 }, { x: 60, y: 40 }], ...style }, // biome-ignore format: pairs
  ]
  S.elevMarks = [{ ...west, e: 12345 }]
  S.observer = { x: 60, y: 70 }
  // Its chart would open with the next edit, and lie in the way.
  S.losClosed = true
  S.losLine = { ax: 60, ay: 50, bx: 140, by: 50, blocked: true, hA: 2, hB: 2 }
  const from = (yaw: number) => {
    look(yaw, 0.3)
    // A word that isn't written is undefined here, while one that shines through the ground has an
    // alpha of 0.35.
    const { 西谷, '12345': height, 观察点, A, B } = wordsNow()
    return [西谷, height, 观察点, A, B, overGround(60, 30)[3] > 0]
  }
  expect(from(-Math.PI / 2)).toEqual([1, 1, 1, 1, expect.closeTo(0.35), true])
  // From the east the ridge stands before column 60: name and height are gone, observer and A are
  // faint, and B at column 140 is in plain view.
  expect(from(Math.PI / 2)).toEqual([
    ...[undefined, undefined],
    ...[expect.closeTo(0.35), expect.closeTo(0.35), 1, false],
  ])
  look(0, 1.5)
  const [a, b] = [spot(60, 50), spot(140, 50)]
  // Both ends stand 2 m above equally low ground, so the line runs level. A share of 0.3 is column
  // 84, still in the open; 0.5 is column 100, inside the ridge.
  const opacityAt = (share: number) => overlayAt({ x: a.x + share * (b.x - a.x), y: a.y })[3] / 255
  expect([opacityAt(0.3), opacityAt(0.5)]).toEqual([1, expect.closeTo(0.35, 1)])
  // Not far below the ground it is hidden, too.
  enter('d3Exag', '5')
  S.losLine = { ax: 94, ay: 50, bx: 106, by: 50, blocked: true, hA: 2, hB: 2 }
  draw3d()
  expect(overlayAt(spot(100, 50))[3] / 255).toBeCloseTo(0.35, 1)
  S.losLine.off = true
  expect(wordsNow().A).toBeUndefined()
  S.annotations = S.elevMarks = []
  S.observer = S.losLine = undefined
})

test('a region that reaches the edge of the terrain is tinted up to there', () => {
  // The box ends at 201 and 101, the full size of the layer and one beyond its last samples.
  const corners = aroundBox({ x: 0, y: 0 }, { x: 201, y: 101 }).slice(1)
  S.symbols = [{ sym: 'area_forest', name: '', poly: corners.map(({ x, y }) => [x, y]) }]
  look(0, 1.5, 0.6)
  expect(overGround(80, 100)[3]).toBeGreaterThan(0)
  S.symbols = []
  look(0, 1.5)
})

test('tools act on the ground, and undo takes back what they drew', () => {
  key('a')
  drag([spot(105, 30), spot(120, 60), spot(140, 70)])
  const [arrow] = S.annotations
  // The second point is where the pointer was let go, not the place that it passed on the way.
  expect(arrow.pts[1].x).toBeCloseTo(140, 0)
  expect(arrow.pts[1].y).toBeCloseTo(70, 0)
  key('z', { ctrlKey: true })
  expect(S.annotations).toHaveLength(0)

  key('b')
  const from = spot(120, 50)
  // Eleven pixels are too short for a box and, further down, for a profile or a line of sight.
  drag([from, { x: from.x + 11, y: from.y }])
  expect(S.boxSel).toBeUndefined()
  for (const [tool, words] of [
    ['f', '剖面线太短'],
    ['k', '通视线太短'],
  ]) {
    key(tool)
    drag([from, { x: from.x + 11, y: from.y }])
    expect($('toast').textContent).toContain(words)
  }
  key('b')
  drag([from, spot(160, 80)])
  expect(S.boxSel!.x1).toBeCloseTo(160, 0)
  // A finished box hands the pointer back to the camera.
  expect(S.tool).toBe('pan')
})

test('the camera turns, moves with the pointer and zooms; a sideways wheel does nothing', () => {
  // A copy, as the camera object may be changed in place.
  const start = { ...S.cam3d }
  const middle = spot(100, 50)
  drag([middle, { x: middle.x + 50, y: middle.y - 400 }])
  // 50 pixels turn the camera by 0.4, that is 0.008 radians a pixel. 400 pixels upwards would go
  // far past the steepest pitch, so it stops at 1.52.
  expect(S.cam3d.yaw).toBeCloseTo(start.yaw + 0.4)
  expect(S.cam3d.pitch).toBe(1.52)

  key('p')
  for (const options of [{ button: 2 }, { shiftKey: true }]) {
    const held = spot(130, 40)
    const to = { x: held.x + 60, y: held.y + 35 }
    drag([held, to], options)
    // The land that was taken hold of must still be under the pointer, and the chosen tool must
    // have drawn nothing.
    expect(spot(130, 40).x).toBeCloseTo(to.x, 0)
    expect(spot(130, 40).y).toBeCloseTo(to.y, 0)
    expect(S.annotations).toHaveLength(0)
  }

  const wheel = (options: WheelEventInit) =>
    $('cv3d').dispatchEvent(new WheelEvent('wheel', { cancelable: true, ...options }))
  wheel({ deltaX: 100 })
  expect(S.cam3d.dist).toBe(1)
  wheel({ deltaY: -100 })
  expect(S.cam3d.dist).toBeCloseTo(0.9)
})

test('a picture has the asked scale and the profile line, but no marks of the tools', async () => {
  const plain = picture(2).colorAt(120, 50)
  key('q')
  press(spot(120, 50))
  expect(S.queryPt).toBeDefined()
  // The query has its mark on screen at this very cell, yet the picture must show the bare ground
  // there.
  expect(picture(2).colorAt(120, 50)).toEqual(plain)
  key('f')
  drag([spot(105, 30), spot(115, 60)])
  expect(picture(2).colorAt(105, 30)).toEqual([124, 58, 237])
})

test('the view comes back when the graphics card does', async () => {
  const surface = $<HTMLCanvasElement>('cv3d')
  const isDrawn = () => {
    const pen = h('canvas').getContext('2d')!
    draw3d()
    // Copied directly after drawing, because a WebGL surface may be emptied once the browser has
    // shown it.
    pen.drawImage(surface, 0, 0, 300, 150)
    return pen.getImageData(150, 75, 1, 1).data[3] === 255
  }
  expect(isDrawn()).toBe(true)
  // Asked for before the loss: a lost context gives out no extensions.
  const card = surface.getContext('webgl')!.getExtension('WEBGL_lose_context')!
  card.loseContext()
  // The event comes some time after the call, so there is still time to listen. The timeout lets
  // the other listeners finish before the test goes on.
  await new Promise((heard) =>
    surface.addEventListener('webglcontextlost', () => setTimeout(heard)),
  )
  expect(isDrawn()).toBe(false)
  card.restoreContext()
  // The context also returns some time later; each poll draws again until the middle is covered.
  await expect.poll(isDrawn).toBe(true)
})

test('smoothing leaves the coast of a deep sea where it is', () => {
  const work = S.work as TerrainWork
  const { cols, data } = work
  const isLand = (_: number, n: number) => n % cols >= 40
  const heights = data.map((_, n) => (isLand(0, n) ? 5 : -3000))
  // Plain averaging of 5 m with -3000 m would sink the first columns of land below the sea, and
  // the signs compared below would change.
  const relief = build3dGrid({ ...work, data: heights }, 3)
  expect([...relief.data].map((height) => height > 0)).toEqual([...heights].map(isLand))
})

test('the relief is as smooth as the slider says', () => {
  const edges = ['0', '6', '0'].map((passes) => {
    enter('d3Smooth', passes)
    // Column 95 is near the edge of the crest, where smoothing takes height away.
    return sampleGrid(viewNow(400, 300)!.grid, 95, 50)
  })
  enter('d3Smooth', '3')
  // The last 300 shows that smoothing starts from the terrain as it was, not from the smoothed
  // relief.
  expect(edges).toEqual([300, expect.toSatisfy((height) => height < 299), 300])
})

test('a hole in the terrain shows the background', async () => {
  const { cols, rows, data, ...rest } = ridge('空洞')
  const holed = data.slice()
  // The hole takes rows 60 to 79 and columns 30 to 59.
  for (let j = 60; j < 80; j++) holed.fill(Number.NaN, j * cols + 30, j * cols + 60)
  await load(new DEM(cols, rows, holed, rest))
  look(0, 1.5, 0.6)
  const { colorAt } = picture()
  // The background is dark at this point, so the middle of the hole is darker than lit ground.
  expect(brightness(colorAt(45, 70))).toBeLessThan(160)
  expect(brightness(colorAt(45, 40))).toBeGreaterThan(300)
  // What stands over it is as high as the land around.
  look(0, 0.5)
  const heights = [40, 70, 97].map((y) => spot(45, y).y)
  // At equal heights, distances on screen grow evenly with the rows: from 40 to 70 is 30 of the 57
  // up to 97. A wrong height over the hole would shift the middle place.
  expect((heights[1] - heights[0]) / (heights[2] - heights[0])).toBeCloseTo(30 / 57, 2)
  // A profile has the gap that its chart has.
  S.profile = { ax: 10, ay: 70, bx: 80, by: 70 }
  const purple = (x: number) => {
    const [red, green, blue] = picture(2).colorAt(x, 70)
    return blue > green + 80 && blue > red + 40
  }
  // Columns 20 and 70 lie on either side of the hole, 45 within it.
  expect([20, 45, 70].map(purple)).toEqual([true, false, true])
  S.profile = undefined
})

test('only land in front of a clear line of sight makes it faint', async () => {
  const { cols, rows, data, ...rest } = ridge('平原')
  const plain = data.map((_, n) => 100 + 8 * Math.sin((n % cols) / 16))
  await load(new DEM(cols, rows, plain, rest))
  look(0, 0.5)
  S.losLine = { ax: 5, ay: 50, bx: 45, by: 50, blocked: false, hA: 20, hB: 20 }
  const { pen } = picture(2)
  S.losLine = undefined
  const { width, height } = surface()
  const { proj, grid } = viewNow(width, height)!
  for (const share of [0.2, 0.4, 0.6, 0.8]) {
    // The line runs straight between its ends, each 20 m above the ground there, and doesn't
    // follow the waves between them.
    const height = 20 + (1 - share) * sampleGrid(grid, 5, 50) + share * sampleGrid(grid, 45, 50)
    const [x, y] = proj(5 + 40 * share, 50, height).map((place) => Math.round(2 * place))
    const [red, green] = pen.getImageData(x, y, 1, 1).data
    // A clear line is green. Drawn faintly, it would mix with the ground and lose much of this
    // difference.
    expect(green - red).toBeGreaterThan(90)
  }
})

test('each layer keeps its own exaggeration', async () => {
  const exaggeration = () => Number($<HTMLInputElement>('d3Exag').value)
  const steep = exaggeration()
  const index = S.cur
  const flat = new DEM(
    201,
    101,
    new Float32Array(201 * 101).map((_, n) => n % 5),
    { cellSize: 100 },
  )
  await load(flat)
  expect(exaggeration()).toBe(100)
  setCurLayer(index)
  expect(exaggeration()).toBe(steep)
})

test('a tool that acts at once waits until a finger has tapped, and leaves a pull to the camera', () => {
  S.queryPt = undefined
  key('q')
  // Found before the camera moves; they hold again for the second half only because the reset
  // brings the same view back.
  const [place, beside] = [spot(40, 30), spot(60, 60)]
  const { yaw } = S.cam3d
  finger('pointerdown', 1, place)
  finger('pointermove', 1, beside)
  finger('pointerup', 1, beside)
  expect([S.queryPt, S.cam3d.yaw > yaw]).toEqual([undefined, true])
  $('d3Reset').click()
  expect(S.cam3d.yaw).toBe(yaw)
  finger('pointerdown', 1, place)
  expect(S.queryPt).toBeUndefined()
  finger('pointerup', 1, place)
  expect([S.queryPt!.x, S.queryPt!.y]).toEqual([expect.closeTo(40, 0), expect.closeTo(30, 0)])
})

test('a tap on a line opens its chart, and one beside it nothing', () => {
  S.profile = { ax: 20, ay: 30, bx: 80, by: 70 }
  S.pfClosed = true
  const { x, y } = spot(50, 50)
  const isOpen = () => $('pfPanel').classList.contains('show')
  // The press beside the line comes first, since a chart that has been opened stays open.
  const opened = [30, 0].map((beside) => {
    press({ x: x + beside, y })
    return isOpen()
  })
  expect(opened).toEqual([false, true])
  $('pfClose').click()
  S.profile = undefined
  // The same for a line of sight, unless it is hidden.
  const line = { ax: 20, ay: 30, bx: 80, by: 70, blocked: false, hA: 2, hB: 2 }
  S.losClosed = true
  // The hidden line comes first for the same reason.
  const isOpened = [true, false].map((off) => {
    S.losLine = { ...line, off }
    press({ x, y })
    return $('losPanel').classList.contains('show')
  })
  expect(isOpened).toEqual([false, true])
  $('losClose').click()
  S.losLine = undefined
})

test('a corner that is pressed twice is one, and one a little beside it another', () => {
  look(0, 1.5, 0.35)
  setTool('route')
  const { x, y } = spot(75, 50)
  // Two pixels count as the same corner and fourteen as a new one, so three presses leave two
  // points.
  for (const beside of [0, 2, 14]) press({ x: x + beside, y })
  expect(S.routePend?.pts).toHaveLength(2)
  S.routePend = undefined
})

test('two fingers zoom and move, and what the first one drew is given up', () => {
  setTool('line')
  const { dist } = S.cam3d
  const shapes = S.annotations.length
  const { left, top, width, height } = surface()
  const across = (x: number) => ({ x: left + width / 2 + x, y: top + height / 2 })
  finger('pointerdown', 1, across(-40))
  finger('pointermove', 1, across(-50))
  finger('pointerdown', 2, across(50))
  finger('pointermove', 2, across(75))
  // The fingers were 100 pixels apart when the second came down and end 125 apart: 100 / 125 = 0.8
  // of the distance.
  expect(S.cam3d.dist).toBeCloseTo(dist * 0.8)
  const { tx = 0 } = S.cam3d
  // Both fingers go 20 pixels to the right one after the other, so their gap ends as it was and
  // only the view moves.
  finger('pointermove', 1, across(-30))
  finger('pointermove', 2, across(95))
  finger('pointerup', 2, across(95))
  finger('pointerup', 1, across(-30))
  const moved = (S.cam3d.tx ?? 0) - tx
  expect(Math.abs(moved)).toBeGreaterThan(1)
  drag([across(0), across(20)], { button: 2 })
  // Another 20 pixels with the right button must move the view as far again, which makes twice the
  // first shift.
  expect(((S.cam3d.tx ?? 0) - tx) / moved).toBeCloseTo(2, 0)
  expect([S.pending, S.annotations.length]).toEqual([undefined, shapes])
})

test('an empty layer leaves the relief in place, and what is drawn on it lies on that ground', async () => {
  const name = S.layers[0].dem!.name
  setCurLayer(0)
  const { band } = viewNow(400, 300)!
  addLayer()
  expect([d3Land()!.dem!.name, autoMapTitle()]).toEqual([name, `${name} 三维地形图`])
  expect(viewNow(400, 300)!.band).toEqual(band)
  look(0, 0.9)
  key('q')
  press(spot(92, 50))
  // The relief of the other layer stays in view, but a query reads the current layer, which has no
  // terrain.
  expect($('toast').textContent).toBe('请先在图层栏点选一个有地形的图层')
  enter('annoColor', '#1a6fd4')
  key('l')
  drag([spot(20, 50), spot(180, 50)])
  look(0, 0.9)
  const [red, green, blue] = overGround(92, 50)
  expect([blue - green > 50, blue - red > 50]).toEqual([true, true])
  enter('d3Sat', true)
  // The first call starts the fetch and answers nothing; later ones join it by its key until the
  // picture is kept.
  await expect.poll(satelliteNow).toBeDefined()
})

test('sea and land have their colours where they lie', async () => {
  const world = new World('coast')
  const { cols, rows, data, ...rest } = world.dem
  enter('colorScheme', 'ocean')
  // The relief takes the colour scheme of the map unless its palette is the sandbox.
  enter('d3Palette', 'follow')
  enter('d3Contour', false)
  // Pairs of places in the sea to the west and on land to the east; the last two are close to the
  // coast.
  const places = [[-2500, -900], [2500, 900], [-2800, 1500], [2800, -1500], [-200, 50], [200, -50]] // biome-ignore format: pairs
  // In many grids the sea lies at 0 m, however deep it is.
  for (const floor of [-3000, 0]) {
    // A floor of -3000 keeps the depths, and one of 0 lifts the whole sea to a flat 0 m.
    const heights = data.map((height) => Math.max(floor, height))
    await load(new DEM(cols, rows, heights, rest))
    look(0, 1.5)
    const { colorAt } = smallPicture()
    const isBlue = ([east, north]: number[]) => {
      const [red, , blue] = colorAt(...world.cell(east, north))
      return blue > red + 20
    }
    expect(places.map(isBlue)).toEqual([true, false, true, false, true, false])
  }
  enter('d3Contour', true)
})

test('a satellite picture lies where its ground is', async () => {
  const { cols, rows, data, ...rest } = ridge('影像')
  const extent = { xll: 118, yll: 30, xur: 118.2, yur: 30.1 }
  /** The colour of each place tells how far east and north it lies. */
  const getB64 = async (address: string) => {
    const { searchParams } = new URL(address)
    const [x, y, z] = ['x', 'y', 'z'].map((name) => Number(searchParams.get(name)))
    const tile = h('canvas', { width: 32, height: 32 })
    const pen = tile.getContext('2d')!
    // The tile is 32 pixels wide instead of 256, so the world is measured in the same smaller
    // pixels and each still lies at its true place.
    const world = 32 * 2 ** z
    for (let j = 0; j < 32; j++) {
      for (let i = 0; i < 32; i++) {
        const place = [lonOfPx(32 * x + i + 0.5, world), latOfPx(32 * y + j + 0.5, world)] as const
        // Tiles are cut in GCJ-02 while the extent is in WGS-84, so each pixel is coloured by its
        // corrected place.
        const [lon, lat] = gcj02ToWgs84(...place)
        const [red, green] = [(lon - extent.xll) / 0.2, (lat - extent.yll) / 0.1]
        // Blue is the same everywhere and later serves to measure the shading.
        pen.fillStyle = `rgb(${255 * red} ${255 * green} 128)`
        pen.fillRect(i, j, 1, 1)
      }
    }
    // Only the part after the comma: the reader puts its own prefix before the data.
    return { ok: true, type: 'image/png', b64: tile.toDataURL().split(',')[1] }
  }
  window.Tolvane = { getB64 } as unknown as TolvaneBridge
  await load(new DEM(cols, rows, data, { ...rest, ...extent }))
  enter('d3Sat', true)
  await expect.poll(satelliteNow).toBeDefined()
  look(0, 1.5)
  const { colorAt } = smallPicture()
  for (const [x, y] of [
    [20, 10],
    [60, 60],
    [160, 25],
    [180, 90],
  ]) {
    // biome-ignore format: pairs
    const [red, green, blue] = colorAt(x, y).map((part) => part / 255)
    const [east, north] = [x / cols, 1 - y / rows]
    // Shading multiplies all channels alike, so dividing by blue takes it out. With a factor of
    // 0.8, a red of 0.3 is read as 0.24 and the blue of 0.502 as 0.402; 0.24 × 0.502 / 0.402 gives
    // 0.3 again.
    expect([red, green].map((part) => (part * 128) / 255 / blue)).toEqual([
      expect.closeTo(east, 1),
      expect.closeTo(north, 1),
    ])
  }
  enter('d3Sat', false)
  window.Tolvane = undefined
})
