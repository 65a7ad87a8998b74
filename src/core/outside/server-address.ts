import { keep, kept } from '../basics/keep'

/** What the user typed, in place of the address that page or build give. */
const OWN_KEY = 'tolvane.api.v1'

const trimmed = (address?: string | null) => (address ?? '').trim().replace(/\/+$/, '')

function choose(): string {
  const own = trimmed(kept(OWN_KEY))
  if (own) return own
  const isServed = location.protocol.startsWith('http')
  return isServed ? new URL('api', location.href).href : trimmed(window.TOLVANE_API)
}

let inUse = ''

/** Where the product's server is asked, without a slash at its end; empty while none is known. */
export function serverAddress(): string {
  inUse ||= choose()
  return inUse
}

/** An empty address brings back the one that page or build give. */
export function setServerAddress(address: string) {
  inUse = trimmed(address)
  keep(OWN_KEY, inUse || null)
}

/** The server's address from that of a site or of its `api`; empty when it can't be read as one. */
export function readServerAddress(typed: string): string {
  const text = typed.trim()
  if (/\s/.test(text)) return ''
  try {
    const url = new URL(/^https?:\/\//i.test(text) ? text : `https://${text}`)
    url.hash = ''
    url.pathname = url.pathname.replace(/(\/api)?\/*$/i, '/api')
    return trimmed(url.href)
  } catch {
    return ''
  }
}
