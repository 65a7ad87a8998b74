/*
 * Takes one lesson through the map workspace and back, and checks that its views and its undo
 * steps are as they were before. Moves are made by presses on the home page, and what came of them
 * is read from `S`, `LESSON` and snapshots. All tests share one workbench, in which `beforeAll`
 * leaves two pages and the terrain 甲 in 3D, and each goes on from what the last one left, so their
 * order matters.
 */
import { afterEach, beforeAll, expect, test } from 'vitest'
import { S } from '../src/core/state/state'
import { addSlide, toggleSlideBg } from '../src/lesson/deck/pages'
import { LESSON, slideOf } from '../src/lesson/records/state'
import { projRestore } from '../src/project/workspace/restore'
import { projSnapshot } from '../src/project/workspace/snapshot'
import { load, ridge } from './ridge'
import { enter, idle, nextEvent, openWorkbench, press, redo, undo } from './workbench'

const part = (selector: string) => document.querySelector(selector)!
const goHome = () => press(part('#pptChrome [data-act=home]'))

/** Through the home page into the map workspace, or back into preparation. */
function go(to: 'workspace' | 'preparation') {
  goHome()
  press(to === 'workspace' ? part('#home [data-act=mapOnly]') : 'btnStart')
}

async function chooseWidth(width: string) {
  enter('ctWidth', width)
  await nextEvent()
}

/** A title page without a map, and terrain in 3D. */
beforeAll(async () => {
  await openWorkbench()
  toggleSlideBg(slideOf()!)
  addSlide()
  await load(ridge('甲'))
  press(part('#viewSwitch [data-view="3d"]'))
  S.cam3d.yaw = 1.5
  await nextEvent()
})

afterEach(() => {
  window.TOLVANE_ROLE_STUDENT = undefined
})

test('the map workspace leaves the lesson as it is seen, and its steps alone', async () => {
  const width = () => (part('#ctWidth') as HTMLInputElement).value
  const first = width()
  await chooseWidth('2')
  go('workspace')
  await chooseWidth('3')
  go('workspace')
  press(part('#viewSwitch [data-view="2d"]'))
  press(part('#leftRail [data-lr="data"]'))
  await chooseWidth('4')
  const { lesson } = await projSnapshot()
  // The screen shows 2D by now, yet the snapshot has to hold the 3D view that the added page had
  // in preparation.
  expect(lesson!.slides[1]).toMatchObject({ view3d: true, cam3d: { yaw: 1.5 } })
  // Two widths were chosen in the workspace, so 4 goes back to 3 and 3 to 2. The other undos must
  // find nothing, or they would take the width 2 or the added page from the lesson.
  for (let n = 0; n < 5; n++) undo()
  expect([width(), LESSON.slides.length]).toEqual(['2', 2])
  redo()

  go('preparation')
  expect([S.shown, S.cam3d.yaw, width()]).toEqual(['3d', 1.5, '3'])
  expect(part('.sp2-card').checkVisibility()).toBe(true)
  undo()
  undo()
  expect([S.shown, width()]).toEqual(['3d', first])
})

test('a lesson that is opened in the map workspace is prepared; pupils see its first map', async () => {
  press(part('.sp2-card .sp2-thumb'))
  const saved = await projSnapshot()
  go('workspace')
  await projRestore(saved)
  expect([LESSON.mode, LESSON.cur, S.mapHidden]).toEqual(['prep', 0, true])

  go('workspace')
  window.TOLVANE_ROLE_STUDENT = true
  await projRestore(saved)
  await idle()
  expect([LESSON.mode, S.layers[S.cur].name]).toEqual(['', '甲'])
})

test('whoever asks for a view on a blank page sees the map, until one Ctrl+Z', async () => {
  go('preparation')
  addSlide()
  // Toggling a page whose map is hidden already would show it.
  if (!S.mapHidden) toggleSlideBg(slideOf()!)
  await nextEvent()
  press(part('#viewSwitch [data-view="map"]'))
  expect([S.shown, S.mapHidden]).toEqual(['map', false])
  await nextEvent()
  undo()
  expect(S.mapHidden).toBe(true)
})

test('after terrain came and went in the map workspace, the page has its section again', async () => {
  press(part('#viewSwitch [data-view="map"]'))
  for (let n = 0; n < 3; n++) press('btnZoomIn')
  const { x, y, k } = S.view
  go('workspace')
  await chooseWidth('5')
  await load(ridge('乙'))
  await chooseWidth('4')
  // The first undo takes back the width 4, the second the terrain 乙.
  undo()
  undo()
  go('preparation')
  expect([S.layers[S.cur].name, S.shown]).toEqual(['甲', 'map'])
  expect(S.view).toMatchObject({ x, y, k })
})
