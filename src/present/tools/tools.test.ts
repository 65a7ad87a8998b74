/*
 * Plays classes in a workbench that is opened once, and checks pen, laser, black screen, typed
 * keys and menus by what comes of them: pixels on the ink canvas, the page turned to, the map's
 * view, the windows left open. The tests share one lesson. Each begins by adding a page and
 * finishes by ending the class, which drops the ink and the held tool. Pages pile up from test to
 * test, so a test reads the number of its own page from `LESSON.cur`. Timeouts are faked where a
 * rest or a wait matters.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import {
  choose,
  drag,
  isOnTop,
  key,
  onPage,
  openWorkbench,
  press,
  redo,
  rightPress,
  undo,
} from '../../../test/workbench'
import { runCommand } from '../../core/joints/commands'
import { $ } from '../../core/markup/element'
import { S } from '../../core/state/state'
import { lessonEndTeach, lessonStartTeach } from '../../lesson/deck/modes'
import { addSlide, lessonApply } from '../../lesson/deck/pages'
import { addObject } from '../../lesson/page/edit-objects'
import type { TextObject } from '../../lesson/records/objects'
import { pageToScreen } from '../../lesson/records/page-scale'
import { LESSON } from '../../lesson/records/state'

beforeAll(openWorkbench)
beforeEach(() => addSlide())
// This runs after a failed test as well, so neither a class nor faked timers reach the next one.
afterEach(() => {
  lessonEndTeach()
  vi.useRealTimers()
})

/** Sends what a finger on a board does at a place of the page, in page pixels. */
function finger(type: string, x: number, y: number, pointerId = 5) {
  const [clientX, clientY] = pageToScreen(x, y)
  // The event goes to whatever lies on top at that place, as a real touch would. `isPrimary` isn't
  // given and so is false: a second finger doesn't clear those that rest already.
  const target = document.elementFromPoint(clientX, clientY)!
  const details = { pointerId, pointerType: 'touch', clientX, clientY }
  target.dispatchEvent(new PointerEvent(type, { bubbles: true, cancelable: true, ...details }))
}

/** Whether something is written at a place of the page, in page pixels. */
function isInked(x: number, y: number): boolean {
  const canvas = $<HTMLCanvasElement>('teachInk')
  // A page is 960 page pixels wide. On a canvas of 1920 the scale is 2, and x = 300 is read at
  // 600. A page without ink has a canvas of width 0, where there is nothing to read.
  const scale = canvas.width / 960
  if (!scale) return false
  const { data } = canvas.getContext('2d')!.getImageData(x * scale, y * scale, 1, 1)
  // The fourth byte is the opacity, from 0 to 255; the faint edge of a stroke doesn't count.
  return data[3] > 100
}

const link = (text: string): TextObject => {
  // From 0.2 to 0.6 of the width is x = 192 to 576, so presses at 300 and 400 can land on the
  // link.
  const place = { x: 0.2, y: 0.2, w: 0.4, h: 0.2 }
  return addObject({ id: text, type: 'text', text, link: '#1', ...place })
}

test('with the pen, slow strokes, dots and rests over a link and a map write and do nothing else', () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  link('去第 1 页')
  const page = LESSON.cur
  lessonStartTeach()
  press('teachPen')
  // A copy, so that a later change to `S.view` itself would show in the comparison.
  const view = { ...S.view }
  for (const type of ['pointerdown', 'pointerup', 'click']) finger(type, 300, 150)
  finger('pointerdown', 400, 160)
  // The finger rests for 900 ms and the browser's request for a menu follows; neither may keep the
  // stroke from being written.
  vi.advanceTimersByTime(900)
  finger('contextmenu', 400, 160)
  for (const x of [500, 700, 900]) finger('pointermove', x, 300)
  finger('pointerup', 900, 300)
  // The finger is up by now. If it still wrote, the line down to y = 500 would cross (900, 400),
  // which has to stay blank.
  finger('pointermove', 900, 500)
  const places: [number, number][] = [
    [300, 150],
    [400, 160],
    [800, 300],
  ]
  const inked = () => places.map(([x, y]) => isInked(x, y))
  expect([LESSON.cur, document.querySelector('.menu'), S.view]).toEqual([page, null, view])
  expect([...inked(), isInked(900, 400)]).toEqual([true, true, true, false])

  lessonApply(0)
  expect(inked()).toEqual([false, false, false])
  lessonApply(page)
  // On a smaller page the same places must still be inked, as strokes are kept in page pixels.
  $('pageWrap').style.width = '800px'
  $('pageWrap').style.height = '450px'
  // With Ctrl the key isn't one of the class tools, so the ink stays; the plain C below wipes it.
  key('c', { ctrlKey: true })
  lessonApply(page)
  expect(inked()).toEqual([true, true, true])
  key('c')
  expect(inked()).toEqual([false, false, false])
  // With the pen put away, the tap that wrote a dot before follows the link to page 0.
  key('Escape')
  for (const type of ['pointerdown', 'pointerup']) finger(type, 300, 150)
  expect(LESSON.cur).toBe(0)
})

test('beside a palm that lies on the page, a finger writes; the palm leaves no dot', () => {
  lessonStartTeach()
  press('teachPen')
  finger('pointerdown', 200, 400, 1)
  // Three pixels are too short a way for writing to begin, so the palm still rests.
  finger('pointermove', 203, 400, 1)
  for (const y of [100, 200]) {
    finger('pointerdown', 600, y, 2)
    finger('pointermove', 700, y, 2)
    // While finger 2 writes, the palm's start is moved along with it. Otherwise its 100 pixels
    // would count as a stroke once finger 2 is lifted.
    finger('pointermove', 300, 400, 1)
    finger('pointermove', 800, y, 2)
    finger('pointerup', 800, y, 2)
  }
  // A finger that was passed by another leaves no dot when lifted.
  finger('pointerup', 300, 400, 1)
  // The ink at 610 shows that the stroke begins where the finger came down, not where its movement
  // was first noticed.
  const places: [number, number][] = [
    [610, 100],
    [790, 200],
    [200, 400],
    [300, 400],
  ]
  expect(places.map(([x, y]) => isInked(x, y))).toEqual([true, true, false, false])
})

test('Escape puts away one thing at a time; with the screen off no key does anything else', () => {
  link('一').anim = { fx: 'fade' }
  lessonStartTeach()
  key('p')
  key('b')
  const state = () => [$('teachVeil').hidden, $('teachPen').ariaPressed, LESSON.mode]
  expect(state()).toEqual([false, 'true', 'teach'])
  expect([isOnTop($('teachNext')), isOnTop($('pageWrap'))]).toEqual([true, false])
  // The arrow only brings the page back. Had it also acted, the text with the fade would be on the
  // page.
  key('ArrowRight')
  expect([$('teachVeil').hidden, document.querySelector('[data-obj="一"]')]).toEqual([true, null])
  runCommand('tTimer')
  key('w')
  // Keys with Alt are turned down before the screen is looked at, so it stays white.
  key('Alt', { altKey: true })
  expect(state()[0]).toBe(false)
  // The three presses put away the screen, the pen and the timer, in that order, though the timer
  // was opened after the pen was taken.
  key('Escape')
  expect([...state(), $('tTimerPanel').checkVisibility()]).toEqual([true, 'true', 'teach', true])
  key('Escape')
  expect([...state(), $('tTimerPanel').checkVisibility()]).toEqual([true, 'false', 'teach', true])
  key('Escape')
  expect($('tTimerPanel').checkVisibility()).toBe(false)
  // T chooses the text tool only once the tools are opened in class. Escape then gives up the tool
  // first, and the class only at a later press.
  key('t')
  expect(S.tool).toBe('pan')
  press('teachTools')
  key('t')
  expect(S.tool).toBe('text')
  key('Escape')
  expect([S.tool, LESSON.mode]).toEqual(['pan', 'teach'])
  press('teachTools')
  key('Escape')
  expect(LESSON.mode).toBe('prep')
})

test('in class undo takes back ink stroke by stroke, and nothing from before', () => {
  const page = LESSON.cur
  link('备课时写的')
  lessonStartTeach()
  key('p')
  const write = (y: number) => drag([onPage(600, y), onPage(700, y)])
  write(100)
  write(200)
  const inked = () => [isInked(650, 100), isInked(650, 200)]
  // Wiping is a step of its own, so there are three to take back: two strokes and the wipe.
  key('c')
  lessonApply(0)
  // The first undo also turns back from page 0 to the page that was wiped. The next two take the
  // strokes, last one first, and the fourth finds nothing, though the text was added before the
  // class.
  const seen = [1, 2, 3, 4].map(() => {
    undo()
    return inked()
  })
  expect(seen).toEqual([[true, true], [true, false], ...Array(2).fill([false, false])])
  expect([LESSON.cur, LESSON.slides[page].deco.length]).toEqual([page, 1])
  expect($('toast').textContent).toBe('没有可撤销的操作')
  redo()
  expect(inked()).toEqual([true, false])
  // After the class the steps from before it can be undone again, here the adding of the text.
  lessonEndTeach()
  undo()
  expect(LESSON.slides[page].deco).toEqual([])
})

test('with the light a finger only points, while the mouse follows links and moves the map', () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  link('去第 1 页')
  const page = LESSON.cur
  lessonStartTeach()
  press('teachLaser')
  const view = { ...S.view }
  const seen = () => [LESSON.cur, document.querySelector('.menu'), { ...S.view }]
  for (const type of ['pointerdown', 'pointerup', 'click']) finger(type, 300, 150)
  finger('pointerdown', 500, 300)
  vi.advanceTimersByTime(900)
  finger('contextmenu', 500, 300)
  finger('pointermove', 700, 400)
  const { x, y } = onPage(700, 400)
  const dot = $('teachDot').getBoundingClientRect()
  // The pointer is expected 7 pixels in from the dot's upper left corner, both ways.
  expect([dot.x + 7 - x, dot.y + 7 - y].map(Math.round)).toEqual([0, 0])
  finger('pointerup', 700, 400)
  expect(seen()).toEqual([page, null, view])
  // The laser takes presses only while `isByFinger()` holds. After this move of a mouse, drags
  // move the map and presses follow links again.
  window.dispatchEvent(new PointerEvent('pointermove', { pointerType: 'mouse' }))
  drag([onPage(500, 300), onPage(700, 400)])
  expect(S.view).not.toEqual(view)
  press(onPage(300, 150))
  expect(LESSON.cur).toBe(0)
})

test('while a finger writes, one that rests on the bar has the menu, which takes a stroke back', () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  lessonStartTeach()
  press('teachPen')
  for (const y of [100, 200]) drag([onPage(600, y), onPage(700, y)])
  const down = { bubbles: true, cancelable: true, pointerType: 'touch', pointerId: 5 }
  $('teachPen').dispatchEvent(new PointerEvent('pointerdown', down))
  vi.advanceTimersByTime(700)
  // The menu's undo takes back the later stroke, at y = 200, and leaves the one at y = 100.
  choose('撤回上一步操作')
  expect([isInked(650, 100), isInked(650, 200)]).toEqual([true, false])
})

test('a black screen covers links, and the right button has the menu after a drag with the pen, too', () => {
  link('去第 1 页')
  const page = LESSON.cur
  lessonStartTeach()
  key('b')
  press(onPage(300, 150))
  expect([LESSON.cur, $('teachVeil').hidden]).toEqual([page, false])
  // With the screen off, B does what other keys do: it brings the page back and doesn't lay a new
  // screen.
  key('b')
  const [from, to] = [onPage(700, 400), onPage(800, 450)]
  drag([from, to], { button: 2 })
  const isMenuOpen = () => {
    const details = { bubbles: true, cancelable: true, pointerType: 'mouse', button: 2 }
    const place = { clientX: to.x, clientY: to.y }
    const target = document.elementFromPoint(to.x, to.y)!
    target.dispatchEvent(new PointerEvent('contextmenu', { ...details, ...place }))
    return !!document.querySelector('.menu')
  }
  // Without the pen, a drag with the right button isn't followed by a menu. With the pen, that
  // button writes nothing and the menu comes.
  expect(isMenuOpen()).toBe(false)
  key('p')
  press(to, { button: 2 })
  expect(isMenuOpen()).toBe(true)
  key('Escape')
})

test('B makes the screen black and W white, until the next key', () => {
  lessonStartTeach()
  // The first W only lifts the black screen, and the second lays the white one. X has no action of
  // its own, yet it brings the page back.
  const screens = ['b', 'w', 'w', 'x'].map((name) => {
    key(name)
    const { hidden, style } = $('teachVeil')
    return hidden ? '' : style.background
  })
  expect(screens).toEqual(['black', '', 'white', ''])
})

test('P goes through the colours of the pen; light and pen take turns', () => {
  lessonStartTeach()
  const colour = () => $('teachPen').style.getPropertyValue('--pen')
  const seen = [...'pppp'].map((name) => {
    key(name)
    return $('teachPen').ariaPressed === 'true' && colour()
  })
  // The first P takes the pen in red, the next two change its colour, and the fourth comes round
  // to red and puts it away.
  expect(seen).toEqual(['#e53935', '#1e63d8', '#14181f', false])
  key('p')
  press('teachLaser')
  expect([$('teachPen').ariaPressed, $('teachLaser').ariaPressed]).toEqual(['false', 'true'])
})

test('a typed number turns to that page, with Enter at once, and hidden pages are not left out', () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  while (LESSON.slides.length < 12) addSlide()
  LESSON.slides[1].hidden = true
  lessonApply(0)
  lessonStartTeach()
  press('teachNext')
  expect(LESSON.cur).toBe(2)
  key('ArrowLeft')
  expect(LESSON.cur).toBe(0)
  // The digits are joined to 12, and 1200 ms after the last one the class turns to index 11.
  for (const digit of '12') key(digit)
  vi.advanceTimersByTime(1200)
  expect(LESSON.cur).toBe(11)
  // Number 2 is the hidden page: the arrows pass over it, but its number still leads there.
  for (const name of ['2', 'Enter']) key(name)
  expect(LESSON.cur).toBe(1)
  // There is no page 99, so the class stays where it is.
  for (const name of ['9', '9', 'Enter']) key(name)
  expect(LESSON.cur).toBe(1)
  key('End')
  expect(LESSON.cur).toBe(LESSON.slides.length - 1)
  key('Home')
  expect(LESSON.cur).toBe(0)
  key('9')
  // Turning the page another way forgets the 9, so nothing happens when its time is up.
  lessonApply(3)
  vi.advanceTimersByTime(1200)
  expect(LESSON.cur).toBe(3)
  LESSON.slides[1].hidden = false
  // After the last page that is seen there is none.
  LESSON.slides.at(-1)!.hidden = true
  const last = LESSON.slides.length - 2
  lessonApply(last)
  key('ArrowRight')
  expect([LESSON.cur, $<HTMLButtonElement>('teachNext').disabled]).toEqual([last, true])
  // The lesson is shared, so the page is shown again for the tests that follow.
  LESSON.slides.at(-1)!.hidden = false
})

test('the menu of the class turns pages, and ends it', () => {
  // Two turns forward from page 0 need at least three pages.
  addSlide()
  lessonApply(0)
  lessonStartTeach()
  const seen = ['下一页', '下一页', '上一页', '退出授课'].map((entry) => {
    rightPress(onPage(480, 270))
    choose(entry)
    return `${LESSON.cur} ${LESSON.mode}`
  })
  expect(seen).toEqual(['1 teach', '2 teach', '1 teach', '1 prep'])
})

test('a finger that rests opens the menu of the class, and never that of the browser', () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  lessonStartTeach()
  finger('pointerdown', 480, 200)
  vi.advanceTimersByTime(700)
  finger('pointerup', 480, 200)
  for (const place of [document.querySelector('.menu')!, $('teachNext'), $('desk')]) {
    const ask = new PointerEvent('contextmenu', { bubbles: true, cancelable: true })
    // `dispatchEvent` returns false when a handler has prevented the default, which here is the
    // browser's own menu.
    expect(place.dispatchEvent(ask)).toBe(false)
  }
})

test('with the pen, a mouse still has the menu, also where systems ask for it before the release', () => {
  lessonStartTeach()
  press('teachPen')
  const { x: clientX, y: clientY } = onPage(700, 400)
  const place = { bubbles: true, cancelable: true, clientX, clientY }
  const send = (type: string, buttons: number) => {
    const details = { ...place, pointerType: 'mouse', button: 2, buttons }
    document.elementFromPoint(clientX, clientY)!.dispatchEvent(new PointerEvent(type, details))
    return !!document.querySelector('.menu')
  }
  // The calls run in order. The request that comes while the button is down opens nothing; the
  // menu comes with the release.
  const seen = [send('pointerdown', 2), send('contextmenu', 2), send('pointerup', 0)]
  expect(seen).toEqual([false, false, true])
})
