import { askServer, type ServerOptions } from './server'
import { strangeAnswer, unclear } from './server-answers'
import { isRefusal } from './server-errors'

/*
 * What stands between program and server can answer in its place, with status 200, and an answer can get lost.
 * So a change is made when the server says so: in its answer or, where that tells nothing, asked how it stands.
 */

interface Proof<T> {
  /** Whether the server tells of the change. */
  isMade(told: Partial<T>): boolean
  /** Asks how it stands now, for an answer of the same kind. */
  look(): Promise<Partial<T>>
  /** The answer to the change itself says nothing: lists and counts in it are somebody else's. */
  isMute?: boolean
}

/** Has the server change something. Fails when it wasn't changed, and when nobody can tell. */
export async function askChange<T extends object>(
  path: string,
  options: ServerOptions,
  { isMade, look, isMute }: Proof<T>,
): Promise<Partial<T>> {
  let failure: Error = strangeAnswer()
  try {
    const answer = await askServer<T>(path, options)
    if (!isMute && isMade(answer)) return answer
  } catch (error) {
    if (isRefusal(error)) throw error
    failure = error as Error
  }
  const found = await look().catch((silence) => {
    throw unclear(silence)
  })
  if (!isMade(found)) throw failure
  return found
}

/** Whether a record has these values. Servers send switches as numbers, too. */
export const hasValues = <T extends object>(record: T | undefined, values: Partial<T>) =>
  !!record &&
  Object.entries(values).every(([name, value]) => {
    const own = record[name as keyof T]
    return typeof value === 'boolean' ? !!own === value : own === value
  })
