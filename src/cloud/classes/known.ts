import { announce } from '../../core/joints/announce'
import type { Lesson, Member, SchoolClass } from './records'

/** What the class panel shows: to a pupil always the class space. */
type View = 'list' | 'create' | 'detail' | 'wall'

/** What is known of the classes of whoever is signed in. */
interface Known {
  view: View
  /** A pupil is in the first one. */
  classes: SchoolClass[]
  /** The server has told them; until then they may be those of last time. */
  isHeard: boolean
  /** The class that the teacher has opened. */
  open?: SchoolClass
  /** Missing until they are known. */
  members?: Member[]
  lessons?: Lesson[]
  /** A change is on its way to the server: no other one can begin. */
  isBusy: boolean
  /** Why something that the user wanted wasn't done. It stays until the next try. */
  problem: string
  /** Why the server didn't tell what is shown. It goes as soon as the server does. */
  silence: string
}

export const nothing = (): Known => ({
  view: 'list',
  classes: [],
  isHeard: false,
  open: undefined,
  members: undefined,
  lessons: undefined,
  isBusy: false,
  problem: '',
  silence: '',
})

export const known = nothing()

export const changed = () => announce('classes')

/** Changes what is known, and tells it. */
export function setKnown(change: Partial<Known>) {
  Object.assign(known, change)
  changed()
}

/** Back to all classes, or to making another one. */
export function leaveClass(view: 'list' | 'create' = 'list') {
  setKnown({ view, open: undefined, members: undefined, lessons: undefined })
}
