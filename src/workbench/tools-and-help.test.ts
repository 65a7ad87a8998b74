/*
 * Drives a running workbench through its buttons, keys and pointer, and checks tool windows,
 * cropping, alignment, undo, the home page and the guide. One workbench with one ridge is opened
 * for the whole file, and layers that a test loads stay for the tests after it. The order of the
 * tests therefore matters, and several look for layers from the end of the list or compare with
 * values read beforehand. Work that finishes later is awaited with idle or polled until the
 * expected state appears.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { cell, load, ridge } from '../../test/ridge'
import {
  doublePress,
  drag,
  enter,
  idle,
  isOnTop,
  key,
  openWorkbench,
  press,
  redo,
  rightPress,
  undo,
} from '../../test/workbench'
import { announce } from '../core/joints/announce'
import { findCommand, runCommand } from '../core/joints/commands'
import { $ } from '../core/markup/element'
import { DEM } from '../core/state/dem'
import { curLayer, layerG } from '../core/state/layers'
import type { Feature } from '../core/state/records'
import { S, type Tool } from '../core/state/state'
import { foldSide } from '../core/windows/sides'
import { addFeatureLayer } from '../geodata/features/feature-layer'
import { setCurLayer } from '../mapview/hand/current-layer'
import { HANDS } from '../mapview/hand/pointer'
import { reveal } from '../mapview/reveal'
import { draw2d } from '../mapview/view/frame'
import { genTerrain } from '../terrain/files/sample-terrain'
import { aiGuideRun, aiGuideTo } from './guide'

beforeAll(async () => {
  // The workbench has to stand before terrain can be loaded into it.
  await openWorkbench()
  await load(ridge())
})

// Puts away a tool, window or guide that the test before may have left, since all tests share one
// page.
beforeEach(() => key('Escape'))

/**
 * The button of a tool in the grid. The lookup is repeated on each call, so it holds no stale
 * element.
 */
const side = (tool: string) => $('stGrid').querySelector(`[data-tool="${tool}"]`)!

/** The tool whose window is open, and where. */
function shownTool(): string | undefined {
  const page = $('toolWin').querySelector<HTMLElement>('.twb-page.on')
  // A page can be marked as on while something around it is hidden. It then has no width and
  // counts as not shown.
  if (!page?.offsetWidth) return undefined
  // Gives for example "pf docked", depending on whether the dock contains the page at this moment.
  return `${page.dataset.tw} ${$('dockTools').contains(page) ? 'docked' : 'floating'}`
}

test('a tool window docks, closes, floats and is pulled out by its head', () => {
  runCommand('tPf')
  expect([isOnTop($('btnToolPf')), S.tool]).toEqual([true, 'profile'])
  runCommand('openTools')
  press(side('pf'))
  expect(shownTool()).toBe('pf docked')
  // A second press on the same button closes the docked window.
  press(side('pf'))
  expect(shownTool()).toBeUndefined()
  press(side('box'))
  const head = $('dockTools').querySelector('.twb-page.on .window-head')!
  const { x, y } = head.getBoundingClientRect()
  // A point on the head, 20 pixels right of its corner and 10 below, moved sideways by dx.
  const at = (dx: number) => ({ x: x + 20 + dx, y: y + 10 })
  // Five pixels are too short a pull and leave the window docked. The next drag passes 7 on its
  // way to 300 and takes it out.
  drag([at(0), at(5)])
  expect(shownTool()).toBe('box docked')
  drag([at(0), at(7), at(300)])
  expect(shownTool()).toBe('box floating')
  doublePress(side('anno'))
  expect(shownTool()).toBe('anno floating')
  // Looked up by title at each click, because docking and floating offer different buttons.
  const headButton = (name: string) =>
    document.querySelector<HTMLElement>(`.twb-page.on .window-head [title=${name}]`)!
  headButton('嵌入左侧栏').click()
  expect(shownTool()).toBe('anno docked')
  headButton('弹出为独立小窗').click()
  expect(shownTool()).toBe('anno floating')
  // The key takes up another tool first, so that Escape has both a window to close and a tool to
  // put back to 'pan'.
  key('l')
  key('Escape')
  expect([shownTool(), S.tool]).toEqual([undefined, 'pan'])
})

test('Enter after drawing the box crops, also when a button had chosen the tool', async () => {
  runCommand('openTools')
  press(side('box'))
  press('btnPickBox')
  // The box runs from column 60.5 to column 119.5, and the crop is expected to keep 60 columns.
  drag([cell(60.5, 30.5), cell(80, 50), cell(119.5, 69.5)])
  key('Enter')
  await expect.poll(() => S.work?.cols).toBe(60)
  await idle()
  press('btnFull')
  // Both conditions sit in one poll: the full 201 columns are back and the 2D canvas is on top at
  // the same time.
  await expect.poll(() => S.work?.cols === 201 && isOnTop($('cv2d'))).toBe(true)
})

test('the menu of the map offers what can be done with it, then with its page', () => {
  rightPress(cell(100, 50))
  const entries = () => [...document.querySelectorAll('.menu > button')]
  // The label is the text node right after the first element of an entry, so whatever follows it,
  // such as a key hint, is left out.
  const names = entries().map((entry) => entry.firstElementChild?.nextSibling?.textContent)
  const ofMap = ['撤回上一步操作', '恢复上一步', '适应画幅', '刷新显示']
  expect(names.slice(0, 5)).toEqual([...ofMap, '剪切这一页'])
  // Index 3 is the refresh entry of the list above. Choosing it must also close the menu.
  press(entries()[3])
  expect(entries()).toEqual([])
})

test('a grid that lies some cells off is matched back, and undo takes that back', async () => {
  const terrain = genTerrain('mountain', 300)
  // The size of one cell, as the terrain spans 300 of them each way.
  const pitch = (terrain.xur! - terrain.xll!) / 300
  const rise = (terrain.yur! - terrain.yll!) / 300
  const { data, xll, yll, xur, yur } = terrain
  // The same heights, placed 3 cells too far west and 2 too far south. Matching must move them
  // back, which gives 3 for dx and -2 for dy, because dy counts southwards.
  const misplaced = {
    xll: xll! - 3 * pitch,
    xur: xur! - 3 * pitch,
    yll: yll! - 2 * rise,
    yur: yur! - 2 * rise,
  }
  // Only the first ridge is loaded here, so there is no other terrain to serve as a base. A test
  // placed before this one that loads terrain would break the check.
  expect($('alignBaseSel').textContent).toContain('暂无可用基准图层')
  await load(terrain)
  await load(new DEM(300, 300, data, { name: '错位', ...misplaced }))
  expect($('alignBaseSel').textContent).not.toContain('暂无')
  runCommand('openAlign')
  const choice = $<HTMLSelectElement>('alignBaseSel')
  // The layer before the last is the well-placed terrain; the last one is the misplaced copy.
  choice.value = String(S.layers.at(-2)!.id)
  press('btnAutoAlign')
  const offset = () => ['alignDx', 'alignDy'].map((id) => $<HTMLInputElement>(id).value)
  await expect.poll(offset).toEqual(['3', '-2'])
  // A single undo has to take back both offsets together.
  key('z', { ctrlKey: true })
  expect(offset()).toEqual(['0', '0'])
})

test('an offset moves terrain east and south, and the datum the way that is told', async () => {
  await load(ridge('下'))
  const below = curLayer()!
  await load(ridge('上'))
  // The first sentence of the hint, which names the base.
  const base = () => $('alignHint').textContent!.split('。')[0]
  enter('alignBaseSel', String(below.id))
  expect(base()).toBe('基准图层：下')
  const above = S.cur
  // Makes each layer current in turn: none may name itself as its base, not even the one chosen
  // above.
  for (const [n, { name, work }] of S.layers.entries()) {
    setCurLayer(n)
    if (work) expect(base()).not.toBe(`基准图层：${name}`)
  }
  setCurLayer(above)
  const corner = (layer = curLayer()!) => {
    // Draws at once, so that the rectangle measured next already contains the latest offset.
    draw2d()
    const { left, top } = layerG(layer, 'ct')!.getBoundingClientRect()
    return [left, top]
  }
  // The distance on the screen to the layer below, divided by the zoom. At a zoom of 2, 10 pixels
  // mean an offset of 5.
  const way = () => corner().map((side, axis) => (side - corner(below)[axis]) / S.view.k)
  enter('alignDx', '5')
  enter('alignDy', '-3')
  // One digit of precision allows a difference below 0.05, which absorbs the rounding of screen
  // positions.
  expect(way()).toEqual([expect.closeTo(5, 1), expect.closeTo(-3, 1)])
  press('btnAlignReset')
  expect(way()).toEqual([expect.closeTo(0, 1), expect.closeTo(0, 1)])
  const { xll, yll } = S.dem!
  $('btnDemGcj').click()
  // The expected words come from how the corner really moved, a smaller xll being west and a
  // smaller yll south, so the message is held against the data.
  const moved = [S.dem!.xll! < xll! ? '西移' : '东移', S.dem!.yll! < yll! ? '南移' : '北移']
  expect($('toast').textContent).toMatch(new RegExp(moved.join('.*')))
  await idle()
})

test('the home page tells the height of its section under the pointer', () => {
  runCommand('home')
  const { x, y, width, height } = $('hmMap').getBoundingClientRect()
  // Four places across the section, as shares of its width, from near the left edge to near the
  // right one.
  const heights = [0.05, 0.3, 0.5, 0.9].map((share) => {
    const clientX = x + share * width
    const place = { clientX, clientY: y + height / 2, bubbles: true }
    $('hmTerrain').dispatchEvent(new PointerEvent('pointermove', place))
    for (const id of ['hmDot', 'hmPDot']) {
      const dot = $(id).getBoundingClientRect()
      // Both dots must stand under the pointer, with less than 3 pixels to spare.
      expect(Math.abs(dot.x + dot.width / 2 - clientX)).toBeLessThan(3)
    }
    const [cx, cy] = ['cx', 'cy'].map((side) => Number($('hmPDot').getAttribute(side)))
    const line = document.querySelector<SVGPathElement>('#hmPLine')!
    // A wider stroke forgives rounding in the position of the dot, because isPointInStroke takes
    // the stroke width into account.
    line.style.strokeWidth = '3px'
    expect(line.isPointInStroke(new DOMPoint(cx, cy))).toBe(true)
    // A height may be written with a space between its digits, as in "2 400", which Number would
    // turn into NaN.
    return Number($('hmEle').textContent.replace(' ', ''))
  })
  const [edge, slope, top, end] = heights
  // The heights rise over the first three places and have fallen again at the last, so the readout
  // must follow the shape and not merely change.
  expect([edge < slope, slope < top, end < top, top > 2000]).toEqual([true, true, true, true])
  press('btnStart')
})

test('features are pinned to a terrain, and undo loosens them', () => {
  const road: Feature = { kind: 'road', t: 'line', name: '', coords: [119.1, 31, 119.2, 31.1] }
  // The pin is removed by hand to get a loose layer. Writing the field tells nobody, hence the
  // announcement that follows.
  addFeatureLayer('道路', [road])!.pinToId = undefined
  announce('layers')
  const pins = () => [...$('alignNeedList').querySelectorAll('button')]
  press(pins()[0])
  expect(pins()).toHaveLength(0)
  undo()
  // The entry for the loose layer is back in the list, so pinning counts as one step of undo.
  expect(pins()).toHaveLength(1)
})

/** Commands that take up a tool, and put it away when they are run again. */
const TOOLS: [act: string, tool: Tool][] = [
  ['tPf', 'profile'],
  ['tLos', 'los'],
  ['tBox', 'box'],
  ['tRoute', 'route'],
  ['tFlabel', 'flabel'],
]

test('the button of a tool takes it up, and a second press puts it away', () => {
  // Removes the lines, observer and box that earlier work may have left, so that each tool starts
  // with nothing drawn.
  Object.assign(curLayer()!, { profile: undefined, losLine: undefined, observer: undefined })
  S.boxSel = undefined
  const taken = TOOLS.map(([act]) => {
    runCommand(act)
    // Kept before the second run, which changes S.tool.
    const { tool } = S
    const isLit = findCommand(act)!.on!()
    runCommand(act)
    // Yields the name of the tool only if the button was lit, went dark again and a plain hand is
    // back. Otherwise it yields false, so the comparison below shows which command failed.
    return [act, isLit && !findCommand(act)!.on!() && HANDS.includes(S.tool) && tool]
  })
  expect(taken).toEqual(TOOLS)
})

test('what belonged to a terrain comes back with it, and never onto terrain that was loaded since', async () => {
  const map = ridge()
  await load(map)
  enter('alignDx', '5')
  key('l')
  // Two lines from the same start, to (60, 50) and (60, 60), give the two annotations expected
  // below.
  for (const end of [50, 60]) drag([cell(40, 40), cell(60, end)])
  const place = () => {
    const { dem, align, annotations } = curLayer()!
    return [dem!.name, align?.dx, annotations.length]
  }
  expect(place()).toEqual([map.name, 5, 2])

  // With this switched off, the next load replaces the terrain of the current layer, which is the
  // case to be tested.
  enter('lyrNewOnLoad', false)
  const plan = { cellSize: 100, name: '平面图' }
  await load(new DEM(map.cols, map.rows, map.data, plan))
  expect(place()).toEqual([plan.name, undefined, 0])
  // Going back, forward and back again shows that offset and annotations leave and return with
  // their terrain each time.
  for (const step of [undo, redo, undo]) {
    step()
    await idle()
    const isBack = step === undo
    expect(place()).toEqual(isBack ? [map.name, 5, 2] : [plan.name, undefined, 0])
  }
  // Later tests share this setting, so it is switched on again.
  enter('lyrNewOnLoad', true)
})

test.each([
  ['the ribbon', '#pptRibbon [data-act="exportPNG"]'],
  ['the slide list', '#spAdd'],
  ['a data window', '#alignDx'],
  ['a tool window', '#btnPfFlip'],
  ['the right column', '#lyrAdd'],
])('a control in %s comes into sight', (_, selector) => {
  // Folds everything that could show the control, and the check before reveal proves that it
  // really is covered.
  for (const side of ['left', 'right'] as const) foldSide(side, true)
  press('rbFold')
  const control = document.querySelector(selector)!
  expect(isOnTop(control)).toBe(false)
  reveal(control)
  expect(isOnTop(control)).toBe(true)
})

test('the guide opens what hides a control, and goes on when the control is used', async () => {
  press($('lyrSec').querySelector('summary')!)
  // The first step has no control. It is passed over but still counted, so the guide opens at step
  // 2 of 3.
  aiGuideRun([{ sel: '#nowhere' }, { sel: '#ctInterval' }, { sel: '#lyrAdd' }], '等高距')
  await expect.poll(() => $('tourTip').textContent).toContain('等高距 · 第 2 / 3 步')
  expect(isOnTop($('ctInterval'))).toBe(true)
  press('ctInterval')
  await expect.poll(() => $('tourTip').textContent).toContain('第 3 / 3 步')
  expect(isOnTop($('lyrAdd'))).toBe(true)
  // The light moves there, and the tip leaves it free.
  const isLit = () => {
    const [light, target, tip] = ['tourHole', 'lyrAdd', 'tourTip'].map((id) =>
      $(id).getBoundingClientRect(),
    )
    const sides = ['left', 'top', 'right', 'bottom'] as const
    // The light surrounds its target when each of the four sides lies within 10 pixels of it.
    const isAround = sides.every((side) => Math.abs(light[side] - target[side]) < 10)
    return isAround && tip.left > 0 && tip.right < light.left && tip.bottom < innerHeight
  }
  await expect.poll(isLit).toBe(true)
  const { tool } = S
  // A key that would take up a tool must do nothing while the guide is open.
  key('p')
  expect(S.tool).toBe(tool)
  key('Escape')
  expect($('tour').classList.contains('show')).toBe(false)
  aiGuideTo('#lyrAdd', '在这里')
  await expect.poll(() => $('tourTip').textContent).toContain('界面引导 · 看这里')
  key('Escape')
})

test('every step of the tour points at something that is there', async () => {
  runCommand('tour')
  // The loop has no end condition of its own; it stops at the button that reads 完成. Waiting for
  // each step number keeps a press from landing on the step before.
  for (let step = 1; ; step++) {
    await expect.poll(() => $('tourHead')?.textContent).toContain(`第 ${step} / `)
    const next = $('tourTip').querySelector('.primary')!
    press(next)
    if (next.textContent === '完成') break
  }
  expect($('tour').classList.contains('show')).toBe(false)
})

test('a guide whose last control is not there ends with a word', async () => {
  aiGuideRun([{ sel: '#lyrAdd' }, { sel: '#nowhere' }])
  await expect.poll(() => $('tourTip').textContent).toContain('第 1 / 2 步')
  press('lyrAdd')
  // The missing step is the last one, so there is nothing to go on to: a message appears and the
  // guide closes.
  await expect.poll(() => $('toast').textContent).toBe('这一步的控件当前不在界面上')
  expect($('tour').classList.contains('show')).toBe(false)
})
