import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import { createServer as createSecureServer } from 'node:https'
import type { AddressInfo } from 'node:net'
import { generate } from 'selfsigned'
import { type Answer, json, refusal } from './answer'
import { answer } from './answers'
import type { Asked, Faults } from './setting'

/**
 * One local server in place of all outside services. What it says follows from the request alone,
 * by the land in `land.ts`. Below `/for/<name>/` each test has the services to itself: it sets their
 * faults and reads what was asked (`own-services.ts`), while other tests go on undisturbed.
 */
interface Own {
  faults: Faults
  requests: Asked[]
  /** Requests of each address that wait for their answer. */
  running: Map<string, number>
}

const owns = new Map<string, Own>()

function ownOf(name: string): Own {
  const own = owns.get(name) ?? { faults: {}, requests: [], running: new Map() }
  owns.set(name, own)
  return own
}

async function bodyOf(request: IncomingMessage): Promise<string> {
  const parts: Buffer[] = []
  for await (const part of request) parts.push(part)
  return Buffer.concat(parts).toString()
}

const HEADERS = {
  'access-control-allow-origin': '*',
  'access-control-allow-headers': 'authorization, *',
  'access-control-allow-private-network': 'true',
}

const PAGE: Answer = {
  status: 200,
  type: 'text/html; charset=utf-8',
  body: "<script>top.self.location.href='http://10.0.0.1/portal'</script>\n",
}

function faultsFor(
  own: Own | undefined,
  { method, address, body }: Omit<Asked, 'headers'>,
): Faults {
  const { faults, requests } = own ?? { faults: {}, requests: [] }
  if (faults.method && faults.method !== method) return {}
  if (faults.only && !new RegExp(faults.only).test(address)) return {}
  if (faults.about && !new RegExp(faults.about).test(decodeURIComponent(body))) return {}
  const since = new RegExp(faults.since ?? '')
  if (!requests.some((other) => since.test(`${other.method} ${other.address}`))) return {}
  const asked = requests.filter((other) => other.address === address).length
  return asked > (faults.times ?? Number.POSITIVE_INFINITY) ? {} : faults
}

function send(response: ServerResponse, { status, type, body }: Answer, faults: Faults) {
  const whole = Buffer.from(body)
  response.writeHead(status, { ...HEADERS, 'content-type': type, 'content-length': whole.length })
  if (!faults.body) response.end(whole)
  else {
    response.write(whole.subarray(0, whole.length >> 1), () => {
      if (faults.body === 'cut') response.destroy()
    })
  }
}

/** Sets the faults of a test, which also forgets what was asked; or tells what was asked. */
function manage(own: Own, method: string, body: string): Answer {
  if (method === 'PUT') Object.assign(own, { faults: JSON.parse(body), requests: [] })
  return json(own.requests)
}

const pictures = new Map<string, Answer>()

/** Pictures take a while to paint, and every test looks at the same ones. */
async function remembered(address: string, make: () => Promise<Answer>): Promise<Answer> {
  const known = pictures.get(address)
  if (known) return known
  const made = await make()
  if (made.type === 'image/png') pictures.set(address, made)
  return made
}

async function handle(request: IncomingMessage, response: ServerResponse) {
  const method = request.method ?? 'GET'
  const body = await bodyOf(request)
  const [, name, address] = /^(?:\/for\/([^/]+))?(.*)$/.exec(request.url ?? '/')!
  const own = name ? ownOf(decodeURIComponent(name)) : undefined
  if (method === 'OPTIONS') {
    response.writeHead(204, { ...HEADERS, 'access-control-allow-methods': '*' }).end()
    return
  }
  if (own && !address) return send(response, manage(own, method, body), {})
  own?.requests.push({ method, address, headers: request.headers, body })
  const given = Object.entries(own?.faults.answers ?? {}).find(([at]) =>
    new RegExp(at).test(address),
  )
  if (given) return send(response, json(given[1]), {})
  const faults = faultsFor(own, { method, address, body })
  if (own && faults.atOnce) {
    const running = (own.running.get(address) ?? 0) + 1
    if (running > faults.atOnce) return send(response, refusal(429), {})
    own.running.set(address, running)
    response.on('close', () => own.running.set(address, own.running.get(address)! - 1))
  }
  if (faults.delay) await new Promise((resolve) => setTimeout(resolve, faults.delay))
  if (faults.json !== undefined) return send(response, json(faults.json, faults.status), faults)
  if (faults.status) return send(response, refusal(faults.status), {})
  if (faults.page) return send(response, PAGE, {})
  const url = new URL(address, 'http://services')
  const { headers, socket } = request
  const scheme = 'encrypted' in socket ? 'https' : 'http'
  const site = `${scheme}://${headers.host}${name ? `/for/${name}` : ''}`
  const ask = () => answer({ method, url, headers, body, world: name ?? '', site })
  // Who may see a picture of the school depends on who asks.
  const isSame = !address.startsWith('/school/')
  send(response, await (isSame ? remembered(address, ask) : ask()), faults)
}

interface RunningServices {
  http: string
  https: string
  /** Certificate of the secure address, made for this run. */
  certificate: string
  close(): void
}

/** Starts the services on this machine. Without a port the system chooses free ones. */
export async function startServices(port = 0): Promise<RunningServices> {
  const altNames = [{ type: 7, ip: '127.0.0.1' } as const, { type: 2, value: 'localhost' } as const]
  const { private: key, cert } = await generate([{ name: 'commonName', value: 'localhost' }], {
    extensions: [{ name: 'subjectAltName', altNames }],
  })
  const listener = (request: IncomingMessage, response: ServerResponse) => {
    handle(request, response).catch((error) => {
      console.error(`Local services: ${request.url}`, error)
      response.destroy()
    })
  }
  const servers = [createServer(listener), createSecureServer({ key, cert }, listener)]
  const ports: number[] = []
  for (const [n, server] of servers.entries()) {
    await new Promise<void>((resolve, reject) => {
      server.once('error', reject)
      server.listen(port && port + n, '127.0.0.1', resolve)
    })
    ports.push((server.address() as AddressInfo).port)
  }
  return {
    http: `http://127.0.0.1:${ports[0]}`,
    https: `https://127.0.0.1:${ports[1]}`,
    certificate: cert,
    close() {
      for (const server of servers) {
        server.close()
        server.closeAllConnections()
      }
    },
  }
}
