import { AskError } from './net'

/*
 * Where the server is reached by plain http, the login page of a network can answer in its place, with
 * status 200.
 */

const STRANGE = '收到的不是服务器的回答，也许要先登录校园网'

/** What a request fails with that somebody else answered, or that lacks what it has to tell. */
export const strangeAnswer = () => new AskError(STRANGE)

export const isStrange = ({ message }: Error) => message === STRANGE

const UNCLEAR = '还不知道服务器收到了没有'

interface Unclear extends Error {
  /** Asks the server again whether the change was made. */
  isMade?: () => Promise<boolean>
}

/** What a change fails with of which nobody knows whether it was made, and why. */
export const unclear = (cause: Error, hint = '', isMade?: Unclear['isMade']): Unclear =>
  Object.assign(new Error(`${UNCLEAR}${hint}：${cause.message}`, { cause }), { isMade })

/** What tells later whether a change was made that failed; nothing when it surely wasn't. */
export const laterLook = (failure: unknown) => (failure as Unclear).isMade

/** Whether these words tell of such a failure. */
export const isUnclear = (words: string) => words.startsWith(UNCLEAR)

/** What to tell of something that failed. Where that is unclear, there is no `denial` that it was done. */
export const notDone = (what: string, denial: string, why: string) =>
  `${what}${isUnclear(why) ? '，' : `${denial}：`}${why}`

/** The record that the server sent; an empty one when it sent none. */
export function readRecord(text: string): object {
  if (!text.trim()) return {}
  try {
    return JSON.parse(text) ?? {}
  } catch {
    throw strangeAnswer()
  }
}

/** Fails when a page, a record or nothing came in place of a picture or a table. */
export async function checkFile(file: Blob) {
  const start = await file.slice(0, 64).text()
  const isDrawing = file.type.startsWith('image/svg') && start.trim()
  if (!isDrawing && /^\s*([<{[]|null|$)/.test(start)) throw strangeAnswer()
}
