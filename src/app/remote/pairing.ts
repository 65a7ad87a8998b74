import { randomBytes, randomInt } from 'node:crypto'

const WRONG_CODES = 10
const PAUSE = 30000
const ONLINE_FOR = 15000

export type Pairing = ReturnType<typeof createPairing>

/** The code that the computer shows, and the token that a phone gets for it. */
export function createPairing() {
  let code = ''
  let token = ''
  let lastSeen = Number.NEGATIVE_INFINITY
  const wrong = new Map<string, { count: number; until: number }>()

  /** A guess from this address failed; after ten it must wait. */
  function countWrong(address: string) {
    const count = (wrong.get(address)?.count ?? 0) + 1
    const isOver = count >= WRONG_CODES
    wrong.set(
      address,
      isOver ? { count: 0, until: performance.now() + PAUSE } : { count, until: 0 },
    )
  }

  return {
    code: () => code,
    /** A phone with a valid token made contact a moment ago. */
    isOnline: () => performance.now() - lastSeen < ONLINE_FOR,

    /** Whether this is a paired phone, which counts as contact. */
    isPaired(given: unknown): boolean {
      const isValid = token !== '' && String(given ?? '') === token
      if (isValid) lastSeen = performance.now()
      return isValid
    },

    open() {
      lastSeen = Number.NEGATIVE_INFINITY
      if (code) return
      code = String(randomInt(100000, 1000000))
      token = randomBytes(12).toString('hex')
    },

    close() {
      code = ''
      token = ''
      lastSeen = Number.NEGATIVE_INFINITY
      wrong.clear()
    },

    pair(
      given: unknown,
      address: string,
    ): { ok: true; token: string } | { ok: false; msg: string } {
      if (!code) return { ok: false, msg: '电脑上还没开遥控，请点一下「手机遥控」' }
      if ((wrong.get(address)?.until ?? 0) > performance.now()) {
        return { ok: false, msg: '输错次数太多，请半分钟后再试' }
      }
      if (String(given ?? '').replace(/\D/g, '') === code) {
        wrong.delete(address)
        lastSeen = performance.now()
        return { ok: true, token }
      }
      countWrong(address)
      return { ok: false, msg: '配对码不对，请看电脑上显示的数字' }
    },
  }
}
