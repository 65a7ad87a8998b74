import { randomBytes, randomInt } from 'node:crypto'

const WRONG_CODES = 10
const PAUSE = 30000

/** The code that the computer shows, and the token that a phone gets for it. */
export function createPairing() {
  let code = ''
  let token = ''
  const wrong = new Map<string, { count: number; until: number }>()

  /** A guess from this address failed; after ten it must wait. */
  function countWrong(address: string) {
    const count = (wrong.get(address)?.count ?? 0) + 1
    const isOver = count >= WRONG_CODES
    wrong.set(address, isOver ? { count: 0, until: Date.now() + PAUSE } : { count, until: 0 })
  }

  return {
    code: () => code,
    isValid: (given: unknown) => token !== '' && String(given ?? '') === token,

    open() {
      if (code) return
      code = String(randomInt(100000, 1000000))
      token = randomBytes(12).toString('hex')
    },

    close() {
      code = ''
      token = ''
      wrong.clear()
    },

    pair(
      given: unknown,
      address: string,
    ): { ok: true; token: string } | { ok: false; msg: string } {
      if (!code) return { ok: false, msg: '电脑上还没开遥控，请点一下「手机遥控」' }
      if ((wrong.get(address)?.until ?? 0) > Date.now()) {
        return { ok: false, msg: '输错次数太多，请半分钟后再试' }
      }
      if (String(given ?? '').replace(/\D/g, '') === code) {
        wrong.delete(address)
        return { ok: true, token }
      }
      countWrong(address)
      return { ok: false, msg: '配对码不对，请看电脑上显示的数字' }
    },
  }
}
