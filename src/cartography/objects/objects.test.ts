/*
 * Drives the whole workbench with presses, drags and keys, then checks the records in S, the drawn
 * SVG and the length of the undo list. The workbench and its terrain are opened once and shared,
 * so each test starts from the reset in beforeEach. That reset leaves annotations alone; tests
 * that draw some remove them at their end. Places are given in terrain cells and turned into
 * screen points by cell(), which is why moved coordinates are rounded before they are compared.
 */
import { beforeAll, beforeEach, describe, expect, test } from 'vitest'
import { cell, load, ridge } from '../../../test/ridge'
import {
  doublePress,
  drag,
  enter,
  key,
  openWorkbench,
  press,
  rightPress,
  undo,
} from '../../../test/workbench'
import { openDataWindow } from '../../core/joints/data-window'
import { $ } from '../../core/markup/element'
import { DEM } from '../../core/state/dem'
import type { MapSymbol } from '../../core/state/records'
import { S } from '../../core/state/state'
import { clearAllSel, setTool, setView } from '../../mapview/hand/tools'
import { clearHistory, HIST } from '../../mapview/undo/history'
import { draw2d, draw3d } from '../../mapview/view/frame'
import { viewNow } from '../../terrain3d/scene'
import { d3WorldMapper } from '../../terrain3d/sight'
import { heightNear } from './heights'

beforeAll(async () => {
  await openWorkbench()
  await load(ridge())
})

/**
 * A point symbol, held by x and y; forest() below is the other kind, held by its corners in poly,
 * with neither x nor y.
 */
const school = (x: number, y: number, name = '一中'): MapSymbol => ({
  sym: 'school',
  name,
  x,
  y,
  size: 30,
  color: '#d92b2b',
})
const forest = (): MapSymbol => ({
  sym: 'area_forest',
  name: '林场',
  size: 30,
  poly: [
    [20, 20],
    [60, 20],
    [60, 60],
    [20, 60],
  ],
})

// The history is cleared after the tool and the layer are reset, so HIST.u counts just the steps
// of the test itself. Leaving 3D comes first because the tests press on the flat map.
beforeEach(() => {
  if (S.view3d) setView('2d')
  setTool('select')
  Object.assign(S.layers[S.cur], { symbols: [], elevMarks: [], symOff: undefined })
  clearHistory()
  draw2d()
})

/**
 * Pushes the records directly, past the undo history, so that they add no step. The drawing at
 * once matters because a press finds what is drawn.
 */
function put(...symbols: MapSymbol[]) {
  S.symbols.push(...symbols)
  draw2d()
}

const names = () => S.symbols.map(({ name }) => name)
/**
 * Sets the value of the focused field without an input event. The name reaches the symbol when
 * something commits the box, such as Enter or a press elsewhere.
 */
const typeName = (name: string) => {
  ;(document.activeElement as HTMLInputElement).value = name
}

describe('with the hand', () => {
  test('a tap on a symbol selects and names it, as one step', async () => {
    // The school stands in the middle of the forest, so the press lies on both; the symbol added
    // later has to win.
    put(forest(), school(40, 40))
    press(cell(40, 40))
    expect(S.selObj?.ref).toBe(S.symbols[1])
    typeName('二中')
    key('Enter')
    expect(names()).toEqual(['林场', '二中'])
    // Polled, since the map is redrawn on request and not within the key press.
    await expect.poll(() => $('gObjects').textContent).toBe('林场二中')
    undo()
    expect([names(), HIST.u.length]).toEqual([['林场', '一中'], 0])
  })

  // Each press on the next symbol commits the name before it as a step of its own. Escape drops 丙,
  // so the third symbol stays 一中, and one undo takes back 乙 but not 甲.
  test('names typed one after the other are kept without Enter; Escape gives one up', () => {
    put(school(30, 30), school(70, 30), school(110, 30))
    for (const [x, name] of [
      [30, '甲'],
      [70, '乙'],
      [110, '丙'],
    ] as const) {
      press(cell(x, 30))
      typeName(name)
    }
    key('Escape')
    expect(names()).toEqual(['甲', '乙', '一中'])
    undo()
    expect(names()).toEqual(['甲', '一中', '一中'])
  })

  test('a pull moves a selected symbol, else the map', () => {
    put(school(40, 40))
    const { x } = S.view
    // With the tool "select" and nothing selected yet, the pull pans: the symbol stays at 40 while
    // the view shifts by more than 15.
    drag([cell(40, 40), cell(50, 40), cell(60, 40)])
    expect([S.symbols[0].x, S.view.x < x - 15]).toEqual([40, true])
    press(cell(40, 40))
    // Escape closes the name box that the press opened; the symbol stays selected and can now be
    // pulled.
    key('Escape')
    drag([cell(40, 40), cell(50, 40), cell(60, 45)])
    // The pull runs from (40, 40) to (60, 45), so the symbol moves by 20 and 5. Panning and
    // selecting add no step, which leaves one in the history.
    expect([S.symbols[0].x, S.symbols[0].y].map((at) => Math.round(at!))).toEqual([60, 45])
    expect(HIST.u.length).toBe(1)
  })

  test('a tap beside everything drops the selection', () => {
    put(school(40, 40))
    press(cell(40, 40))
    press(cell(150, 80))
    expect([S.selObj, $('txtInput')]).toEqual([null, null])
  })
})

// With the tool "sel" a region moves at the first pull, without being selected before. From (30,
// 30) to (40, 35) is 10 and 5, which takes the corner (20, 20) to (30, 25). Undo after Delete
// brings it back at the moved place, so move and removal are two steps.
test('"sel" moves a region with its corners, and Delete takes it away', () => {
  put(forest())
  setTool('sel')
  drag([cell(30, 30), cell(35, 30), cell(40, 35)])
  expect(S.symbols[0].poly![0].map(Math.round)).toEqual([30, 25])
  key('Delete')
  expect(S.symbols).toEqual([])
  undo()
  expect(S.symbols[0].poly![0].map(Math.round)).toEqual([30, 25])
})

test('words and shapes are moved at their letters and lines, one step each', () => {
  // The scale is the inverse of the zoom at the time the annotations are made.
  const look = { color: '#d92b2b', w: 4, scale: 1 / S.view.k }
  const corners = [
    { x: 110, y: 20 },
    { x: 150, y: 60 },
  ]
  S.annotations.push({ type: 'text', text: '山脊', pts: [{ x: 30, y: 30 }], ...look })
  S.annotations.push({ type: 'rect', pts: corners, ...look })
  draw2d()
  const places = () => S.annotations.map(({ pts }) => [pts[0].x, pts[0].y].map(Math.round))
  // The press selects first, because the tool "select" moves just what is selected already; a pull
  // alone would pan, which the unchanged S.view.x rules out.
  const pull = (x: number, y: number) => {
    press(cell(x, y))
    drag([cell(x, y), cell(x + 5, y), cell(x + 10, y + 5)])
  }
  const { x } = S.view
  pull(32, 30)
  // (110, 40) lies on the left line of the rectangle, halfway between its corners' heights of 20
  // and 60.
  pull(110, 40)
  expect([places(), S.view.x]).toEqual([
    [
      [40, 35],
      [120, 25],
    ],
    x,
  ])
  // Within the frame, and beside the letters on each side
  const beside = [[140, 45], [90, 35], [42, 80]] // biome-ignore format: pairs
  for (const [x, y] of beside) {
    press(cell(x, y))
    expect(S.selObj).toBeNull()
  }
  press(cell(42, 35))
  key('Delete')
  expect(places()).toEqual([[120, 25]])
  // The first undo brings the words back at (40, 35), where they had been moved. The second takes
  // back the step before the removal, the move of the rectangle, from (120, 25) to (110, 20).
  undo()
  undo()
  expect(places()).toEqual([
    [40, 35],
    [110, 20],
  ])
  // The reset before each test doesn't empty this list, and later tests count it.
  S.annotations.length = 0
})

test('what is set on the map stands at its place: a pin with its tip, with its name above it', () => {
  put(forest(), school(100, 40), { ...school(150, 60, '考点'), sym: 'pin' })
  S.elevMarks.push({ x: 80, y: 80, e: 1234 })
  draw2d()
  const boxes = (selector: string) =>
    [...$('gObjects').querySelectorAll(selector)].map((part) => ({
      text: part.textContent,
      box: part.getBoundingClientRect(),
    }))
  /** How far the middle of a text lies right of a place, and below it. */
  const from = (text: string, x: number, y: number) => {
    const { box } = boxes('text').find((one) => one.text === text)!
    return [box.x + box.width / 2 - cell(x, y).x, box.y + box.height / 2 - cell(x, y).y]
  }
  // An asymmetric matcher, so ranges can stand inside the expected arrays. Both bounds are
  // exclusive.
  const between = (low: number, high: number) =>
    expect.toSatisfy((value) => value > low && value < high)
  const middle = between(-3, 3)
  expect([from('一中', 100, 40), from('考点', 150, 60), from('1234', 80, 80)]).toEqual([
    [middle, between(15, 40)],
    [middle, between(-60, -30)],
    [middle, middle],
  ])
  // The name of a region is written a little above the mean of its corners, here (20 + 60 + 60 +
  // 20) / 4 = 40 each way.
  expect(from('林场', 40, 40)).toEqual([middle, between(-16, 4)])
  // The region is 40 cells wide, so a limit of 20 cells tells its outline from the smaller paths
  // of the symbols.
  const region = boxes('path').find(({ box }) => box.width > 20 * S.view.k)!.box
  const sides = [region.left, region.top, region.right, region.bottom]
  const corners = [cell(20, 20), cell(60, 60)].flatMap(({ x, y }) => [x, y])
  for (const [n, side] of sides.entries()) expect(Math.abs(side - corners[n])).toBeLessThan(3)
})

// A name that is hidden, or a kind that is switched off in symOff, must stop taking presses as
// well as vanish.
test('only what is drawn can be hit', () => {
  put(school(40, 40))
  const { x, y } = cell(40, 40)
  const onName = { x, y: y + 27 }
  // A right press selects what lies under it and opens a menu. Escape closes the menu and keeps
  // the selection, whose kind is the answer; clearing first keeps an earlier hit from being taken
  // for a new one.
  const hitAt = (place: { x: number; y: number }) => {
    clearAllSel()
    rightPress(place)
    key('Escape')
    return S.selObj?.kind
  }
  expect(hitAt(onName)).toBe('sym')
  S.symbols[0].showName = false
  expect(hitAt(onName)).toBeUndefined()
  S.layers[S.cur].symOff = { 学校: false }
  draw2d()
  expect([hitAt({ x, y }), $('gObjects').childElementCount]).toEqual([undefined, 0])
})

// The offsets are pixels from the middle of the number: 40 is past its ends, 26 past its top and
// bottom.
test('a height is hit at its digits, and not beside, above or below them', () => {
  S.elevMarks.push({ x: 80, y: 80, e: 1234 })
  draw2d()
  const { x, y } = cell(80, 80)
  const ways = [[0, 0], [40, 0], [-40, 0], [0, 26], [0, -26]] // biome-ignore format: pairs
  const hits = ways.map(([across, down]) => {
    clearAllSel()
    rightPress({ x: x + across, y: y + down })
    key('Escape')
    return S.selObj?.kind === 'elev'
  })
  expect(hits).toEqual([true, false, false, false, false])
})

test('a mark takes the height of the line that it is dragged to, or goes back', () => {
  S.elevMarks.push({ x: 50, y: 50, e: 100 })
  setTool('sel')
  // A contour of 200 supplies the target. The mark starts with 100, so ending at 200 shows that
  // the height comes from the line and isn't carried along.
  const line = S.contours!.levels.find(({ elev }) => elev === 200)!
  const [x, y] = [line.seg[0], 50]
  drag([cell(50, 50), cell(60, 50), cell(x, y)])
  expect(S.elevMarks[0].e).toBe(200)
  expect(S.elevMarks[0].x).toBeCloseTo(x, 1)
  const before = { ...S.elevMarks[0] }
  // The release at y = -20 is off the terrain, where heightNear finds nothing. The mark then gets
  // back the copy made at the press, place and height together.
  drag([cell(x, y), cell(x, 30), cell(x, -20)])
  expect(S.elevMarks[0]).toEqual(before)
  setTool('mark')
  // Marks are switched off on the layer first; setting one has to switch them on again.
  S.layers[S.cur].sub.emk = false
  doublePress(cell(40, 30))
  expect(S.elevMarks).toHaveLength(2)
  expect(S.layers[S.cur].sub.emk).toBe(true)
  // Places 20 cells past each edge of a grid of 201 by 101, for instance 201 + 20 = 221.
  const beside = [[-20, 50], [221, 50], [100, -20], [100, 121]] // biome-ignore format: pairs
  expect(beside.map(([x, y]) => heightNear({ x, y }))).toEqual(beside.map(() => undefined))
})

// Naming, removing and moving are each tried while the lock is on. It is taken off before the
// check, so a failure doesn't leave the shared layer locked for the tests that follow.
test('a locked layer keeps its symbols and their names', () => {
  put(school(40, 40))
  const layer = S.layers[S.cur]
  layer.locked = true
  doublePress(cell(40, 40))
  key('Delete')
  drag([cell(40, 40), cell(50, 40), cell(60, 40)])
  layer.locked = false
  expect([S.symbols[0].x, names(), $('txtInput')]).toEqual([40, ['一中'], null])
})

test('in 3D a pin is found where its tip stands on the ground, and ridges hide it', async () => {
  put({ ...school(83, 50, '西'), sym: 'pin' }, { ...school(125, 85, '东'), sym: 'pin' })
  setView('3d')
  // A pitch of 0.12 looks almost level across the terrain, so the ground can hide the western pin.
  // The later 1.5 is close to a quarter turn, nearly straight down, where both are in sight.
  Object.assign(S.cam3d, { yaw: Math.PI / 2, pitch: 0.12 })
  const { left, top, width, height } = $('cv3d').getBoundingClientRect()
  const seen = () => {
    draw3d()
    // The mapper is made anew after each drawing, because it holds for one position of the camera.
    // It answers in pixels of the canvas, hence left and top are added, and the press goes 8
    // pixels above the tip, onto the pin.
    const at = d3WorldMapper(viewNow(width, height)!)
    return S.symbols.filter(({ x, y }) => {
      const [sx, sy] = at(x!, y!)
      clearAllSel()
      rightPress({ x: left + sx, y: top + sy - 8 })
      key('Escape')
      return !!S.selObj
    })
  }
  expect(seen().map(({ name }) => name)).toEqual(['东'])
  S.cam3d.pitch = 1.5
  expect(seen()).toHaveLength(2)
  const [sx, sy] = d3WorldMapper(viewNow(width, height)!)(83, 50)
  doublePress({ x: left + sx, y: top + sy - 8 })
  typeName('山西')
  key('Enter')
  expect(names()[0]).toBe('山西')
})

// Size and colour are changed while the first pin is selected, so they alter it and the preset for
// the next one. The press at (150, 90) then drops the selection, which shows that the look
// outlasts it.
test('a pin is placed by a tap, and its look is that of the next one', () => {
  setTool('pin')
  press(cell(40, 40))
  enter('pinSize', '44')
  $('pinColors').querySelector<HTMLElement>('[title=蓝色]')!.click()
  press(cell(150, 90))
  setTool('pin')
  press(cell(80, 40))
  expect(S.symbols).toMatchObject([
    { sym: 'pin', name: '新地标', size: 44, color: '#1a6fd4' },
    { sym: 'pin', name: '新地标', size: 44, color: '#1a6fd4' },
  ])
  // Four steps: first pin, size, colour, second pin. Three undos leave the first pin with the look
  // it was placed with.
  expect(HIST.u.length).toBe(4)
  undo()
  undo()
  undo()
  expect(S.symbols).toMatchObject([{ size: 30, color: '#d92b2b' }])
})

// Setting a mark returns to the tool "select", and a card takes up the pin tool again. Clicking
// cards adds no undo step: the three in the history are the three marks.
test('a card is for the next mark, whatever is selected, and no mark that stands changes its kind', () => {
  openDataWindow('anno')
  const card = (sym: string) =>
    $('pinStyles').querySelector<HTMLElement>(`[data-sym="${sym}"]`)!.click()
  const takePin = () => $('toolGrid').querySelector<HTMLElement>('[data-tool=pin]')!.click()
  const kinds = () => S.symbols.map(({ sym }) => sym)
  takePin()
  card('peak')
  press(cell(40, 40))
  card('lake')
  takePin()
  press(cell(80, 40))
  card('lake')
  press(cell(120, 40))
  expect([kinds(), HIST.u.length]).toEqual([['peak', 'lake', 'lake'], 3])
  // Named first, as the hint after a mark says.
  press(cell(120, 40))
  typeName('镜湖')
  // The named mark is still selected here. The card must keep the typed 镜湖 and leave that mark a
  // lake, and show up just in the mark placed next.
  card('spring')
  expect([kinds(), names()]).toEqual([
    ['peak', 'lake', 'lake'],
    ['新地标', '新地标', '镜湖'],
  ])
  press(cell(150, 90))
  expect(kinds().at(-1)).toBe('spring')
})

// The first symbol carries the name of its kind, so it takes that of the new kind, 卫生. The second
// has a name of its own, 一中, and keeps it.
test('a symbol keeps the name that somebody gave it, also when it becomes another', () => {
  put({ ...school(40, 40), name: '学校' }, school(80, 40))
  for (const x of [40, 80]) {
    rightPress(cell(x, 40))
    press(document.querySelector('.menu button')!)
    const kind = document.querySelector('#symPop [data-sym="pin_health"]')!
    kind.scrollIntoView()
    press(kind)
    expect([...document.querySelectorAll('#symPop .on')]).toEqual([kind])
    press(document.querySelector('#symPop .primary')!)
  }
  expect(S.symbols).toMatchObject([
    { sym: 'pin_health', name: '卫生' },
    { sym: 'pin_health', name: '一中' },
  ])
  // As everywhere, a press elsewhere keeps what was typed.
  rightPress(cell(80, 40))
  press(document.querySelector('.menu button')!)
  document.querySelector<HTMLInputElement>('#symPop input[type=text]')!.value = '二院'
  press('ptPageNo')
  expect([S.symbols[1].name, $('symPop')]).toEqual(['二院', null])
})

test('the look of a symbol is chosen in its window, and the panel says what can be done with it', () => {
  // The school stands inside the forest, so (40, 40) opens the window of the school and (30, 30)
  // that of the region.
  put(school(40, 40), forest())
  const style = (x: number, y: number) => {
    rightPress(cell(x, y))
    press(document.querySelector('.menu button')!)
    return [...document.querySelectorAll<HTMLInputElement>('#symPop label input')]
  }
  const [name, colour, size, isNamed] = style(40, 40)
  // The values are set without input events, so they count when the primary button is pressed.
  name.value = '二中'
  colour.value = '#12ab34'
  size.value = '50'
  isNamed.checked = false
  press(document.querySelector('#symPop .primary')!)
  expect(S.symbols[0]).toMatchObject({ name: '二中', color: '#12ab34', size: 50, showName: false })
  expect($('objHint').textContent).toMatch(/^拖动可移动/)
  // A region has neither colour nor size of its own.
  expect(style(30, 30).map(({ type }) => type)).toEqual(['text', 'checkbox'])
  expect($('objHint').textContent).toContain('面状符号（4 个顶点）')
  press(document.querySelector('#symPop .danger')!)
  expect(names()).toEqual(['二中'])
})

test('the library lists what is searched for', async () => {
  openDataWindow('map')
  // The list is filtered with a delay, so this waits until the number of tiles differs from the
  // one before. Each search must therefore give another count than the last: the whole library, a
  // few, none, the whole library again.
  const found = async (words: string) => {
    enter('symSearch', words)
    const tiles = () =>
      [...$('symLib').querySelectorAll('[data-sym]')].map((tile) => tile.textContent)
    const all = tiles().length
    await expect.poll(() => tiles().length).not.toBe(all)
    return tiles()
  }
  expect(await found('医院')).toContain('医院')
  expect([await found('没有这个'), $('symLib').textContent]).toEqual([[], '没有匹配的符号'])
  expect((await found('')).length).toBeGreaterThan(80)
})

test('what is picked up in the library is placed by the next press, and by a drop', () => {
  openDataWindow('map')
  const tile = document.querySelector<HTMLElement>('#symLib [data-sym="hospital"]')!
  // A drawing tool is active beforehand; the press after picking up must place the symbol and
  // begin no line.
  setTool('line')
  tile.click()
  // Whoever sets one wants to see it.
  S.layers[S.cur].symOff = { 医院: false }
  press(cell(50, 50))
  draw2d()
  expect($('gObjects').textContent).toBe('医院')
  expect([names(), S.annotations.length, S.tool]).toEqual([['医院'], 0, 'select'])
  // The drop gets a DataTransfer of its own, with nothing in it from the start of the drag. What
  // is dragged is known from S.symDrag.
  tile.dispatchEvent(new DragEvent('dragstart', { dataTransfer: new DataTransfer() }))
  const { x, y } = cell(90, 50)
  const drop = { clientX: x, clientY: y, bubbles: true, cancelable: true }
  $('cv2d').dispatchEvent(new DragEvent('drop', { ...drop, dataTransfer: new DataTransfer() }))
  expect(S.symbols.map(({ x }) => Math.round(x!))).toEqual([50, 90])
  // What isn't placed yet is what undo is about, and no other tool places it.
  tile.click()
  // With a symbol or pin in hand, undo puts that tool away and leaves the history alone. The press
  // at (120, 50) therefore places nothing, and both hospitals remain after the second undo.
  undo()
  press(cell(120, 50))
  setTool('pin')
  undo()
  expect([S.tool, names()]).toEqual(['select', ['医院', '医院']])
  tile.click()
  setTool('line')
  drag([cell(130, 50), cell(150, 50)])
  expect([names(), S.annotations.length]).toEqual([['医院', '医院'], 1])
  // Takes the line away again, as annotations outlive the test.
  undo()
})

// Loading a second terrain over the same extent makes another layer current. The old grid has 201
// by 101 cells and the new one 20 by 10, so a place converts by its share of the width: 40 / 201 *
// 20 is about 3.98.
test('what stands on other layers stays in its place, but out of reach', async () => {
  const own = S.layers[S.cur]
  put({ ...school(40, 40), sym: 'pin' })
  own.routes = [{ pts: [[60, 20], [150, 80]], color: '#1a6fd4', name: '' }] // biome-ignore format: pairs
  const { xll, yll, xur, yur } = own.dem!
  const plain = new Float32Array(200).map((_, n) => n)
  const about = { cellSize: 1000, name: '平原', source: '测试数据', xll, yll, xur, yur }
  await load(new DEM(20, 10, plain, about))
  expect(S.layers[S.cur]).not.toBe(own)
  const at = cell((40 / 201) * 20, (40 / 101) * 10)
  const pin = $('gObjects').querySelector('path')!.getBoundingClientRect()
  // A precision of 0 allows less than 0.5 pixels; -0.5 allows about 1.6, for the tip.
  expect([(pin.left + pin.right) / 2, pin.bottom]).toEqual([
    expect.closeTo(at.x, 0),
    expect.closeTo(at.y, -0.5),
  ])
  const route = $('gScreen').querySelector('path[stroke="#1a6fd4"]')!.getBoundingClientRect()
  expect(route.left).toBeCloseTo(cell((60 / 201) * 20, 0).x, 0)
  rightPress({ x: at.x, y: at.y - 8 })
  key('Escape')
  expect(S.selObj).toBeNull()
  // Hiding the old layer must also clear its symbols from the map, though it isn't the current
  // one.
  own.visible = false
  draw2d()
  expect($('gObjects').childElementCount).toBe(0)
})
