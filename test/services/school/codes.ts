import { Refusal } from './route'
import { randomCode } from './values'
import type { World } from './world'

const RESEND = 60
const MINUTE = 60_000

/** Sends a code by mail; as no mail leaves this server, the answer brings it along. */
export function sendCode({ codes }: World, purpose: string, email: string) {
  const key = `${purpose} ${email}`
  const wait = RESEND - (Date.now() - (codes.get(key)?.at ?? 0)) / 1000
  if (wait > 0) throw new Refusal(429, 'TOO_SOON', '', Math.ceil(wait))
  const code = randomCode(6)
  codes.set(key, { code, at: Date.now(), tries: 0 })
  return { resendAfter: RESEND, debugCode: code }
}

/** Uses a code up, or refuses it. */
export function takeCode({ codes }: World, purpose: string, email: string, code: unknown) {
  const key = `${purpose} ${email}`
  const sent = codes.get(key)
  if (!sent || Date.now() - sent.at > 10 * MINUTE) throw new Refusal(400, 'CODE_EXPIRED')
  if (sent.tries >= 5) throw new Refusal(400, 'CODE_LOCKED')
  if (sent.code !== code) {
    sent.tries++
    throw new Refusal(400, 'BAD_CODE')
  }
  codes.delete(key)
}
