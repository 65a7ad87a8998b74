import { keep, keptKeys, keptRecord } from '../../core/basics/keep'
import { hasSignIn, user } from '../../core/outside/server'
import { whenUserLeaves } from '../panels/owner'

/*
 * What the server last told of classes, so that the panel has something to show while it asks again.
 * PINs aren't kept, and nothing stays when the user leaves.
 */

const PREFIX = 'tolvane.cls.v2.'

/** 6 hours, in ms. */
const LIFE = 6 * 3_600_000

const entryOf = (key: string) => keptRecord<{ at: number; v: unknown; uid: number }>(key)

const isFresh = (key: string) => Date.now() - (entryOf(key).at || 0) <= LIFE

/** What was kept under this name for the user, unless it is too old. */
export function recall<T>(name: string): T | undefined {
  const { v, uid } = entryOf(PREFIX + name)
  return uid === user()?.id && isFresh(PREFIX + name) ? (v as T) : undefined
}

export function remember(name: string, v: unknown) {
  keep(PREFIX + name, JSON.stringify({ at: Date.now(), v, uid: user()?.id }))
}

function forget(which: (key: string) => boolean) {
  for (const key of keptKeys(PREFIX).filter(which)) keep(key, null)
}

export function startClassCache() {
  forget((key) => !hasSignIn() || !isFresh(key))
  whenUserLeaves(() => forget(() => true))
}
