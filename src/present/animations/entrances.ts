import { isWith } from '../../lesson/page/groups'
import type { PageObject } from '../../lesson/records/objects'
import { durationOf, EFFECTS, isAnimated, startOf } from './effects'

/** An object that appears, so many ms after the press that it belongs to. */
export interface Entrance {
  object: PageObject
  at: number
}

const hasOwnPress = (object: PageObject) => !object.anim?.set && startOf(object) === 'click'

/**
 * Whether two objects appear together: those of a group, and those that got their effect at once. Groups of
 * old lessons may have a press for each of their answers, and keep it.
 */
function areTogether(one: PageObject, other: PageObject): boolean {
  const set = one.anim?.set
  if (set && set === other.anim?.set) return true
  return isWith(one, other) && !(hasOwnPress(one) && hasOwnPress(other))
}

/** The animated objects by those that begin together, whatever lies between them. The first says when. */
export function beginningsOf(objects: readonly PageObject[]): PageObject[][] {
  let beginnings: PageObject[][] = []
  for (const object of objects.filter(isAnimated)) {
    const [first, ...others] = beginnings.filter((all) =>
      all.some((other) => areTogether(object, other)),
    )
    if (first) first.push(...others.flat(), object)
    else beginnings.push([object])
    beginnings = beginnings.filter((all) => !others.includes(all))
  }
  return beginnings
}

/** How long it takes until all of these have appeared, in ms. */
export const lengthOf = (press: readonly Entrance[]) =>
  Math.max(0, ...press.map(({ object, at }) => at + durationOf(object)))

/**
 * What appears at each press: objects that wait for one, and those after them that don't. The first of all
 * always wait.
 */
export function entrancesOf(objects: readonly PageObject[]): Entrance[][] {
  const presses: Entrance[][] = []
  let at = 0
  for (const together of beginningsOf(objects)) {
    const start = startOf(together[0])
    const isNext = !presses.length || start === 'click'
    if (isNext) presses.push([])
    const press = presses.at(-1)!
    if (isNext || start === 'after') at = lengthOf(press)
    press.push(...together.map((object) => ({ object, at })))
  }
  return presses
}

/** All of them in one go, for a preview: each press comes when the one before it has shown all. */
export function previewOf(objects: readonly PageObject[]): Entrance[] {
  let end = 0
  return entrancesOf(objects).flatMap((press) => {
    const begin = end
    end += lengthOf(press)
    return press.map(({ object, at }) => ({ object, at: begin + at }))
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
