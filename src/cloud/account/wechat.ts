/*
 * Signs in by a scanned WeChat code, and binds or unbinds WeChat for a signed-in user. Opening the
 * window sets `flow`; for login and binding it then fetches a QR code and polls until the phone
 * has confirmed. Login ends there, while binding goes on to a mailed code that must be confirmed.
 * Unbinding starts at a question and needs no scan. `scan` holds the current QR code, and work
 * that waits compares itself with it after each pause, so replacing or clearing `scan` is what
 * cancels a running poll.
 */
import scanSvg from 'lucide-static/icons/qr-code.svg?raw'
import { pause } from '../../core/basics/timing'
import type { Command } from '../../core/joints/commands'
import { $, h, setText } from '../../core/markup/element'
import { icon } from '../../core/markup/markup'
import { askDirectly } from '../../core/outside/net'
import {
  askNamed,
  askServer,
  refreshUser,
  type SignInAnswer,
  trySignIn,
  user,
} from '../../core/outside/server'
import { isUnclear, strangeAnswer } from '../../core/outside/server-answers'
import { askChange } from '../../core/outside/server-changes'
import type { User } from '../../core/outside/user'
import { reason, toast } from '../../core/windows/messages'
import {
  leaveForm,
  onSend,
  tellFailure,
  tellNothing,
  tellProblem,
  whenSilent,
} from '../panels/forms'
import { makePanel, type Panel } from '../panels/panel'
import { coolDown } from './cool-down'
import { mailCode, readCode, tellCode } from './email-code'

/*
 * WeChat is a second key to an account. To bind or unbind it takes a code that is mailed to the
 * account's address, so that nobody can do it at a computer that others use, too.
 */

type Flow = 'login' | 'bind' | 'unbind'
type Step = 'scan' | 'ask' | 'code' | 'done' | 'unknown'

/** A QR code that waits for a phone. */
interface Scan {
  state: string
  /** The page that shows the code. */
  qr: string
  /** A server for trying: loading the page counts as the scan. */
  mock?: boolean
  /** Seconds that it lasts. */
  ttl?: number
}

interface Sent {
  email?: string
  resendAfter?: number
  debugCode?: string
}

/**
 * Seconds that a QR code lasts where the server names no `ttl`.
 */
const LIFE = 300
const POLL_MS = 1500
const TITLES = { login: '微信扫码登录', bind: '绑定微信', unbind: '解绑微信' }

let panel: Panel
let flow: Flow = 'login'
/**
 * Starts the countdown on the button for sending again; set by startWechat, as `panel` is.
 */
let wait: (seconds?: number) => void
/** The code that counts: answers about others change nothing. */
let scan: Scan | undefined

/**
 * Parts are picked by step and by flow independently, so `flow` must be set before this is called.
 */
function show(step: Step) {
  for (const part of panel.box.querySelectorAll<HTMLElement>('[data-step]')) {
    part.hidden = part.dataset.step !== step
  }
  for (const part of panel.box.querySelectorAll<HTMLElement>('[data-flow]')) {
    part.hidden = part.dataset.flow !== flow
  }
  setText($('wxTitle'), TITLES[flow])
}

function showAddress(address = '你的邮箱') {
  for (const place of panel.box.querySelectorAll('.wx-mail')) setText(place, address)
}

async function pretendScan({ qr }: Scan) {
  try {
    // Fetching the address stands for the phone's scan; the poll that is already running then
    // notices the change.
    await askDirectly(qr)
    toast('已模拟手机扫码确认', 2000)
  } catch (error) {
    tellFailure($('wxScan'), error)
  }
}

function codePage(shown: Scan): Node {
  if (shown.mock) {
    const onclick = () => pretendScan(shown)
    const button = h('button', { type: 'button', class: 'btn', onclick }, '模拟手机扫码')
    return h('div', {}, icon(scanSvg), '演示模式：这里本该显示微信二维码', h('br'), button)
  }
  const sandbox = 'allow-scripts allow-same-origin'
  const frame = { title: '微信二维码', referrerpolicy: 'no-referrer', scrolling: 'no', sandbox }
  // An address with another scheme than http or https isn't loaded; the frame stays blank instead.
  return h('iframe', { ...frame, src: /^https?:/i.test(shown.qr) ? shown.qr : 'about:blank' })
}

/** Drops the code, with what to tell. */
function dropScan(problem: string) {
  // With `scan` cleared, answers that still arrive for this code are ignored.
  scan = undefined
  $('wxCode2d').replaceChildren('二维码已失效')
  show('scan')
  tellProblem($('wxScan'), problem)
}

async function signInBy({ state }: Scan) {
  type Answer = Partial<SignInAnswer> & { bind_required?: boolean; wechat?: { nick?: string } }
  const answer = await trySignIn<Answer>('/wechat/login', { state }, 'bind_required')
  if (!answer) return
  // WeChat is known here but belongs to no account, so the window stays open and shows the
  // nickname instead of closing.
  if (answer.bind_required) {
    setText($('wxNick'), answer.wechat?.nick || '微信用户')
    show('unknown')
    return
  }
  panel.close()
  const name = answer.user?.nickname
  toast(`微信登录成功${name ? `，${name}` : ''}`, 2600)
}

/** Asks again and again whether the code was scanned. */
async function watch(own: Scan) {
  // Measured with performance.now(), which doesn't jump when the computer's clock is set. A `ttl`
  // of 120 ends the wait after 120,000 ms; a missing or zero one after 300,000.
  const end = performance.now() + 1000 * (own.ttl || LIFE)
  let status = 'wait'
  while (status !== 'ok') {
    if (status === 'expired' || performance.now() > end) {
      return dropScan('二维码过期了，点「换一张二维码」重新扫')
    }
    const path = `/wechat/poll?state=${encodeURIComponent(own.state)}`
    // A failed poll counts as "wait", so a short break in the network doesn't end the scan; the
    // time limit still does.
    const answer = await askServer<{ status: string }>(path).catch(() => undefined)
    status = answer?.status ?? 'wait'
    if (status !== 'ok') await pause(POLL_MS)
    // This stands before the loop goes round, so a poll for a replaced code can neither drop the
    // new one nor go on to sign in.
    if (scan !== own) return
  }
  $('wxCode2d').replaceChildren('手机已确认，请稍候…')
  // Tells words while the server is slow, but only as long as this code counts; the returned
  // function ends that.
  const answered = whenSilent((words) => scan === own && tellProblem($('wxScan'), words))
  try {
    await (flow === 'bind' ? sendCode() : signInBy(own))
  } catch (error) {
    if (scan !== own) return
    // dropScan writes to the same form, so the failure is told after it and not before.
    dropScan('')
    tellFailure($('wxScan'), error)
  } finally {
    answered()
  }
}

async function newScan() {
  // An empty scan claims the place before the server is asked. If the window closes or another
  // code is wanted meanwhile, `scan` is no longer this object and the late answer is discarded.
  const own = { state: '', qr: '' }
  scan = own
  $('wxCode2d').replaceChildren('正在生成二维码…')
  const purpose = flow === 'bind' ? 'bind' : 'login'
  const made = await askNamed<Scan>('/wechat/qr', 'state', { body: { purpose } }).catch((error) => {
    // Whoever has closed the window wants no code any more.
    if (scan === own) throw error
    return undefined
  })
  if (scan !== own || !made) return
  scan = made
  $('wxCode2d').replaceChildren(codePage(made))
  // Not awaited: the form is done once the code is shown, while polling goes on by itself.
  watch(made)
}

/** Shows the field for the code, and that it was sent, where that is known. */
function askForCode(isSent: boolean) {
  show('code')
  tellNothing($('wxConfirm'))
  for (const part of $('wxConfirm').querySelectorAll<HTMLElement>('[data-sent]')) {
    part.hidden = !isSent
  }
  $('wxCode').focus()
}

async function sendCode() {
  // The user may close the window or open it for something else while the mail is under way; the
  // answer is then dropped, as it would show the wrong step.
  const asking = flow
  const path = flow === 'unbind' ? '/wechat/unbind/send' : '/wechat/bind/send'
  const isWanted = () => panel.isOpen() && flow === asking
  try {
    const sent = await mailCode(async () => {
      const answer = await askServer<Sent>(path, { body: { state: scan?.state } })
      // An answer with neither an address nor a waiting time doesn't prove that a mail was sent.
      if (!answer.email && !answer.resendAfter) throw strangeAnswer()
      return answer
    })
    if (!isWanted()) return
    const address = sent.email || user()?.email
    showAddress(address)
    askForCode(true)
    wait(sent.resendAfter)
    tellCode(sent, $('wxCode'), `验证码已发到 ${address}`)
  } catch (error) {
    // Where the outcome is unclear, the mail may have gone out. The field is shown all the same,
    // without the parts that say it was sent, so that a code that does arrive can be typed. Other
    // failures go to the caller.
    if (!isUnclear(reason(error)) || !isWanted()) throw error
    askForCode(false)
    tellFailure($('wxConfirm'), error)
  }
}

async function resend() {
  const form = $('wxConfirm')
  tellNothing(form)
  const end = whenSilent((words) => tellProblem(form, words))
  await sendCode().catch((error) => tellFailure(form, error))
  end()
}

async function confirm() {
  const code = readCode($<HTMLInputElement>('wxCode').value)
  const binds = flow !== 'unbind'
  const path = binds ? '/wechat/bind/confirm' : '/wechat/unbind'
  const body = binds ? { state: scan?.state, code } : { code }
  const { user: who } = await askChange<{ user: User }>(
    path,
    { body },
    {
      // Both directions share one test. Binding needs a time above 0; unbinding needs 0 or none,
      // since `undefined > 0` is false, too. Without a user nothing is proven, hence `!!now`.
      isMade: ({ user: now }) => !!now && now.wechat_at! > 0 === binds,
      look: async () => ({ user: await refreshUser() }),
    },
  )
  const nick = who?.wechat_nick
  const bound = `已绑定微信${nick ? `「${nick}」` : ''}，下次可以扫码登录`
  const text = binds ? bound : '微信已解绑，以后请用邮箱密码登录'
  setText($('wxDone'), text)
  show('done')
  toast(text)
}

function open(next: Flow) {
  flow = next
  showAddress(user()?.email)
  show(flow === 'unbind' ? 'ask' : 'scan')
  panel.open()
  // Submitting the form runs newScan, the same way as asking for another code by hand. It reads
  // `flow` for the purpose, so it comes last.
  if (flow !== 'unbind') $<HTMLFormElement>('wxScan').requestSubmit()
}

/** Binds WeChat to the account or, when it is bound, takes it off. */
function openForAccount() {
  const { email, wechat_at = 0 } = user() ?? {}
  if (!email) toast('请先登录，再绑定微信', 3000)
  else open(wechat_at > 0 ? 'unbind' : 'bind')
}

function leave() {
  // Ends the poll and makes a code still being fetched worthless.
  scan = undefined
  $('wxCode2d').replaceChildren()
  for (const id of ['wxScan', 'wxAsk', 'wxConfirm']) leaveForm($(id))
}

export const wechatCommands: Command[] = [
  { act: 'wechatLogin', label: '微信扫码登录', icon: scanSvg, run: () => open('login') },
  { act: 'wechat', label: '微信', icon: scanSvg, run: openForAccount },
]

export function startWechat() {
  panel = makePanel('wxPanel', { isPersonal: true, closed: leave })
  wait = coolDown($('wxResend'), (left) => `${left} 秒后可重发`)
  onSend($('wxScan'), newScan)
  onSend($('wxAsk'), sendCode)
  onSend($('wxConfirm'), confirm)
  $('wxResend').addEventListener('click', resend)
  for (const button of panel.box.querySelectorAll('.wx-close')) {
    button.addEventListener('click', panel.close)
  }
}
