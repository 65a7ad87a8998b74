import { inTime } from './net'
import { askServer, type ServerOptions } from './server'
import { strangeAnswer, unclear } from './server-answers'
import { isRefusal, isUnanswered } from './server-errors'

/*
 * What stands between program and server can answer in its place, with status 200, and an answer can get lost,
 * or come when nobody waits any more. So a change is made when the server says so: in its answer or, where
 * that tells nothing, asked how it stands. Nobody calls one refused that may have been made before.
 */

/** The changes that the server hasn't answered: it may have made them, or make them yet. */
const unanswered = new Set<string>()

/** So long, in ms, a server that was silent may take to tell how a change stands. */
const PATIENCE = 10_000

/** Looks how things stand after a failure. */
export const lookAfter = <T>(failure: Error, look: () => Promise<T>) =>
  isUnanswered(failure) ? inTime(look(), PATIENCE) : look()

/**
 * Has the server make the change of this name. Both questions answer nothing where it isn't made. Fails when
 * it wasn't made, and when nobody can tell.
 */
export async function makeSure<T>(
  name: string,
  ask: () => Promise<T | undefined>,
  look: () => Promise<T | undefined>,
): Promise<T> {
  const doubt = (cause: Error) => unclear(cause, '', async () => !!(await look()))
  const isRepeated = unanswered.has(name)
  unanswered.add(name)
  let failure: Error = strangeAnswer()
  let made = await ask().catch((error) => {
    failure = error
    return undefined
  })
  const isRefused = isRefusal(failure) && !isRepeated
  if (!made && !isRefused) {
    made = await lookAfter(failure, look).catch((silence) => {
      throw doubt(silence)
    })
  }
  if (made || isRefused) unanswered.delete(name)
  if (made) return made
  throw isUnanswered(failure) ? doubt(failure) : failure
}

interface Proof<T> {
  /** Whether the server tells of the change. */
  isMade(told: Partial<T>): boolean
  /** Asks how it stands now, for an answer of the same kind. */
  look(): Promise<Partial<T>>
  /** The answer to the change itself says nothing: lists and counts in it are somebody else's. */
  isMute?: boolean
}

/** The same for what one request changes. */
export function askChange<T extends object>(
  path: string,
  options: ServerOptions,
  { isMade, look, isMute }: Proof<T>,
): Promise<Partial<T>> {
  const ifMade = (told: Partial<T>) => (isMade(told) ? told : undefined)
  return makeSure(
    `${options.method ?? 'POST'} ${path}`,
    async () => {
      const answer = await askServer<T>(path, options)
      return isMute ? undefined : ifMade(answer)
    },
    async () => ifMade(await look()),
  )
}

/** Whether a record has these values. Servers send switches as numbers, too. */
export const hasValues = <T extends object>(record: T | undefined, values: Partial<T>) =>
  !!record &&
  Object.entries(values).every(([name, value]) => {
    const own = record[name as keyof T]
    return typeof value === 'boolean' ? !!own === value : own === value
  })
