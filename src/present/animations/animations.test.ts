/*
 * Drives the animations of a page through a real workbench: texts are put on a fresh slide, then
 * keys, buttons and commands act on them. Results are read from the letters drawn on the page,
 * from the times that `previewOf` gives and from the rows of the pane. One workbench serves all
 * tests, so a test that opens the pane has to close it again. Timeouts are fake, which lets starts
 * in class be checked to the millisecond.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { enter, key, openWorkbench, press, undo } from '../../../test/workbench'
import { runCommand } from '../../core/joints/commands'
import { $ } from '../../core/markup/element'
import { lessonEndTeach, lessonStartTeach } from '../../lesson/deck/modes'
import { addSlide, lessonApply } from '../../lesson/deck/pages'
import { renderObjects } from '../../lesson/page/draw-objects'
import { duplicateObjects } from '../../lesson/page/edit-objects'
import { shownAt } from '../../lesson/page/object-box'
import { lessonSel, selectObjects } from '../../lesson/page/selection'
import type { TextObject } from '../../lesson/records/objects'
import { LESSON, slideObjects } from '../../lesson/records/state'
import type { Animation } from './effects'
import { playEntrance, previewOf } from './entrances'

beforeAll(openWorkbench)
beforeEach(() => {
  // Only timeouts stand still. Animation frames go on for real, so what is redrawn on a frame has
  // to be polled for.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  addSlide()
})
afterEach(() => {
  // Teaching ends while the timers are still the fake ones it ran with.
  lessonEndTeach()
  vi.useRealTimers()
})

/**
 * Carries on from test to test and wraps below 0.9, so that a text 0.1 high ends within the page
 * and the next one lies beneath it.
 */
let place = 0

function addText(id: string, anim?: Animation): TextObject {
  place = (place + 0.1) % 0.9
  const object: TextObject = { id, type: 'text', text: id, x: 0.1, y: place, w: 0.2, h: 0.1 }
  // Assigning undefined adds nothing, so a text without an animation gets no `anim` field at all.
  slideObjects().push(Object.assign(object, anim && { anim }))
  return object
}

/** Letters of the objects that are on the page. */
function shown(): string {
  // Draws at once instead of waiting for a frame, so the letters tell the state of this moment, in
  // the order of the page.
  renderObjects()
  const drawn = [...document.querySelectorAll<SVGElement>('#decoObjects [data-obj]')]
  return drawn.map((element) => element.dataset.obj).join('')
}

const fx = 'fade'

/**
 * Two presses. The first begins A and B at 0, C at 1000 when the longer A is done, and D at 1000 +
 * 750 = 1750, and is over at 2750. E has no start, which counts as a click, so it opens the second
 * press, with F beside it; both take the default 600 ms.
 */
function addSequence() {
  addText('t')
  addText('A', { fx, start: 'click', dur: 1 })
  addText('B', { fx, start: 'with', dur: 0.5 })
  addText('C', { fx, start: 'after', dur: 0.75 })
  addText('D', { fx, start: 'after', dur: 1 })
  addText('E', { fx })
  addText('F', { fx, start: 'with' })
}

test('objects appear in their turn, and not before it, whatever road led to the page', () => {
  addSequence()
  // Taken before the next slide is added, which comes right after this one and becomes the current
  // page.
  const [page, last] = [LESSON.cur, LESSON.cur + 1]
  addSlide()
  lessonApply(page)
  lessonStartTeach()
  expect(shown()).toBe('t')
  const [waiting] = slideObjects().slice(1)
  // The middle of A, half its width and height from its corner, on a page of 960 by 540. What
  // still waits can't be hit there either.
  expect(shownAt((waiting.x + 0.1) * 960, (waiting.y + 0.05) * 540)).toBeUndefined()

  key('ArrowRight')
  expect(shown()).toBe('tAB')
  // A takes 1000 ms and B only 500: C waits for the longer of the two, to the last millisecond.
  vi.advanceTimersByTime(999)
  expect(shown()).toBe('tAB')
  vi.advanceTimersByTime(1)
  expect(shown()).toBe('tABC')
  vi.advanceTimersByTime(750)
  expect(shown()).toBe('tABCD')
  press('teachNext')
  expect([LESSON.cur, shown()]).toEqual([page, 'tABCDEF'])
  key('PageDown')
  expect(LESSON.cur).toBe(last)

  lessonApply(page)
  expect(shown()).toBe('t')
  // Begins the sequence and leaves with C and D still to come. Their timeouts must not show
  // anything on a page that is entered anew, which starts again from `t`.
  key(' ')
  lessonApply(last)
  vi.runAllTimers()
  lessonApply(page)
  expect(shown()).toBe('t')
  lessonEndTeach()
  expect(shown()).toBe('tABCDEF')
})

test('a press in the middle of a sequence first shows what is left of it', () => {
  addSequence()
  lessonStartTeach()
  key('PageDown')
  // No time passes between the presses, so C and D are still due. This press brings them in and
  // begins E and F as well.
  key('PageDown')
  expect(shown()).toBe('tABCDEF')
})

test('"下一页" plays what waits on the last page, and is grey after that', () => {
  addText('A', { fx })
  lessonStartTeach()
  const isOver = () => $<HTMLButtonElement>('teachNext').disabled
  expect(isOver()).toBe(false)
  // A step back waits for nothing.
  const page = LESSON.cur
  key('ArrowLeft')
  expect(LESSON.cur).toBe(page - 1)
  lessonApply(page)
  press('teachNext')
  expect([shown(), isOver()]).toEqual(['A', true])
})

test('a press that would show nothing goes on to the next', () => {
  addText('A', { fx }).hideInTeach = true
  // B is the only one that can be seen in class: A's press is passed over, and C leaves nothing to
  // wait for, so the button is grey after one press.
  addText('B', { fx })
  addText('C', { fx }).hidden = true
  lessonStartTeach()
  key('ArrowRight')
  expect([shown(), $<HTMLButtonElement>('teachNext').disabled]).toEqual(['B', true])
})

test('an effect goes to all that is selected, as one step: the others come with the first', () => {
  const objects = [addText('A'), addText('B'), addText('C')]
  const animations = () => slideObjects().map(({ anim }) => anim)
  press(document.querySelector('[data-tab="anim"]')!)
  // Selected in reverse on purpose: the order on the page decides which object is the first, not
  // the order of selection.
  selectObjects([objects[1], objects[0]])
  press(document.querySelector('[data-act="anim-fly"]')!)
  const own = { fx: 'fly', dur: 0.5 }
  const both = [{ ...own, start: 'click' }, { ...own, start: 'click' }, undefined]
  expect(animations()).toMatchObject(both)
  enter('animStart', 'after')
  enter('animDur', '2')
  expect(animations()[0]).toMatchObject({ fx: 'fly', start: 'after', dur: 2 })
  undo()
  undo()
  expect(animations()).toMatchObject(both)
  undo()
  expect(animations()).toEqual([undefined, undefined, undefined])
  // One that had an effect keeps its turn.
  slideObjects()[1].anim = { fx, start: 'after' }
  selectObjects(slideObjects())
  press(document.querySelector('[data-act="anim-fly"]')!)
  expect(animations().map((anim) => `${anim?.fx} ${anim?.start}`)).toEqual([
    'fly click',
    'fly after',
    'fly click',
  ])
  // One that gets another start goes its own way.
  const times = () => previewOf(slideObjects()).map(({ object, at }) => `${object.id}${at}`)
  // A and C were joined by the new effect and begin at 0; B kept its `after` and follows when
  // their 500 ms are over.
  expect(times()).toEqual(['A0', 'C0', 'B500'])
  selectObjects([slideObjects()[2]])
  enter('animStart', 'after')
  // Alone in its change, C loses the set it shared with A. It now comes last, after B has taken
  // 500 to 1000.
  expect(times()).toEqual(['A0', 'B500', 'C1000'])
})

test('a group, and what got its effect at once, appears together, whatever lies between', () => {
  const objects = ['Q', 'A', 'R'].map((id) => addText(id, id === 'Q' ? { fx, dur: 1 } : undefined))
  selectObjects(objects.slice(1))
  press(document.querySelector('[data-act="anim-fade"]')!)
  enter('animStart', 'after')
  duplicateObjects(objects.slice(1))
  const [one, two] = slideObjects().slice(3)
  Object.assign(one, { id: 'C' })
  Object.assign(two, { id: 'D' })
  // `addText` has already pushed N to the end, so it is there twice until the `pop` below. The
  // page then reads Q, A, N, R, C, D, with N between two that belong together.
  slideObjects().splice(2, 0, addText('N', { fx }))
  slideObjects().pop()
  const times = () => previewOf(slideObjects()).map(({ object, at }) => `${object.id}${at}`)
  // A and R follow Q's 1000 ms and take 500. N waits for a press, which the preview places at
  // 1500, and takes the default 600, so the copies come at 2100. They have a set of their own, or
  // they would appear with A and R.
  const together = ['Q0', 'A1000', 'R1000', 'N1500', 'C2100', 'D2100']
  expect(times()).toEqual(together)
  runCommand('animPane')
  const starts = [...$('animList').querySelectorAll('small')].map(({ textContent }) => textContent)
  const [click, after, along] = ['单击时', '上一动画之后', '与上一动画同时']
  expect(starts.map((start) => start.split(' · ')[1])).toEqual([
    ...[click, after, along],
    ...[click, after, along],
  ])
  runCommand('animPane')
  // Swaps the shared set for a group. As both start with `after`, neither has a press of its own,
  // and the group alone holds them together.
  for (const object of objects.slice(1)) {
    object.gid = 'g'
    delete object.anim!.set
  }
  expect(times()).toEqual(together)
  lessonStartTeach()
  key('ArrowRight')
  expect(shown()).toBe('Q')
  vi.advanceTimersByTime(1000)
  expect(shown()).toBe('QAR')
  key('ArrowRight')
  expect(shown()).toBe('QANR')
})

test('old groups keep a press for each answer; a group that is made now appears at one', () => {
  const answers = ['A', 'B'].map((id) => addText(id, { fx, start: 'click' }))
  // A group without a set, where each object has its own click: the one case in which group
  // members appear apart.
  for (const answer of answers) answer.gid = 'g'
  const times = () => previewOf(slideObjects()).map(({ at }) => at)
  expect(times()).toEqual([0, 600])
  selectObjects(answers)
  runCommand('objGroup')
  expect(times()).toEqual([0, 0])
  undo()
  expect(times()).toEqual([0, 600])
})

test('a preview plays one press after the other; effects leave the object as it was', () => {
  addSequence()
  renderObjects()
  const entrances = previewOf(slideObjects())
  // C to D as in class; E and F begin at 2750, when the first press has shown all.
  expect(entrances.map(({ at }) => at)).toEqual([0, 0, 1000, 1750, 2750, 2750])
  const group = document.querySelector('[data-obj="C"]')!
  for (const effect of ['fade', 'fly', 'zoom', 'wipe', 'flip']) {
    const object = entrances[2].object
    object.anim!.fx = effect
    const opacity = () => getComputedStyle(group).opacity
    // The delay leaves the effect in its first frame, which is filled backwards, so the object is
    // still unseen when it is checked.
    playEntrance({ object, at: 500 })
    const [animation, ...others] = group.getAnimations()
    expect(others).toEqual([])
    // Wiping hides by clipping and leaves the opacity alone.
    if (effect !== 'wipe') expect(opacity()).toBe('0')
    animation.finish()
    // Nothing is filled forwards, so a finished effect has to leave the object opaque and with its
    // width.
    expect([opacity(), group.getBoundingClientRect().width > 10]).toEqual(['1', true])
  }
})

test('the list of animations tells their order, and leads to their objects', async () => {
  addSequence()
  runCommand('animPane')
  const rows = () => [...document.querySelectorAll<HTMLElement>('#animList .anim-row')]
  const told = ['1A淡入 · 单击时', '2B淡入 · 与上一动画同时', '3C淡入 · 上一动画之后', '4D淡入 · 上一动画之后', '5E淡入 · 单击时', '6F淡入 · 与上一动画同时'] // biome-ignore format: rows
  expect(rows().map(({ textContent }) => textContent)).toEqual(told)
  const chosen = () => ['animStart', 'animDur'].map((id) => $<HTMLSelectElement>(id).value)
  press(rows()[2])
  expect(lessonSel()?.id).toBe('C')
  await expect.poll(chosen).toEqual(['after', '0.75'])
  await expect
    .poll(() =>
      rows()
        .map(({ ariaPressed }) => ariaPressed)
        .join(),
    )
    .toContain('false,true,false')
  // The button beside the second row takes B's animation away, and no other.
  press(rows()[1].nextElementSibling!)
  expect(
    slideObjects()
      .map(({ anim }) => !!anim)
      .join(),
  ).toBe('false,true,false,true,true,true,true')
  runCommand('animPreview')
  expect($('toast').textContent).toBe('预览：5 个动画')
  runCommand('animClear')
  await expect.poll(() => [rows().length, $('animEmpty').hidden]).toEqual([0, false])
  runCommand('animPane')
})
