import { inject } from 'vitest'
import { keep } from '../../src/core/basics/keep'
import { SERVICES_KEY } from '../../src/core/outside/services'
import { type Asked, type Faults, settingFor } from './setting'

const name = crypto.randomUUID()

/** The services by another host: a browser opens few connections to each. */
const at = (host: string) => inject('services').http.replace('127.0.0.1', host)

/**
 * The local services as this test file has them: its faults and its list of requests are its own. So
 * is the host, or answers that one test holds back would hold up all others.
 */
export const address = `${at(`${name}.localhost`)}/for/${name}`

/** Leads the document to the local services. `openWorkbench` does it. */
export function useLocalServices() {
  keep(SERVICES_KEY, JSON.stringify(settingFor(address)))
}

/** Disturbs the services from now on, and forgets what was asked; `{}` heals them. */
export async function disturb(faults: Faults) {
  await fetch(address, { method: 'PUT', body: JSON.stringify(faults) })
}

/** What the document asked since then, in order; `part` of the address picks some of it. */
export async function requests(part = ''): Promise<Asked[]> {
  const all: Asked[] = await (await fetch(address)).json()
  return all.filter((request) => request.address.includes(part))
}

/** The addresses of these requests. */
export const asked = async (part?: string) => (await requests(part)).map(({ address }) => address)

/** Somebody else's host, which keeps a record of its own: for the browser a stranger. */
export const foreignAddress = `${at('localhost')}/for/${name}-foreign`

/** What that host was asked. */
export async function foreignRequests(): Promise<Asked[]> {
  return (await fetch(foreignAddress)).json()
}

/** The same services over a secure connection. */
export const secureAddress = `${inject('services').https}/for/${name}`
