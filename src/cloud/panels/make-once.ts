import { AskError } from '../../core/outside/net'
import { user } from '../../core/outside/server'
import { strangeAnswer, unclear } from '../../core/outside/server-answers'
import { lookAfter } from '../../core/outside/server-changes'
import { EXPIRED, isRefusal, isUnanswered } from '../../core/outside/server-errors'
import { whenUserLeaves } from './owner'

/*
 * What the server was asked to make can be there although its answer is lost on the way, and whoever then
 * asks again has it made twice. So after a try without an answer, the list of what the user has decides.
 */

interface Made {
  id: number
}

/** A try whose answer was lost. */
interface Lost {
  /** What was wanted. */
  wish: string
  /** Numbers of what there was before. */
  before: number[]
}

/** The last one at each address. */
const lost = new Map<string, Lost>()

/** What is being made at each address: an impatient second press waits for the same answer. */
const running = new Map<string, { wish: string; answer: Promise<Made> }>()

const newSince = <T extends Made>({ before }: Lost, items: T[]) =>
  items.find(({ id }) => !before.includes(id))

const HINT = '，再试一次不会重复'

interface Making<T extends Made> {
  /** The address that makes it. */
  path: string
  /** What is wanted: another wish makes another thing. */
  wish: unknown
  make(): Promise<T>
  /** What the user has of its kind, with the newest at least. */
  list(): Promise<T[]>
}

async function makeNow<T extends Made>({ path, make, list }: Making<T>, wish: string): Promise<T> {
  const who = user()?.id
  const last = lost.get(path)
  const doubt = (cause: Error, one: Lost) =>
    unclear(cause, HINT, async () => !!newSince(one, await list()))
  const items = await list().catch((error) => {
    throw last ? doubt(error, last) : error
  })
  // Somebody else may sit there by now.
  if (user()?.id !== who) throw new AskError(EXPIRED)
  const arrived = last && newSince(last, items)
  lost.delete(path)
  if (arrived && last.wish === wish) return arrived
  const own = { wish, before: items.map(({ id }) => id) }
  // A refusal is one of the list, not of what was made.
  const noList = (silence: Error) => {
    throw doubt(silence, own)
  }
  try {
    const made = await make()
    // What stands between has numbers of its own.
    if ((await list().catch(noList)).some(({ id }) => id === made.id)) return made
    throw strangeAnswer()
  } catch (error) {
    if (isRefusal(error)) throw error
    lost.set(path, own)
    const items = await lookAfter(error as Error, list).catch(noList)
    const found = newSince(own, items)
    if (!found) throw isUnanswered(error as Error) ? doubt(error as Error, own) : error
    lost.delete(path)
    return found
  }
}

/** Has the server make something, once. Fails with what to tell. */
export function makeOnce<T extends Made>(making: Making<T>): Promise<T> {
  const { path } = making
  const wish = JSON.stringify(making.wish)
  const now = running.get(path)
  if (now?.wish === wish) return now.answer as Promise<T>
  const answer = makeNow(making, wish).finally(() => {
    if (running.get(path)?.answer === answer) running.delete(path)
  })
  running.set(path, { wish, answer })
  return answer
}

export const startMakingOnce = () =>
  whenUserLeaves(() => {
    lost.clear()
    running.clear()
  })
