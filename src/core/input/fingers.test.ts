import { afterEach, beforeAll, beforeEach, expect, test } from 'vitest'
import { finger } from '../../../test/workbench'
import { h } from '../markup/element'
import { startFingerPresses } from './finger-presses'
import { startFingerSliders } from './finger-sliders'
import { startFingers } from './fingers'
import { startSecondPress } from './second-press'

let heard: string[] = []
const hear = ({ type, target }: Event) => heard.push(`${type} ${(target as HTMLElement).id}`)

const place = (top: number) => ({
  style: `position:fixed;left:0;top:${top}px;width:100px;height:40px`,
})
const next = h('button', { id: 'next', 'data-repeats': true, ...place(0) })
const add = h('button', { id: 'add', ...place(50) })
const off = h('button', { id: 'off', disabled: true, ...place(100) })
const box = h('input', { type: 'checkbox' })
const tick = h('label', { id: 'tick', ...place(150) }, box)
const slider = h('input', { id: 'slider', type: 'range', value: 40, ...place(200) })

/** Where nothing but the page is. */
const beside = { x: 300, y: 100 }

beforeAll(() => {
  document.body.replaceChildren(next, add, off, tick, slider)
  startFingers()
  startFingerSliders()
  startFingerPresses()
  startSecondPress()
  for (const button of [next, add, off]) button.addEventListener('click', hear)
  for (const type of ['input', 'change']) slider.addEventListener(type, hear)
})
beforeEach(() => {
  heard = []
})
afterEach(() => finger('pointerup', 1, beside))

function tap(button: Element) {
  finger('pointerdown', 2, button)
  finger('pointerup', 2, button)
}

test('while one finger rests, buttons answer another one, each press once', () => {
  finger('pointerdown', 1, beside)
  for (const button of [next, next, add, add, off, tick]) tap(button)
  expect(heard).toEqual(['click next', 'click next', 'click add'])
  expect(box.checked).toBe(true)
})

test('a press counts where the finger is lifted, also when another one came meanwhile', () => {
  finger('pointerdown', 1, next)
  finger('pointerdown', 2, add)
  finger('pointerup', 2, next)
  finger('pointerup', 1, next)
  expect(heard).toEqual(['click next'])
})

test('the browser tells the press of a lone finger; one that was given up is none', () => {
  finger('pointerdown', 1, next)
  finger('pointerup', 1, next)
  finger('pointerdown', 1, beside)
  finger('pointerdown', 2, next)
  finger('pointercancel', 2, next)
  finger('pointerup', 2, next)
  expect(heard).toEqual([])
})

/** The browser sets a slider at the touch, whatever becomes of it. */
function touch(value: string) {
  finger('pointerdown', 1, slider)
  slider.value = value
  slider.dispatchEvent(new Event('input', { bubbles: true }))
}

test('a slider under a finger that scrolls keeps its value, and nobody hears of another', async () => {
  touch('70')
  finger('pointercancel', 1, slider)
  slider.dispatchEvent(new Event('touchend', { bubbles: true }))
  slider.dispatchEvent(new Event('change', { bubbles: true }))
  expect([slider.value, heard]).toEqual(['40', []])
  await new Promise((resolve) => setTimeout(resolve))

  touch('70')
  expect(heard).toEqual([])
  finger('pointerup', 1, slider)
  expect([slider.value, heard]).toEqual(['70', ['input slider']])
  touch('30')
  finger('pointermove', 1, { x: 80, y: 220 })
  expect(heard).toEqual(['input slider', 'input slider'])
})
