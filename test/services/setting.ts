/** What the document asked a service. */
export interface Asked {
  method: string
  /** Path and query. */
  address: string
  headers: Record<string, string | string[] | undefined>
  body: string
}

/** Disturbs the local services. */
export interface Faults {
  /** Part of the addresses that are disturbed, as a regular expression; all when absent. */
  only?: string
  /** The method of the requests that are disturbed; all when absent. */
  method?: string
  /** The same as `only` for what is asked in the body. */
  about?: string
  /** Nothing is disturbed before such a request came: method and address, as a regular expression. */
  since?: string
  /** How many requests of each address are disturbed; all when absent. */
  times?: number
  /** So many requests at a time of each address are answered; the others are sent away with 429. */
  atOnce?: number
  /** Milliseconds before the answer. */
  delay?: number
  status?: number
  /** Answered in JSON, with that status or 200. */
  json?: unknown
  /** A web page with status 200, as the login page of a school's network sends it. */
  page?: boolean
  /** What these addresses answer instead, in JSON, each by a regular expression; nothing else is disturbed there. */
  answers?: Record<string, unknown>
  /** The connection ends, or falls silent, in the middle of the body. */
  body?: 'cut' | 'stalled'
}

/** The setting that leads the document to the services at this address (`core/outside/services.ts`). */
export function settingFor(address: string): Record<string, string> {
  return {
    terrain: address,
    boundaries: address,
    streetTiles: `${address}/street{s}`,
    satelliteTiles: `${address}/satellite{s}`,
    overlayTiles: `${address}/overlay{s}`,
    features: [1, 2, 3].map((n) => `${address}/features${n}/api/interpreter`).join(' '),
    places: address,
  }
}
