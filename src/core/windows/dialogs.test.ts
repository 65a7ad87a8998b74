/*
 * Drives dialogs and popups by keys and presses, and checks where the focus goes, who hears a key
 * and what each promise answers. A promise is awaited only after the key or press that settles it,
 * since its dialog stays open until then. The tests share one document, so what they open they
 * also close, except in the last one.
 */
import { expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { key, press } from '../../../test/workbench'
import { startSecondPress } from '../input/second-press'
import { h } from '../markup/element'
import { openDialog, tolConfirm, tolPrompt } from './dialogs'
import { closePopup, openPopupBelow } from './popup'

/**
 * Dialogs are appended to the body, so the last match belongs to the one on top.
 */
const button = (text: string) =>
  [...document.querySelectorAll('.dialog .btn')].findLast((other) => other.textContent === text)!

test('Tab leads from a button into the box below it, and back', () => {
  const [one, two] = [h('button', {}, '一'), h('button', {}, '二')]
  const button = h('button', {}, '打开')
  document.body.prepend(button)
  button.focus()
  openPopupBelow(button, h('div', {}, one, two))
  const steps = [false, true].map((shiftKey) => {
    key('Tab', { shiftKey })
    return document.activeElement
  })
  expect(steps).toEqual([one, button])
  closePopup()
  button.remove()
})

test('the dialog on top answers, by the button that has the focus', async () => {
  const heard: string[] = []
  // Bubbling on the window, this hears a key only if neither the mask nor the dialogs' capturing
  // listener has stopped it.
  window.addEventListener('keydown', (event) => heard.push(event.key))

  const lower = tolConfirm('删除全部图层？')
  const upper = tolConfirm('真的？', '删除')
  key('Enter')
  expect(await upper).toBe(true)
  expect(document.querySelectorAll('.dialog')).toHaveLength(1)

  // Focus is back on the OK button of the lower dialog, stop 1 of 2, so Tab wraps to (1 + 1) % 2 =
  // 0, the cancel button.
  key('Tab')
  expect(document.activeElement).toBe(button('取消'))
  key('Enter')
  expect(await lower).toBe(false)
  expect(heard).toEqual([])

  const masked = tolConfirm()
  press({ x: 5, y: 5 })
  expect(await masked).toBe(false)
})

test('a line of text is answered as typed', async () => {
  const name = tolPrompt('项目叫什么？', '旧名', '保存项目')
  const field = document.activeElement as HTMLInputElement
  expect(getSelection()?.toString()).toBe('旧名')
  // An empty field still answers '', unlike Escape, which answers null.
  field.value = ''
  press(button('确定'))
  expect(await name).toBe('')

  const given = tolPrompt()
  key('Escape')
  expect(await given).toBeNull()
})

test('a press beside a dialog leaves what was typed there', async () => {
  const name = tolPrompt('项目叫什么？')
  // Typing fires input events, after which a press beside the box no longer cancels; setting
  // `value` would fire none.
  await userEvent.type(document.activeElement!, '第三课')
  press({ x: 5, y: 5 })
  press(button('确定'))
  expect(await name).toBe('第三课')
})

test('Tab selects what the next field holds', async () => {
  const [rows, cols] = ['3', '4'].map((value) => h('input', { type: 'text', value }))
  const close = openDialog(h('div', { class: 'dialog' }, rows, cols), { cancel: () => {} }, rows)
  await userEvent.tab()
  expect([document.activeElement, cols.selectionStart, cols.selectionEnd]).toEqual([cols, 0, 1])
  close()
})

test('a dialog leaves keys to what it holds, and its ground closes it only where that is wanted', () => {
  const told: string[] = []
  const tell = (what: string) => () => told.push(what)
  const text = h('textarea')
  const stage = h('div', {
    tabindex: 0,
    onkeydown(event: KeyboardEvent) {
      told.push(`stage ${event.key}`)
      if (event.key === 'Enter') event.preventDefault()
    },
  })
  // Without `besideCancels` the press on the mask below tells nothing.
  const ways = { confirm: tell('confirm'), cancel: tell('cancel') }
  const close = openDialog(h('div', { class: 'dialog' }, text, stage), ways)
  text.focus()
  key('Enter')
  stage.focus()
  key('ArrowRight')
  key('Enter')
  press({ x: 5, y: 5 })
  expect(told).toEqual(['stage ArrowRight', 'stage Enter'])
  stage.blur()
  key('Enter')
  // `cancel` closes nothing here, so the dialog listens for Escape anew and the second one cancels
  // too.
  key('Escape')
  key('Escape')
  expect(told.slice(2)).toEqual(['confirm', 'cancel', 'cancel'])
  close()
})

test('a double press on the button that opens a dialog leaves it open, to be typed in', async () => {
  startSecondPress()
  // Opened only to learn where its OK button lies: with the opener put there, the second half of
  // the double press falls on that button of the new dialog.
  tolPrompt()
  const { x, y } = button('确定').getBoundingClientRect()
  key('Escape')
  const opener = h('button', { onclick: () => tolPrompt() }, '改名')
  opener.style.cssText = `position: fixed; left: ${x}px; top: ${y}px`
  document.body.append(opener)
  await userEvent.dblClick(opener)
  expect(document.querySelectorAll('.dialog')).toHaveLength(1)
  expect(document.activeElement).toBe(document.querySelector('.dialog input'))
})
