/*
 * Serves the phone side over HTTP: the phone page itself and a small JSON interface for pairing,
 * asking and waiting. Each request goes through answerPhone, which picks the first matching entry
 * of the route table and hands its handler one object made of the desk and the request at hand.
 * Asking and waiting need a paired token. Questions and answers also go into the exchange that the
 * desk shares between requests, and waiting phones are answered from there. JSON replies go
 * through one function that sends at most once, so a timeout and a late answer can't collide.
 */
import { readFile } from 'node:fs/promises'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { join } from 'node:path'
import { words } from '../log'
import type { Exchange } from './exchange'
import type { Pairing } from './pairing'

/**
 * Counted in bytes as they arrive; a body of exactly this size still passes.
 */
const BODY_LIMIT = 262144
const QUESTION_LIMIT = 600
const ANSWER_LIMIT = 60000
const EVERYONE = { 'Access-Control-Allow-Origin': '*' }

export interface RemoteAnswer {
  html: string
  note: string
}

/** What the phone server answers from. */
export interface Desk {
  /** The folder of the phone page, `mobile.html`. */
  root: string
  onAsk: (question: string) => Promise<RemoteAnswer>
  pairing: Pairing
  exchange: Exchange
}

interface Call extends Desk {
  request: IncomingMessage
  response: ServerResponse
  query: URLSearchParams
}

/** A JSON body; empty when there is none, and no answer at all when it is far too long. */
function readJsonBody(request: IncomingMessage): Promise<Record<string, unknown>> {
  return new Promise((resolve) => {
    const parts: Buffer[] = []
    let size = 0
    request.on('data', (part: Buffer) => {
      size += part.length
      // The check comes before the part is kept, so memory use stays near the limit whatever the
      // sender goes on sending.
      if (size > BODY_LIMIT) request.destroy()
      else parts.push(part)
    })
    request.on('error', () => resolve({}))
    request.on('end', () => {
      try {
        // An empty body makes the parse throw and ends as {} below. A body of plain null parses,
        // and the fallback keeps the callers' destructuring from throwing on it.
        resolve(JSON.parse(Buffer.concat(parts).toString('utf8')) ?? {})
      } catch {
        resolve({})
      }
    })
  })
}

/** Answers once; what comes later is dropped. */
function sendJson(response: ServerResponse, value: object, status = 200) {
  if (response.headersSent || response.destroyed) return
  const type = { 'Content-Type': 'application/json; charset=utf-8', 'Cache-Control': 'no-store' }
  response.writeHead(status, { ...type, ...EVERYONE }).end(JSON.stringify(value))
}

async function sendPage({ response, root }: Call) {
  try {
    const page = await readFile(join(root, 'mobile.html'))
    const type = 'text/html; charset=utf-8'
    response.writeHead(200, { 'Content-Type': type, 'Cache-Control': 'no-store' }).end(page)
  } catch {
    response.writeHead(500, { 'Content-Type': 'text/plain; charset=utf-8' }).end('手机页面缺失')
  }
}

async function pair({ request, response, pairing }: Call) {
  const { code } = await readJsonBody(request)
  sendJson(response, pairing.pair(code, request.socket.remoteAddress ?? ''))
}

async function hello({ request, response, pairing }: Call) {
  const { token } = await readJsonBody(request)
  sendJson(response, { ok: pairing.isPaired(token) })
}

/** Passes a question on and answers with what the computer says to it. */
async function relay({ response, onAsk, exchange }: Call, text: string) {
  // The question enters the exchange before the computer is asked, so it stands ahead of its
  // answer there, and stays even when the asking fails.
  exchange.push({ role: 'u', text, html: '' })
  const late = '电脑那边还没回话（可能正在算图），稍后再试一次'
  // Only the reply is given up after 60 seconds; onAsk itself runs on.
  const timer = setTimeout(() => sendJson(response, { ok: false, msg: late }), ANSWER_LIMIT)
  try {
    const answer = await onAsk(text)
    // True once the late message has gone out: the answer then reaches neither the reply nor the
    // exchange. A phone that merely hung up leaves this false, so its answer is still pushed.
    if (response.headersSent) return
    const html = answer.html || '（没有内容）'
    exchange.push({ role: 'a', text: '', html })
    sendJson(response, { ok: true, html, note: answer.note || '' })
  } catch (error) {
    sendJson(response, { ok: false, msg: words(error) })
  } finally {
    clearTimeout(timer)
  }
}

async function ask(call: Call) {
  const { token, text } = await readJsonBody(call.request)
  if (!call.pairing.isPaired(token)) {
    return sendJson(call.response, { ok: false, msg: '连接已失效，请重新配对' }, 401)
  }
  const question = String(text ?? '').trim()
  if (!question) return sendJson(call.response, { ok: false, msg: '问题是空的' })
  // Cut after trimming, so leading blanks don't use up the limit: 605 characters of text pass on
  // their first 600.
  return relay(call, question.slice(0, QUESTION_LIMIT))
}

/** Answers as soon as there is something new. */
function wait({ response, query, pairing, exchange }: Call) {
  if (!pairing.isPaired(query.get('token'))) {
    return sendJson(response, { gone: true, msg: '连接已失效' }, 401)
  }
  // A missing or unreadable number parses to NaN and counts as 0.
  const since = Number.parseInt(query.get('since') ?? '', 10) || 0
  // What exchange.wait returns becomes the close listener. It runs when the phone hangs up early,
  // but also after an ordinary answer, so it must bear both.
  response.on(
    'close',
    exchange.wait(since, (list) => sendJson(response, { ok: true, list })),
  )
}

function allow({ response }: Call) {
  // Browsers ask this first when a page from another origin wants to post JSON, because that
  // content type isn't among the simple ones.
  response.writeHead(204, { ...EVERYONE, 'Access-Control-Allow-Headers': 'Content-Type' }).end()
}

function info({ response, pairing }: Call) {
  sendJson(response, { ok: true, online: pairing.isOnline() })
}

/**
 * Tested in order against method and path, without the query: /api/wait?since=3 is matched as "GET
 * /api/wait". OPTIONS stands first, so it is answered for any path, and the info route gets the
 * other methods.
 */
const ROUTES: [route: RegExp, answer: (call: Call) => unknown][] = [
  [/^OPTIONS /, allow],
  [/^GET \/(m|index\.html)?$/, sendPage],
  [/^POST \/api\/pair$/, pair],
  [/^POST \/api\/hello$/, hello],
  [/^POST \/api\/ask$/, ask],
  [/^GET \/api\/wait$/, wait],
  [/^\S+ \/api\/info$/, info],
]

export async function answerPhone(desk: Desk, request: IncomingMessage, response: ServerResponse) {
  // The request carries only a path, which URL can't parse alone; the host given here is never
  // used.
  const { pathname, searchParams } = new URL(request.url ?? '/', 'http://phone')
  const at = `${request.method} ${pathname}`
  const found = ROUTES.find(([route]) => route.test(at))
  // Awaited so that a handler's rejection reaches the caller, which ends the connection.
  if (found) await found[1]({ ...desk, request, response, query: searchParams })
  else sendJson(response, { ok: false, msg: 'not found' }, 404)
}
