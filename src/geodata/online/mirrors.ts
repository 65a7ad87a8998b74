import { eitherSignal } from '../../core/basics/either-signal'
import { AskError, ask } from '../../core/outside/net'
import { serviceAddress } from '../../core/outside/services'
import type { Element } from './overpass'

/** A server of geographic features. Several hold the same data, or parts of it. */
interface Mirror {
  address: string
  /** Requests under way. */
  running: number
  /** Those that wait for their turn. */
  waiting: (() => void)[]
  /** It has sent so many requests away that it is left alone until then, in ms. */
  restsUntil: number
  /** Has sent features of this country: only then does an answer without any mean that there are none. */
  hasData?: boolean
  /** Has answered without any, when there must be some. */
  lacksData?: boolean
}

/** What the operators of the main server ask for, where a whole school is one address. */
const MOST_AT_ONCE = 2
const REST = 30_000
const LIMIT = 16_000

const mirrors = new Map<string, Mirror>()

function mirrorAt(address: string): Mirror {
  const known = mirrors.get(address) ?? { address, running: 0, waiting: [], restsUntil: 0 }
  mirrors.set(address, known)
  return known
}

const allMirrors = () => serviceAddress('features').split(/\s+/).map(mirrorAt)

/** Fails as soon as the signal cancels. */
export function cancelled(signal: AbortSignal): Promise<never> {
  return new Promise((_, reject) => {
    signal.addEventListener('abort', () => reject(signal.reason))
  })
}

async function turn(mirror: Mirror) {
  if (mirror.running < MOST_AT_ONCE) mirror.running++
  else await new Promise<void>((go) => mirror.waiting.push(go))
}

/** Whoever waits takes the place over. */
function endTurn(mirror: Mirror) {
  const next = mirror.waiting.shift()
  if (next) next()
  else mirror.running--
}

/** What a server says to a question. */
interface Answer {
  elements: Element[]
  /** It ran out of time and sent what it had by then. */
  isCut: boolean
}

function readAnswer(text: string): Answer {
  try {
    const { elements, remark } = JSON.parse(text)
    if (Array.isArray(elements)) return { elements, isCut: !!remark }
  } catch {}
  throw new AskError('返回的不是地图数据，也许要先登录校园网')
}

/**
 * Asks one server, in its turn. The host can't stop a request that nobody waits for any more: its
 * turn then lasts until it has ended.
 */
async function askMirror(mirror: Mirror, query: string, signal: AbortSignal): Promise<Answer> {
  await turn(mirror)
  let running: Promise<string> | undefined
  try {
    signal.throwIfAborted()
    if (mirror.restsUntil > performance.now()) throw new AskError('请求太频繁，半分钟后再试', 429)
    running = ask(mirror.address, {
      headers: { 'Content-Type': 'application/x-www-form-urlencoded; charset=UTF-8' },
      body: `data=${encodeURIComponent(query)}`,
      limit: LIMIT,
      namesSite: true,
      signal: window.Tolvane ? undefined : signal,
    })
  } finally {
    const end = () => endTurn(mirror)
    if (running) running.then(end, end)
    else end()
  }
  try {
    const answer = readAnswer(await Promise.race([running, cancelled(signal)]))
    if (answer.elements.length) mirror.hasData = true
    return answer
  } catch (error) {
    if (error instanceof AskError && error.status === 429)
      mirror.restsUntil = performance.now() + REST
    throw error
  }
}

/** A lake in the middle of the country: a server without it has the data of other countries only. */
const PROBE = '[out:json][timeout:12];way["natural"="water"](30.55,114.20,30.65,114.35);out geom 2;'

let probing: Promise<unknown> | undefined

/** Finds out which servers know the country, unless that is known or being found out. */
export function probeMirrors(signal: AbortSignal) {
  if (probing || allMirrors().some(({ hasData }) => hasData)) return
  const probe = async (mirror: Mirror) => {
    const { elements, isCut } = await askMirror(mirror, PROBE, signal)
    mirror.lacksData = !elements.length && !isCut
  }
  probing = Promise.allSettled(allMirrors().map(probe)).finally(() => {
    probing = undefined
  })
}

const rank = ({ hasData, lacksData }: Mirror) => (hasData ? 0 : lacksData ? 2 : 1)

/** The servers in the order in which a question goes to them: each number begins at another one. */
function inOrder(start: number): Mirror[] {
  const all = allMirrors()
  const turned = all.map((_, n) => all[(start + n) % all.length])
  return turned.sort((a, b) => rank(a) - rank(b))
}

/** Collects what servers say until one of them has the whole answer. */
class Replies {
  readonly #empty: Mirror[] = []
  #cut: Answer | undefined
  #error: unknown
  /** Whether any server said anything at all. */
  wasHeard = false

  /** The answer, when it can be relied on. */
  take(mirror: Mirror, answer: Answer): Answer | undefined {
    this.wasHeard = true
    if (answer.isCut) {
      if (answer.elements.length >= (this.#cut?.elements.length ?? 0)) this.#cut = answer
      return undefined
    }
    if (answer.elements.length || mirror.hasData) return answer
    this.#empty.push(mirror)
    return undefined
  }

  refuse(error: unknown) {
    if (error instanceof AskError && error.status) this.wasHeard = true
    this.#error ??= error
  }

  /** What is to be made of them all. */
  end(): Answer {
    const isEmpty = this.#empty.some(({ hasData }) => hasData) || (!this.#cut && !this.#error)
    if (this.#cut && !isEmpty) return this.#cut
    if (isEmpty) return { elements: [], isCut: false }
    throw this.#error
  }
}

/** Asks two servers at once: the first whole answer counts, and the other one is let go. */
async function race(pair: Mirror[], query: string, signal: AbortSignal, replies: Replies) {
  const over = new AbortController()
  const either = eitherSignal(signal, over.signal)
  const asked = pair.map(async (mirror) => {
    try {
      const answer = replies.take(mirror, await askMirror(mirror, query, either))
      if (answer) return answer
    } catch (error) {
      if (!either.aborted) replies.refuse(error)
    }
    throw undefined
  })
  try {
    return await Promise.any(asked)
  } catch {
    signal.throwIfAborted()
    return undefined
  } finally {
    over.abort()
  }
}

/** A failure after which asking on is of no use. */
export class NoServer extends Error {}

/**
 * Asks the servers by pairs until one has a whole answer. An answer that was cut off only counts when
 * there is no better one. `start` spreads the questions over the servers.
 */
export async function askFeatures(
  query: string,
  start: number,
  signal: AbortSignal,
): Promise<Answer> {
  const order = inOrder(start)
  const replies = new Replies()
  for (let n = 0; n < order.length; n += 2) {
    const answer = await race(order.slice(n, n + 2), query, signal, replies)
    if (answer) return answer
  }
  try {
    return replies.end()
  } catch (error) {
    if (replies.wasHeard) throw error
    throw new NoServer(error instanceof Error ? error.message : '网络不通，检查网络后重试')
  }
}
