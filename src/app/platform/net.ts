/*
 * Sends HTTPS requests and reports their outcome as events. Callers set headers and body first,
 * then `end` sends them; `answer` sorts what comes back into `response` or `redirect`.
 */
import { EventEmitter } from 'node:events'
import type { ClientRequest, IncomingMessage } from 'node:http'
import { request as send } from 'node:https'

interface Options {
  method?: string
  url: string
}

/** A request that tells of a redirect and leaves it to the caller. */
class Request extends EventEmitter {
  private readonly request: ClientRequest
  private body = ''

  constructor({ method = 'GET', url }: Options) {
    super()
    this.request = send(url, { method })
    this.request.on('response', (response) => this.answer(response, method, url))
    this.request.on('error', (error) => this.emit('error', error))
  }

  private answer(response: IncomingMessage, method: string, url: string) {
    const { statusCode = 0, headers } = response
    // A redirect status without a location has nowhere to lead and counts as an ordinary response.
    if (![301, 302, 303, 307, 308].includes(statusCode) || !headers.location) {
      this.emit('response', response)
      return
    }
    // A POST answered with 302 goes on as GET, with 307 it stays POST; HEAD stays HEAD throughout.
    // A relative location is resolved against the requested address.
    const keeps = statusCode >= 307 || method === 'HEAD'
    const target = new URL(headers.location, url).href
    this.emit('redirect', statusCode, keeps ? method : 'GET', target, headers)
  }

  setHeader(name: string, value: string) {
    this.request.setHeader(name, value)
  }

  write(body: string) {
    this.body = body
  }

  /** The body goes as one piece, with its length: not every service takes pieces. */
  end() {
    this.request.end(this.body)
  }

  abort() {
    this.request.destroy()
    this.emit('abort')
  }
}

export const net = { request: (options: Options) => new Request(options) }
