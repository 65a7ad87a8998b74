import { pause } from '../../core/basics/timing'
import { AskError } from '../../core/outside/net'
import { askList, askNamed, type ServerOptions, user } from '../../core/outside/server'
import { strangeAnswer } from '../../core/outside/server-answers'
import { EXPIRED, isBusy, isRefusal, type ServerError } from '../../core/outside/server-errors'
import { reason, toast } from '../../core/windows/messages'
import { noteHandedIn } from '../../project/files/save-in-place'
import { editCount } from '../../project/workspace/copies'
import { suggestName } from '../../project/workspace/current'
import { whenUserLeaves } from '../panels/owner'
import { type PackedWork, packWork, type WorkToSend } from '../platform/class-work'
import { known, setKnown } from './known'
import type { Lesson, Work } from './records'

/*
 * A work can arrive although its answer is lost on the way, and whoever then hands it in again hands it in
 * twice. So the list of own works decides after a try without an answer.
 */

/** What a class does now, and what the pupil has handed in for it. */
interface Entry {
  class: { id: number }
  lesson?: Lesson | null
  my_works?: Work[]
}

/** A work that was sent. */
interface Sent extends Pick<PackedWork, 'edits' | 'isReduced'> {
  lesson?: number
  /** Its number, once the server has named it. */
  id?: number
  /** What the list says where the answer was lost: it isn't there, or it is of a lesson that is over. */
  fate?: 'missing' | 'unknown'
}

const UNCLEAR = '还不知道作品交到了没有'
/** The list of own works ends with the lesson. */
const NEVER_CLEAR = '这节课已经结束，查不到作品交到了没有，请问一下老师。作品会留在这台电脑上'

/** Numbers of the own works that the server has named; missing until it has. */
let named: Set<number> | undefined

/** The work of which nobody knows yet whether it has arrived. */
let unclear: Sent | undefined

/** Tells the pupil that the teacher has the work. */
export function tellArrival({ isReduced }: Pick<Sent, 'isReduced'>) {
  const next = known.classes[0]?.need_review ? '，等老师看过就出现在作品墙上' : ''
  const loss = isReduced ? '。地形太大，交上去的精度低一些' : ''
  toast(`已交给老师${next}${loss}`, 4200)
}

async function arrive(work: Sent, id: number) {
  work.id = id
  unclear = undefined
  await noteHandedIn(work.edits)
}

/** What the server lists of the lesson that a work was made for; nothing once that is over. */
const worksBeside = ({ lesson: id }: Sent, items: Entry[]) =>
  items.find(({ lesson }) => lesson && lesson.id === id)?.my_works

function hearWorks(items: Entry[]) {
  const before = named
  const ids = items.flatMap(({ my_works = [] }) => my_works).map(({ id }) => id)
  named = new Set([...(before ?? []), ...ids])
  if (!unclear) return
  const work = unclear
  const listed = worksBeside(work, items)
  const news = before && listed?.find(({ id }) => !before.has(id))
  const { isBusy: isOnItsWay, problem } = known
  if (news) {
    arrive(work, news.id)
    if (!problem) return
    setKnown({ problem: '' })
    tellArrival(work)
    return
  }
  // Whoever has opened the panel anew reads nothing of it any more.
  const isNew = !problem && (listed || work.fate !== 'unknown')
  work.fate = listed ? 'missing' : 'unknown'
  if (isOnItsWay || !(isNew || problem.startsWith(UNCLEAR))) return
  setKnown({ problem: listed ? '作品没有交上去，请再交一次' : NEVER_CLEAR })
}

/** Asks what the pupil's classes do now. */
export async function askToday(options?: ServerOptions): Promise<Entry[]> {
  const { items } = await askList<{ items: Entry[] }>('/student/today', 'items', options)
  hearWorks(items)
  return items
}

/** The same, to find out whether a work has arrived. A refusal is one of the list, not of the work. */
const lookForWork = (options?: ServerOptions) =>
  askToday(options).catch((error) => {
    throw new Error(`${UNCLEAR}：${reason(error)}`, { cause: error })
  })

/** Finds out whether a work has arrived whose answer was lost. Fails with what to tell when nobody knows. */
async function clearUp(work: Sent, options?: ServerOptions) {
  const items = await lookForWork(options)
  if (!work.id && !worksBeside(work, items)) throw new Error(NEVER_CLEAR)
}

async function send(work: Sent, body: object) {
  const before = unclear
  // One of a lesson that is over stays unclear, and is in nobody's way.
  if (before && before.lesson === work.lesson) await clearUp(before)
  // A silent server is found out before it is sent a large work, for which a slow network needs long.
  else await askToday()
  // What was edited since then is another work.
  if (before?.id && before.edits === work.edits) return before.id
  unclear = work
  try {
    const { id } = await askNamed<{ id: number }>('/contents', 'id', { body })
    // What stands between has numbers of its own. The list doesn't have works of a lesson that is over.
    const listed = worksBeside(work, await lookForWork())
    if (listed && !listed.some((one) => one.id === id)) throw strangeAnswer()
    named?.add(id)
    await arrive(work, id)
  } catch (error) {
    if (isRefusal(error)) unclear = undefined
    else await clearUp(work, { limit: 10_000 })
    if (!work.id) throw error
  }
  return work.id!
}

/** So long the program goes on trying while the server is busy, in ms. */
const PATIENCE = 30_000

/** Works of a whole class come at once: each computer waits another while before it tries again. */
async function whenFree<T>(ask: () => Promise<T>): Promise<T> {
  const end = performance.now() + PATIENCE
  for (;;) {
    try {
      return await ask()
    } catch (error) {
      const refusal = (error as Error).cause ?? error
      if (!isBusy(refusal)) throw error
      const wait = 1000 * ((refusal as ServerError).retryAfter ?? 1) + 4000 * Math.random()
      if (performance.now() + wait > end) throw error
      await pause(wait)
    }
  }
}

/** Hands the workspace in to a class, once. Fails with what to tell. */
export async function submitWork(work: WorkToSend) {
  const who = user()?.id
  const { body, ...packed } = await packWork(work)
  suggestName(work.title.trim())
  const sent = { ...packed, lesson: work.lesson_id }
  const id = await whenFree(() => {
    // Somebody else may sit there by now.
    if (user()?.id !== who) throw new AskError(EXPIRED)
    return send(sent, body)
  })
  return { id, isReduced: packed.isReduced }
}

/** The wrapper for the question whether a class has the work: one whose answer was lost may be there. */
export const withLostAnswer = (below: () => Promise<boolean>) => async () => {
  if (unclear && user()) await askToday({ limit: 5000 }).catch(() => {})
  const mayBeThere = unclear && unclear.fate !== 'missing' && unclear.edits === editCount()
  return mayBeThere || below()
}

export const startHandingIn = () =>
  whenUserLeaves(() => {
    named = unclear = undefined
  })
