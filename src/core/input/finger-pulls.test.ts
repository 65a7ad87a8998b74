/*
 * Sends real touches through the browser's debugging protocol to a surface with `touch-action:
 * none`. A tap soon after a quick pull must still click, and boxes that scroll on that surface
 * must still scroll. Both tests share one page and fixed coordinates, so the layout matters: the
 * button on top, two lists of 100px below it, then bare surface.
 */
import { beforeAll, expect, test } from 'vitest'
import { cdp } from 'vitest/browser'
import { h } from '../markup/element'
import { startFingerPulls } from './finger-pulls'

let presses = 0
const button = h('button', { onclick: () => presses++ }, '1')
const lists = ['auto', 'scroll hidden'].map((overflow) =>
  h(
    'div',
    { style: `height:100px;overflow:${overflow}` },
    h('p', { style: 'width:2000px;height:2000px' }),
  ),
)
const surface = h('div', { style: 'width:900px;height:600px;touch-action:none' }, ...lists)

// The function is evaluated from its source text in the global scope, so using an import or
// constant of its module would throw.
beforeAll(() => {
  document.body.replaceChildren(button, surface)
  // As models run it.
  new Function(`(${startFingerPulls})()`)()
})

type Place = [x: number, y: number]

/** A real finger, which the browser feels: it comes down, moves over these places and is lifted. */
async function touch(...way: Place[]) {
  // The protocol counts from the corner of the tab, the tests from that of their frame: with a
  // frame 50px from the left, x 100 is sent as 150.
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

test.each<[overflow: string, ...way: Place[]]>([
  ['auto', [100, 110], [100, 95], [100, 70], [100, 40]],
  ['scroll hidden', [400, 170], [380, 170], [320, 170], [260, 170]],
])(
  'what scrolls (%s) on something that is pulled does so under a finger',
  async (overflow, ...way) => {
    const list = lists.find(({ style }) => style.overflow === overflow)!
    await touch(...way)
    // The first list moves down and the second sideways, so the sum covers both.
    await expect.poll(() => list.scrollTop + list.scrollLeft).toBeGreaterThan(0)
  },
)
