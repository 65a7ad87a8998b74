export interface Answer {
  status: number
  type: string
  body: string | Buffer
}

/** A request as it came. */
export interface Question {
  method: string
  url: URL
  headers: Record<string, string | string[] | undefined>
  body: string
  /** Name of the test that asks; empty for others. */
  world: string
  /** Where the services stand for whoever asks, without a slash at its end. */
  site: string
}

/** Answers the requests that are for it, and nothing to others. */
export type Service = (question: Question) => Answer | undefined | Promise<Answer | undefined>

export const json = (value: unknown, status = 200): Answer => ({
  status,
  type: 'application/json; charset=utf-8',
  body: JSON.stringify(value),
})
export const refusal = (status: number, body = ''): Answer => ({ status, type: 'text/plain', body })
export const picture = (body: Buffer): Answer => ({ status: 200, type: 'image/png', body })
