import { randomUUID } from 'node:crypto'
import { createServer, type IncomingMessage } from 'node:http'
import type { AddressInfo } from 'node:net'

/** How long the page may take to come, in ms. */
const PATIENCE = 10_000

/**
 * Opens an address of this computer for one request of the page, and for nobody else: only the page
 * learns its name. What `take` makes of the request is the answer.
 */
export function receiveOnce(take: (body: IncomingMessage) => Promise<object>): Promise<string> {
  const path = `/${randomUUID()}`
  const server = createServer(async (request, response) => {
    if (request.url !== path || request.method !== 'POST') return response.writeHead(404).end()
    server.close()
    response.setHeader('Access-Control-Allow-Origin', '*')
    response.end(JSON.stringify(await take(request)))
  })
  setTimeout(() => server.close(), PATIENCE).unref()
  return new Promise((resolve, reject) => {
    server.once('error', reject)
    server.listen(0, '127.0.0.1', () => {
      resolve(`http://127.0.0.1:${(server.address() as AddressInfo).port}${path}`)
    })
  })
}
