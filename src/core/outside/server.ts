import { keep, kept } from '../basics/keep'
import { announce } from '../joints/announce'
import { operation } from '../joints/operation'
import { ownName } from './edition'
import { AskError, type AskOptions, askDirectly } from './net'
import { serverAddress, setServerAddress } from './server-address'
import { checkFile, readRecord, strangeAnswer } from './server-answers'
import { EXPIRED, frozenWords, LEFT_ELSEWHERE, ServerError } from './server-errors'
import type { User } from './user'

/*
 * This file alone holds the token and knows who is signed in, which it announces. The login page of a
 * network may answer in the server's place: what is made is asked for by `askNamed`, lists by `askList`,
 * and only an answer that has it counts; `askServer` is for what nobody is told of. An answer can be lost
 * after all was done: `askChange` (`server-changes.ts`) looks how things stand before it calls a change
 * made or not, and `makeOnce` (`cloud/panels/make-once.ts`) looks for what was made before it asks again.
 */

const TOKEN_KEY = ownName('tolvane.tok.v1')
/** Origin of the server that gave the token: no other one may get it. */
const ORIGIN_KEY = ownName('tolvane.tok.origin.v1')
/** Where the pages of the server's website look up who is signed in. */
const SITE_KEY = 'tolvane.site.auth'

/** Longer than anyone waits before a form: an answer that still comes counts. */
const LIMIT = 30_000

const NO_SERVER = '这一份还没连上服务端：在下面填一次你部署的站点地址，或者在网页版里打开。'

interface SignIn {
  token: string
  /** Missing until the server has confirmed a token that was kept. */
  user?: User
}

/** What every way to sign in brings. */
export interface SignInAnswer {
  token: string
  user: User
}

/** The sign-in at the server in use. An answer to a request of another one changes nothing. */
let current: SignIn | undefined
/** Grows with all that makes an answer to an earlier attempt to sign in void. */
let attempts = 0

/** Who is signed in at the product's server. */
export const user = () => current?.user

/** Whether there is a sign-in, perhaps one that the server has yet to confirm. */
export const hasSignIn = () => !!current

const origin = () => serverAddress() && new URL(serverAddress()).origin

function restore() {
  const token = kept(TOKEN_KEY)
  // Older versions kept the token alone: it counts for the address in use now.
  if (token && kept(ORIGIN_KEY) === null) keep(ORIGIN_KEY, origin())
  current = token && origin() && kept(ORIGIN_KEY) === origin() ? { token } : undefined
}

function end(signedIn: SignIn, why?: string) {
  if (signedIn !== current) return
  current = undefined
  keep(SITE_KEY, null)
  // Another window may have signed in since.
  if (kept(TOKEN_KEY) === signedIn.token) {
    keep(TOKEN_KEY, null)
    keep(ORIGIN_KEY, null)
  }
  announce('user', why)
}

/** A wrong password or code is a 401 too, but says nothing about who is signed in. */
function endsSignIn(path: string, { status, code }: ServerError): boolean {
  if (status !== 401) return false
  return code === 'NOT_SIGNED_IN' || !(path.startsWith('/auth/') || code.startsWith('BAD_'))
}

export interface ServerOptions extends Omit<AskOptions, 'body'> {
  /** Sent as JSON. */
  body?: unknown
}

async function send(path: string, options: ServerOptions): Promise<Blob> {
  if (!serverAddress()) throw new AskError(NO_SERVER)
  const asking = current
  const body = options.body === undefined ? undefined : JSON.stringify(options.body)
  const headers = {
    ...(body && { 'Content-Type': 'application/json' }),
    ...(asking && { Authorization: `Bearer ${asking.token}` }),
    ...options.headers,
  }
  const request = { limit: LIMIT, ...options, body, headers }
  const answer = await askDirectly(serverAddress() + path, request)
  if (answer.status < 400) return answer.body
  const error = new ServerError(answer.status, await answer.body.text(), asking?.user)
  if (asking && endsSignIn(path, error)) end(asking, EXPIRED)
  throw error
}

/** Asks the product's server for a file: a cover, a table. */
export async function askServerFile(path: string): Promise<Blob> {
  const file = await send(path, {})
  await checkFile(file)
  return file
}

/**
 * Asks the product's server for what nobody is told of: its answer can be empty, or that of somebody else. Fails
 * with a `ServerError`, or an `AskError` when no answer came.
 */
export async function askServer<T extends object>(
  path: string,
  options: ServerOptions = {},
): Promise<Partial<T>> {
  const headers = { Accept: 'application/json', ...options.headers }
  return readRecord(await (await send(path, { ...options, headers })).text())
}

/** The same for what counts only when the answer has a certain field: the `id` of what was made. */
export async function askNamed<T extends object>(
  path: string,
  name: keyof T,
  options?: ServerOptions,
): Promise<T> {
  const answer = await askServer<T>(path, options)
  if ((answer[name] ?? null) === null) throw strangeAnswer()
  return answer as T
}

/** The same for a list, which the answer has under this name: an absent one isn't empty. */
export async function askList<T extends object>(
  path: string,
  name: keyof T,
  options?: ServerOptions,
): Promise<T> {
  const answer = await askServer<T>(path, options)
  if (!Array.isArray(answer[name])) throw strangeAnswer()
  return answer as T
}

/** Takes an answer that signs somebody in. */
export function signIn({ token, user }: SignInAnswer) {
  attempts++
  current = { token, user }
  keep(ORIGIN_KEY, origin())
  // Other windows take it from here as soon as it is kept.
  keep(TOKEN_KEY, token)
  keep(SITE_KEY, null)
  announce('user')
}

/**
 * Makes way for whoever signs in. False when what somebody else left has to stay: then the sign-in stays as
 * it was, too.
 */
export const makeWayFor = operation(async (_who: User) => true)

/**
 * Tries to sign in: `/auth/login` and the like. Answers nothing when the user has signed in, out, or
 * tried again meanwhile, or there is no way for somebody else: then neither success nor failure counts any
 * more. Where the server may want something else first, `otherwise` is the field that says so.
 */
export async function trySignIn<T extends Partial<SignInAnswer>>(
  path: string,
  body: unknown,
  otherwise?: keyof T,
): Promise<T | undefined> {
  const attempt = ++attempts
  try {
    const answer = (await askServer<T>(path, { body })) as T
    if (attempt !== attempts) return undefined
    if (otherwise && answer[otherwise]) return answer
    const { token, user } = answer
    // Networks hand out tokens of their own, but know nobody's role.
    if (!token || !user?.role) throw strangeAnswer()
    if (!(await makeWayFor(user)) || attempt !== attempts) return undefined
    signIn({ token, user })
    return answer
  } catch (error) {
    if (attempt === attempts) throw error
    return undefined
  }
}

export function signOut() {
  attempts++
  if (!current) return
  askServer('/auth/logout', { body: {} }).catch(() => {})
  end(current)
}

/**
 * Asks the server who is signed in, and answers it. When it can't be asked, this fails, and who was
 * signed in remains so.
 */
export async function refreshUser(): Promise<User | undefined> {
  const asking = current
  if (!asking) return undefined
  const { user: found } = await askNamed<{ user: User }>('/me', 'user')
  if (asking !== current) return user()
  if (found.status === 'frozen') {
    const words = frozenWords(found)
    end(asking, words)
    throw new AskError(words)
  }
  const before = asking.user
  const isLetIn = found.id === before?.id || (await makeWayFor(found))
  if (asking !== current) return user()
  if (isLetIn) asking.user = found
  else current = undefined
  if (before || current) announce('user')
  return user()
}

/** Turns to the server at this address, an empty one being that of page or build. */
export function changeServer(address: string): Promise<User | undefined> {
  attempts++
  setServerAddress(address)
  const before = user()
  restore()
  if (before) announce('user')
  return refreshUser()
}

function withQuery(address: string, tokenFor: (origin: string) => string | undefined): string {
  if (!/^https?:\/\/./i.test(address)) return address
  const url = new URL(address)
  const others = url.search.slice(1).split('&')
  const parts = others.filter((part) => part && !/^gt=/i.test(part))
  const token = tokenFor(url.origin)
  if (token) parts.push(`gt=${encodeURIComponent(token)}`)
  url.search = parts.join('&')
  return url.href
}

/** Adds the token to addresses of the server in use, for pages that get no headers. */
export const withToken = (address: string) =>
  withQuery(address, (other) => (other === origin() ? current?.token : undefined))

/** An address as projects may hold it. */
export const withoutToken = (address: string) => withQuery(address, () => undefined)

/**
 * Lets the website's own pages know who is signed in, or that nobody is: both editions share these pages.
 * They see the storage of their website alone.
 */
export function shareSignIn() {
  if (location.origin !== origin()) return
  keep(SITE_KEY, current ? JSON.stringify({ user: {}, ...current }) : null)
}

/** Signs in again with what was kept; where the network is down, as soon as it is back. */
export function startServer() {
  restore()
  const check = () => {
    if (current && !current.user) refreshUser().catch(() => {})
  }
  check()
  window.addEventListener('online', check)
  window.addEventListener('focus', check)
  // Whoever signs out in one window leaves them all: somebody else may turn to this one. So all have one
  // sign-in, too; one that began in each window by itself would outlast the others.
  window.addEventListener('storage', ({ key, oldValue, newValue }) => {
    if (key !== TOKEN_KEY) return
    if (!newValue && current?.token === oldValue) end(current, LEFT_ELSEWHERE)
    if (!newValue || current) return
    restore()
    check()
  })
}
