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

/** What a change fails with of which nobody knows whether it was made, and why. */
export const unclear = (cause: Error, hint = '') =>
  new Error(`${UNCLEAR}${hint}：${cause.message}`, { cause })

/** Whether a problem that is told is none any more once the server has told what there is. */
export const isUnclear = (problem: string) => problem.startsWith(UNCLEAR)

/** What to tell of something that failed, `denial` being that it wasn't done: where that is unclear, nobody denies it. */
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
  if (/^\s*([<{[]|null|$)/.test(start)) throw strangeAnswer()
}
