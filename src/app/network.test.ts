/*
 * Checks netText and netBytes against an https server that runs in the test process on a free
 * loopback port. A "to" parameter makes the server redirect, and otherwise the path picks the
 * reply; "/seen" echoes the method, sign-in and agent that arrived. The tests compare whole
 * answers, so failures must come back as values and not as exceptions.
 */
import { createServer, type Server } from 'node:https'
import type { AddressInfo } from 'node:net'
import { generate } from 'selfsigned'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { netBytes, netText } from './network'

let server: Server
let port: number

beforeAll(async () => {
  // The server's certificate is made here, and nothing else is asked in this process.
  vi.stubEnv('NODE_TLS_REJECT_UNAUTHORIZED', '0')
  const { private: key, cert } = await generate([{ name: 'commonName', value: 'localhost' }])
  server = createServer({ key, cert }, (request, response) => {
    const { pathname, searchParams } = new URL(request.url ?? '/', 'https://localhost')
    const to = searchParams.get('to')
    if (to) response.writeHead(302, { location: to }).end()
    else if (pathname === '/missing') response.writeHead(404).end('找不到'.repeat(200))
    else if (pathname === '/picture') response.end(Buffer.from([137, 80, 78, 71]))
    else if (pathname === '/seen') {
      const { authorization = '-', 'user-agent': agent } = request.headers
      response.end(`${request.method} ${authorization} ${agent}`)
    }
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  port = (server.address() as AddressInfo).port
})

afterAll(() => {
  // close() alone would wait for connections that are still in use, such as a request that never
  // got its reply.
  server.closeAllConnections()
  server.close()
  vi.unstubAllEnvs()
})

const at = (path: string, host = '127.0.0.1') => `https://${host}:${port}${path}`
const moved = (to: string) => at(`/?to=${encodeURIComponent(to)}`)
const signedIn = { headers: { Authorization: 'Bearer key' }, ua: 'test' }

test('a sign-in follows a redirect on its host, never to another one or to plain http', async () => {
  expect(await netText({ url: moved('/seen'), opt: signedIn })).toMatchObject({
    text: 'GET Bearer key test',
  })
  // Both names lead to this server, but they differ as hosts, so the sign-in is dropped. The 302
  // also turns the POST into a GET, while the agent stays.
  const elsewhere = { method: 'POST', body: 'question', ...signedIn }
  expect(await netText({ url: moved(at('/seen', 'localhost')), opt: elsewhere })).toMatchObject({
    text: 'GET - test',
  })
  expect(await netText({ url: moved(`http://127.0.0.1:${port}/seen`) })).toEqual({
    ok: false,
    error: '服务器转到了不加密的地址，已拒绝',
  })
})

test('every failure is an answer', async () => {
  const missing = await netText({ url: at('/missing') })
  expect(missing).toMatchObject({ ok: false, status: 404, error: 'HTTP 404' })
  // The server sends 3 characters 200 times, 600 in all, of which netText keeps 300.
  expect(missing.text).toHaveLength(300)
  // The server has no branch for this path and never replies, so the time limit has to end the
  // request.
  expect(await netText({ url: at('/never'), opt: { timeoutMs: 150 } })).toEqual({
    ok: false,
    error: '请求超时（150ms）',
  })
  expect(await netBytes({ url: at('/picture') })).toEqual({
    ok: true,
    status: 200,
    b64: 'iVBORw==',
    type: '',
  })
})
