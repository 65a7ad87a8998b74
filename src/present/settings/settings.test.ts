/*
 * Sets the class up through the settings dialog, as a teacher would, then starts and ends classes
 * to see what came of it. Both tests share one workbench and its settings, so the second begins
 * with what the first saved.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { key, openWorkbench, press } from '../../../test/workbench'
import { $ } from '../../core/markup/element'
import { lessonEndTeach, lessonStartTeach } from '../../lesson/deck/modes'
import { addSlide, lessonApply } from '../../lesson/deck/pages'
import { renderObjects } from '../../lesson/page/draw-objects'
import { addObject } from '../../lesson/page/edit-objects'
import { LESSON } from '../../lesson/records/state'

beforeAll(openWorkbench)

const label = () => $('tcDeco').textContent?.trim()
const isSeen = (id: string) => $(id).checkVisibility()

function drawn(): number {
  renderObjects()
  return $('decoObjects').childElementCount
}

function choose(...names: string[]) {
  press(document.querySelector('[data-tab="show"]')!)
  press('prepTeachTools')
  for (const name of names) press(document.querySelector(`#tcDlg [name="${name}"]`)!)
}

test('a class shows what was chosen for it, and the objects at the press of a button', () => {
  const place = { x: 0.1, y: 0.1, w: 0.2, h: 0.2 }
  addObject({ id: 'A', type: 'text', text: '山脊', ...place, anim: { fx: 'fade' } })
  addSlide()
  lessonApply(0)
  // `page` isn't a boolean, so its preset `true` takes its place; `tools: false` is kept.
  LESSON.teachTools = { page: 1 as never, tools: false }
  // These ticks are cancelled. Had `hideDeco` stuck, the second `choose` would switch it off
  // again.
  choose('nav', 'hideDeco')
  press('tcCancel')
  choose('exit', 'hideDeco')
  press('tcSave')
  expect(drawn()).toBe(1)
  lessonStartTeach()
  const parts = ['teachPage', 'teachNav', 'teachTools', 'teachExit'].map(isSeen)
  expect([parts, drawn(), label()]).toEqual([[true, true, false, false], 0, '显示标注'])

  // What nobody sees needs no press of its own.
  key('ArrowRight')
  expect(LESSON.cur).toBe(1)
  key('ArrowLeft')
  press('tcDeco')
  // The objects are allowed again, but this one has a fade and waits for its turn.
  expect([drawn(), label()]).toEqual([0, '标注'])
  key('ArrowRight')
  // This press is spent on the fade: the text appears and the page stays 0.
  expect([drawn(), LESSON.cur]).toEqual([1, 0])
  press('tcDeco')
  lessonEndTeach()
  lessonStartTeach()
  // The button wrote to the settings, so the next class begins with the objects hidden, too.
  expect(drawn()).toBe(0)
  lessonEndTeach()
  expect(drawn()).toBe(1)
})

test('a class fills the screen only where that was chosen', () => {
  const fill = vi.spyOn(document.documentElement, 'requestFullscreen').mockResolvedValue()
  const fills = () => {
    fill.mockClear()
    lessonStartTeach()
    lessonEndTeach()
    return fill.mock.calls.length
  }
  const before = fills()
  choose('fullscreen')
  press('tcSave')
  expect([before, fills()]).toEqual([0, 1])
  fill.mockRestore()
})
