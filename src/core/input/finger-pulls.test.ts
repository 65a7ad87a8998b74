import { beforeAll, expect, test } from 'vitest'
import { cdp } from 'vitest/browser'
import { h } from '../markup/element'
import { startFingerPulls } from './finger-pulls'

let presses = 0
const button = h('button', { onclick: () => presses++ }, '1')
const list = h('div', { style: 'height:200px;overflow:auto' }, h('p', { style: 'height:2000px' }))
const surface = h('div', { style: 'width:900px;height:600px;touch-action:none' }, list)

beforeAll(() => {
  document.body.replaceChildren(button, surface)
  // As models run it.
  new Function(`(${startFingerPulls})()`)()
})

type Place = [x: number, y: number]

/** A real finger, which the browser feels: it comes down, moves over these places and is lifted. */
async function touch(...way: Place[]) {
  const { left, top } = window.frameElement!.getBoundingClientRect()
  const feel = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...places: Place[]) => {
    const touchPoints = places.map(([x, y]) => ({ x: left + x, y: top + y }))
    return cdp().send('Input.dispatchTouchEvent', { type, touchPoints })
  }
  for (const place of way) await feel(place === way[0] ? 'touchStart' : 'touchMove', place)
  await feel('touchEnd')
}

test('a tap soon after something was pulled quickly presses all the same', async () => {
  await touch([100, 400], [200, 400], [400, 400], [600, 400], [800, 400])
  // In the midst of the scroll that the browser would believe in.
  await new Promise((resolve) => setTimeout(resolve, 300))
  await touch([15, 15])
  await expect.poll(() => presses).toBe(1)
})

test('a list on what is pulled scrolls under a finger', async () => {
  await touch([100, 200], [100, 180], [100, 120], [100, 60])
  await expect.poll(() => list.scrollTop).toBeGreaterThan(0)
})
