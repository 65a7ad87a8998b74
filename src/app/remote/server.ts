import { readFile } from 'node:fs/promises'
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http'
import { join } from 'node:path'
import type { RemoteInfo } from '../bridge-types'
import { lanAddresses } from './addresses'
import { createExchange } from './exchange'
import { createPairing } from './pairing'

const FIRST_PORT = 7860
const PORTS = 13
const BODY_LIMIT = 262144
const QUESTION_LIMIT = 600
const ANSWER_LIMIT = 60000
const ONLINE_FOR = 15000
const EVERYONE = { 'Access-Control-Allow-Origin': '*' }

export interface RemoteAnswer {
  html: string
  note: string
}

interface Options {
  /** The folder of the phone page, `mobile.html`. */
  root: string
  onAsk: (question: string) => Promise<RemoteAnswer>
}

/** A JSON body; empty when there is none, and no answer at all when it is far too long. */
export function readJsonBody(request: IncomingMessage): Promise<Record<string, unknown>> {
  return new Promise((resolve) => {
    const parts: Buffer[] = []
    let size = 0
    request.on('data', (part: Buffer) => {
      size += part.length
      if (size > BODY_LIMIT) request.destroy()
      else parts.push(part)
    })
    request.on('error', () => resolve({}))
    request.on('end', () => {
      try {
        resolve(JSON.parse(Buffer.concat(parts).toString('utf8')) ?? {})
      } catch {
        resolve({})
      }
    })
  })
}

function sendJson(response: ServerResponse, value: object, status = 200) {
  if (response.headersSent || response.destroyed) return
  const type = { 'Content-Type': 'application/json; charset=utf-8', 'Cache-Control': 'no-store' }
  response.writeHead(status, { ...type, ...EVERYONE }).end(JSON.stringify(value))
}

/** Lets phones on the local network put questions to the computer. */
export function createRemoteServer({ root, onAsk }: Options) {
  const pairing = createPairing()
  const exchange = createExchange()
  let server: Server | undefined
  let port = 0
  let lastSeen = 0
  let reason = ''

  const seen = () => {
    lastSeen = Date.now()
  }
  const isOnline = () => Date.now() - lastSeen < ONLINE_FOR

  function info(): RemoteInfo {
    const ips = lanAddresses().map(({ ip }) => ip)
    const urls = port ? ips.map((ip) => `http://${ip}:${port}/`) : []
    const code = pairing.code()
    return { ok: !!server, port, code, ips, url: urls[0] ?? '', urls, online: isOnline(), reason }
  }

  async function sendPage(response: ServerResponse) {
    try {
      const page = await readFile(join(root, 'mobile.html'))
      const type = 'text/html; charset=utf-8'
      response.writeHead(200, { 'Content-Type': type, 'Cache-Control': 'no-store' }).end(page)
    } catch {
      response.writeHead(500, { 'Content-Type': 'text/plain; charset=utf-8' }).end('手机页面缺失')
    }
  }

  async function ask(response: ServerResponse, body: Record<string, unknown>) {
    if (!pairing.isValid(body.token)) {
      return sendJson(response, { ok: false, msg: '连接已失效，请重新配对' }, 401)
    }
    const text = String(body.text ?? '')
      .trim()
      .slice(0, QUESTION_LIMIT)
    if (!text) return sendJson(response, { ok: false, msg: '问题是空的' })
    seen()
    exchange.push({ role: 'u', text, html: '' })
    const late = '电脑那边还没回话（可能正在算图），稍后再试一次'
    const timer = setTimeout(() => sendJson(response, { ok: false, msg: late }), ANSWER_LIMIT)
    try {
      const answer = await onAsk(text)
      if (response.headersSent) return
      const html = answer.html || '（没有内容）'
      exchange.push({ role: 'a', text: '', html })
      sendJson(response, { ok: true, html, note: answer.note || '' })
    } catch (error) {
      sendJson(response, { ok: false, msg: error instanceof Error ? error.message : String(error) })
    } finally {
      clearTimeout(timer)
    }
  }

  function wait(response: ServerResponse, query: URLSearchParams) {
    if (!pairing.isValid(query.get('token'))) {
      return sendJson(response, { gone: true, msg: '连接已失效' }, 401)
    }
    seen()
    const since = Number.parseInt(query.get('since') ?? '', 10) || 0
    response.on(
      'close',
      exchange.wait(since, (list) => sendJson(response, { ok: true, list })),
    )
  }

  function pair(request: IncomingMessage, response: ServerResponse, code: unknown) {
    const answer = pairing.pair(code, request.socket.remoteAddress ?? '')
    if (answer.ok) seen()
    sendJson(response, answer)
  }

  function hello(response: ServerResponse, token: unknown) {
    const ok = pairing.isValid(token)
    if (ok) seen()
    sendJson(response, { ok })
  }

  async function route(request: IncomingMessage, response: ServerResponse) {
    const { pathname, searchParams } = new URL(request.url ?? '/', 'http://phone')
    const at = `${request.method} ${pathname}`
    if (request.method === 'OPTIONS') {
      const headers = { ...EVERYONE, 'Access-Control-Allow-Headers': 'Content-Type' }
      response.writeHead(204, headers).end()
    } else if (/^GET \/(m|index\.html)?$/.test(at)) await sendPage(response)
    else if (at === 'POST /api/pair') pair(request, response, (await readJsonBody(request)).code)
    else if (at === 'POST /api/hello') hello(response, (await readJsonBody(request)).token)
    else if (at === 'POST /api/ask') await ask(response, await readJsonBody(request))
    else if (at === 'GET /api/wait') wait(response, searchParams)
    else if (pathname === '/api/info') sendJson(response, { ok: true, online: isOnline() })
    else sendJson(response, { ok: false, msg: 'not found' }, 404)
  }

  function listen(at: number): Promise<Server> {
    return new Promise((resolve, reject) => {
      const candidate = createServer((request, response) => {
        route(request, response).catch(() => response.destroy())
      })
      candidate.once('error', reject)
      candidate.listen(at, '0.0.0.0', () => resolve(candidate))
    })
  }

  async function open() {
    for (let at = FIRST_PORT; ; at++) {
      try {
        server = await listen(at)
        port = at
        return
      } catch (error) {
        const { code = '' } = error as NodeJS.ErrnoException
        const isTaken = code === 'EADDRINUSE' || code === 'EACCES'
        if (!isTaken || at === FIRST_PORT + PORTS - 1) throw error
      }
    }
  }

  async function start(): Promise<RemoteInfo> {
    if (server) return info()
    pairing.open()
    exchange.clear()
    lastSeen = 0
    reason = ''
    try {
      await open()
    } catch (error) {
      reason = error instanceof Error ? error.message : String(error)
    }
    return info()
  }

  async function stop(): Promise<{ ok: true }> {
    exchange.clear()
    const closing = server
    if (!closing) return { ok: true }
    server = undefined
    port = 0
    lastSeen = 0
    pairing.close()
    await new Promise<void>((resolve) => {
      closing.close(() => resolve())
      closing.closeIdleConnections()
      setTimeout(() => closing.closeAllConnections(), 800).unref()
    })
    return { ok: true }
  }

  return { start, stop, info }
}
