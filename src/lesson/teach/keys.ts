import type { KeyHandler } from '../../core/input/input'
import { S } from '../../core/state/state'
import { HANDS } from '../../mapview/hand/pointer'
import { setTool } from '../../mapview/hand/tools'
import { homeExpanded, showHome } from '../../workbench/home'
import { lessonEndTeach, lessonStartTeach } from '../deck/modes'
import { lessonGo } from '../deck/pages'
import { LESSON } from '../records/state'

const isTeaching = () => LESSON.mode === 'teach'

/**
 * F5 teaches from the first page, with Shift from the current one; also from the home page and while
 * a text is edited. It never loads the program anew.
 */
export const startTeachKeys: KeyHandler = {
  inFields: true,
  key({ key, shiftKey }) {
    if (key !== 'F5') return false
    if (isTeaching()) return true
    lessonStartTeach(shiftKey ? undefined : 0)
    if (homeExpanded()) showHome(false)
    return true
  },
}

/** The keys that turn pages, and by how many. */
export const TURNS: Record<string, number> = {
  ArrowRight: 1,
  PageDown: 1,
  ' ': 1,
  ArrowLeft: -1,
  PageUp: -1,
}

const isPressable = (target: EventTarget | null) =>
  target instanceof Element && !!target.closest('button, a, summary, input')

/** Ends the class, or first puts the map tool away that is in hand. */
function leaveClass() {
  if (HANDS.includes(S.tool)) lessonEndTeach()
  else setTool('pan')
}

/** In class the page keys turn pages and Escape ends. */
export const teachKeys: KeyHandler = {
  key({ key, target }) {
    if (!isTeaching() || (key === ' ' && isPressable(target))) return false
    if (key === 'Escape') leaveClass()
    else if (TURNS[key]) lessonGo(TURNS[key])
    else return false
    return true
  },
}
