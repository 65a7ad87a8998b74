/*
 * Plays fingers with made-up pointer events and compares what buttons, a slider and a list answer,
 * noted in `heard`, with what is expected. Time is artificial: `pass` moves the event time stamps
 * and the faked `setTimeout` together, so a delay ends only when a test lets it. The listeners are
 * installed once and keep their state between tests, which is why `afterEach` lifts finger 1 and
 * runs the timers out.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { finger } from '../../../test/workbench'
import { h } from '../markup/element'
import { openPopup } from '../windows/popup'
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
const list = h('select', { id: 'list', ...place(250) }, h('option', {}, '1'))

/** Where nothing but the page is. */
const beside = { x: 300, y: 100 }

beforeAll(() => {
  document.body.replaceChildren(next, add, off, tick, slider, list)
  // Added before the listeners under test: on the same target and phase the earlier one runs
  // first, so they read the artificial time.
  for (const type of ['pointerdown', 'pointerup', 'scroll'])
    window.addEventListener(type, stamp, true)
  startFingers()
  startFingerSliders()
  startFingerPresses()
  startSecondPress()
  for (const button of [next, add, off]) button.addEventListener('click', hear)
  for (const type of ['input', 'change']) slider.addEventListener(type, hear)
  // The real picker refuses to open without a genuine user gesture, which made-up events are not.
  vi.spyOn(list, 'showPicker').mockImplementation(() => heard.push('list opens'))
})

/** What the clock shows, in ms. */
let now = 0
const stamp = (event: Event) => Object.defineProperty(event, 'timeStamp', { value: now })
/**
 * The clock moves first, so events sent by a timer already carry the new time.
 */
function pass(ms: number) {
  now += ms
  vi.advanceTimersByTime(ms)
}

beforeEach(() => {
  heard = []
  vi.useFakeTimers({ toFake: ['setTimeout'] })
})
afterEach(() => {
  finger('pointerup', 1, beside)
  pass(1000)
  vi.useRealTimers()
})

function tap(button: Element) {
  finger('pointerdown', 2, button)
  finger('pointerup', 2, button)
  pass(1)
}

test('while one finger rests, buttons answer another one, each press once', () => {
  finger('pointerdown', 1, beside)
  // Seven taps leave four entries: `next`, which has `data-repeats`, counts twice, `add` once for
  // its two taps, and the disabled button not at all. The label notes nothing, so its checkbox is
  // read instead.
  for (const button of [next, next, add, add, off, tick, list]) tap(button)
  expect(heard).toEqual(['click next', 'click next', 'click add', 'list opens'])
  expect(box.checked).toBe(true)
})

test('a press counts where the finger is lifted, also when another one came meanwhile', () => {
  finger('pointerdown', 1, next)
  finger('pointerdown', 2, add)
  // Finger 2 came down on `add` and is lifted over `next`, so it presses neither.
  finger('pointerup', 2, next)
  finger('pointerup', 1, next)
  pass(1)
  expect(heard).toEqual(['click next'])
})

test('a finger that rests on a button presses it when it is lifted, unless a menu has opened', () => {
  const open = () => openPopup(h('div'), beside)
  const rest = (opens: { before?: () => void; after?: () => void } = {}) => {
    finger('pointerdown', 1, next)
    pass(600)
    opens.before?.()
    finger('pointerup', 1, next)
    // The menu opens after the release but before any timer has run, and the click must still not
    // come.
    opens.after?.()
    pass(600)
  }
  rest()
  rest({ before: open })
  rest({ after: open })
  expect(heard).toEqual(['click next'])
})

test('a tap while something scrolls on presses what lies elsewhere, and stops what scrolls', () => {
  for (const button of [next, add]) {
    // A scroll event doesn't bubble, but listeners on the window hear it in the capture phase.
    add.dispatchEvent(new Event('scroll'))
    finger('pointerdown', 1, button)
    finger('pointerup', 1, button)
    // It is up to the browser first.
    expect(heard).toEqual(button === next ? [] : ['click next'])
    pass(100)
  }
  expect(heard).toEqual(['click next'])
})

test('a press that was given up is none', () => {
  finger('pointerdown', 1, beside)
  finger('pointerdown', 2, next)
  finger('pointercancel', 2, next)
  finger('pointerup', 2, next)
  pass(1)
  expect(heard).toEqual([])
})

/** The browser sets a slider at the touch, whatever becomes of it. */
function touch(value: string) {
  // The press comes first because it makes the slider code remember the old value and begin to
  // hold back `input`.
  finger('pointerdown', 1, slider)
  slider.value = value
  slider.dispatchEvent(new Event('input', { bubbles: true }))
}

test('a slider under a finger that scrolls keeps its value, and nobody hears of another', () => {
  touch('70')
  finger('pointercancel', 1, slider)
  // The browser goes on setting it.
  slider.value = '80'
  slider.dispatchEvent(new Event('input', { bubbles: true }))
  slider.dispatchEvent(new Event('touchend', { bubbles: true }))
  slider.dispatchEvent(new Event('change', { bubbles: true }))
  expect([slider.value, heard]).toEqual(['40', []])
  // Runs the timer set at `touchend`, which removes the listeners of this press. Otherwise they
  // would still put 40 back at the next touch. Until then they also swallow the late `change`
  // above.
  pass(1)

  touch('70')
  expect(heard).toEqual([])
  // The release ends the holding, and as 70 differs from 40 the slider code sends the one `input`
  // that is heard.
  finger('pointerup', 1, slider)
  expect([slider.value, heard]).toEqual(['70', ['input slider']])
  touch('30')
  // More than 10 pixels sideways, the slack of a finger, settles it as a pull: the value is told
  // while the finger is still down.
  finger('pointermove', 1, { x: 80, y: 220 })
  expect(heard).toEqual(['input slider', 'input slider'])
})
