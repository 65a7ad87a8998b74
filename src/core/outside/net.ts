import type { TolvaneBridge } from '../../app/bridge-types'
import { pause } from '../basics/timing'

/*
 * Outside services have their addresses in `services.ts` and are asked by `ask`, through the host where
 * there is one; it fails with a message to show. What the program remembers in small goes through `keep`,
 * what is secret through `secrets.ts`; work and sign-in have names of their own in each edition
 * (`edition.ts`).
 */

export interface AskOptions {
  /** GET when missing, or POST with a body. */
  method?: string
  headers?: Record<string, string>
  body?: string
  /** How long the other side may stay silent, in ms. */
  limit?: number
  /** Ends the request at once; it then fails with the signal's reason. */
  signal?: AbortSignal
  /** Tells the service which website asks, as some want it: its origin, never the page. */
  namesSite?: boolean
}

/** A request that brought nothing, with a message to show. */
export class AskError extends Error {
  /** Status of the answer; missing when none came. */
  readonly status?: number
  /** What a refusal says. Through the host it is cut after 300 characters. */
  readonly answer: string

  constructor(message: string, status?: number, answer = '') {
    super(message)
    this.status = status
    this.answer = answer
  }
}

const LIMIT = 25_000
const NO_NETWORK = '网络不通，检查网络后重试'
const SILENCE = '请求超时，对方一直没有回应，稍后再试'

/** Whether nobody answered at all: many firewalls refuse a connection by saying nothing. */
export const isUnreached = ({ message }: Error) => message === NO_NETWORK || message === SILENCE

/** Fails, as a request that isn't answered does, when this takes longer. */
export const inTime = <T>(asking: Promise<T>, ms: number): Promise<T> =>
  Promise.race([
    asking,
    pause(ms).then(() => {
      throw new AskError(SILENCE)
    }),
  ])

const REFUSALS: Record<number, string> = {
  401: '对方没有认可登录或密钥',
  403: '对方拒绝了这个请求',
  404: '对方没有这份内容',
  429: '请求太频繁，稍后再试',
}

/** What a refused request fails with, by the status of the answer. */
export function refusal(status: number, answer = ''): AskError {
  const words = REFUSALS[status] ?? (status < 500 ? '请求失败' : '对方的服务器出错了，稍后再试')
  return new AskError(`${words}（HTTP ${status}）`, status, answer)
}

/** An upload is silent until it has arrived. This many bytes a millisecond a slow network takes. */
const UPLOAD = 50

const patience = ({ limit = LIMIT, body = '' }: AskOptions) => limit + body.length / UPLOAD

type Run<T> = (stop: AbortSignal, heard: () => void) => Promise<T>

/** Runs a request until the caller cancels it, or until nothing was heard of it for too long. */
async function whileHeard<T>(options: AskOptions, run: Run<T>): Promise<T> {
  const { signal } = options
  signal?.throwIfAborted()
  const stop = new AbortController()
  const cancel = () => stop.abort(signal?.reason)
  const giveUp = () => stop.abort(new AskError(SILENCE))
  let clock = setTimeout(giveUp, patience(options))
  const heard = () => {
    clearTimeout(clock)
    clock = setTimeout(giveUp, options.limit ?? LIMIT)
  }
  const stopped = new Promise<never>((_, reject) => {
    stop.signal.addEventListener('abort', () => reject(stop.signal.reason))
  })
  signal?.addEventListener('abort', cancel)
  try {
    return await Promise.race([stopped, run(stop.signal, heard)])
  } finally {
    clearTimeout(clock)
    signal?.removeEventListener('abort', cancel)
  }
}

async function readBody({ body, headers }: Response, heard: () => void): Promise<Blob> {
  const parts: Uint8Array<ArrayBuffer>[] = []
  const reader = body?.getReader()
  for (let part = await reader?.read(); part?.value; part = await reader?.read()) {
    parts.push(part.value)
    heard()
  }
  return new Blob(parts, { type: headers.get('content-type') ?? '' })
}

/** Asks from the page itself, and answers refusals too. For services that allow pages to ask. */
export function askDirectly(
  address: string,
  options: AskOptions = {},
): Promise<{ status: number; body: Blob }> {
  const { body, headers, method = body === undefined ? 'GET' : 'POST' } = options
  // Some services refuse whoever names a website as the referrer.
  const referrerPolicy = options.namesSite ? 'strict-origin' : 'no-referrer'
  return whileHeard(options, async (signal, heard) => {
    const init: RequestInit = { method, headers, body, signal, cache: 'no-store' }
    try {
      const response = await fetch(address, { ...init, referrerPolicy })
      heard()
      return { status: response.status, body: await readBody(response, heard) }
    } catch {
      throw new AskError(NO_NETWORK)
    }
  })
}

/** The host can't be stopped: its own limit ends what nobody waits for any more. */
async function askHost(host: TolvaneBridge, address: string, options: AskOptions): Promise<string> {
  const { body, headers, method = body === undefined ? 'GET' : 'POST' } = options
  const request = { method, headers, body, timeoutMs: patience(options) + 1000 }
  const answer = await whileHeard(options, () => host.getText(address, request))
  if (answer.ok) return answer.text
  if (answer.status) throw refusal(answer.status, answer.text)
  throw new AskError(/\p{Script=Han}/u.test(answer.error) ? answer.error : NO_NETWORK)
}

/**
 * Asks an outside service, through the host where there is one: services needn't allow pages to ask
 * then. Fails with an `AskError`, or with the reason of the signal that cancelled it.
 */
export async function ask(address: string, options: AskOptions = {}): Promise<string> {
  const host = window.Tolvane
  if (host?.getText && /^https:/i.test(address)) return askHost(host, address, options)
  const { status, body } = await askDirectly(address, options)
  const text = await body.text()
  if (status >= 400) throw refusal(status, text)
  return text
}

/** The same for services that answer in JSON. */
export async function askJson<T>(address: string, options?: AskOptions): Promise<T> {
  const text = await ask(address, options)
  try {
    return JSON.parse(text)
  } catch {
    throw new AskError('收到的内容无法读取，也许要先登录校园网')
  }
}
