/*
 * Measures the finished map in a real browser: title, legend, scale bar, north arrow and
 * coordinates around the terrain. Before each test the project is wiped, a ridge named 甲 is loaded
 * and the map view is opened. Tests find things by their text with written(), press or drag at the
 * middle of them, change settings with enter(), and compare boxes on the screen with places from
 * demToScreen(). The page, S and LESSON are shared by the tests, so what the wipe may not reach,
 * such as the window size, is put back by the test that changed it.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { drawSheet } from '../src/cartography/around/draw'
import { fmtDMS, netStep } from '../src/cartography/around/graticule'
import { barLength } from '../src/cartography/around/scale-bar'
import { SYM_LIB } from '../src/cartography/symbols/symbol-library'
import { runCommand } from '../src/core/joints/commands'
import { $ } from '../src/core/markup/element'
import { signIn, signOut } from '../src/core/outside/server'
import { DEM, M_PER_DEG } from '../src/core/state/dem'
import { S } from '../src/core/state/state'
import { areasOf } from '../src/core/windows/in-sight'
import { addSlide, lessonApply } from '../src/lesson/deck/pages'
import { LESSON } from '../src/lesson/records/state'
import { mapInnerBox } from '../src/mapview/hand/fits'
import { setTool } from '../src/mapview/hand/tools'
import { demToScreen, lonLatToView } from '../src/mapview/view/view'
import { projWipeAll } from '../src/project/dialogs/new-project'
import { projRestore } from '../src/project/workspace/restore'
import { projSnapshot } from '../src/project/workspace/snapshot'
import { cropToSelection } from '../src/terrain/cut/crop'
import { load, ridge } from './ridge'
import {
  doublePress,
  drag,
  enter,
  idle,
  key,
  nextEvent,
  openWorkbench,
  press,
  undo,
} from './workbench'

beforeAll(openWorkbench)

beforeEach(async () => {
  // The wipe has to come before the load, or it would take the new terrain with it.
  projWipeAll()
  await load(ridge('甲'))
  press(viewButton('map'))
})

const viewButton = (view: string) => document.querySelector(`#viewSwitch [data-view="${view}"]`)!

/** Where a text stands on the sheet around the map. */
function written(text: string): DOMRect {
  // An equal text wins over one that merely contains the words: "N" must find the north arrow, not
  // a latitude such as 30°0′N.
  const texts = [...$('aroundMap').querySelectorAll('text')]
  const found =
    texts.find(({ textContent }) => textContent === text) ??
    texts.find(({ textContent }) => textContent?.includes(text))
  // Because a missing text throws, a bare call of written() serves as a check in the tests below.
  if (!found) throw new Error(`"${text}" is not on the sheet`)
  return found.getBoundingClientRect()
}

function middle(text: string) {
  // Measured anew at each call, since things move when the sheet is drawn again.
  const { x, y, width, height } = written(text)
  return { x: x + width / 2, y: y + height / 2 }
}

function typeOver(text: string, typed: string) {
  // The double press has to open the field first; without it the query gives null and the test
  // fails here. The value counts once Enter is pressed.
  doublePress(middle(text))
  const field = $('txtInput').querySelector('input')!
  field.value = typed
  key('Enter')
}

/** Sets a symbol of so many types on the map. */
function setSymbols(count: number) {
  // Takes the first types across all categories, one symbol of each, so the legend gets as many
  // symbol rows. Nothing is drawn here: callers go on with enter().
  const items = SYM_LIB.flatMap((category) => category.items).slice(0, count)
  S.symbols = items.map(({ id, name }, i) => ({ sym: id, name, x: 10 + i, y: 20, size: 30 }))
}

test('coordinates, net and scale bar have round numbers', () => {
  // Seconds are left out when they are zero. 118.99999 has 59′59.96″ after its degrees, which
  // rounds up and carries to 119°0′ instead of showing 60. 190 lies past the date line and becomes
  // 170 west.
  const texts: [number, boolean, string][] = [
    [118.75, true, '118°45′E'],
    [-33.5, false, '33°30′S'],
    [30.5083333, false, '30°30′30″N'],
    [118.99999, true, '119°0′E'],
    [-0.25, true, '0°15′W'],
    [190, true, '170°0′W'],
  ]
  for (const [value, isLon, text] of texts) expect(fmtDMS(value, isLon)).toBe(text)
  // Divided by their steps, these give 6, 4, 8 and 12 parts.
  expect([0.3, 0.004, 40, 360].map(netStep)).toEqual([0.05, 0.001, 5, 30])
  // Three times the factor gives 2000, not 3000: the length moves between round numbers. Where no
  // length fits, the result is undefined.
  expect([barLength(10, 1, 960), barLength(10, 3, 960), barLength(0.001, 1, 960)]).toEqual([
    1000,
    2000,
    undefined,
  ])
})

/** Switches of the finished map, with what else is gone without them. */
const SWITCHES: Record<string, string[]> = {
  mapGraticule: ['mapGridNet'],
  mapGridNet: [],
  mapNorth: [],
  mapScale: [],
  mapLegend: ['mapLegendSym'],
  mapLegendSym: [],
  mapFrame: [],
  mapCredit: [],
}

test('each switch hides what it names on the sheet, and nothing else', () => {
  setSymbols(1)
  const [{ name }] = S.symbols
  const sheet = $('aroundMap')
  // Names the switches whose thing can't be found on the sheet, in the order of SWITCHES. The
  // comparison below needs that order: a switch comes first, then what goes with it.
  const hidden = () => {
    const texts = [...sheet.querySelectorAll('text')].map(({ textContent }) => textContent!)
    // Other unfilled boxes may be on the sheet; the map's frame is told by being wider than 0.6 of
    // it.
    const frames = [...sheet.querySelectorAll('rect[fill=none]')].filter(
      (frame) => frame.getBoundingClientRect().width > 0.6 * sheet.getBoundingClientRect().width,
    )
    // A corner text has both E and N, a label of the net has N without E. The single "N" of the
    // arrow must not pass for a parallel.
    const isSeen: Record<string, boolean> = {
      mapGraticule: texts.some((text) => /E\s.*N$/.test(text)),
      mapGridNet: texts.some((text) => /^[^E]*N$/.test(text) && text !== 'N'),
      mapNorth: texts.includes('N'),
      mapScale: texts.includes('比例尺'),
      mapLegend: texts.some((text) => text.startsWith('高程 (m)')),
      mapLegendSym: texts.includes(name),
      mapFrame: frames.length > 0,
      mapCredit: texts.some((text) => text.startsWith('制图人')),
    }
    return Object.keys(SWITCHES).filter((id) => !isSeen[id])
  }
  for (const id of Object.keys(SWITCHES)) enter(id, true)
  expect(hidden()).toEqual([])
  // Each switch is turned on again before the next, so a missing thing has one cause.
  for (const [id, others] of Object.entries(SWITCHES)) {
    enter(id, false)
    expect(hidden(), id).toEqual([id, ...others])
    enter(id, true)
  }
  enter('mapGridNet', false)
})

test('of two terrains far apart the map shows the current one, and all when asked to', async () => {
  const far = ridge('新疆')
  Object.assign(far, { xll: 85, xur: 85.2 })
  await load(far)
  // The ridge is 201 columns wide, so this is its width on the screen in pixels.
  const width = () => demToScreen(201, 0)[0] - demToScreen(0, 0)[0]
  press(viewButton('2d'))
  press(viewButton('map'))
  const fitted = width()
  expect(fitted).toBeGreaterThan(0.6 * $('cv2d').clientWidth)
  // With both terrains in sight, each shrinks to a speck.
  runCommand('fitAll')
  expect(width()).toBeLessThan(20)
  // Numbers would be larger than the land they tell of.
  expect($('lgCtLab').textContent).toBe('')
  runCommand('fitCur')
  expect(width()).toBeCloseTo(fitted)
  // Beside a continent both are specks: it isn't made smaller for the one beyond its edge.
  const wide = { xll: 90, yll: 20, xur: 130, yur: 40, cellSize: M_PER_DEG, inDegrees: true }
  await load(
    new DEM(
      40,
      20,
      Float32Array.from({ length: 800 }, (_, n) => n),
      { name: '东亚', ...wide },
    ),
  )
  // This terrain has just 40 columns, so column 201 lies far outside it. The number stands for the
  // scale, and is compared with nothing but itself after fitCur.
  const continent = width()
  runCommand('fitCur')
  expect(continent).toBeCloseTo(width())
})

test('terrain that arrives far from a larger one is shown', async () => {
  await load(Object.assign(ridge('海岛'), { xll: 125, xur: 125.1 }))
  const { clientWidth } = $('cv2d')
  // Cell 100, 50 is the middle of the ridge; it may be off the centre by 0.05 of the width.
  expect(demToScreen(100, 50)[0] / clientWidth).toBeCloseTo(0.5, 1)
})

test('a map of the world has its net from edge to edge, with names that can be read', async () => {
  // Each row rises from 0 to 71 from west to east. 72 by 36 cells of 5 degrees cover the whole
  // globe.
  const heights = Float32Array.from({ length: 72 * 36 }, (_, n) => n % 72)
  const globe = { xll: -180, yll: -90, xur: 180, yur: 90, cellSize: 5 * M_PER_DEG }
  await load(new DEM(72, 36, heights, { name: '世界.tif', inDegrees: true, ...globe }))
  enter('mapGridNet', true)
  const page = $('aroundMap')
  const names = [...page.querySelectorAll('text')].map(({ textContent }) => textContent!)
  // The title drops the extension of the file name.
  expect(names).toContain('世界 等高线地形图')
  expect(names).toContain('180°0′W\u200290°0′N')
  // A net over 360 degrees has a step of 30. The equator is asked for apart, as it is written with
  // N alone.
  const parallels = [90, 60, 30].flatMap((lat) => [`${lat}°0′N`, `${lat}°0′S`])
  expect(names).toEqual(expect.arrayContaining([...parallels, '0°0′N', '90°0′W', '150°0′E']))
})

test('nothing on the sheet lies on another thing or off the page', () => {
  setSymbols(20)
  enter('mapGridNet', true)
  for (const corner of ['bl', 'tr', 'br']) {
    enter('mapLegendPos', corner)
    const page = $('aroundMap').getBoundingClientRect()
    // Makes sure that the legend really moved; otherwise three rounds would test one layout.
    expect(middle('高程 (m)').x > page.x + page.width / 2).toBe(corner !== 'bl')
    // Takes whole parts, not single texts: the pieces inside a part may well lie on each other.
    const groups = [...$('aroundMap').querySelectorAll(':scope > g > :is(g, text)')]
    const boxes = groups.map((group) => group.getBoundingClientRect())
    for (const [i, a] of boxes.entries()) {
      const isOn = a.left >= page.left && a.top >= page.top && a.right <= page.right
      expect(isOn && a.bottom <= page.bottom, groups[i].textContent!).toBe(true)
      // Two boxes are clear when one ends before the other begins, in either direction. One pixel
      // sideways and three up and down are forgiven, since the box of a text is taller than its
      // letters.
      const isClear = (b: DOMRect) =>
        a.right <= b.left + 1 ||
        b.right <= a.left + 1 ||
        a.bottom <= b.top + 3 ||
        b.bottom <= a.top + 3
      // Looking just at later parts reports a pair once and never compares a part with itself.
      const covered = groups.filter((_, n) => n > i && !isClear(boxes[n]))
      expect(
        covered.map(({ textContent }) => `${corner}: ${groups[i].textContent} | ${textContent}`),
      ).toEqual([])
    }
  }
})

/** Pairs of texts on the sheet that lie on each other. */
function clashes(): string[] {
  const texts = [...$('aroundMap').querySelectorAll('text')].filter(
    ({ textContent }) => textContent,
  )
  const boxes = texts.map((text) => text.getBoundingClientRect())
  const isOver = (a: DOMRect, b: DOMRect) =>
    a.left < b.right - 1 && b.left < a.right - 1 && a.top < b.bottom - 4 && b.top < a.bottom - 4
  // Gives the words of both texts instead of a count, so a failed test tells what collided.
  return texts.flatMap(({ textContent }, n) =>
    texts
      .filter((_, other) => other > n && isOver(boxes[n], boxes[other]))
      .map((other) => `${textContent} | ${other.textContent}`),
  )
}

test('the rows of the legend stand beside their samples, in columns that keep apart', () => {
  setSymbols(60)
  enter('mapLegendPos', 'bl')
  expect(clashes()).toEqual([])
  // In a row of the legend the name directly follows the group with its sample.
  const samples = [...$('aroundMap').querySelectorAll('g > g + text')]
  expect(samples.length).toBeGreaterThan(40)
  const away = samples.filter((text) => {
    const [name, sample] = [text, text.previousElementSibling!].map((part) =>
      part.getBoundingClientRect(),
    )
    // The middles of name and sample may differ by half the height of the name; the gap between
    // them may be up to two heights, but not negative.
    const down = name.y + name.height / 2 - sample.y - sample.height / 2
    const gap = name.left - sample.right
    return Math.abs(down) > name.height / 2 || gap < 0 || gap > 2 * name.height
  })
  expect(away.map(({ textContent }) => textContent)).toEqual([])
  const renamed = samples[30].textContent
  typeOver(renamed, '乙站')
  // Asked for again, as the sheet may have been drawn anew. The row before it shows that the press
  // hit no neighbour.
  const rows = $('aroundMap').querySelectorAll('g > g + text')
  expect([rows[30].textContent, rows[29].textContent]).toEqual(['乙站', samples[29].textContent])
})

/** In which third of the sheet things stand, from its left and from its top. */
const THIRDS = {
  '甲 等高线地形图': '1 0',
  N: '2 0',
  制图人: '0 2',
  比例尺: '1 2',
  '高程 (m)': '0 2',
}

test('things stand where maps have them, and corners have the coordinates that they tell', () => {
  enter('mapLegendPos', 'bl')
  const page = $('aroundMap').getBoundingClientRect()
  // A middle at 0.5 across and 0.05 down gives "1 0": second third from the left, first from the
  // top.
  const thirds = Object.keys(THIRDS).map((text) => {
    const { x, y } = middle(text)
    const [across, down] = [(x - page.x) / page.width, (y - page.y) / page.height]
    return [text, `${Math.floor(3 * across)} ${Math.floor(3 * down)}`]
  })
  expect(Object.fromEntries(thirds)).toEqual(THIRDS)
  // Beside the map there is no paper.
  press(viewButton('2d'))
  expect($('aroundMap').childElementCount).toBe(0)
  press(viewButton('map'))
  // A precision of -0.5 allows about 1.6 pixels, half the root of ten.
  expect(middle('甲 等高线地形图').x).toBeCloseTo(page.x + page.width / 2, -0.5)
  const { x0, y0, x1, y1 } = mapInnerBox(S._W, S._H)
  // Reads the coordinates off the sheet and puts them back on the map. Texts with two places are
  // those of the corners, labels of the net have one. 30°30′30″ becomes 30 + 30/60 + 30/3600,
  // about 30.508. The upper left corner has to come first, then the lower right.
  const corners = [...$('aroundMap').querySelectorAll('text')]
    .map(({ textContent }) => [...textContent.matchAll(/(\d+)°(\d+)′(?:(\d+)″)?[EN]/g)])
    .filter((places) => places.length === 2)
    .map((places) => places.map(([, d, m, s = '0']) => +d + +m / 60 + +s / 3600))
    .map(([lon, lat]) => demToScreen(...lonLatToView(lon, lat)!))
  expect(corners.flat()).toEqual(
    [x0, y0, x1, y1].map((side) => expect.toSatisfy((at) => Math.abs(at - side) < 3)),
  )
})

test('a double press changes the words that it hits, or the look of the north arrow', () => {
  // The length that the scale bar shows by itself, kept to be looked for after the typed words are
  // gone.
  const length = [...$('aroundMap').querySelectorAll('text')].find(({ textContent }) =>
    /^\d+ k?m$/.test(textContent),
  )!.textContent
  typeOver('制图人', '王老师')
  typeOver('比例尺', '两千米')
  expect(written('两千米').y).toBeLessThan(written('比例尺').y)
  written('制图人：王老师')
  // Emptying the words brings the measured length back.
  typeOver('两千米', '')
  written(length)
  undo()
  written('两千米')

  // The outlines of the arrow, joined, tell one look from another.
  const needle = () => {
    const texts = [...$('aroundMap').querySelectorAll('text')]
    const { parentElement } = texts.find(({ textContent }) => textContent === 'N')!
    return [...parentElement!.querySelectorAll('path')].map((path) => path.getAttribute('d')).join()
  }
  const looks = [1, 2, 3, 4, 5].map(() => {
    doublePress(middle('N'))
    return needle()
  })
  // Four looks take turns, so the fifth press is back at the first.
  expect([new Set(looks).size, looks[4]]).toEqual([4, looks[0]])
})

test('the controls of the north arrow and the scale bar lie beside them, and change them', () => {
  const plate = () => {
    const { x, width } = written('比例尺')
    return x + width
  }
  press(middle('N'))
  const [bar, north] = [$('fxCtl').getBoundingClientRect(), written('N')]
  // A hidden element has no offsetWidth, so just one set of controls is open at a time.
  expect([$('fxNorth').offsetWidth > 0, $('fxScale').offsetWidth > 0]).toEqual([true, false])
  const frame = $('aroundMap').querySelector('[data-ui]')!.getBoundingClientRect()
  expect([frame.left < north.left, frame.right > north.right]).toEqual([true, true])
  expect([frame.top < north.top, frame.bottom > north.bottom]).toEqual([true, true])
  // The controls may stand left, right or below, but not over the arrow; the next check keeps them
  // near it.
  expect(bar.right < north.left || bar.left > north.right || bar.top > north.bottom).toBe(true)
  expect(Math.hypot(bar.x + bar.width / 2 - north.x, bar.y - north.y)).toBeLessThan(bar.width + 80)
  const styles = [...$('fxStyles').children]
  press(styles[2])
  expect(styles.map((style) => style.getAttribute('aria-pressed'))).toEqual(['false', 'false', 'true', 'false']) // biome-ignore format: pairs
  press(middle('比例尺'))
  expect([$('fxNorth').offsetWidth > 0, $('fxScale').offsetWidth > 0]).toEqual([false, true])
  const before = plate()
  enter('fxScaleK', '2')
  // The label moves outwards with the plate when the bar grows.
  expect(plate()).toBeGreaterThan(before + 40)
  expect($('fxScaleKV').textContent).toBe('2.0×')
})

/** How the legend lies on the page, in its pixels. */
function legendBox(): DOMRect {
  const [plate] = areasOf('legend', { W: S._W, H: S._H })
  return new DOMRect(plate.left, plate.top, plate.right - plate.left, plate.bottom - plate.top)
}

test('the legend leaves the land to be seen in any window, and lies below a north arrow of any size', async () => {
  setSymbols(10)
  enter('mapLegendPos', 'tr')
  press(middle('N'))
  enter('fxNorthSize', '3')
  // The largest arrow stands in the same corner as the legend, which has to make room below it.
  expect(written('高程 (m)').top).toBeGreaterThan(written('N').bottom)
  expect(written('高程 (m)').left).toBeGreaterThan(innerWidth / 2)
  undo()
  for (const [width, height] of [
    [1024, 768],
    [1093, 574],
  ]) {
    await page.viewport(width, height)
    // The page takes its new width a little after the window does. Measuring earlier would use the
    // old frame.
    await expect.poll(() => S._W).toBe($('pageWrap').clientWidth)
    runCommand('fitCur')
    const [left, top] = demToScreen(0, 0)
    const [right, bottom] = demToScreen(201, 101)
    // The part of the land that the legend covers. If they share 300 by 200 pixels of a land of
    // 800 by 400, it is 60000 / 320000, or 0.19.
    const share = () => {
      const { x, y, width: w, height: h } = legendBox()
      const across = Math.min(x + w, right) - Math.max(x, left)
      const down = Math.min(y + h, bottom) - Math.max(y, top)
      return (across * down) / ((right - left) * (bottom - top))
    }
    for (const corner of ['bl', 'tr', 'br']) {
      enter('mapLegendPos', corner)
      expect(share(), `${corner} at ${width} × ${height}`).toBeLessThanOrEqual(0.25)
    }
    const sheet = $('aroundMap').getBoundingClientRect()
    // Pulls the legend over the land, where it would cover the most.
    drag([middle('高程 (m)'), { x: sheet.x + sheet.width / 2, y: sheet.y + sheet.height / 3 }])
    await new Promise(requestAnimationFrame)
    expect(share(), `moved at ${width} × ${height}`).toBeLessThanOrEqual(0.25)
  }
  // A share of the sheet's width, not pixels, because the sheet has another size in class.
  const across = () => {
    const { x, width } = $('aroundMap').getBoundingClientRect()
    return (written('高程 (m)').x - x) / width
  }
  const moved = across()
  runCommand('teachStart')
  await expect.poll(across).toBeCloseTo(moved, 1)
  press('teachExit')
  // Later tests measure in this window.
  await page.viewport(1366, 768)
})

test('texts and moved things come back with the project, and a new one begins without', async () => {
  typeOver('甲 等高线地形图', '甲地')
  typeOver('高程 (m)', '海拔')
  const [from, pull] = [middle('N'), { x: -90, y: 70 }]
  drag([from, { x: from.x + pull.x, y: from.y + pull.y }])
  await expect.poll(() => Math.abs(middle('N').x - from.x - pull.x)).toBeLessThan(2)
  expect(Math.abs(middle('N').y - from.y - pull.y)).toBeLessThan(2)
  const north = written('N')
  // The last point is far outside the window, yet the arrow has to stop within the sheet.
  drag([middle('N'), { x: north.x - 60, y: north.y + 40 }, { x: 9000, y: -9000 }])
  const moved = written('N')
  expect(moved.right).toBeLessThan($('aroundMap').getBoundingClientRect().right)
  // A title belongs to its terrain: 乙 begins with its own, and 甲 has kept the typed one.
  await load(ridge('乙'))
  typeOver('乙 等高线地形图', '乙地')
  await load(ridge('甲'))
  written('甲地')

  const saved = JSON.parse(JSON.stringify(await projSnapshot()))
  projWipeAll()
  // The same terrain in a new project has the standard words again, so what returns below comes
  // from the saved project.
  await load(ridge('甲'))
  press(viewButton('map'))
  written('甲 等高线地形图')
  written('高程 (m)')
  expect(await projRestore(saved)).toBe(true)
  written('甲地')
  written('海拔')
  expect(written('N')).toEqual(moved)
  await load(ridge('乙'))
  written('乙地')
})

test('the title can be typed while heights are set, and a map that is cropped keeps it', async () => {
  press('btnMark')
  typeOver('甲 等高线地形图', '甲地')
  // Set directly, in place of a box drawn by hand.
  S.boxSel = { x0: 4, y0: 4, x1: 30, y1: 30 }
  cropToSelection()
  await idle()
  written('甲地')
})

test('nothing is set or drawn where the legend would hide it', () => {
  // These words stand in the legend, so the drags below start on it.
  const { x, y } = middle('等高距')
  const { left, top, width, height } = $('pageWrap').getBoundingClientRect()
  const set = () => [S.annotations, S.symbols, S.elevMarks].map(({ length }) => length)
  for (const tool of ['pin', 'mark', 'arrow', 'draw'] as const) {
    setTool(tool)
    drag([
      { x, y },
      { x: x + 8, y },
      { x: x + 20, y },
    ])
  }
  expect(set()).toEqual([0, 0, 0])
  // The same kind of drag on open land does set an arrow. Without this, the zeros above could come
  // from drags that do nothing.
  setTool('arrow')
  const open = { x: left + width / 2, y: top + height / 2 }
  drag([open, { x: open.x + 40, y: open.y }])
  expect(set()).toEqual([1, 0, 0])
})

test('the field of the title shows what was typed on the map', async () => {
  // The second round starts from the title that the first one left.
  for (const [shown, title] of [
    ['甲 等高线地形图', '甲图'],
    ['甲图', '乙图'],
  ]) {
    typeOver(shown, title)
    await nextEvent()
    expect($<HTMLInputElement>('mapTitle').value).toBe(title)
  }
})

test('a row of the legend hides its type, and undo brings it back', () => {
  press(viewButton('2d'))
  setSymbols(3)
  enter('ctWidth', '1')
  const [type] = S.symbols.map(({ name }) => name)
  // Looked up at each call, because the panel may be filled anew after a change.
  const row = () =>
    [...$('legendPanel').children].find(({ textContent }) => textContent?.includes(type))!
  press(row())
  expect([S.layers[S.cur].symOff, row().textContent]).toEqual([{ [type]: false }, `${type}已隐藏`])
  undo()
  // Undo leaves no empty record behind: symOff is undefined again.
  expect([S.layers[S.cur].symOff, row().textContent]).toEqual([undefined, type])
})

test('the plain map has its place again after the finished one, and an undo moves neither', async () => {
  press(viewButton('2d'))
  press('btnZoomIn')
  const plain = demToScreen(0, 0)
  const width = () => $<HTMLInputElement>('ctWidth').value
  const before = width()
  // A change made in the plain view, to be undone from the finished map. The width has to go back
  // while the place on the screen stays.
  enter('ctWidth', '3')
  await nextEvent()
  press(viewButton('map'))
  expect(demToScreen(0, 0)).not.toEqual(plain)
  press('btnZoomIn')
  const finished = demToScreen(0, 0)
  undo()
  expect([width(), demToScreen(0, 0)]).toEqual([before, finished])
  typeOver('甲 等高线地形图', '甲地')
  await nextEvent()
  press(viewButton('2d'))
  // The other way round: a title typed on the finished map is undone while the plain one is in
  // sight.
  undo()
  expect(demToScreen(0, 0)).toEqual(plain)
})

test('each page is seen as it was left: in class, after it and in the saved project', async () => {
  // Places are in thousandths of the page's width, so a look can be compared between the page in
  // class and the smaller one in the workbench.
  const look = () => [S.shown, ...demToScreen(0, 0).map((at) => Math.round((at / S._W) * 1000))]
  const pages: ReturnType<typeof look>[] = []
  // Opens the slides one after another and leaves the last one open.
  const lookAround = () =>
    LESSON.slides.map((_, n) => {
      lessonApply(n)
      return look()
    })
  press('btnZoomIn')
  pages.push(look())
  addSlide()
  // A new slide begins with the look of the one before.
  expect(look()).toEqual(pages[0])
  press(viewButton('3d'))
  pages.push(look())
  addSlide()
  press(viewButton('2d'))
  pages.push(look())
  expect(pages.map(([view]) => view)).toEqual(['map', '3d', '2d'])
  const saved = await projSnapshot()

  key('F5')
  expect(lookAround()).toEqual(pages)
  lessonApply(0)
  // A view changed in class is for that class alone; after Escape the slide has its old look.
  press(viewButton('2d'))
  key('Escape')
  expect(lookAround()).toEqual(pages)
  projWipeAll()
  await projRestore(saved)
  expect(lookAround()).toEqual(pages)
})

test('a wider margin fits a map anew that filled its frame, and leaves an enlarged one alone', () => {
  const scale = () => S.view.k
  const fitted = scale()
  enter('mapMargin', '40')
  expect(scale()).toBeLessThan(fitted)
  undo()
  expect(scale()).toBeCloseTo(fitted)
  // A margin of 12 gives the scale of the beginning, so the map was fitted to it.
  enter('mapMargin', '12')
  expect(scale()).toBeCloseTo(fitted)

  press('btnZoomIn')
  // Once enlarged, the map keeps its place and scale, whatever the margin or the net do to the
  // frame.
  const { x, y, k } = S.view
  enter('mapMargin', '40')
  enter('mapGridNet', true)
  expect(S.view).toMatchObject({ x, y, k })
})

test('a finished map on another page fills the new frame, too; its enlarged section stays', () => {
  enter('mapMargin', '12')
  const fitted = S.view.k
  addSlide()
  press(viewButton('map'))
  press('btnZoomIn')
  const { k } = S.view
  // The margin changes while a third slide is open, so the first two find out about it when they
  // are opened.
  addSlide()
  enter('mapMargin', '40')
  lessonApply(0)
  expect(S.view.k).toBeLessThan(fitted)
  lessonApply(1)
  expect(S.view.k).toBeCloseTo(k)
  enter('mapMargin', '12')
  lessonApply(0)
  expect(S.view.k).toBeCloseTo(fitted)
})

test('a finished map fills its page of any size: in class, after it and beside a folded column', async () => {
  // The width of the page with two opposite corners of the ridge, in whole pixels.
  const place = () =>
    [S._W, ...demToScreen(0, 0), ...demToScreen(201, 101)].map((at) => Math.round(at))
  // The width is read before the act, and the wait ends when it differs. An act that leaves the
  // width alone fails here.
  const resize = async (act: () => void) => {
    const width = S._W
    act()
    await expect.poll(() => S._W).not.toBe(width)
  }
  // fitAll must change nothing, which shows that the map was already fitted.
  const isFilled = () => {
    const before = place()
    runCommand('fitAll')
    expect(place()).toEqual(before)
  }
  const fitted = place()
  await resize(() => key('F5'))
  isFilled()
  await resize(() => key('Escape'))
  expect(place()).toEqual(fitted)

  // Gives the undo below something to take back. It happens while the column is folded, and must
  // not bring back the place from before the folding.
  enter('ctWidth', '3')
  await nextEvent()
  await resize(() => press(document.querySelector('.lr-fold.left')!))
  undo()
  isFilled()
  await resize(() => press('tabLeft'))
  expect(place()).toEqual(fitted)
})

test('the author stands above the last line of the page', async () => {
  enter('ptNumSel', 'br')
  // Without a foot the top counts as 0, which fails the comparison, so the poll waits until the
  // foot is there.
  const foot = () => document.querySelector('.page-foot')?.getBoundingClientRect().top ?? 0
  await expect.poll(foot).toBeGreaterThanOrEqual(written('制图人').bottom)
  // Takes the words after the colon up to the next wide space; written() throws first if the
  // author isn't on the sheet.
  const told = () => written('制图人') && $('aroundMap').textContent!.match(/制图人：([^　]*)/)![1]
  const teacher = { id: 7, role: 'teacher', school: '第一中学' }
  // A nickname of blanks doesn't count; the school takes its place.
  const names = [
    { ...teacher, nickname: '林老师' },
    { ...teacher, nickname: ' ' },
  ].map((user) => {
    signIn({ token: 'a', user })
    drawSheet()
    return told()
  })
  signOut()
  drawSheet()
  expect([...names, told()]).toEqual(['林老师', '第一中学', '未署名'])
  // The foot is switched off again, as this setting was turned on just for the test.
  enter('ptNumSel', 'off')
})
