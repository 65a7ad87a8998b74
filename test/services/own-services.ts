import { inject } from 'vitest'
import { SERVICES_KEY } from '../../src/core/services'
import { type Faults, settingFor } from './setting'

/** The local services as this test file has them: its faults and its list of requests are its own. */
const address = `${inject('services').http}/for/${crypto.randomUUID()}`

/** Leads the document to the local services. `openWorkbench` does it. */
export function useLocalServices() {
  localStorage.setItem(SERVICES_KEY, JSON.stringify(settingFor(address)))
}

/** Disturbs the services from now on, and forgets what was asked; `{}` heals them. */
export async function disturb(faults: Faults) {
  await fetch(address, { method: 'PUT', body: JSON.stringify(faults) })
}

/** Paths that the document asked for since then, in order; `part` picks some of them. */
export async function asked(part = ''): Promise<string[]> {
  const requests: string[] = await (await fetch(address)).json()
  return requests.filter((request) => request.includes(part))
}
