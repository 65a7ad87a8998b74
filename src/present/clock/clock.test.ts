/*
 * Runs rehearsal, auto play and the class clock together in a whole workbench, on faked time. Each
 * test opens a new deck, acts by buttons, keys and typed seconds, lets time pass with `wait`, and
 * then looks at both the lesson's records and what is drawn. The workbench is opened once and
 * shared, so whatever a test switches on must be switched off after it.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { enter, key, openWorkbench, press, undo } from '../../../test/workbench'
import { $ } from '../../core/markup/element'
import { lessonEndTeach, lessonStartTeach } from '../../lesson/deck/modes'
import { addSlide, lessonApply, openDeck } from '../../lesson/deck/pages'
import { LESSON, slideObjects } from '../../lesson/records/state'

beforeAll(openWorkbench)
beforeEach(() => {
  // `performance` has to be faked with the timers: class and step times are read from
  // `performance.now()`, while the clock's tick is an interval. Were only one of them faked, ticks
  // and measured time would drift apart.
  const toFake = ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'performance']
  vi.useFakeTimers({ toFake: toFake as 'setTimeout'[] })
  openDeck([], 0, { layers: [], cur: -1 })
  addSlide()
  addSlide()
  lessonApply(0)
})
afterEach(() => {
  // The class ends while time is still faked, so that its interval is cleared by the same timers
  // that made it.
  lessonEndTeach()
  LESSON.autoPlay = false
  vi.useRealTimers()
})

const wait = (seconds: number) => vi.advanceTimersByTime(seconds * 1000)
const seconds = () => LESSON.slides.map(({ autoSec }) => autoSec)
const choose = (label: string) =>
  press([...document.querySelectorAll('button')].find((one) => one.textContent === label)!)

test('a page that was rehearsed for 40 s is turned after 40 s, whatever appears on it', () => {
  for (const id of ['A', 'B', 'C']) {
    const place = { x: 0.1, y: 0.1, w: 0.2, h: 0.2 }
    slideObjects().push({ id, type: 'text', text: id, ...place, anim: { fx: 'fade' } })
  }
  press(document.querySelector('[data-tab="show"]')!)
  press('ptRehBtn')
  // The first three presses let A, B and C appear and only the fourth turns the page, so the page
  // is timed at 5 + 5 + 20 + 10 = 40 s.
  for (const pause of [5, 5, 20, 10]) {
    wait(pause)
    key('ArrowRight')
  }
  expect(LESSON.cur).toBe(1)
  wait(0.3)
  key('ArrowRight')
  wait(20)
  expect([$('rehNow').textContent, $('rehAll').textContent]).toEqual(['00:20', '01:00'])
  press('rehStop')
  expect($('rehSummary').textContent).toContain('总时长 01:00 · 共 3 页 · 平均 00:20')
  const rows = [...$('rehSummary').querySelectorAll('tr')].map(({ textContent }) => textContent)
  expect(rows.slice(1)).toEqual(['1第 1 页00:40', '2第 2 页00:00', '3第 3 页00:20'])
  choose('按这次用时自动放映')
  // The second page was shown for 0.3 s: no more than `LEAFED`, so it gets no `autoSec`, though
  // its `rehearseSec` is rounded to 0.
  expect(seconds()).toEqual([40, undefined, 20])
  expect(LESSON.slides.map(({ rehearseSec }) => rehearseSec)).toEqual([40, 0, 20])
  key('Escape')
  // One undo takes back the seconds of all pages, as `takeTimes` pushes a single step for them;
  // the redo below brings them back for auto play.
  undo()
  expect(seconds()).toEqual([undefined, undefined, undefined])
  key('y', { ctrlKey: true })

  press(document.querySelector('[data-tab="anim"]')!)
  press('pptAutoPlay')
  lessonApply(0)
  // Auto play is only looked at by the tick of a class, so time that passes while preparing turns
  // nothing.
  wait(100)
  lessonStartTeach()
  expect($('teachClock').textContent).toBe('00:00')
  wait(39)
  expect([LESSON.cur, slideObjects().length]).toEqual([0, 3])
  expect(document.querySelectorAll('#decoObjects [data-obj]')).toHaveLength(3)
  wait(2)
  expect(LESSON.cur).toBe(1)
  wait(100)
  expect([LESSON.cur, $('teachClock').textContent]).toEqual([1, '02:21'])
  // While the screen is off, or a window covers the page, nobody sees it.
  for (const [cover, back] of ['bb', ['?', 'Enter']]) {
    lessonApply(0)
    wait(5)
    key(cover)
    wait(60)
    key(back)
    // Each tick under a cover begins the step anew, so the 5 s seen before it are lost and the
    // full 40 s count from here: not over after 39, over after 41.
    wait(39)
    expect(LESSON.cur).toBe(0)
    wait(2)
    expect(LESSON.cur).toBe(1)
  }
  press('pptAutoStop')
  expect([LESSON.autoPlay, LESSON.mode]).toEqual([false, 'teach'])
})

test('auto play leaves what appears the time that it takes, also on a page that is too short for it', () => {
  for (const id of ['A', 'B', 'C']) {
    const place = { x: 0.1, y: 0.1, w: 0.2, h: 0.2 }
    const start = id === 'A' ? 'click' : 'after'
    slideObjects().push({
      id,
      type: 'text',
      text: id,
      ...place,
      anim: { fx: 'fade', dur: 2, start },
    })
  }
  const drawn = () => document.querySelectorAll('#decoObjects [data-obj]').length
  const [page] = LESSON.slides
  LESSON.autoPlay = true
  // Of 8 s the three texts take 6: one is left before them, and one after.
  for (const [seconds, before, after] of [
    [8, 1, 7],
    [3, 0, 6],
  ]) {
    page.autoSec = seconds
    lessonApply(0)
    lessonStartTeach()
    // With 3 s nothing is left to divide, so A comes at the first tick and the page stays the 6 s
    // that the chain takes.
    wait(before + 0.2)
    expect([LESSON.cur, drawn()]).toEqual([0, 1])
    wait(after - 0.5)
    expect([LESSON.cur, drawn()]).toEqual([0, 3])
    wait(0.5)
    expect(LESSON.cur).toBe(1)
    lessonEndTeach()
  }
})

test('seconds of a page are read as they are meant, each as an undo step', () => {
  press(document.querySelector('[data-tab="anim"]')!)
  const typed = [
    ['1', 2],
    ['2.6', 3],
    ['５', 5],
    ['-3', 0],
    ['20', 20],
    ['', 0],
  ] as const
  for (const [text, stored] of typed) {
    enter('pptAutoSec', text)
    expect([text, seconds()[0]]).toEqual([text, stored])
  }
  // The first undo brings back 20, the second the 0 that `-3` had stored.
  undo()
  undo()
  expect(seconds()[0]).toBe(0)
})

test('a rehearsal that did not begin, or lasted no second, has no summary', () => {
  press(document.querySelector('[data-tab="show"]')!)
  press('ptRehBtn')
  wait(0.5)
  lessonEndTeach()
  expect([$('rehSummary'), $('rehearseBar').hidden]).toEqual([null, true])
  LESSON.slides = []
  press('ptRehBtn')
  expect($('rehearseBar').hidden).toBe(true)
  expect($('toast').textContent).toContain('还没有课堂页')
})
