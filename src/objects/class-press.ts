import { slackOf } from '../core/input/fingers'
import type { PointerHandler } from '../core/input/input'
import { shownAt } from '../lesson/page/object-box'
import { kindOf, type PageObject } from '../lesson/records/objects'
import { pageScale, screenToPage } from '../lesson/records/page-scale'
import { LESSON } from '../lesson/records/state'
import type { HitTest } from '../mapview/hand/hit-tests'
import { takesHold } from '../mapview/hand/pointer'
import { followLink } from './link/address'

/** What a press on an object does in class. One that does nothing shields what lies below it. */
function actOf(object: PageObject | undefined): (() => void) | undefined {
  const { link } = object ?? {}
  if (link) return () => followLink(link)
  const { pressInClass } = (object && kindOf(object)) ?? {}
  return pressInClass && (() => pressInClass(object!))
}

/** A hit test of something on the map: in class an object of the page shields it. */
export function belowObjects({ hit, hit3d, ...test }: HitTest): HitTest {
  const isFree = (sx: number, sy: number) =>
    LESSON.mode !== 'teach' || !shownAt(sx / pageScale(), sy / pageScale())
  return {
    ...test,
    hit: (sx, sy) => (isFree(sx, sy) ? hit(sx, sy) : undefined),
    hit3d: (sx, sy) => (isFree(sx, sy) ? hit3d?.(sx, sy) : undefined),
  }
}

/**
 * Pixels that a press of the mouse may stray, and ms that it may last: longer ones move the map or open the
 * menu.
 */
const SLACK = 6
const LONGEST_PRESS = 600
/** What makes a press something else: the menu, or a second finger that zooms. */
const OTHERWISE = ['pointercancel', 'pointerdown'] as const

/**
 * In class an object acts when a press on it ends where it began. The map hears the press all the
 * same, so that it can be dragged from there. While something is drawn or measured, presses are for that.
 */
export const classPress: PointerHandler = {
  press(event) {
    const { button, clientX, clientY, timeStamp } = event
    if (LESSON.mode !== 'teach' || button !== 0 || !takesHold()) return false
    const act = actOf(shownAt(...screenToPage(clientX, clientY)))
    if (!act) return false
    const forget = () => {
      window.removeEventListener('pointerup', end, true)
      for (const type of OTHERWISE) window.removeEventListener(type, forget, true)
    }
    const end = (release: PointerEvent) => {
      forget()
      const way = Math.hypot(release.clientX - clientX, release.clientY - clientY)
      if (way <= slackOf(event, SLACK) && release.timeStamp - timeStamp < LONGEST_PRESS) act()
    }
    window.addEventListener('pointerup', end, true)
    for (const type of OTHERWISE) window.addEventListener(type, forget, true)
    return false
  },
}
