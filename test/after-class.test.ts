/*
 * Checks what a class may leave behind in a prepared lesson: looks such as zoom, interval and
 * basemap return, while annotations, crops and newly loaded terrain stay and can be undone. The
 * tests share one workbench and one lesson, and several end with an undo or redo that restores
 * what the next one starts from. Most compare a reading taken before the class with one taken
 * after it.
 */
import { beforeAll, expect, test } from 'vitest'
import { $ } from '../src/core/markup/element'
import { S } from '../src/core/state/state'
import { tolSubPage } from '../src/embeds/inner/inner-page'
import { addSlide, lessonApply, toggleSlideBg } from '../src/lesson/deck/pages'
import { LESSON, slideOf } from '../src/lesson/records/state'
import { setView } from '../src/mapview/hand/tools'
import { projSnapshot } from '../src/project/workspace/snapshot'
import { load, ridge } from './ridge'
import { drag, enter, idle, key, onPage, openWorkbench, press, redo, undo } from './workbench'

/** A map with another one in a window, and terrain in 3D. */
beforeAll(async () => {
  // The 3D view is set while the added page is current; returning to page 0 then leaves one page
  // in 2D and one in 3D.
  await openWorkbench()
  await load(ridge('甲'))
  tolSubPage.add()
  addSlide()
  setView('3d')
  lessonApply(0)
})

/** How a project that is saved now has its pages looked at, with the layers that are on all of them. */
async function savedLooks(): Promise<string> {
  const { lesson, ui } = await projSnapshot()
  // The camera counts only on pages shown in 3D, and just the first layer is taken, since terrain
  // loaded later adds others.
  const seen = lesson!.slides.map(({ view, view3d, cam3d, params, env, deco, decoEnv }) => [
    ...[view, view3d, view3d && cam3d, params, deco, decoEnv, env!.cur, env!.ground],
    env!.layers.slice(0, 1).map(({ visible, opacity, ui }) => [visible, opacity, ui]),
  ])
  // Six significant digits hide tiny differences from calculation, so 1.23456789 becomes 1.23457.
  // The thumbnail is blanked because a picture may differ without the look having changed.
  const round = (name: string, value: unknown) =>
    typeof value === 'number' ? Number(value.toPrecision(6)) : name === 'thumb' ? '' : value
  return JSON.stringify([seen, ui], round, 1)
}

function zoom(x: number, y: number) {
  // The event goes to whatever lies on top at that point, as a real wheel would. A negative deltaY
  // zooms in.
  const { x: clientX, y: clientY } = onPage(x, y)
  const details = { clientX, clientY, deltaY: -300, bubbles: true, cancelable: true }
  document.elementFromPoint(clientX, clientY)!.dispatchEvent(new WheelEvent('wheel', details))
}

const drawArrow = () => {
  key('a')
  drag([onPage(440, 100), onPage(520, 120)])
}

test('a class leaves the lesson as it was prepared, with what was put there', async () => {
  const before = await savedLooks()
  key('F5')
  const { k } = S.view
  const { yaw } = S.cam3d
  press('teachTools')
  zoom(480, 100)
  drag([onPage(480, 270), onPage(400, 250)])
  drawArrow()
  enter('ctInterval', '20')
  enter('bmStyle', 'sat')
  document.querySelector<HTMLElement>('#lyrList [data-row=vis]')!.click()
  await idle()
  // Makes sure the class really changed these things; otherwise the comparisons below would prove
  // nothing.
  expect([S.view.k > k, S.contours?.interval, S.layers[0].visible]).toEqual([true, 20, false])
  press('teachTools')
  key('Escape')
  key('PageDown')
  drag([onPage(480, 270), onPage(300, 250)])
  enter('d3Bg', 'light')
  expect(S.cam3d.yaw).not.toBe(yaw)
  // Saved in the middle of the class, the project must already hold the prepared looks and not
  // those on the screen.
  expect(await savedLooks()).toBe(before)

  key('Escape')
  expect([LESSON.mode, LESSON.cur, $<HTMLSelectElement>('d3Bg').value]).toEqual(['prep', 1, 'dark'])
  lessonApply(0)
  await idle()
  expect(await savedLooks()).toBe(before)
  // Interval and visibility are the prepared ones again, but the arrow drawn in class is still
  // there.
  const shown = [S.contours?.interval, S.layers[0].visible, S.layers[0].annotations.length]
  expect(shown).toEqual([10, true, 1])

  // The arrow is one step of undo and takes no look with it. The redo at the end puts it back.
  undo()
  expect(S.layers[0].annotations).toHaveLength(0)
  expect(await savedLooks()).toBe(before)
  redo()
})

test('a crop made in class stays, with the interval of the preparation, until it is undone', async () => {
  const now = () => [S.dem?.cols, S.work?.cols, S.contours?.interval]
  const [cols] = now()
  key('F5')
  enter('ctInterval', '20')
  await idle()
  $('btnPickBox').click()
  drag([onPage(400, 40), onPage(560, 120)])
  $('btnCrop').click()
  await idle()
  const cut = S.dem!.cols
  expect([cut < cols!, S.contours?.interval]).toEqual([true, 20])
  press('teachExit')
  await idle()
  // The crop remains in both the data and the work, while the interval goes from 20 back to 10.
  expect(now()).toEqual([cut, cut, 10])
  undo()
  await idle()
  expect(now()).toEqual([cols, cols, 10])
  redo()
  await idle()
  expect(now()).toEqual([cut, cut, 10])
  // Leaves the full terrain for the tests that follow.
  undo()
  await idle()
})

test('what can be seen from a point has the radius of the preparation again, also from a new point', async () => {
  const now = () => [$<HTMLInputElement>('vsRadius').value, S.viewshed?.R]
  const lookFrom = async (x: number) => {
    key('o')
    press(onPage(x, 100))
    await idle()
  }
  await lookFrom(440)
  const before = now()
  // The first round keeps the prepared point and changes only the radius; the second also picks a
  // new point, at 520, during the class.
  for (const x of [440, 520]) {
    key('F5')
    enter('vsRadius', '40')
    expect(now()).toEqual(['40', 40])
    if (x > 440) await lookFrom(x)
    const { observer } = S
    press('teachExit')
    // The radius is the prepared one, yet the area must be worked out from the point that was
    // current when the class ended.
    expect([now(), S.viewshed]).toMatchObject([before, { ox: observer!.x, oy: observer!.y }])
  }
})

test('terrain that comes in class stays, with its interval and the place that shows it', async () => {
  key('F5')
  enter('bmStyle', 'sat')
  await load(ridge('乙'))
  // Read before the zoom below, so the page is expected to keep the place from the loading and not
  // the later zoom.
  const { x, k, w } = S.view
  const { interval } = S.contours!
  zoom(480, 100)
  key('PageDown')
  key('Escape')
  lessonApply(0)
  await idle()
  const now = [S.dem?.name, S.contours?.interval, S.view.x, $<HTMLSelectElement>('bmStyle').value]
  expect(now).toEqual(['乙', interval, x, 'street'])
  // Compared as a ratio to the width, because the stage can be wider in class than in preparation.
  expect(S.view.k / S.view.w!).toBeCloseTo(k / w!)
})

test('terrain is seen on a page that was blank, until one Ctrl+Z', async () => {
  const isBlank = () => document.body.classList.contains('page-blank')
  // A page is made blank, and the page added after it is expected to be blank as well.
  addSlide()
  toggleSlideBg(slideOf()!)
  addSlide()
  expect(isBlank()).toBe(true)
  await load(ridge('丙'))
  expect(isBlank()).toBe(false)
  enter('ctInterval', '20')
  await idle()
  // The first undo takes back the interval, the second the uncovering of the page. The terrain
  // itself stays loaded.
  undo()
  undo()
  await idle()
  expect([isBlank(), S.dem?.name]).toEqual([true, '丙'])
  // Changing the interval on a page that was made blank again must not uncover it.
  enter('ctInterval', '25')
  await idle()
  expect(isBlank()).toBe(true)
})
