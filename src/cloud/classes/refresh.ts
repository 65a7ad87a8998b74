import { pause } from '../../core/basics/timing'
import { $ } from '../../core/markup/element'
import { AskError } from '../../core/outside/net'
import { askList } from '../../core/outside/server'
import { laterLook } from '../../core/outside/server-answers'
import { afterClass } from '../../core/state/audience'
import { reason, toast } from '../../core/windows/messages'
import { whenSilent } from '../panels/forms'
import { recall, remember } from './cache'
import { known, nothing, setKnown } from './known'
import type { Lesson, Member, SchoolClass } from './records'

/*
 * All that the panel shows is asked for in one round: when something is opened, after every change, and
 * every few seconds besides. The answers are put in place together, and only those of the newest round:
 * older ones may not know of the last change yet.
 */

/** Asks for something that may be shown, and answers what puts it in place. */
type Load = (classes: Promise<SchoolClass[]>) => Promise<(() => void) | undefined>

/** What else is asked for in a round. */
export const loads: Load[] = []

/** The round that is under way. */
let newest: object | undefined

export const isAsking = () => !!newest

/** The change that is under way; those of a user who has left don't count. */
let changing: object | undefined

const withoutPin = ({ pin: _pin, ...rest }: SchoolClass) => rest

const loadClasses: Load = async (asked) => {
  const classes = await asked
  return () => {
    remember('list', classes.map(withoutPin))
    const open = classes.find(({ id }) => id === known.open?.id)
    const view = known.open && !open ? 'list' : known.view
    Object.assign(known, { classes, open, view, isHeard: true })
  }
}

interface Members {
  items: Member[]
  class?: SchoolClass
}

export const askMembers = (id: number) => askList<Members>(`/classes/${id}/members`, 'items')

const loadMembers: Load = async () => {
  const id = known.open?.id
  if (!id) return undefined
  const { items, class: one } = await askMembers(id)
  return () => {
    if (known.open?.id !== id) return
    remember(`m.${id}`, items)
    Object.assign(known, { members: items, open: one ?? known.open })
  }
}

export async function askLessons(id: number): Promise<Lesson[]> {
  return (await askList<{ items: Lesson[] }>(`/classes/${id}/lessons`, 'items')).items
}

const loadLessons: Load = async () => {
  const id = known.open?.id
  if (!id) return undefined
  const items = await askLessons(id)
  return () => {
    if (known.open?.id !== id) return
    remember(`l.${id}`, items)
    known.lessons = items
  }
}

/** Waits while a button is held down: drawn anew, it would miss its click. */
async function afterPress() {
  for (let n = 0; n < 20 && $('clsPanel').matches(':active'); n++) await pause(100)
}

export async function askClasses(): Promise<SchoolClass[]> {
  return (await askList<{ classes: SchoolClass[] }>('/classes/mine', 'classes')).classes
}

/** Tells whether the last change was made, of which nobody knew. */
let doubt: ReturnType<typeof laterLook>

/** The server may make it yet: as long as the problem stands there, it is looked for. */
const loadDoubt: Load = async () => {
  const own = doubt
  if (!own || !known.problem) return undefined
  const isMade = await own()
  return () => {
    if (own === doubt && known.problem) known.problem = isMade ? '' : '没有做成，请再试一次'
  }
}

/** Asks for all that is shown. Answers whether the server has told it. */
export async function refresh(): Promise<boolean> {
  const own = {}
  newest = own
  const { open } = known
  const classes = askClasses()
  const all = [loadClasses, loadMembers, loadLessons, loadDoubt, ...loads]
  const end = whenSilent((silence) => newest === own && setKnown({ silence }))
  const answers = await Promise.allSettled(all.map((load) => load(classes)))
  end()
  await afterPress()
  if (newest !== own) return false
  newest = undefined
  let silence = ''
  for (const answer of answers) {
    if (answer.status === 'fulfilled') answer.value?.()
    else silence ||= reason(answer.reason)
  }
  // What was asked of a class that is gone says nothing.
  if (open && !known.open) silence = ''
  setKnown({ silence })
  return !silence
}

export function forgetClasses() {
  newest = changing = doubt = undefined
  setKnown(nothing())
}

/** Shows the classes of last time until the server has told them. */
export function recallClasses() {
  if (!known.classes.length) setKnown({ classes: recall<SchoolClass[]>('list') ?? [] })
}

export async function openClass(id: number) {
  const open = known.classes.find((one) => one.id === id)
  if (!open) return
  const [members, lessons] = [recall<Member[]>(`m.${id}`), recall<Lesson[]>(`l.${id}`)]
  setKnown({ view: 'detail', open, members, lessons })
  await refresh()
}

/** Tells in the panel why something wasn't done, and whoever has closed it meanwhile outside. */
function tellProblem(problem: string) {
  setKnown({ problem, silence: '' })
  if (!$('clsPanel').offsetParent) afterClass(() => toast(problem, 5000, true))
}

/**
 * Makes one change at a time, and answers whether it was made. Why it failed stands above everything,
 * after these words.
 */
export async function act(change: () => Promise<unknown>, failed = '没有做成'): Promise<boolean> {
  if (known.isBusy) return false
  const own = {}
  changing = own
  doubt = undefined
  setKnown({ isBusy: true, problem: '' })
  let isDone = false
  const end = whenSilent((silence) => changing === own && setKnown({ silence }))
  try {
    await change()
    isDone = true
    if (changing === own) await refresh()
  } catch (error) {
    const why = reason(error)
    const problem = error instanceof AskError ? `${failed}：${why}` : why
    if (changing === own) {
      doubt = laterLook(error)
      tellProblem(problem)
    }
  }
  end()
  if (changing === own) setKnown({ isBusy: false })
  return isDone
}
