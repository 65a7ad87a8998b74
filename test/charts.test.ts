/*
 * Checks that the charts of a line of sight and of a profile are open or closed as each page and
 * the class left them, and which windows a class offers. One workbench with both lines on its
 * first page serves all tests. Each of the first three therefore ends its class, and what a class
 * changes must be gone after it.
 */
import { beforeAll, expect, test } from 'vitest'
import { legendRows } from '../src/cartography/legend/parts'
import { $ } from '../src/core/markup/element'
import { S } from '../src/core/state/state'
import { openMenu } from '../src/core/windows/menu'
import { addSlide, lessonApply } from '../src/lesson/deck/pages'
import { addObject } from '../src/lesson/page/edit-objects'
import { projSnapshot } from '../src/project/workspace/snapshot'
import { wfApply } from '../src/tutor/workflow/apply'
import { wfSaveCustoms } from '../src/tutor/workflow/workflows'
import { cell, load, ridge } from './ridge'
import { drag, enter, idle, key, nextEvent, openWorkbench, press, undo } from './workbench'

/** A line of sight over a ridge, whose chart is closed, and a profile with its chart. */
beforeAll(async () => {
  await openWorkbench()
  await load(ridge())
  key('k')
  drag([cell(40, 40), cell(100, 40), cell(160, 40)])
  press('losClose')
  key('f')
  // Row 10 is well away from row 40, so presses on `cell(70, 40)` meet the line of sight and not
  // the profile.
  drag([cell(40, 10), cell(100, 10), cell(160, 10)])
  key('h')
})

/** Begins the class, and waits until its page has the size of the screen and windows have made way. */
async function teach() {
  // The width is taken before F5, since the wait is for growth. Places from `cell` are places on
  // the screen, and would be out of date if they were asked for while the page still grows.
  const { offsetWidth } = $('pageWrap')
  key('F5')
  await expect.poll(() => $('pageWrap').offsetWidth).toBeGreaterThan(offsetWidth)
  await new Promise(requestAnimationFrame)
  await nextEvent()
}

/** What the legend tells of the line of sight. */
const sightName = () => legendRows().find(({ key }) => key === 'los')?.name

/**
 * A panel that is not displayed has no width. The order is line of sight, then profile.
 */
const charts = () => ['losPanel', 'pfPanel'].map((id) => $(id).offsetWidth > 0)

test('a chart that was closed stays closed, in class too, until the line is tapped', async () => {
  expect(charts()).toEqual([false, true])
  addSlide()
  expect(charts()).toEqual([false, false])
  lessonApply(0)
  expect(charts()).toEqual([false, true])
  // `pfClosed` may be missing for an open chart, so it is turned into a boolean first.
  const [layer] = (await projSnapshot()).lesson!.slides[0].env!.layers
  expect([layer.losClosed, !!layer.pfClosed]).toEqual([true, false])

  await teach()
  expect([charts(), sightName()]).toEqual([[false, true], '通视线'])
  // Column 70 lies on the drawn line between its points at 40 and 100.
  press(cell(70, 40))
  press('pfClose')
  expect([charts(), sightName()]).toEqual([[true, false], '通视线（不通视）'])
  key('Escape')
  key('Escape')
  expect([charts(), sightName()]).toEqual([[false, true], '通视线'])

  $('btnPfClear').click()
  expect(charts()).toEqual([false, false])
  undo()
  expect(charts()).toEqual([false, true])
})

test('an object over the line is pressed alone', async () => {
  // The shape lies over the place that opened the chart in the test before; now the same press
  // must change nothing.
  addObject({ id: 't', type: 'shape', kind: 'rect', x: 0, y: 0, w: 1, h: 1 })
  await teach()
  press(cell(70, 40))
  expect(charts()).toEqual([false, true])
  key('Escape')
  key('Escape')
  undo()
})

test('a class has the windows for its map, and nothing that hung over the page before', async () => {
  const windows = () => [...$('dfBar').children].map((tab) => (tab as HTMLElement).dataset.dft)
  openMenu([{ label: '圆', run: () => {} }], { x: 300, y: 300 })
  key('F5')
  expect([windows(), document.querySelector('.menu')]).toEqual([['src', 'tools', 'ct'], null])
  const { interval } = S.contours!
  enter('ctInterval', '40')
  await idle()
  expect(S.contours!.interval).toBe(40)
  key('Escape')
  key('Escape')
  await idle()
  // The interval of 40 belonged to the class: afterwards the one noted before is back.
  expect([windows(), S.contours!.interval]).toEqual([['src'], interval])

  // A workflow of one's own decides the windows: contours are not among its `mods`, so their tab
  // is missing in class.
  wfSaveCustoms([{ id: 'c', name: '读图', view: 'auto', mods: ['src', 'tools'], d: '' }])
  wfApply('c')
  key('F5')
  expect(windows()).toEqual(['src', 'tools'])
})
