import type { Account, World } from './world'

/** A request as the parts of the server see it. */
export interface Call {
  world: World
  /** Who asks, when signed in. */
  asking?: Account
  token: string
  /** The numbers in the path. */
  ids: number[]
  query: URLSearchParams
  // biome-ignore lint/suspicious/noExplicitAny: whatever the client sent
  body: any
  /** Address of this server, without a slash at its end. */
  base: string
}

/** Handlers by method and path, in which `:id` is a number. What they answer is sent as JSON. */
export type Routes = Record<string, (call: Call) => unknown>

/** A file in place of JSON. */
export class Download {
  readonly type: string
  readonly bytes: Buffer

  constructor(type: string, bytes: Buffer) {
    this.type = type
    this.bytes = bytes
  }

  static fromAddress(dataAddress: string): Download {
    const [, type, text] = /^data:([^;,]*)[^,]*,(.*)$/s.exec(dataAddress)!
    return new Download(type, Buffer.from(text, 'base64'))
  }
}

export class Refusal extends Error {
  readonly status: number
  readonly code: string
  readonly retryAfter?: number

  constructor(status: number, code: string, message = '', retryAfter?: number) {
    super(message)
    this.status = status
    this.code = code
    this.retryAfter = retryAfter
  }
}

export function signedIn({ asking }: Call): Account {
  if (!asking) throw new Refusal(401, 'NOT_SIGNED_IN')
  return asking
}

/** Fails for pupils. */
export function teaching(call: Call): Account {
  const account = signedIn(call)
  if (account.role === 'student') throw new Refusal(403, 'NOT_TEACHER', '只有老师可以这样做')
  return account
}

export function byId<T extends { id: number }>(list: T[], id: number): T {
  const found = list.find((one) => one.id === id)
  if (!found) throw new Refusal(404, 'NOT_FOUND')
  return found
}

/** The fields of a record that a request may change, as far as it names them. */
export function pick<T extends object>(body: Partial<T>, ...names: (keyof T)[]): Partial<T> {
  const named = names.filter((name) => body?.[name] !== undefined)
  return Object.fromEntries(named.map((name) => [name, body[name]])) as Partial<T>
}
