/*
 * Opens and closes the HTTP server that phones talk to, and reports its state. One desk lasts as
 * long as the object made here, while the server under it comes and goes with start and stop. A
 * failure to listen isn't thrown at the caller: it is kept as the reason and returned with the
 * rest of the state.
 */
import { createServer, type RequestListener, type Server } from 'node:http'
import type { RemoteInfo } from '../bridge-types'
import { words } from '../log'
import { lanAddresses } from './addresses'
import { createExchange } from './exchange'
import { createPairing } from './pairing'
import { answerPhone, type Desk } from './routes'

const FIRST_PORT = 7860
const LAST_PORT = 7872

function listen(port: number, answer: RequestListener): Promise<Server> {
  return new Promise((resolve, reject) => {
    const server = createServer(answer)
    // A taken port is reported as an event, not thrown by listen, so it has to be turned into a
    // rejection here.
    server.once('error', reject)
    server.listen(port, '0.0.0.0', () => resolve(server))
  })
}

/** Listens at the first port that is free. */
async function listenAtFree(answer: RequestListener): Promise<{ server: Server; port: number }> {
  for (let port = FIRST_PORT; ; port++) {
    try {
      return { server: await listen(port, answer), port }
    } catch (error) {
      const { code = '' } = error as NodeJS.ErrnoException
      // Only a taken or forbidden port leads on to the next one. The last port, or any other
      // error, ends the search, which also bounds the open loop.
      if (port === LAST_PORT || !['EADDRINUSE', 'EACCES'].includes(code)) throw error
    }
  }
}

function close(server: Server): Promise<void> {
  return new Promise((resolve) => {
    // The callback waits for every connection to end. Idle ones are closed at once, while a phone
    // still waiting for news gets 800 ms; unref keeps that timer from holding the program open.
    server.close(() => resolve())
    server.closeIdleConnections()
    setTimeout(() => server.closeAllConnections(), 800).unref()
  })
}

/** Lets phones on the local network put questions to the computer. */
export function createRemoteServer({ root, onAsk }: Pick<Desk, 'root' | 'onAsk'>) {
  const desk = { root, onAsk, pairing: createPairing(), exchange: createExchange() }
  let running: Awaited<ReturnType<typeof listenAtFree>> | undefined
  let opening: Promise<RemoteInfo> | undefined
  let reason = ''

  function info(): RemoteInfo {
    const port = running?.port ?? 0
    const ips = lanAddresses().map(({ ip }) => ip)
    const urls = port ? ips.map((ip) => `http://${ip}:${port}/`) : []
    const { code, isOnline } = desk.pairing
    const online = isOnline()
    return { ok: !!running, port, code: code(), ips, url: urls[0] ?? '', urls, online, reason }
  }

  async function open(): Promise<RemoteInfo> {
    desk.pairing.open()
    desk.exchange.clear()
    reason = ''
    try {
      running = await listenAtFree((request, response) => {
        answerPhone(desk, request, response).catch(() => response.destroy())
      })
    } catch (error) {
      reason = words(error)
    }
    return info()
  }

  /** Two presses in a row open one server. */
  async function start(): Promise<RemoteInfo> {
    if (running) return info()
    // Shared by callers while the opening lasts, then cleared so that a start after a stop or a
    // failure tries again.
    opening ??= open().finally(() => {
      opening = undefined
    })
    return opening
  }

  async function stop(): Promise<{ ok: true }> {
    // Without this, a stop during opening would find nothing running and the server would come up
    // afterwards.
    await opening
    desk.exchange.clear()
    const stopped = running
    running = undefined
    if (stopped) {
      desk.pairing.close()
      await close(stopped.server)
    }
    return { ok: true }
  }

  return { start, stop, info }
}
