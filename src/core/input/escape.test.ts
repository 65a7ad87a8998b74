/*
 * Checks the order in which repeated calls of `closeTopmost` close what is open, as recorded in
 * `closed`.
 */
import { expect, test } from 'vitest'
import { h } from '../markup/element'
import { closesOnEscape, closeTopmost } from './escape'

const closed: string[] = []

function open(name: string, level: number, isBrief = false) {
  const style = `position: fixed; z-index: ${level}`
  const element = h('div', { tabindex: 0, style }, name)
  document.body.append(element)
  const close = () => {
    closed.push(name)
    element.remove()
  }
  return { element, forget: closesOnEscape(element, close, isBrief) }
}

function closeAll() {
  closed.length = 0
  while (closeTopmost()) {}
  return closed.join(' ')
}

test('Escape closes one thing after the other: brief ones, then the highest, of these the newest', () => {
  open('menu', 0, true)
  open('old', 5)
  open('new', 5)
  // Removed without `forget`, it is still listed, but `closeTopmost` drops what has left the page,
  // so its `close` never runs.
  open('gone', 9).element.remove()
  open('closed', 9).forget()
  open('low', 1)
  expect(closeAll()).toBe('menu new old low')
})

test('an editor below windows is closed first while it has the keys', () => {
  open('window', 5)
  // The focus outweighs level 1 against 5 only because the editor was also opened last.
  open('editor', 1).element.focus()
  expect(closeAll()).toBe('editor window')
})
