/*
 * Checks who hears keys and presses while the workbench computes: nothing below while a file is
 * read, but the next field and a running class while contours are computed. The last test stacks a
 * question, the overlay and a second question, and looks which of them takes each key. All tests
 * share one workbench, and the second needs the pages that the first has added, so their order
 * matters.
 */
import { beforeAll, expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { askInPage } from '../src/app/platform/ask-in-page'
import { yieldFrame } from '../src/core/basics/timing'
import { runCommand } from '../src/core/joints/commands'
import { $ } from '../src/core/markup/element'
import { isInClass } from '../src/core/state/mode'
import { S } from '../src/core/state/state'
import { tolConfirm } from '../src/core/windows/dialogs'
import { hideLoading, isBusy, showLoading } from '../src/core/work/busy'
import { LESSON } from '../src/lesson/records/state'
import { setDEM } from '../src/terrain/layer/set-dem'
import { load, ridge } from './ridge'
import { enter, idle, key, openWorkbench, press } from './workbench'

beforeAll(openWorkbench)

const row = (_: unknown, y: number) => Array.from({ length: 400 }, (_, x) => (x * y) % 97).join(' ')
/**
 * An ASCII grid of 160,000 cells, the same each time: column 10 of row 20 holds 200 % 97 = 6.
 */
const terrain = ['ncols 400', 'nrows 400', 'cellsize 30', ...Array.from({ length: 400 }, row)]

test('while terrain is read no key and no press is heard below, and it lands on its page', async () => {
  press('spAdd')
  press('spAdd')
  const chosen = new DataTransfer()
  chosen.items.add(new File([terrain.join('\n')], '山.asc'))
  const chooser = $<HTMLInputElement>('fileInput')
  chooser.files = chosen.files
  chooser.dispatchEvent(new Event('change'))
  let late: Event[] = []
  // The work has to count as begun as soon as the change event is handled; otherwise the loop is
  // skipped and `late` stays empty.
  while (isBusy()) {
    key('F5')
    const options = { key: 'F5', bubbles: true, cancelable: true }
    // An event gets its `timeStamp` when it is made, so these bear a time within the work although
    // they are sent after it.
    late = [new KeyboardEvent('keydown', options), new MouseEvent('click', options)]
    await yieldFrame()
  }
  // The browser hands over what was pressed while the page was held up when that is over.
  for (const event of late) $('spAdd').dispatchEvent(event)
  // Index 2 is the second added page. A late click that was heard would have made another.
  expect([isInClass(), LESSON.cur, S.dem?.name]).toEqual([false, 2, '山'])
  key('F5')
  expect([isInClass(), LESSON.cur]).toEqual([true, 0])
  key('Escape')
})

test('while contours are computed the next field takes what is typed, and a class goes on', async () => {
  await load(ridge())
  const heard: string[] = []
  const hear = (event: KeyboardEvent) => heard.push(event.key)
  $('ctBase').addEventListener('keydown', hear)
  runCommand('openCt')
  enter('ctInterval', '20')
  press('ctBase')
  key('5')
  expect([isBusy(), heard]).toEqual([true, ['5']])
  await idle()

  $('ctBase').blur()
  key('F5')
  setDEM(ridge())
  key('ArrowRight')
  // The class began at index 0, so the arrow was heard although the new terrain was still being
  // computed.
  expect([isBusy(), LESSON.cur]).toEqual([true, 1])
  key('Escape')
  await idle()
})

test('Escape presses the button of the overlay only; a dialog of the host above has its keys', async () => {
  const below = tolConfirm('删除全部图层？')
  let cancelled = 0
  const busy = showLoading('', () => cancelled++)
  key('Escape')
  key('Escape')
  // The second Escape neither cancels again nor reaches the question below, which is still open
  // for the Enter at the end.
  expect(cancelled).toBe(1)

  const question = {
    title: '',
    message: '',
    detail: '',
    buttons: ['保存'],
    defaultId: 0,
    cancelId: 1,
  }
  const answer = askInPage({ ...question, name: '' })
  await userEvent.type(page.getByRole('dialog').getByRole('textbox'), 'shan{Enter}')
  expect(await answer).toMatchObject({ button: 0, name: 'shan' })
  hideLoading(busy)
  key('Enter')
  expect(await below).toBe(true)
})
