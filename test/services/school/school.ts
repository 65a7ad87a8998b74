/*
 * Answers requests below `/school/api` by looking up a handler for their method and path. The
 * handlers of all areas are merged into one table when the module loads; each request then gets
 * its world, the account behind its token and the numbers in its path. Handlers refuse by throwing
 * a `Refusal`, which becomes a JSON error here.
 */
import { type Answer, json, type Service } from '../answer'
import { accounts } from './accounts'
import { classes } from './classes'
import { contents } from './contents'
import { lessons } from './lessons'
import { letters } from './letters'
import { models } from './models'
import { type Call, Download, Refusal, type Routes } from './route'
import { wechat } from './wechat'
import { works } from './works'
import { worldOf } from './world'

const health: Routes = {
  'GET /health': () => ({ version: '5.1.28', released: '2026-11-30' }),
}

const routes = Object.entries({
  ...health,
  ...accounts,
  ...wechat,
  ...classes,
  ...lessons,
  ...works,
  ...contents,
  ...letters,
  ...models,
}).map(([name, handle]) => {
  const [method, path] = name.split(' ')
  // `/classes/:id/works` becomes `^/classes/(\d+)/works$`, so a word such as `mine` never passes
  // for an id.
  return { method, path: new RegExp(`^${path.replaceAll(':id', '(\\d+)')}$`), handle }
})

async function answerOf(method: string, path: string, call: Omit<Call, 'ids'>): Promise<Answer> {
  const { asking } = call
  for (const route of routes) {
    const found = route.method === method && route.path.exec(path)
    if (!found) continue
    // A frozen account can still ask for `/me`; its other requests stop before their handler runs.
    if (asking?.status === 'frozen' && path !== '/me') throw new Refusal(403, 'ACCOUNT_FROZEN')
    const said = await route.handle({ ...call, ids: found.slice(1).map(Number) })
    if (said instanceof Download) return { status: 200, type: said.type, body: said.bytes }
    // A handler that returns nothing is answered with an empty object, so the client can parse
    // every JSON reply.
    return json(said ?? {})
  }
  throw new Refusal(404, 'NO_ROUTE', '没有这个接口')
}

/** The product's server: accounts, classes, shared lessons, below `/school/api`. */
export const school: Service = async ({ method, url, headers, body, world: name, site }) => {
  const path = /^\/school\/api(\/.*)$/.exec(url.pathname)?.[1]
  if (!path) return undefined
  const world = worldOf(name)
  const token = String(headers.authorization ?? '').replace(/^Bearer /, '')
  const asking = world.tokens.get(token)
  const base = `${site}/school/api`
  try {
    const question = { world, token, asking, query: url.searchParams, base }
    return await answerOf(method, path, { ...question, body: body ? JSON.parse(body) : undefined })
  } catch (error) {
    // Only refusals are answers; other errors go on to the caller.
    if (!(error instanceof Refusal)) throw error
    const { status, code, message, retryAfter } = error
    return json({ error: { code, message, retryAfter } }, status)
  }
}
