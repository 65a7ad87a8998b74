import { on } from '../../core/joints/announce'
import { $ } from '../../core/markup/element'
import { boxOf, isVisible } from '../page/object-box'
import { pageToScreen } from '../records/page-scale'
import { LESSON } from '../records/state'

/** Screen pixels between the bar and what it keeps off. */
const GAP = 4

/** Where the objects of all pages end, in pixels of the window. */
const ends = () =>
  LESSON.slides.flatMap(({ deco }) =>
    deco
      .filter((object) => isVisible(object, deco))
      .map((object) => boxOf(object))
      .map(({ y, h }) => pageToScreen(0, y + h)[1]),
  )

/**
 * Lets the class bar make way for what ends behind it, such as the last row of a large table, where there is
 * room below. It stands in the same place on all pages: who turns them presses there again and again.
 */
function makeWay() {
  const { style } = document.body
  style.removeProperty('--above-footer')
  if (LESSON.mode !== 'teach') return
  const { top, height } = $('teachBar').getBoundingClientRect()
  const lowest = innerHeight - height
  // What reaches to the edge of the window is hidden there as well.
  const behind = ends().filter((end) => end > top && end < lowest + height / 2)
  if (!behind.length) return
  const below = Math.min(lowest, Math.max(...behind) + GAP)
  style.setProperty('--above-footer', `${lowest - below}px`)
}

export function startBarPlace() {
  for (const fact of ['mode', 'frame size'] as const) on(fact, makeWay)
}
