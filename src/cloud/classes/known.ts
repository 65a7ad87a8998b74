import { announce } from '../../core/announce'
import { reason } from '../../core/messages'
import { askServer, user } from '../../core/server'
import { recall, remember } from './cache'
import type { Lesson, Member, SchoolClass } from './records'

/** What the class panel shows: to a pupil always the class space. */
type View = 'list' | 'create' | 'detail' | 'wall'

/** What is known of the classes of whoever is signed in. */
interface Known {
  view: View
  /** A pupil is in the first one. */
  classes: SchoolClass[]
  isLoading: boolean
  /** The last request for them failed: there may be others. */
  isStale: boolean
  /** The class that the teacher has opened. */
  open?: SchoolClass
  /** Missing until they are known. */
  members?: Member[]
  lessons?: Lesson[]
  /** A change is on its way to the server: no other one can begin. */
  isBusy: boolean
  /** Why something failed. */
  problem: string
}

const nothing = (): Known => ({
  view: 'list',
  classes: [],
  isLoading: false,
  isStale: false,
  open: undefined,
  members: undefined,
  lessons: undefined,
  isBusy: false,
  problem: '',
})

export const known = nothing()

export const changed = () => announce('classes')

/** Changes what is known, and tells it. */
export function setKnown(change: Partial<Known>) {
  Object.assign(known, change)
  changed()
}

/** The newest request for the list: only its answer counts. */
let newest: object | undefined

export function forgetClasses() {
  newest = undefined
  setKnown(nothing())
}

async function loadMembers(id: number) {
  type Answer = { items?: Member[]; class?: SchoolClass }
  const { items = [], class: open = known.open } = await askServer<Answer>(`/classes/${id}/members`)
  if (known.open?.id !== id) return
  remember(`m.${id}`, items)
  setKnown({ members: items, open })
}

export async function loadLessons(id: number) {
  const { items = [] } = await askServer<{ items?: Lesson[] }>(`/classes/${id}/lessons`)
  if (known.open?.id !== id) return
  remember(`l.${id}`, items)
  setKnown({ lessons: items })
}

async function loadInside(id: number) {
  try {
    await Promise.all([loadMembers(id), loadLessons(id)])
  } catch (error) {
    if (known.open?.id === id) setKnown({ problem: reason(error) })
  }
}

const withoutPin = ({ pin: _pin, ...rest }: SchoolClass) => rest

/** Asks for the classes and, when one is open, for what is in it. */
export async function loadClasses() {
  const own = {}
  newest = own
  const classes = known.classes.length ? known.classes : (recall<SchoolClass[]>('list') ?? [])
  setKnown({ classes, isLoading: !classes.length, problem: '' })
  try {
    const { classes = [] } = await askServer<{ classes?: SchoolClass[] }>('/classes/mine')
    if (newest !== own) return
    remember('list', classes.map(withoutPin))
    const open = classes.find(({ id }) => id === known.open?.id)
    const view = known.open && !open ? 'list' : known.view
    setKnown({ classes, open, view, isLoading: false, isStale: false })
    if (open) await loadInside(open.id)
  } catch (error) {
    if (newest === own) setKnown({ isLoading: false, isStale: true, problem: reason(error) })
  }
}

export async function openClass(id: number) {
  const open = known.classes.find((one) => one.id === id)
  if (!open) return
  const [members, lessons] = [recall<Member[]>(`m.${id}`), recall<Lesson[]>(`l.${id}`)]
  setKnown({ view: 'detail', open, members, lessons, problem: '' })
  await loadInside(id)
}

/** Back to all classes, or to making another one. */
export function leaveClass(view: 'list' | 'create' = 'list') {
  setKnown({ view, open: undefined, members: undefined, lessons: undefined, problem: '' })
}

/** Makes one change at a time. Why it failed stands above everything. */
export async function act(change: () => Promise<unknown>) {
  if (known.isBusy) return
  const asking = user()?.id
  setKnown({ isBusy: true, problem: '' })
  try {
    await change()
  } catch (error) {
    if (user()?.id === asking) setKnown({ problem: reason(error) })
  }
  if (user()?.id === asking) setKnown({ isBusy: false })
}
