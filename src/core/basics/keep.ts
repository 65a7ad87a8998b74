/** What the browser refused to keep or remove, for as long as the page lives. */
const refused = new Map<string, string | null>()

/** Fails where the browser blocks site data. */
const storage = (session: boolean) => (session ? sessionStorage : localStorage)

/** Whether the browser's settings forbid pages to keep anything, as where cookies are blocked. */
export function isStorageForbidden(): boolean {
  try {
    storage(false)
    return false
  } catch {
    return true
  }
}

/** A text kept on this computer or, with `session`, for this window only. */
export function kept(key: string, session = false): string | null {
  const held = refused.get(`${session} ${key}`)
  if (held !== undefined) return held
  try {
    return storage(session).getItem(key)
  } catch {
    return null
  }
}

/** A record kept as JSON on this computer; an empty one when there is none that can be read. */
export function keptRecord<R extends object>(key: string): Partial<R> {
  try {
    return JSON.parse(kept(key) ?? '{}') ?? {}
  } catch {
    return {}
  }
}

/** The keys on this computer that begin so. */
export function keptKeys(start: string): string[] {
  const held = [...refused].filter(([, text]) => text !== null).map(([name]) => name)
  try {
    held.push(...Object.keys(storage(false)).map((key) => `false ${key}`))
  } catch {
    // What the browser refused is all there is.
  }
  const names = held.filter((name) => name.startsWith(`false ${start}`))
  return names.map((name) => name.slice('false '.length))
}

/** Keeps a text, or removes it with `null`. False when that lasts only as long as the page. */
export function keep(key: string, text: string | null, session = false): boolean {
  try {
    if (text === null) storage(session).removeItem(key)
    else storage(session).setItem(key, text)
    refused.delete(`${session} ${key}`)
    return true
  } catch {
    refused.set(`${session} ${key}`, text)
    return false
  }
}
