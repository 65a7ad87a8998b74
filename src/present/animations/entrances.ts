import type { PageObject } from '../../lesson/records/objects'
import { durationOf, EFFECTS, isAnimated } from './effects'

/** An object that appears, so many ms after the press that it belongs to. */
export interface Entrance {
  object: PageObject
  at: number
}

/**
 * What appears at each press: an object that waits for one, and those after it that don't. The
 * first of all always waits.
 */
export function entrancesOf(objects: readonly PageObject[]): Entrance[][] {
  const presses: Entrance[][] = []
  let end = 0
  for (const object of objects.filter(isAnimated)) {
    const start = object.anim?.start || 'click'
    const isNext = !presses.length || start === 'click'
    const at = start === 'after' && !isNext ? end : 0
    if (isNext) presses.push([])
    if (isNext || start === 'after') end = at + durationOf(object)
    presses.at(-1)!.push({ object, at })
  }
  return presses
}

/** How long it takes until all of these have appeared, in ms. */
export const lengthOf = (press: readonly Entrance[]) =>
  Math.max(0, ...press.map(({ object, at }) => at + durationOf(object)))

/** All of them in one go, for a preview: each is timed from the one before it. */
export function previewOf(objects: readonly PageObject[]): Entrance[] {
  let [start, end] = [0, 0]
  return objects.filter(isAnimated).map((object) => {
    if (object.anim?.start !== 'with') start = end
    end = start + durationOf(object)
    return { object, at: start }
  })
}

const NAME = 'entrance'

/** Plays the effect of an object on whatever shows it: its drawing, or its window on the page. */
export function playEntrance({ object, at }: Entrance) {
  const effect = EFFECTS[object.anim?.fx ?? '']
  if (!effect) return
  const shown = document.querySelectorAll(`#pageWrap [data-obj="${CSS.escape(object.id)}"]`)
  for (const element of shown) {
    for (const before of element.getAnimations()) if (before.id === NAME) before.cancel()
    const timing = { duration: durationOf(object), delay: at, easing: 'ease' }
    element.animate(effect.frames, { id: NAME, fill: 'backwards', ...timing })
  }
}
