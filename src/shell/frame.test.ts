/*
 * Drives the running workbench in a real browser with presses, keys and drags, and checks what is
 * then visible: page size, columns, ribbon, data windows and the mark for saved work. The
 * workbench is opened once and shared by all tests, so their order matters: the first one leaves
 * the home page and loads the terrain whose contours the test of the data windows needs later.
 * Tests that change the zoom, a column's width or the viewport put them back before they end,
 * since the next test measures the same page.
 */
import { beforeAll, expect, test } from 'vitest'
import { page as browser } from 'vitest/browser'
import {
  choose,
  doublePress,
  drag,
  enter,
  idle,
  isOnTop,
  key,
  nextEvent,
  openHome,
  press,
  readable,
  undo,
} from '../../test/workbench'
import { $ } from '../core/markup/element'
import { S } from '../core/state/state'
import { slideOf } from '../lesson/records/state'
import { takeOut } from '../mapview/hand/current-layer'
import { pushUndo } from '../mapview/undo/history'
import { editCount, noteWritten, type Place } from '../project/workspace/copies'
import { setProject } from '../project/workspace/current'
import { closeDataWindow, showDataWindow } from './data-windows'
import { pageSize } from './page-frame'

// Storage is emptied before the start, because settings kept by an earlier run, such as the page
// zoom, are read while the program starts and would change the first sizes.
beforeAll(() => {
  localStorage.clear()
  openHome()
})

test('from the home page to the sample terrain without reading anything', async () => {
  expect(isOnTop($('btnStart'))).toBe(true)
  key('Enter')
  await idle()
  expect(isOnTop($('spList'))).toBe(true)
  press(document.querySelector('[data-lr="data"]')!)
  const ways = ['[data-preset="mountain"]', '.rb-pane.on [data-act="sample"]']
  const [inRail, inRibbon] = ways.map((way) => document.querySelector(way)!)
  // Both ways to the sample have to be reachable, though only the one in the rail is pressed.
  expect([inRail, inRibbon].map(isOnTop)).toEqual([true, true])
  press(inRail)
  // The contours arrive some time after the press, hence the polling with a long limit.
  await expect.poll(() => S.contours?.levels.length, { timeout: 9000 }).toBeGreaterThan(10)
})

// First row: the margin is min(30, 1280 / 40) = 30, which leaves 1220 x 700. A height of 700 would
// allow a width of 1245, so the width decides: 1220 x 686. In the last row the margin is 782 / 40
// = 19.55, and 742.9 is rounded to 743.
test.each([
  [1280, 760, 1, 1220, 686],
  [1500, 600, 1, 960, 540],
  [1500, 600, 2, 1920, 1080],
  [782, 612, 1, 743, 418],
])('a stage of %i x %i at zoom %d holds a page of %i x %i', (w, h, zoom, width, height) => {
  expect(pageSize(w, h, zoom)).toEqual({ w: width, h: height })
})

test('page zoom and folded columns resize the page and leave the map on its ground', async () => {
  await expect.poll(() => isOnTop($('pgIn'))).toBe(true)
  const page = $('pageWrap')
  // The width of ground that the page shows: pixels divided by the map's scale. It stays the same
  // only if the scale follows the page's width.
  const ground = () => page.clientWidth / S.view.k
  const before = { width: page.offsetWidth, ground: ground() }
  press('pgIn')
  // One press adds a step of 0.16 to a zoom of 1. The tolerance is there because the frame's width
  // is a whole number of pixels.
  expect(page.offsetWidth / before.width).toBeCloseTo(1.16, 2)
  expect(ground()).toBeCloseTo(before.ground, 0)
  // Back to 100 % first, so that the growth below comes from the folded column alone.
  key('0', { ctrlKey: true })
  press(document.querySelector('.lr-fold.left')!)
  await expect.poll(() => page.offsetWidth).toBeGreaterThan(before.width + 100)
  expect(ground()).toBeCloseTo(before.ground, 0)
  press('tabLeft')
  // Exact equality holds because the size is worked out anew from the stage each time, not from
  // the size before.
  await expect.poll(() => page.offsetWidth).toBe(before.width)
})

test('a column is as wide as its grip is pulled, and a double press brings its first width back', () => {
  // `way` is the direction in x that widens the column: 1 for the left one, -1 for the right one,
  // whose grip is pulled to the left. `least` is its smallest width.
  for (const [side, column, way, least] of [
    ['left', 'leftRail', 1, 306],
    ['right', 'right', -1, 210],
  ] as const) {
    const grip = document.querySelector(`.col-grip[data-side=${side}]`)!
    const { x, y, width, height } = grip.getBoundingClientRect()
    const from = { x: x + width / 2, y: y + height / 2 }
    const before = $(column).offsetWidth
    drag([from, { x: from.x + 50 * way, y: from.y }])
    expect($(column).offsetWidth).toBe(before + 50)
    ;(grip as HTMLElement).focus()
    key('ArrowLeft')
    // The arrow moves the grip 16 px to the left. That takes 16 from the left column and adds 16
    // to the right one.
    expect($(column).offsetWidth).toBe(before + 50 - 16 * way)
    // It neither covers the page nor goes.
    for (const [pulled, width] of [
      [900, 460],
      [-900, least],
    ]) {
      // Measured again in each round, because the grip has moved along with the column's edge.
      const { x, y, height } = grip.getBoundingClientRect()
      drag([
        { x, y: y + height / 2 },
        { x: x + pulled * way, y: y + height / 2 },
      ])
      // Pulled 900 px outwards, either column stops at 460; pulled back as far, it stops at its
      // own least width.
      expect($(column).offsetWidth).toBe(width)
    }
    doublePress(grip)
    expect($(column).offsetWidth).toBe(before)
  }
})

test('keys and slider make the page larger and smaller', () => {
  // Runs an action and returns the percentage shown, after checking that the slider is less than 3
  // away from it.
  const zoomed = (act: () => void) => {
    act()
    const percent = Number.parseInt(readable('pgZoomVal'), 10)
    expect(Math.abs(Number($<HTMLInputElement>('pgZoomRange').value) - percent)).toBeLessThan(3)
    return percent
  }
  const ctrl = (name: string) => zoomed(() => key(name, { ctrlKey: true }))
  // The calls run from left to right: 100 + 16 = 116, back to 100, then 100 - 16 = 84.
  expect([ctrl('+'), ctrl('0'), ctrl('-')]).toEqual([116, 100, 84])
  expect(zoomed(() => enter('pgZoomRange', '150'))).toBe(150)
  const [page, desk] = ['pageWrap', 'desk'].map((id) => $(id).getBoundingClientRect())
  // At 150 % the middle of the page has to be near the middle of the desk, which `scalePage`
  // scrolls to.
  expect(Math.abs(page.x + page.width / 2 - desk.x - desk.width / 2)).toBeLessThan(20)
  expect(Math.abs(page.y + page.height / 2 - desk.y - desk.height / 2)).toBeLessThan(20)
  expect(zoomed(() => doublePress('pgZoomVal'))).toBe(100)
})

test('a double press on a tab folds the ribbon, a press unfolds it, and one tab is shown', () => {
  const tab = (name: string) => document.querySelector(`.pt-tab[data-tab=${name}]`)!
  // Asks for real visibility instead of the class `on`, because a folded ribbon still has a pane
  // with that class.
  const shown = () =>
    [...document.querySelectorAll<HTMLElement>('.rb-pane')]
      .filter((pane) => pane.checkVisibility())
      .map(({ dataset }) => dataset.pane)
  const before = shown()
  key('l')
  press(tab('view'))
  // A tool of another tab isn't in hand any more.
  expect([S.tool, ...shown()]).toEqual(['select', 'view'])
  // The double press ends with a `dblclick`, which folds the ribbon after the single clicks have
  // unfolded it.
  doublePress(tab('view'))
  expect(shown()).toEqual([])
  press(tab(before[0]!))
  expect(shown()).toEqual(before)
})

test('what a narrow window has no room for is in a menu, or comes with a press', async () => {
  await browser.viewport(640, 768)
  await expect.poll(() => isOnTop($('ptMore'))).toBe(true)
  const pane = () => document.querySelector('.rb-pane.on')!
  // The same tabs that the menu lists: hidden and unselected ones are left out. The texts are
  // compared in order.
  const names = [...document.querySelectorAll('.pt-tab:not([hidden], .unselected)')]
  press('ptMore')
  const entries = [...document.querySelectorAll('.menu button')]
  expect(entries.map((entry) => entry.textContent)).toEqual(names.map(readable))
  choose('视图')
  expect(pane().getAttribute('data-pane')).toBe('view')
  await expect.poll(() => isOnTop($('rbScrollBtn'))).toBe(true)
  press('rbScrollBtn')
  // The button scrolls smoothly, so the new position is reached only after a while.
  await expect.poll(() => pane().scrollLeft).toBeGreaterThan(100)
  // Later tests need the wide window again.
  await browser.viewport(1366, 768)
})

test('a tab of a column shows its own pane alone', () => {
  for (const [column, attribute] of [
    ['right', 'data-rrt'],
    ['leftRail', 'data-lr'],
  ]) {
    const panes = () =>
      [...$(column).querySelectorAll('.col-pane')].filter((pane) => pane.checkVisibility())
    const tabs = [...$(column).querySelectorAll(`.col-tabs [${attribute}]`)]
    const shown = tabs.map((tab) => {
      press(tab)
      expect(tabs.filter((other) => other.matches('.on'))).toEqual([tab])
      const [pane, ...others] = panes()
      expect(others).toEqual([])
      return pane
    })
    // As many different panes as tabs: no two tabs share one.
    expect(new Set(shown).size).toBe(tabs.length)
    press(tabs.at(column === 'right' ? -1 : 0)!)
  }
})

test('the left column shows after a class what it showed before', () => {
  const shown = () => document.querySelector<HTMLElement>('.col-tabs [data-lr].on')!.dataset.lr
  const pressTab = (name: string) => press(document.querySelector(`.col-tabs [data-lr=${name}]`)!)
  pressTab('outline')
  // The column is opened and switched to another tab during the class. Leaving the class has to
  // bring back the outline, not the tab pressed last.
  key('F5')
  press('teachTools')
  pressTab('data')
  expect(shown()).toBe('data')
  press('teachTools')
  key('Escape')
  expect(shown()).toBe('outline')
  pressTab('slides')
})

test('each button of a command has its words or stands for them by its icon, and each group has some', () => {
  const buttons = [...document.querySelectorAll<HTMLElement>('[data-act]:not([hidden], .window *)')]
  const isMute = (button: HTMLElement) => !button.textContent!.trim()
  // Finds mismatches both ways: a button without words that lacks the class, and one with words
  // that has it.
  expect(buttons.filter((one) => isMute(one) !== one.matches('.icon-btn'))).toEqual([])
  expect(buttons.filter((one) => isMute(one) && !one.ariaLabel)).toEqual([])
  const groups = [...document.querySelectorAll('.rb-grp:not([hidden])')]
  const isEmpty = (group: Element) =>
    !group.querySelector(':is(button, input, select):not([hidden])')
  expect(groups.filter(isEmpty)).toEqual([])
})

test('data windows keep their order, and the one opened last follows the one closed', () => {
  const titles = () =>
    [...document.querySelectorAll('.df-tab')].map((tab) => tab.textContent?.trim())
  const shown = () => {
    const [tab, ...others] = document.querySelectorAll('.df-tab.on')
    expect(others).toEqual([])
    return [readable(tab), document.querySelector('.data-section.on')?.id]
  }
  // 'cn' is asked for twice. The second time its tab keeps its place in the row but comes to the
  // front. The row has four titles because 数据源 is there without being opened here.
  for (const name of ['ct', 'cn', 'bm', 'cn'] as const) showDataWindow(name)
  expect(titles()).toEqual(['数据源', '等高线处理', '地形', '底图选项'])
  expect(shown()).toEqual(['地形', 'cnSec'])
  // Closing a window in the background leaves the one in front as it is.
  closeDataWindow('ct')
  expect(shown()).toEqual(['地形', 'cnSec'])
  // The front window goes, and 'bm' follows, as it was opened last before it.
  closeDataWindow('cn')
  expect(shown()).toEqual(['底图选项', 'bmDataSec'])
  // The window of a view comes with it. A blank page shows no view.
  press(document.querySelector('#viewSwitch [data-view="3d"]')!)
  expect(shown()).toEqual(['三维设置', 'sec3d'])
  press(document.querySelector('[data-lr="slides"]')!)
  press(document.querySelector('.sp2-sw')!)
  expect(titles()).toEqual(['数据源', '底图选项'])
  undo()
  expect(titles()).toEqual(['数据源', '底图选项', '三维设置'])
  // A class finds the window for contours where there are some.
  const isInClass = () => {
    // Looks at the titles during a class and leaves it again, so that each call starts from the
    // same state.
    key('F5')
    const found = titles()
    key('Escape')
    return found.includes('等高线处理')
  }
  // Asked while the layers still exist. `pushUndo` then comes before they are taken out, or the
  // last `undo` could not bring them back.
  const withTerrain = isInClass()
  pushUndo()
  takeOut([...S.layers])
  expect([withTerrain, isInClass(), titles()]).toEqual([
    ...[true, false],
    ['数据源', '底图选项', '三维设置'],
  ])
  undo()
})

test('the title row says where the edits are, and is calm while somebody edits', async () => {
  const mark = () => $('ptDirty').textContent
  // Notes for each place that everything up to the current edit count is written there.
  const write = (...places: Place[]) => {
    for (const place of places) noteWritten(place, 1, editCount())
    return mark()
  }
  const edit = async () => {
    pushUndo()
    slideOf()!.title += '乙'
    // The mark is brought up to date by an event, so it is read only after the next one.
    await nextEvent()
    return mark()
  }
  // The entries are evaluated in order. After the autosave has written once, a further edit
  // doesn't bring back 未保存.
  expect([write('library', 'autosave'), await edit(), write('autosave'), await edit()]).toEqual([
    ...['已保存', '未保存', '已自动保存', '已自动保存'],
  ])
  press('ptAuto')
  // With the autosave switched off, the same edit counts as unsaved.
  expect(mark()).toBe('未保存')
  press('ptAuto')
  setProject({ name: '黄河', file: { label: '黄河.tolvane', path: 'E:\\黄河.tolvane' } })
  // Once the project has a file, the library alone isn't enough: the file has to be written, too.
  expect(write('library')).toBe('文件未更新')
  expect([document.title, $('ptDocName').textContent]).toEqual(['黄河 · Tolvane', '黄河'])
  expect($('ptDirty').title).toBe('黄河\n新的改动只在这台电脑上：Ctrl+S 写入 黄河.tolvane')
  expect(write('file')).toBe('已保存')
})
