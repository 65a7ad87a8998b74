/*
 * Tries out, in an opened workbench, what changes when a class begins, runs and ends: who gets the
 * keys and presses, and what becomes of tools, profiles and views. The tests share one workbench
 * and one deck, so what a test opens or adds it also puts away. Only the mode and the current page
 * are reset between them.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { cell, load, ridge } from '../../../test/ridge'
import { doublePress, drag, key, onPage, openWorkbench, press } from '../../../test/workbench'
import { runCommand } from '../../core/joints/commands'
import { $, h } from '../../core/markup/element'
import { S } from '../../core/state/state'
import { setView } from '../../mapview/hand/tools'
import { reveal } from '../../mapview/reveal'
import { lessonEndTeach, lessonStartTeach } from '../deck/modes'
import { addSlide, lessonApply } from '../deck/pages'
import { addObject } from '../page/edit-objects'
import { LESSON } from '../records/state'

beforeAll(async () => {
  await openWorkbench()
  // The terrain comes before the pages are added, since a new page takes the map of the one before
  // it.
  await load(ridge())
  addSlide()
  addSlide()
})
// Also ends a class that a failed test left running.
beforeEach(() => {
  lessonEndTeach()
  lessonApply(0)
})

test('keys are for the page after a press on a control; who comes by Tab moves it, but for page keys', () => {
  lessonStartTeach()
  press('teachTools')
  reveal($('baseMode'))
  const value = () => $<HTMLInputElement>('baseOpacity').value
  const before = value()
  press('baseMode')
  key('ArrowRight')
  press('ctFill')
  key(' ')
  expect(LESSON.cur).toBe(2)
  // Tab makes `page-keys.ts` forget the pressed control. The focused slider therefore keeps the
  // arrow and the space, while PageUp still turns from index 2 to 1.
  key('Tab')
  $('baseOpacity').focus()
  for (const name of ['ArrowLeft', ' ']) key(name)
  expect(LESSON.cur).toBe(2)
  key('PageUp')
  expect([LESSON.cur, value()]).toEqual([1, before])
  press('teachTools')
})

test('a double press on a button that goes leaves a link beneath alone', () => {
  addObject({ id: '链接', type: 'text', text: '去第 3 页', link: '#3', x: 0, y: 0, w: 1, h: 1 })
  lessonStartTeach()
  // The middle of a page of 960 × 540. The button lies 20 pixels around it and removes itself at
  // the first click, so the second press falls on the link beneath.
  const { x, y } = onPage(480, 270)
  const look = `position: fixed; z-index: 99; left: ${x - 20}px; top: ${y - 20}px; width: 40px; height: 40px`
  const button = h('button', { style: look, onclick: () => button.remove() })
  document.body.append(button)
  doublePress({ x, y })
  expect([button.isConnected, LESSON.cur]).toEqual([false, 0])
  // Away from the button a single press follows the link, which shows that the link did work and
  // was only spared before.
  press(onPage(200, 100))
  expect(LESSON.cur).toBe(2)
  lessonEndTeach()
  lessonApply(0)
  // The text covers the whole page and would catch the presses of later tests.
  LESSON.slides[0].deco = []
})

test('what is told of a profile is that of the page, also while its chart is closed', () => {
  const told = () => $('pfStat').textContent
  const draw = (from: number, to: number) => {
    key('f')
    drag([cell(from, 50), cell(to, 50)])
    return told()
  }
  const first = draw(60, 140)
  press('pfClose')
  lessonApply(1)
  expect(told()).toBe('尚未绘制剖面线')
  // Another stretch on the second page gives other figures, so finding the first ones again on the
  // first page proves that they belong to it.
  expect(draw(80, 100)).not.toBe(first)
  lessonApply(0)
  expect(told()).toBe(first)
  reveal($('btnPfClear'))
  press('btnPfClear')
  expect(told()).toBe('尚未绘制剖面线')
})

test('a route that was begun in class, and a height that it asked for, are gone afterwards', () => {
  lessonStartTeach()
  press('teachTools')
  key('q')
  press(cell(100, 50))
  expect($('ptBar').checkVisibility()).toBe(true)
  key('r')
  for (const x of [80, 100]) press(cell(x, 50))
  // Taking up the route tool closes the bar for the height, and two points wait. Without this
  // check the route could be missing at the end because it was never begun.
  expect([$('ptBar').checkVisibility(), S.routePend?.pts.length]).toEqual([false, 2])
  press('teachTools')
  lessonEndTeach()
  expect(S.routePend).toBeUndefined()
})

test('a digit right after Enter goes on with the number while preparing, and is for the page in class', () => {
  const typeOn = () => {
    reveal($('ctInterval'))
    $('ctInterval').focus()
    key('Enter')
    key('2')
    return [document.activeElement!.id, S.shown]
  }
  expect(typeOn()).toEqual(['ctInterval', '2d'])
  lessonStartTeach()
  press('teachTools')
  // In class Enter hands the keys to the stage, so the focus has left the field before the digit
  // comes.
  expect(typeOn()[0]).toBe('')
  press('teachTools')
})

test('the atlas is there again after a class, whatever page that began with', () => {
  lessonApply(1)
  // Both rounds start from the page with index 1; from the first page, F5 and Shift+F5 would lead
  // to the same one.
  for (const shiftKey of [false, true]) {
    setView('atlas')
    key('F5', { shiftKey })
    expect([S.shown, LESSON.cur]).toEqual(['2d', shiftKey ? 1 : 0])
    press('teachExit')
    expect(S.shown).toBe('atlas')
    lessonApply(1)
  }
})

test('who asks for another view of the page in the atlas gets that', () => {
  const seen = ['view3d', 'view2d'].map((act) => {
    // Back to the atlas before each command, or the second would start from the 3D view.
    setView('atlas')
    runCommand(act)
    return S.shown
  })
  expect(seen).toEqual(['3d', '2d'])
})
