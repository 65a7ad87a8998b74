/*
 * Drives the opened lesson editor with presses, drags, keys and commands, then reads back the
 * selection, the places of the objects, the undo steps or the elements shown. Each test puts texts
 * on a new slide with addTexts and acts on them through the workbench helpers. Objects keep their
 * places as fractions of the page, while the tests reckon in pixels of a 960 × 540 page. The
 * workbench is opened once for all, so a test that changes the view, the mode or a window has to
 * change it back.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { runCommand } from '../src/core/joints/commands'
import { $ } from '../src/core/markup/element'
import { toast } from '../src/core/windows/messages'
import { lessonEndTeach, lessonStartTeach } from '../src/lesson/deck/modes'
import { addSlide } from '../src/lesson/deck/pages'
import { renderObjects } from '../src/lesson/page/draw-objects'
import { lessonSel, selectedObjects, selectObjects } from '../src/lesson/page/selection'
import { newObjectId, type PageObject } from '../src/lesson/records/objects'
import { slideObjects } from '../src/lesson/records/state'
import { setView } from '../src/mapview/hand/tools'
import { HIST, undoStep } from '../src/mapview/undo/history'
import { projRestore } from '../src/project/workspace/restore'
import { projSnapshot } from '../src/project/workspace/snapshot'
import { choose, drag, isOnTop, key, onPage, openWorkbench, press, rightPress } from './workbench'

beforeAll(openWorkbench)
// A new slide for each test, so that objects can be named by their position in slideObjects.
beforeEach(() => addSlide())

/** Texts of 96 × 54 page pixels at these places, the first one lowest. */
function addTexts(...places: [x: number, y: number][]): PageObject[] {
  const texts = places.map(([x, y], index): PageObject => {
    const place = { x: x / 960, y: y / 540, w: 0.1, h: 0.1 }
    return { id: newObjectId(), type: 'text', text: `${index + 1}`, ...place }
  })
  // Later entries lie higher. The objects returned are the very ones on the slide, so a test can
  // read their new places after a drag.
  slideObjects().push(...texts)
  renderObjects()
  return texts
}

const placeOf = ({ x, y }: PageObject) => [Math.round(x * 960), Math.round(y * 540)]
const places = () => slideObjects().map(placeOf)

test('a marquee takes all that it touches but a locked background, which then stays', () => {
  const texts = addTexts([100, 100], [300, 100], [100, 300])
  const background = { ...texts[0], id: newObjectId(), x: 0, y: 0, w: 1, h: 1, locked: true }
  slideObjects().unshift(background)
  // The box covers x 150–350 and y 50–130, the texts x 100–196 and 300–396 from y 100 to 154: it
  // only cuts into both, which is enough.
  drag([onPage(350, 50), onPage(150, 130)], { shiftKey: true })
  expect(selectedObjects()).toEqual([texts[0], texts[1]])
  // Both boxes pass between the texts: one at y 180–280, between 154 and 300, the other at x
  // 220–280, between 196 and 300. Only the background is touched, and it must not count.
  for (const [from, to] of [
    [onPage(90, 180), onPage(400, 280)],
    [onPage(220, 80), onPage(280, 400)],
  ]) {
    drag([from, to], { shiftKey: true })
    expect(selectedObjects()).toEqual([])
  }
  drag([onPage(350, 50), onPage(150, 130)], { shiftKey: true })
  // With Shift, a press adds the third text, and the next one takes out the first, which was
  // selected already.
  press(onPage(140, 320), { shiftKey: true })
  press(onPage(140, 120), { shiftKey: true })
  expect(selectedObjects()).toEqual([texts[1], texts[2]])
  press(onPage(800, 500), { shiftKey: true })
  expect(selectedObjects()).toEqual([])
  drag([onPage(2, 2), onPage(950, 530)], { shiftKey: true })
  key('Delete')
  expect(slideObjects()).toEqual([background])
  undoStep()
  expect(slideObjects()).toHaveLength(4)
})

test('without a keyboard, taps gather objects until one beside all of them', () => {
  const [one, two, three] = addTexts([100, 100], [300, 200], [600, 400])
  const tap = ({ x, y }: PageObject) => press(onPage(x * 960 + 40, y * 540 + 20))
  const gatherFrom = (object: PageObject) => {
    rightPress(onPage(object.x * 960 + 40, object.y * 540 + 20))
    choose('选择多个')
  }
  gatherFrom(one)
  // Starting from the first text alone, each tap puts an object in or takes it out. The last tap
  // still adds one after the count fell to 0, so an empty selection does not end the gathering.
  const seen = [two, three, two, three, one, two].map((object) => {
    tap(object)
    return selectedObjects().length
  })
  expect([seen, selectedObjects()]).toEqual([[2, 3, 2, 1, 0, 1], [two]])
  // Starts on the first text, which is not selected by now: the press adds it, and both move by
  // (100, 60).
  drag([onPage(140, 120), onPage(240, 180)])
  expect(places()).toEqual([
    [200, 160],
    [400, 260],
    [600, 400],
  ])
  // A press beside all objects ends the gathering; from here a tap replaces the selection.
  press(onPage(900, 20))
  tap(one)
  tap(two)
  expect(selectedObjects()).toEqual([two])
  gatherFrom(two)
  // The first row is the topmost object, here the third text. A click in the list gathers as a tap
  // does.
  $('objList').querySelector<HTMLElement>('.lyr-name')!.click()
  expect(selectedObjects()).toEqual([two, three])
  addSlide()
  const others = addTexts([100, 100], [300, 200])
  others.forEach(tap)
  expect(selectedObjects()).toEqual([others[1]])
})

test('a group moves whole with the press that selects it, and stops at the edge as it is arranged', () => {
  addTexts([100, 100], [300, 200], [600, 400])
  selectObjects(slideObjects().slice(0, 2))
  key('g', { ctrlKey: true })
  press(onPage(900, 20))
  expect(selectedObjects()).toEqual([])
  // The pointer goes 300 px down, but the lower text ends at 254 and has only 286 left. Both stop
  // there, so their distance stays.
  drag([onPage(140, 120), onPage(200, 140), onPage(240, 420)])
  expect(places()).toEqual([
    [200, 386],
    [400, 486],
    [600, 400],
  ])
  const steps = HIST.u.length
  for (let i = 0; i < 3; i++) key('ArrowDown', { shiftKey: true })
  expect(places()[0]).toEqual([200, 386])
  for (let i = 0; i < 3; i++) key('ArrowRight', { shiftKey: true })
  expect(places().slice(0, 2)).toEqual([
    [230, 386],
    [430, 486],
  ])
  // One undo takes back all three moves of 10 px to the right; the presses against the edge have
  // added no step of their own.
  undoStep()
  expect([places()[0], HIST.u.length]).toEqual([[200, 386], steps])
  undoStep()
  undoStep()
  expect(slideObjects().map(({ gid }) => gid)).toEqual([undefined, undefined, undefined])
})

test('a group and its copy are two groups, also after saving and opening', async () => {
  addTexts([100, 100], [300, 100])
  selectObjects(slideObjects())
  key('g', { ctrlKey: true })
  key('d', { ctrlKey: true })
  // Passing through JSON text keeps only what a saved project can hold. The slide is read again
  // afterwards, as the earlier objects may no longer be those on it.
  await projRestore(JSON.parse(JSON.stringify(await projSnapshot())), true)
  const [first, second, ...copies] = slideObjects()
  selectObjects([second])
  // Naming one member selects its whole group and puts that member last, the place of the object
  // that leads.
  expect([selectedObjects(), lessonSel()]).toEqual([[first, second], second])
  // Did the copies share the group of their originals, four objects would be selected here.
  selectObjects([copies[0]])
  expect(selectedObjects()).toEqual([copies[1], copies[0]])
  key('G', { ctrlKey: true, shiftKey: true })
  selectObjects([copies[0]])
  expect(selectedObjects()).toEqual([copies[0]])
})

test('one of several that is pressed leads them', () => {
  const [first, second, third] = addTexts([100, 100], [300, 100], [500, 100])
  selectObjects([first, second, third])
  drag([onPage(120, 120), onPage(150, 150)])
  expect(selectedObjects()).toEqual([second, third, first])
})

test('the list shows the topmost object first, selects locked ones and moves them by layers', () => {
  const [low, middle, high] = addTexts([100, 100], [300, 100], [500, 100])
  press(document.querySelector('.col-tabs [data-rrt="obj"]')!)
  renderObjects()
  const names = () =>
    [...$('objList').querySelectorAll('.lyr-name')].map((name) => name.textContent?.trim())
  // Looks the row up at each call, since the rows change places when the list is drawn again.
  const button = (row: number, name: string) =>
    $('objList').children[row].querySelector<HTMLElement>(name)!
  expect(names()).toEqual(['3', '2', '1'])
  const isEnd = (act: string) =>
    [0, 1, 2].map((row) => (button(row, `[data-row="${act}"]`) as HTMLButtonElement).disabled)
  expect([isEnd('up'), isEnd('down')]).toEqual([[true, false, false], [false, false, true]]) // biome-ignore format: rows
  button(1, '.lyr-name').click()
  expect(lessonSel()).toBe(middle)
  button(1, '[data-row="up"]').click()
  renderObjects()
  // The list runs from the top down and the slide from the bottom up, so the raised object is
  // first in one and last in the other.
  expect([names(), slideObjects()]).toEqual([
    ['2', '3', '1'],
    [low, high, middle],
  ])
  // Row 2 is the lowest text. Once locked it ignores presses on the page, but its row still
  // selects it.
  button(2, '[data-row="lock"]').click()
  press(onPage(120, 120))
  expect(lessonSel()).toBeUndefined()
  button(2, '.lyr-name').click()
  expect([lessonSel(), low.locked]).toEqual([low, true])
})

test('objects are listed while a lesson is prepared; in class the column has the layers alone', () => {
  addTexts([100, 100])
  const tab = document.querySelector<HTMLElement>('.col-tabs [data-rrt="obj"]')!
  const seen = () => [tab, $('objList'), $('lyrBar')].map((part) => part.checkVisibility())
  press(tab)
  lessonStartTeach()
  press('teachTools')
  expect(seen()).toEqual([false, false, true])
  press('teachTools')
  lessonEndTeach()
  expect(seen()).toEqual([true, true, false])
})

test('the command of the list shows it when other things fill the column, and then folds it', () => {
  addTexts(...Array.from({ length: 30 }, (_, n): [number, number] => [20 * n, 10 * n]))
  selectObjects([slideObjects()[0]])
  renderObjects()
  const list = $('objSec') as HTMLDetailsElement
  press(document.querySelector('.col-tabs [data-rrt="obj"]')!)
  $('propBox').parentElement!.scrollTop = 0
  const isSeen = () => isOnTop($('objList').children[0])
  expect([isSeen(), list.open]).toEqual([false, true])
  // The same command has three effects in turn: it brings an open list into view, folds one that
  // is in view and opens a folded one.
  runCommand('objList')
  expect([isSeen(), list.open]).toEqual([true, true])
  runCommand('objList')
  expect(list.open).toBe(false)
  runCommand('objList')
  expect(list.open).toBe(true)
})

test('a moved object snaps to the nearest line of the page and of other objects', () => {
  const [still, moved] = addTexts([200, 100], [500, 300])
  // Moving by −297 would give x 203; the left edge snaps to that of the other text at 200. No line
  // is near in height, so y becomes 302.
  drag([onPage(510, 310), onPage(400, 310), onPage(213, 312)])
  expect([placeOf(still), placeOf(moved)]).toEqual([
    [200, 100],
    [200, 302],
  ])
  // 99 px to the right would give 299; the left edge snaps to the right edge of the other text,
  // 200 + 96 = 296.
  drag([onPage(250, 330), onPage(300, 360), onPage(349, 400)])
  expect(placeOf(moved)[0]).toBe(296)
  // This would give 50. The other text begins only at 200, so it is a line of the page that pulls
  // to 48.
  drag([onPage(346, 400), onPage(200, 300), onPage(100, 270)])
  expect(placeOf(moved)[0]).toBe(48)
})

test('scattered labels become a tidy column, and one undo each brings back the mess', () => {
  // Heights rise with the index, so neighbours in the array are also neighbours in the column,
  // which the gaps below rely on.
  const heights = [0, 70, 130, 220, 230, 300, 420, 480]
  const mess = heights.map((y, n): [number, number] => [60 + ((n * 137) % 700), y])
  addTexts(...mess)
  const before = places()
  const tool = document.querySelector<HTMLElement>('.pt-tab[data-tab="tool"]')!
  press(tool)
  press(onPage(mess[0][0] + 40, mess[0][1] + 20))
  renderObjects()
  expect([$('miniBar').hidden, $('severalBar').hidden]).toEqual([false, true])
  drag([onPage(1, 1), onPage(958, 538)], { shiftKey: true })
  renderObjects()
  expect([$('miniBar').hidden, $('severalBar').hidden]).toEqual([true, false])
  expect($('severalCount').textContent).toBe('8 个')
  const bar = (act: string) => press($('severalBar').querySelector(`[data-act="${act}"]`)!)
  bar('align-left')
  bar('align-vdist')
  key('g', { ctrlKey: true })
  drag([onPage(100, 20), onPage(200, 30), onPage(300, 40)])
  const lefts = places().map(([x]) => x)
  // The first label has none above it and gets 69 as a filler within the limit. Rounding two
  // places can shift a gap by up to 1 from 480 / 7 ≈ 68.57, hence the 1.1.
  const gaps = places().map(([, y], n, all) => (n ? y - all[n - 1][1] : 69))
  expect(new Set(lefts).size).toBe(1)
  for (const gap of gaps) expect(Math.abs(gap - 480 / 7)).toBeLessThan(1.1)
  expect(tool.classList.contains('on')).toBe(true)
  // One step each for aligning, spacing, grouping and dragging.
  for (let n = 0; n < 4; n++) undoStep()
  expect(places()).toEqual(before)
})

test('a 3D view without terrain offers some, and a Shift drag there turns the camera', async () => {
  addTexts([100, 100])
  setView('3d')
  await expect.poll(() => $('noTerrain').checkVisibility()).toBe(true)
  // On the flat page this box would take in the text, so an empty selection shows that no marquee
  // was drawn.
  drag([onPage(20, 20), onPage(500, 500)], { shiftKey: true })
  expect(selectedObjects()).toEqual([])
  press(document.querySelector('#noTerrain [data-act="view2d"]')!)
  await expect.poll(() => $('noTerrain').checkVisibility()).toBe(false)
})

test('the bar of an object makes room for a window that opens, and comes back', async () => {
  // Opens the window only to measure it and closes it again, so that the text can be put where it
  // will appear.
  runCommand('animPane')
  const pane = $('animPane').getBoundingClientRect()
  runCommand('animPane')
  const page = onPage(0, 0)
  // Screen pixels per page pixel. Dividing by it turns the window's corner into a place on the
  // page.
  const scale = onPage(1, 0).x - page.x
  const [object] = addTexts([(pane.left - page.x) / scale + 20, (pane.top - page.y) / scale + 10])
  selectObjects([object])
  renderObjects()
  const before = $('miniBar').getBoundingClientRect()
  runCommand('animPane')
  const isHidden = () => {
    const { left, top, right, bottom } = $('miniBar').getBoundingClientRect()
    return left < pane.right && right > pane.left && top < pane.bottom && bottom > pane.top
  }
  expect(isHidden()).toBe(false)
  runCommand('animPane')
  expect($('miniBar').getBoundingClientRect()).toEqual(before)
})

test('queried height, bar of several objects and message stand above each other', () => {
  selectObjects(addTexts([100, 100], [300, 100]))
  renderObjects()
  $('ptBar').classList.add('show')
  toast('完成')
  const [message, bar, height] = ['toast', 'severalBar', 'ptBar'].map((id) =>
    $(id).getBoundingClientRect(),
  )
  // From top to bottom: message, bar, height. Touching edges would fail as well.
  expect([message.bottom < bar.top, bar.bottom < height.top]).toEqual([true, true])
  press('ptClose')
})
