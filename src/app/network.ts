/*
 * Fetches https addresses for callers that want text or base64, and turns every thrown error into
 * an answer with ok false. A call goes from netText or netBytes to request, which sets one time
 * limit for the whole chain. Then follow makes one exchange per hop until a hop carries a status
 * instead of a redirect. Headers and body are narrowed before each further hop.
 */
import { type IncomingMessage, net } from 'electron'
import type { NetBytes, NetOptions, NetText } from './bridge-types'
import { words } from './log'

const USER_AGENT = 'Tolvane/2.9 (geography teaching tool)'
const TIME_LIMIT = 30000
const REDIRECTS = 10

export interface Answer {
  status: number
  type: string
  body: Buffer
}

type Hop = Answer | { redirect: string; method: string }

const isSecure = (url: unknown): url is string =>
  typeof url === 'string' && url.startsWith('https://')

function collect(response: IncomingMessage): Promise<Answer> {
  return new Promise((resolve, reject) => {
    const parts: Buffer[] = []
    response.on('data', (part) => parts.push(part))
    response.on('error', reject)
    response.on('aborted', () => reject(new Error('请求已中断')))
    response.on('end', () => {
      // The header may be a string, a list or absent; wrapping and flattening gives the first
      // value, or an empty string.
      const type = [response.headers['content-type'] ?? ''].flat()[0]
      resolve({ status: response.statusCode, type, body: Buffer.concat(parts) })
    })
  })
}

/** One request, without following a redirect. */
function exchange(url: string, opt: NetOptions, signal: AbortSignal): Promise<Hop> {
  return new Promise((resolve, reject) => {
    const request = net.request({ method: opt.method || 'GET', url, redirect: 'manual' })
    signal.addEventListener('abort', () => request.abort())
    request.on('redirect', (_status, method, redirect) => {
      // Resolving must come before the abort: the abort event rejects this promise, which has no
      // effect once it is settled.
      resolve({ redirect, method })
      request.abort()
    })
    request.on('response', (response) => collect(response).then(resolve, reject))
    request.on('error', reject)
    request.on('abort', () => reject(new Error('请求已中断')))
    // Set before the caller's headers, so a User-Agent among those replaces it.
    request.setHeader('User-Agent', opt.ua || USER_AGENT)
    for (const [name, value] of Object.entries(opt.headers ?? {})) {
      request.setHeader(name, String(value))
    }
    if (opt.body) request.write(opt.body)
    request.end()
  })
}

/** What a redirect may carry along: no sign-in to another host, no body to another method. */
function forRedirect(opt: NetOptions, from: string, to: string, method: string): NetOptions {
  // The host includes the port, so the same name on another port counts as another host. As follow
  // passes the result on, a dropped sign-in doesn't return at a later hop, even back on the first
  // host.
  const isSameHost = new URL(from).host === new URL(to).host
  const headers = Object.entries(opt.headers ?? {}).filter(
    ([name]) => isSameHost || !/^(authorization|cookie)$/i.test(name),
  )
  // A POST that a 302 turns into GET loses its body; after a 307 it stays POST and keeps it.
  const isSameMethod = method === (opt.method || 'GET').toUpperCase()
  return {
    ...opt,
    method,
    headers: Object.fromEntries(headers),
    body: isSameMethod ? opt.body : undefined,
  }
}

async function follow(url: string, opt: NetOptions, signal: AbortSignal): Promise<Answer> {
  let options = opt
  let address = url
  // Hops 0 to 10 make at most 11 requests: ten redirects are followed, and an eleventh ends in the
  // error below.
  for (let hops = 0; hops <= REDIRECTS; hops++) {
    const hop = await exchange(address, options, signal)
    if ('status' in hop) return hop
    if (!/^https:/i.test(hop.redirect)) throw new Error('服务器转到了不加密的地址，已拒绝')
    options = forRedirect(options, address, hop.redirect, hop.method)
    address = hop.redirect
  }
  throw new Error('服务器转了太多次')
}

/** Asks an https address through the host, for which no cross-origin rule holds. */
export async function request(url: unknown, opt: NetOptions = {}): Promise<Answer> {
  if (!isSecure(url)) throw new Error('仅支持 https 地址')
  const limit = opt.timeoutMs || TIME_LIMIT
  const timer = new AbortController()
  // This listener is added before those in exchange, so on abort the caller gets the timeout
  // message and not the one for a broken request.
  const timeout = new Promise<never>((_, reject) => {
    timer.signal.addEventListener('abort', () => reject(new Error(`请求超时（${limit}ms）`)))
  })
  const clock = setTimeout(() => timer.abort(), limit)
  // The clock is cleared on success and failure alike, or it would keep running and abort a
  // finished request. A limit of 0 means the default of 30000 ms.
  return Promise.race([timeout, follow(url, opt, timer.signal)]).finally(() => clearTimeout(clock))
}

interface Asked {
  url: string
  opt?: NetOptions
}

export async function netText({ url, opt }: Asked): Promise<NetText> {
  try {
    const { status, body } = await request(url, opt)
    const text = body.toString('utf8')
    // Redirects are already resolved here, so 399 still counts as success and 400 is the first
    // failure, which keeps the start of its text as a hint.
    if (status < 400) return { ok: true, status, text }
    return { ok: false, status, error: `HTTP ${status}`, text: text.slice(0, 300) }
  } catch (error) {
    return { ok: false, error: words(error) }
  }
}

export async function netBytes({ url, opt }: Asked): Promise<NetBytes> {
  try {
    const { status, body, type } = await request(url, opt)
    if (status < 400) return { ok: true, status, b64: body.toString('base64'), type }
    return { ok: false, status, error: `HTTP ${status}` }
  } catch (error) {
    return { ok: false, error: words(error) }
  }
}
