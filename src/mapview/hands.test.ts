/*
 * Plays a user at the open workbench: keys, drags, fingers and wheel turns go in, and the state,
 * the drawn SVG and the panels are read back. Places are given in columns and rows of the terrain,
 * and `cell` turns them into client coordinates for the view of that moment, so a point has to be
 * asked for anew once the view has changed. The page and its terrain are set up once and go from
 * test to test, with the shapes, tool and view left there. Hence tests compare with what they
 * found and put back what would disturb the next. The crop and the strait come last, since both
 * replace the terrain that the earlier places refer to.
 */
import { beforeAll, expect, test } from 'vitest'
import { cell, load, ridge } from '../../test/ridge'
import {
  doublePress,
  drag,
  enter,
  finger,
  key,
  openWorkbench,
  press,
  rightPress,
  undo,
} from '../../test/workbench'
import { runCommand } from '../core/joints/commands'
import { openDataWindow } from '../core/joints/data-window'
import { $ } from '../core/markup/element'
import { DEM } from '../core/state/dem'
import { curLayer, layerG, newLayer, removeLayer } from '../core/state/layers'
import { S, type Tool } from '../core/state/state'
import { addLayer, takeOut } from './hand/current-layer'
import { hitTests } from './hand/hit-tests'
import { setTool } from './hand/tools'
import { HIST } from './undo/history'
import { draw2d } from './view/frame'

beforeAll(async () => {
  await openWorkbench()
  await load(ridge())
})

/**
 * `S.annotations` belongs to the current layer, so this tells nothing about drawings on others.
 */
const drawn = () => S.annotations.map(({ type }) => type)

test.each([
  ['p', 'draw'],
  ['l', 'line'],
  ['a', 'arrow'],
  ['e', 'ellipse'],
])('%s and a drag draw one %s, as one undo step', (letter, type) => {
  // Shapes stay on the layer from one row of the table to the next, so both are counted anew
  // before the letter is pressed.
  const [shapes, steps] = [drawn(), HIST.u.length]
  key(letter)
  // A tenth of a column is too short for a shape. It mustn't leave an undo step either: the count
  // below allows just one for both drags together.
  drag([cell(40, 40), cell(40.1, 40)])
  expect(drawn()).toEqual(shapes)
  drag([cell(40, 40), cell(50, 45), cell(60, 50)])
  expect(drawn()).toEqual([...shapes, type])
  expect(HIST.u.length).toBe(steps + 1)
  // Points are kept in cells of the terrain, not in pixels. Rounding takes up what is lost on the
  // way through whole pixels.
  const [first, last] = [S.annotations.at(-1)!.pts[0], S.annotations.at(-1)!.pts.at(-1)!]
  expect([first.x, first.y, last.x, last.y].map(Math.round)).toEqual([40, 40, 60, 50])
})

/** What shapes cover of the box between press and release. The pen goes by the middle of its upper edge. */
const SHAPES: [tool: Tool, covers: string][] = [
  ['line', '#·· ·#· ··#'],
  ['arrow', '#·· ·#· ··#'],
  ['rect', '### #·# ###'],
  ['ellipse', '·#· #·# ·#·'],
  ['draw', '##· ··· ··#'],
]

test('shapes lie between press and release, and arrows point to where they end', () => {
  // In cells: the box runs from column 40 to 80 and from row 30 to 54.
  const [left, top, width, height] = [40, 30, 40, 24]
  // Takes parts of the box, from 0 to 1: `place(0.5, 0)` is the middle of the upper edge, at
  // column 60 and row 30.
  const place = (across: number, down: number) => cell(left + across * width, top + down * height)
  const covers = SHAPES.map(([tool]) => {
    setTool(tool)
    drag([place(0, 0), place(0.5, 0), place(1, 1)])
    draw2d()
    // The newest shape is the last child of the layer's group for drawings, and its first
    // descendant is the geometry to be measured. This needs the `draw2d` before it, as the element
    // has to be there.
    const shape = layerG(curLayer(), 'anno')!.lastElementChild!.querySelector('*')
    // Asks in the shape's own coordinates, which are cells, so no view has to be reckoned in.
    const isCovered = (x: number, y: number) =>
      (shape as SVGGeometryElement).isPointInStroke(new DOMPoint(x, y))
    const { x, y, width: wide, height: high } = (shape as SVGGeometryElement).getBBox()
    // How far the drawn box is off on each side, in cells. The tool's name goes with the
    // expectation, to tell which one failed in the loop.
    const sides = [x - left, y - top, wide - width, high - height]
    expect(Math.max(...sides.map(Math.abs)), tool).toBeLessThan(3)
    if (tool === 'arrow') {
      // So many pixels back from an end, and beside the shaft.
      const length = Math.hypot(width, height)
      // The direction of the shaft, divided by the pixels a cell takes on the screen: one step
      // along it is one pixel, whatever the zoom.
      const [along, across] = [width / length / S.view.k, height / length / S.view.k]
      // Goes `back` pixels against the shaft and then `side` pixels at right angles to it; the
      // sign of `side` chooses the side.
      const beside = (x: number, y: number, back: number, side: number) =>
        isCovered(x - back * along - side * across, y - back * across + side * along)
      // Eight pixels behind the tip the head is wide enough to cover 3.5 to both sides; one pixel
      // behind it, it is too narrow to reach 8.
      const head = [[8, 3.5], [8, -3.5], [1, 8], [1, -8]] // biome-ignore format: pairs
      const tip = head.map(([back, side]) => beside(left + width, top + height, back, side))
      // With `back` negated the same four points lie inwards from the start. None is covered
      // there, which proves that the head is at the release and not at the press.
      const start = head.map(([back, side]) => beside(left, top, -back, side))
      expect([tip, start]).toEqual([[true, true, false, false], Array(4).fill(false)]) // biome-ignore format: pairs
    }
    // Taken from the list without an undo step. The element stays as drawn, since nothing redraws
    // before the rows below are read from it.
    S.annotations.pop()
    // Nine points, row by row from the top. A line covers the corner at 0/0, the middle and the
    // corner at 1/1, which reads `#·· ·#· ··#`.
    const rows = [0, 0.5, 1].map((down) =>
      [0, 0.5, 1].map((across) =>
        isCovered(left + across * width, top + down * height) ? '#' : '·',
      ),
    )
    return rows.map((row) => row.join('')).join(' ')
  })
  expect(covers).toEqual(SHAPES.map(([, covers]) => covers))
  key('h')
})

test('what tools mark on the map stands at its place', () => {
  // The numbers agree with each other: ground at 300 over a line at 280 is 20 too high.
  const worst = { x: 150, y: 40, e: 300, d: 3000, over: 20, line: 280 }
  // Put on the layer directly, so that only the drawing is tested and not the tools. The corners
  // of the box are given backwards, from 110/85 to 90/50, and it still has to be drawn from left
  // to right and from top to bottom.
  const marks = {
    observer: { x: 60, y: 30 },
    queryPt: { x: 80, y: 70 },
    profile: { ax: 20, ay: 80, bx: 50, by: 20 },
    losLine: { ax: 130, ay: 15, bx: 190, by: 90, hA: 2, hB: 2, blocked: true, worst },
    boxSel: { x0: 110, y0: 85, x1: 90, y1: 50 },
  }
  const layer = curLayer()!
  Object.assign(layer, marks)
  draw2d()
  // Middles in client pixels, the same measure `cell` answers in.
  const middles = (selector: string) =>
    [...$('gScreen').querySelectorAll(selector)].map((mark) => {
      const { x, y, width, height } = mark.getBoundingClientRect()
      return { x: x + width / 2, y: y + height / 2 }
    })
  const isAt = (selector: string, x: number, y: number, by: number) =>
    middles(selector).some(
      (middle) => Math.hypot(middle.x - cell(x, y).x, middle.y - cell(x, y).y) < by,
    )
  // In the order of the marks: the observer, the queried point, both ends of the profile, both of
  // the sight line, and its worst place. The filters keep what was not found, so a failure names
  // the places. `slice(2, 6)` takes the four ends, which carry letters.
  const places = [[60, 30], [80, 70], [20, 80], [50, 20], [130, 15], [190, 90], [150, 40]] // biome-ignore format: pairs
  expect(places.filter(([x, y]) => !isAt('circle', x, y, 1.5))).toEqual([])
  // The name of the observer is long; the letters of the ends stand right beside them.
  expect(places.slice(2, 6).filter(([x, y]) => !isAt('text', x, y, 25))).toEqual([])
  const box = $('gScreen').querySelector('rect[data-ui]')!.getBoundingClientRect()
  // The corners have changed places here: 90/50 is the upper left one and 110/85 the lower right
  // one. Each side may be 2 pixels off.
  expect([box.left, box.top, box.right, box.bottom].map(Math.round)).toEqual(
    [cell(90, 50).x, cell(90, 50).y, cell(110, 85).x, cell(110, 85).y].map((side) =>
      expect.toSatisfy((at) => Math.abs(at - side) < 2),
    ),
  )
  for (const mark of Object.keys(marks)) Object.assign(layer, { [mark]: undefined })
  // These two are results and not among the marks, so the loop above doesn't reach them.
  layer.los = layer.profileResult = undefined
  draw2d()
})

test('an observer stands on the terrain, and without one nothing is shown of what it sees', () => {
  key('o')
  // One press beyond the left edge of the terrain and one beyond the right. The message is emptied
  // before each, or the second press would pass with the words of the first.
  const told = [-4, 204].map((x) => {
    $('toast').textContent = ''
    press(cell(x, 50))
    return $('toast').textContent
  })
  expect(told).toEqual(Array(2).fill('请在地图范围内设置观察点'))
  // Both presses were refused, so there is still no observer: the button asks for one and leaves
  // the tint off.
  $('btnViewshed').click()
  expect($('toast').textContent).toContain('请先点「设置观察点」')
  expect([S.observer, !!S.viewshedOn]).toEqual([undefined, false])
  key('h')
})

test('a stroke that is being drawn hears no undo, and ends when the button is found let go', () => {
  const shapes = drawn()
  key('p')
  const map = $('cv2d')
  // Sent by hand because `buttons` matters here: 1 while the left button is held, 0 once it is up.
  const send = (type: string, x: number, buttons: number) => {
    const { x: clientX, y: clientY } = cell(x, 40)
    const place = { clientX, clientY, buttons, bubbles: true, isPrimary: true, pointerId: 1 }
    map.dispatchEvent(new PointerEvent(type, place))
  }
  send('pointerdown', 40, 1)
  send('pointermove', 50, 1)
  // In the middle of the stroke this has to do nothing; the stroke goes on to column 60
  // afterwards.
  undo()
  send('pointermove', 60, 1)
  // No `pointerup` was ever sent, as when the button is let go outside the window. The move
  // without a button ends the stroke, and its own place doesn't count: the last point stays at 60,
  // not 150.
  send('pointermove', 150, 0)
  expect(drawn()).toEqual([...shapes, 'draw'])
  expect(Math.round(S.annotations.at(-1)!.pts.at(-1)!.x)).toBe(60)
  undo()
  expect(drawn()).toEqual(shapes)
})

test('a text stands where it was asked for, and the eraser hits its letters', () => {
  const { left, top, right, bottom } = $('cv2d').getBoundingClientRect()
  key('t')
  // Two pixels from the lower right corner the text field has hardly any room. It mustn't scroll
  // the map away, so the upper left corner is compared.
  press({ x: right - 2, y: bottom - 2 })
  expect($('cv2d').getBoundingClientRect()).toMatchObject({ left, top })
  key('Escape')
  key('t')
  press(cell(120, 20))
  ;(document.activeElement as HTMLInputElement).value = '  分水岭  '
  key('Enter')
  // The blanks typed around the words are gone.
  expect(S.annotations.at(-1)).toMatchObject({ type: 'text', text: '分水岭' })
  expect($('txtInput')).toBeNull()
  key('d')
  // Four columns to the right of where the text begins: the letters themselves have to be hit, not
  // just the point they start from.
  press(cell(124, 20))
  expect(drawn()).not.toContain('text')
  key('Escape')
  expect(S.tool).toBe('pan')
})

test('a text lands on the layer where it was begun, and shows the drawings there', () => {
  const layer = S.layers[S.cur]
  // The drawings of this layer are hidden, so that finishing the text has to show them again.
  layer.sub = { ...layer.sub, anno: false }
  key('t')
  press(cell(120, 20))
  ;(document.activeElement as HTMLInputElement).value = '分水岭'
  // Another layer becomes the current one while the field is still open. The text belongs to the
  // one where it was begun.
  const added = addLayer()
  press($('txtInput').querySelector('button')!)
  expect([layer.annotations.at(-1)?.text, added.annotations]).toEqual(['分水岭', []])
  expect(layer.sub.anno).toBe(true)
  // One step takes back both the text and the showing of the drawings. The added layer is still
  // the current one, hence the empty list.
  undo()
  expect([drawn(), layer.annotations.at(-1)?.text, layer.sub.anno]).toEqual([[], undefined, false])
  takeOut([added])
  layer.sub = { ...layer.sub, anno: true }
})

test('a text takes its colour while it is typed, and counts before what is drawn after it', () => {
  runCommand('tAnno')
  key('t')
  press(cell(120, 20))
  const field = document.activeElement as HTMLInputElement
  field.value = '分水岭'
  const blue = $('annoColors').querySelector('[aria-label="蓝色"]')!
  // `dispatchEvent` answers false when a listener has prevented the default. For `mousedown` that
  // default is moving the focus, so false means that the field keeps the keys while a colour is
  // chosen.
  const takesKeys = new MouseEvent('mousedown', { bubbles: true, cancelable: true })
  expect(blue.dispatchEvent(takesKeys)).toBe(false)
  press(blue)
  // Taking up another tool finishes the text, so its undo step comes before that of the arrow. The
  // first undo below takes the arrow and leaves the blue text, the second takes the text.
  press($('toolGrid').querySelector('[data-tool="arrow"]')!)
  drag([cell(40, 40), cell(60, 50)])
  undo()
  expect(S.annotations.at(-1)).toMatchObject({ text: '分水岭', color: '#1f6fd0' })
  undo()
  expect(drawn()).not.toContain('text')
  runCommand('tAnno')
})

test('Escape ends the text that is being typed before it closes a window above', () => {
  runCommand('tAnno')
  key('t')
  press(cell(150, 80))
  // One Escape for each thing that is open: the first ends the field and leaves the window, the
  // second closes the window.
  key('Escape')
  expect([$('txtInput'), $('toolWin').offsetWidth > 0]).toEqual([null, true])
  key('Escape')
  expect($('toolWin').offsetWidth).toBe(0)
})

test('letters typed into a list leave the tool alone', () => {
  key('h')
  // The list has to be visible first, as a hidden element can't take the focus.
  openDataWindow('ct')
  $('workRes').focus()
  // On the map this letter takes up the arrow.
  key('a')
  expect(S.tool).toBe('pan')
  $('workRes').blur()
})

test('contours run through the same places, however near one looks', () => {
  const { view } = S
  const line = S.contours!.levels.find(({ elev }) => elev === 200)!
  // The list of coordinates begins with an x, the column where the contour of 200 m starts.
  const [x] = line.seg
  // Once at the zoom of the moment and once at 90 pixels a cell. The nearest visible path has to
  // lie within a pixel of the same column both times, so a line simplified for a far view can't be
  // kept for a near one.
  const beside = [view.k, 90].map((k) => {
    // A new object each time, so that the view put back at the end is unchanged.
    S.view = { ...view, x, y: 50, k }
    draw2d()
    const paths = [...layerG(curLayer(), 'ct')!.querySelectorAll('path:not([display])')]
    const ways = paths.map((path) => path.getBoundingClientRect().left - cell(x, 0).x)
    return Math.min(...ways.map(Math.abs))
  })
  expect(Math.max(...beside)).toBeLessThan(1)
  S.view = view
  draw2d()
})

test('digits show the views, and brackets fold the columns', () => {
  // Ends with 1, which brings back the flat view the following tests need.
  const shown = ['2', '3', '1'].map((digit) => {
    key(digit)
    return S.shown
  })
  expect(shown).toEqual(['3d', 'map', '2d'])
  // A folded column may keep a narrow strip, so it counts as open only above 60 pixels.
  const widths = () => ['leftRail', 'right'].map((side) => $(side).offsetWidth > 60)
  const before = widths()
  // Each bracket is pressed twice, to fold its column and to open it again, so the two are seen
  // folded one at a time.
  const folded = ['[', ']'].map((bracket) => {
    key(bracket)
    const now = widths()
    key(bracket)
    return now
  })
  expect([before, folded, widths()]).toEqual([
    [true, true],
    [[false, true], [true, false]], // biome-ignore format: pairs
    [true, true],
  ])
})

test('a ridge blocks the sight; higher eyes or a dragged end clear it again', () => {
  key('k')
  // From the low ground on one side to that on the other, with the ridge at column 100 between
  // them.
  drag([cell(50, 50), cell(100, 50), cell(150, 50)])
  expect($('losPanel').textContent).toContain('不通视 —— 视线被地形阻挡')
  expect($('losDetail').textContent).toMatch(
    /距 A 5,[45]\d\d m 处，地形高程 300\.0 m，超出视线 191\.\d m/,
  )
  // The chart marks both ends, and the top of the ridge over the line between them.
  const [a, b, worst] = [...$('losProfile').querySelectorAll('circle')].map((mark) => {
    const { x, y, width, height } = mark.getBoundingClientRect()
    return { x: x + width / 2, y: y + height / 2 }
  })
  const [line, ground] = ['polyline', '.sight-line'].map((part) =>
    $('losProfile').querySelector(part)!.getBoundingClientRect(),
  )
  const chart = $('losProfile').getBoundingClientRect()
  const texts = [...$('losProfile').querySelectorAll('text')]
  const [below, beside] = ['水平距离', '高程 (m)'].map((caption) =>
    texts.find(({ textContent }) => textContent === caption)!.getBoundingClientRect(),
  )
  expect(Math.abs(below.x + below.width / 2 - (a.x + b.x) / 2)).toBeLessThan(3)
  expect([below.top > ground.bottom, below.bottom < chart.bottom + 3]).toEqual([true, true])
  expect([beside.left > chart.left - 3, beside.right < a.x]).toEqual([true, true])
  expect([a.x, b.x].map(Math.round)).toEqual([line.left, line.right].map(Math.round))
  // The ridge is as high at column 100 as at 105, but the line falls from A to B. So the ground
  // stands out most at the far end of the crest, 5.5 km along the 10.
  expect((worst.x - a.x) / (b.x - a.x)).toBeCloseTo(0.55, 1)
  expect(Math.abs(worst.y - ground.top)).toBeLessThan(2)
  expect([worst.y < line.top - 20, a.y < b.y, b.y < ground.bottom]).toEqual([true, true, true])
  // The verdict follows the field without a new drag. Eyes 900 m over the ground at 100 m start at
  // 1000; falling to about 100 at B, the line is still near 505 m at 0.55 of the way, well over
  // the 300 of the ridge. With 20 it is near 109 there.
  enter('vsObsH', '900')
  expect($('losVerdictTxt').textContent).toBe('通视 —— 两点之间无地形遮挡')
  enter('vsObsH', '20')
  expect($('losVerdictTxt').textContent).toContain('不通视')
  // The press takes hold of end B instead of beginning a new line. Dropped at column 60 it is on
  // the same side of the ridge as A, at column 50.
  drag([cell(150, 50), cell(100, 60), cell(60, 60)])
  expect($('losVerdictTxt').textContent).toBe('通视 —— 两点之间无地形遮挡')
  press('losClose')
  expect([$('losPanel').offsetWidth, S.tool]).toEqual([0, 'pan'])
  // Removing some other layer mustn't open the closed panel again.
  removeLayer(S.layers.indexOf(newLayer()))
  expect($('losPanel').offsetWidth).toBe(0)
})

test('the profile tells the way over the ridge', () => {
  key('f')
  drag([cell(50, 50), cell(100, 50), cell(150, 50)])
  const words = $('pfStats').textContent
  // 100 columns of 100 m make 10 km, 200 m up and 200 m down. The mean slope counts both: 400 m in
  // 10,000 is 4 %, or 2.3°.
  for (const fact of [
    '最高点 300.0 m',
    '累计爬升 200 m',
    '累计下降 200 m',
    '平均坡度 2.3°',
    '最陡 20.0%',
  ]) {
    expect(words).toContain(fact)
  }
  expect($('pfStat').textContent).toBe('水平距离 10.0 km，高差 0 m，最高 300 m，最低 100 m')
  const captions = () => [...$('pfChart').querySelectorAll('text')].map((text) => text.textContent)
  expect(captions()).toEqual(expect.arrayContaining(['最高 300 m', '最低 100 m']))
  press('pfZoomIn')
  // One step shows 10 / 1.4 = 7.14 km around the middle, so 3.57 to either side of 5.
  expect(captions()).toContain('显示 1.43 km ~ 8.57 km')
  press('pfReset')
  expect(captions().join()).not.toContain('显示')
  const readAt = () => $('pfChart').querySelector('.hover-text')?.textContent
  expect(readAt()).toBeUndefined()
  // A finger has no hover, so its press alone has to bring up the reading.
  finger('pointerdown', 1, 'pfChart')
  expect(readAt()).toMatch(/^\d+ m · [\d.]+ km$/)
  // Takes end B from column 150 to the top of the ridge, which halves the way.
  drag([cell(150, 50), cell(120, 50), cell(100, 50)])
  expect($('pfSub').textContent).toBe('A 100 m → B 300 m · 5.00 km')
  // Row 110 is beyond the terrain. There is no height at that end, so it and the difference show a
  // dash instead of a number.
  drag([cell(100, 50), cell(100, 80), cell(100, 110)])
  expect($('pfStats').textContent).toContain('起点 100.0 m终点 — m高差 — m')
  const hasHandles = () => !!$('gScreen').querySelector('circle[data-ui]')
  expect(hasHandles()).toBe(true)
  // The panel is open already, so the first click closes it and the second brings it back for the
  // Escape below.
  const isOpen = [1, 2].map(() => {
    $('btnPfPanel').click()
    return $('pfPanel').offsetWidth > 0
  })
  expect(isOpen).toEqual([false, true])
  key('Escape')
  expect([$('pfPanel').offsetWidth, S.tool, hasHandles()]).toEqual([0, 'pan', false])
})

test('the ground goes with the hand, and stays where it is zoomed: under the pointer, or in the middle', () => {
  key('h')
  // A fixed point of the window, taken before the drag. Afterwards the ground that was under the
  // press, 100/50, has to lie there.
  const place = cell(120, 55)
  drag([cell(100, 50), cell(110, 50), place])
  const isAt = ({ x, y }: typeof place, column: number, row: number) =>
    Math.hypot(cell(column, row).x - x, cell(column, row).y - y) < 1
  expect(isAt(place, 100, 50)).toBe(true)
  const { k } = S.view
  const turn = (deltas: WheelEventInit) =>
    $('cv2d').dispatchEvent(
      new WheelEvent('wheel', { clientX: place.x, clientY: place.y, cancelable: true, ...deltas }),
    )
  // A sideways turn isn't a zoom.
  turn({ deltaX: 100 })
  expect(S.view.k).toBe(k)
  turn({ deltaY: -100 })
  expect(S.view.k).toBeCloseTo(k * 1.16)
  expect(isAt(place, 100, 50)).toBe(true)
  const middle = cell(S.view.x, S.view.y)
  const [column, row] = [S.view.x, S.view.y]
  press('btnZoomIn')
  // The button multiplies by 1.3 on top of the wheel's 1.16, which makes 1.51; zooming out divides
  // by the same 1.3 and comes back to 1.16.
  expect(S.view.k).toBeGreaterThan(k * 1.4)
  expect(isAt(middle, column, row)).toBe(true)
  press('btnZoomOut')
  expect(S.view.k).toBeCloseTo(k * 1.16)
})

test('what lies between two fingers stays there while they spread and move', () => {
  key('h')
  const before = { ...S.view }
  const [one, other] = [cell(80, 40), cell(100, 56)]
  const to = { x: other.x + 50, y: other.y + 70 }
  finger('pointerdown', 1, one)
  finger('pointerdown', 2, other)
  finger('pointermove', 2, to)
  // 90/48 lay halfway between the fingers at first. One finger moves on a slant, which turns the
  // line between them; as the map only shifts and scales, the middle is the point that can be held
  // to.
  const { x, y } = cell(90, 48)
  expect(Math.hypot(x - (one.x + to.x) / 2, y - (one.y + to.y) / 2)).toBeLessThan(2)
  finger('pointerup', 2, to)
  finger('pointerup', 1, one)
  S.view = before
})

test('a finger draws, a second one gives that up and zooms, and a pinch places nothing', () => {
  const shapes = drawn()
  const before = { ...S.view }
  const { x: middle, k } = before
  // The first finger has begun to draw when the second comes down, well within the 300 ms in which
  // `partOf` still takes that for a pinch. The fingers are then 20 columns apart, from -12 to 8,
  // and spread to 40, so the zoom doubles. The last move is made by the finger that stays, and has
  // to do nothing.
  const pinch = () => {
    finger('pointerdown', 1, cell(middle - 10, 50))
    finger('pointermove', 1, cell(middle - 12, 50))
    finger('pointerdown', 2, cell(middle + 8, 50))
    finger('pointermove', 2, cell(middle + 28, 50))
    finger('pointerup', 2, cell(middle + 8, 50))
    finger('pointermove', 1, cell(middle - 30, 60))
    finger('pointerup', 1, cell(middle - 30, 60))
  }
  key('l')
  finger('pointerdown', 1, cell(middle, 50))
  finger('pointermove', 1, cell(middle + 10, 50))
  finger('pointerup', 1, cell(middle + 10, 50))
  expect([S.view.x, drawn()]).toEqual([middle, [...shapes, 'line']])
  pinch()
  expect(S.view.k / k).toBeCloseTo(2, 1)
  // The line that was begun is neither pending nor drawn.
  expect([S.pending, drawn()]).toEqual([undefined, [...shapes, 'line']])

  key('q')
  // Emptied, so that a point left from before isn't taken for one that the pinch has placed.
  S.queryPt = undefined
  pinch()
  expect(S.queryPt).toBeUndefined()
  // The row is read from the view, since two pinches have moved and enlarged the map by now. A
  // single finger there does place the point.
  const row = Math.round(S.view.y)
  finger('pointerdown', 1, cell(S.view.x, row))
  finger('pointerup', 1, cell(S.view.x, row))
  expect(Math.round(S.queryPt!.y)).toBe(row)
  S.view = before
})

test('a thing on the map is edited by a double press, selected by a right one, then deleted', () => {
  const things = [{ name: '山顶', at: cell(100, 50) }]
  const { left, top } = $('cv2d').getBoundingClientRect()
  // A kind of its own, so the test doesn't depend on what other folders put on the map.
  hitTests.push({
    kind: 'thing',
    hit(sx, sy) {
      // `hit` is asked in pixels from the corner of the map, while `at` is in client coordinates;
      // hence the corner is taken off.
      const ref = things.find(({ at }) => Math.hypot(at.x - left - sx, at.y - top - sy) < 5)
      return ref && { kind: 'thing', ref }
    },
    edit: ({ ref }) => Object.assign(ref as object, { name: '主峰' }),
    // `splice` answers with a list. `removeSelected` keeps the selection only for a plain false,
    // so it is dropped here.
    remove: ({ ref }) => things.splice(things.indexOf(ref as (typeof things)[0]), 1),
  })
  const [{ at }] = things
  // With a drawing tool in hand a double press belongs to the tool, and the name stays.
  key('l')
  doublePress(at)
  key('h')
  expect(things[0].name).toBe('山顶')
  doublePress(at)
  expect(things[0].name).toBe('主峰')
  // A double press edits without selecting, so there is nothing to delete yet.
  key('Delete')
  expect(things).toHaveLength(1)
  rightPress(at)
  // Escape after the right press leaves the selection, or the Delete that follows would find
  // nothing.
  key('Escape')
  key('Delete')
  expect([things, S.selObj]).toEqual([[], null])
  hitTests.pop()
})

test('a locked layer can be moved, not drawn on', () => {
  S.layers[S.cur].locked = true
  const shapes = drawn()
  key('l')
  drag([cell(100, 50), cell(120, 50)])
  expect(drawn()).toEqual(shapes)
  expect($('toast').textContent).toContain('已锁定')
  S.layers[S.cur].locked = false
})

test('a box is drawn once and cropped to with Enter', async () => {
  key('b')
  // Begins and ends in the middle of a column. It touches the columns 60 to 119, which makes the
  // 60 that are left.
  drag([cell(60.5, 30.5), cell(100, 50), cell(119.5, 69.5)])
  // The tool is given up after one box, but the box stays for Enter to use.
  expect(S.tool).toBe('pan')
  key('Enter')
  await expect.poll(() => S.work?.cols).toBe(60)
})

test('over a shallow strait the curve of the earth blocks the sight, at the water', async () => {
  // `n % 201` is the column. Land of 60 m lies where it is more than 85 from the middle, in
  // columns 0 to 14 and 186 to 200; between them the sea floor is at -40.
  const coasts = Float32Array.from({ length: 201 * 101 }, (_, n) =>
    Math.abs((n % 201) - 100) > 85 ? 60 : -40,
  )
  const extent = { xll: 120, yll: 38, xur: 121, yur: 38.5 }
  await load(new DEM(201, 101, coasts, { cellSize: 440, ...extent }))
  key('k')
  // 180 columns of 440 m are 79 km. Over that way the earth bulges by about 120 m in the middle,
  // refraction aside, twice the height of the coasts.
  drag([cell(10, 50), cell(100, 50), cell(190, 50)])
  expect($('losVerdictTxt').textContent).toBe('不通视 —— 视线被地球的弯曲阻挡')
  // What blocks is the surface of the water at 0, not the floor below it.
  expect($('losDetail').textContent).toContain('海面高程 0.0 m，超出视线')
  // The ends come to lie on each other.
  drag([cell(190, 50), cell(100, 50), cell(10, 50)])
  // Without any distance there is neither a blocking place nor a curve to tell of, and no dash
  // where a number failed.
  expect($('losDetail').textContent).not.toMatch(/—|地球曲率/)
  press('losClose')
})
