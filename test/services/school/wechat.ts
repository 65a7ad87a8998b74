/*
 * Plays signing in by WeChat with a QR code, and binding an account to it. A random state ties the
 * steps together: the QR request stores it in the world, opening its address marks it as scanned,
 * and login or binding then accepts it. Binding and unbinding also need a session and a mailed
 * code.
 */
import { startSession } from './accounts'
import { sendCode, takeCode } from './codes'
import { type Call, Download, Refusal, type Routes, signedIn } from './route'
import { randomCode } from './values'

/** Seconds that a QR code lives. */
const LIFE = 300
/** The one phone that scans in the demonstration. */
const PHONE = '远山'

function scanOf({ world, body, query }: Call) {
  const scan = world.scans.get(String(body?.state ?? query.get('state') ?? ''))
  if (!scan) throw new Refusal(400, 'BAD_STATE', '二维码无效，请换一张')
  // A scan is still good at exactly 300 seconds and refused one millisecond later.
  if (Date.now() - scan.at > LIFE * 1000) throw new Refusal(400, 'STATE_EXPIRED', '二维码过期了')
  return scan
}

function scanned(call: Call) {
  if (!scanOf(call).isScanned) throw new Refusal(400, 'BAD_STATE', '还没有扫码')
}

/** Accounts have a second key after this; it belongs to whoever reads the account's mail. */
export const wechat: Routes = {
  'POST /wechat/qr': ({ world, base }) => {
    const state = randomCode(16)
    world.scans.set(state, { at: Date.now(), isScanned: false })
    return { state, qr: `${base}/wechat/scan?state=${state}`, mock: true, ttl: LIFE }
  },

  /** Loading the page is the scan. */
  'GET /wechat/scan': (call) => {
    scanOf(call).isScanned = true
    return new Download('text/html; charset=utf-8', Buffer.from('<!doctype html><p>已确认'))
  },

  'GET /wechat/poll': (call) => {
    // Polling doesn't go through `scanOf`, because an unknown or old state is an ordinary answer
    // here and not a refusal.
    const scan = call.world.scans.get(call.query.get('state') ?? '')
    if (!scan || Date.now() - scan.at > LIFE * 1000) return { status: 'expired' }
    return scan.isScanned ? { status: 'ok', nick: PHONE } : { status: 'wait' }
  },

  'POST /wechat/login': (call) => {
    scanned(call)
    // There is only one phone, so the first account bound in this world is taken, whichever state
    // was scanned.
    const account = call.world.accounts.find(({ wechat_at }) => wechat_at > 0)
    if (!account) return { bind_required: true, wechat: { nick: PHONE } }
    return startSession(call.world, account)
  },

  'POST /wechat/bind/send': (call) => {
    const { email } = signedIn(call)
    scanned(call)
    return { email, ...sendCode(call.world, 'bind', email) }
  },

  'POST /wechat/bind/confirm': (call) => {
    const account = signedIn(call)
    scanned(call)
    // The code is taken before the account changes, so an error there leaves the binding as it
    // was.
    takeCode(call.world, 'bind', account.email, call.body.code)
    Object.assign(account, { wechat_at: Date.now(), wechat_nick: PHONE })
    return { nick: PHONE }
  },

  'POST /wechat/unbind/send': (call) => {
    const { email } = signedIn(call)
    return { email, ...sendCode(call.world, 'unbind', email) }
  },

  'POST /wechat/unbind': (call) => {
    const account = signedIn(call)
    takeCode(call.world, 'unbind', account.email, call.body.code)
    Object.assign(account, { wechat_at: 0, wechat_nick: '' })
  },

  'GET /wechat/status': (call) => {
    const { wechat_at, wechat_nick } = signedIn(call)
    return { bound: wechat_at > 0, nick: wechat_nick }
  },
}
