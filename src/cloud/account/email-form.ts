/*
 * Runs the e-mail form, whose four tabs sign in with a password, sign up, sign in with a mailed
 * code or reset a password. The shared `mode` names the chosen tab, and its entry in `MODES`
 * decides the server path, the words and which fields `readForm` asks for. `send` takes the
 * checked fields to the server, keeps the address and goes back to the first tab. `startEmailForm`
 * has to run before the rest, since it sets `codes` and `compare`, which reading and leaving the
 * form use.
 */
import { halfWidth } from '../../core/basics/full-width'
import { keep, kept } from '../../core/basics/keep'
import { $, setAttr, setText } from '../../core/markup/element'
import { type SignInAnswer, trySignIn } from '../../core/outside/server'
import { makeSure } from '../../core/outside/server-changes'
import { displayName } from '../../core/outside/user'
import { toast } from '../../core/windows/messages'
import { leaveForm, onSend, tellFailure, tellNothing } from '../panels/forms'
import { codeSender, readCode } from './email-code'
import {
  checkNewPassword,
  compareAsTyped,
  hidePasswords,
  letShowPasswords,
  tryPassword,
} from './passwords'
import { canRemember, readRemembered, remember, renewRemembered } from './remembered'

/** The address that signed in last. */
const MAIL_KEY = 'tolvane.mail.v1'

/** What a tab of the form does. */
interface Mode {
  path: string
  /** What its code is for; none where it needs no code. */
  purpose?: string
  go: string
  busy: string
  password?: string
  welcome(name: string): string
}

/**
 * `satisfies` checks the entries but keeps their keys, so `ModeName` is these four names and not
 * just any string.
 */
const MODES = {
  login: {
    path: '/auth/login',
    go: '登 录',
    busy: '正在登录…',
    password: '密码',
    welcome: (name) => `欢迎回来，${name}`,
  },
  signup: {
    path: '/auth/register',
    purpose: 'signup',
    go: '注册并进入',
    busy: '正在注册…',
    password: '设置密码',
    welcome: (name) => `注册成功，欢迎加入：${name}`,
  },
  code: {
    path: '/auth/login-code',
    purpose: 'login',
    go: '用验证码登录',
    busy: '正在验证…',
    welcome: (name) => `已登录，${name}`,
  },
  reset: {
    path: '/auth/reset',
    purpose: 'reset',
    go: '重置密码',
    busy: '正在重置…',
    password: '新密码',
    welcome: () => '密码已重置，并已自动登录',
  },
} satisfies Record<string, Mode>

type ModeName = keyof typeof MODES

let mode: ModeName = 'login'
let codes: ReturnType<typeof codeSender>
let compare = () => {}

const form = () => $<HTMLFormElement>('trMail')
const typed = (id: string) => $<HTMLInputElement>(id).value

const emailOk = (email: string) => /^[^\s@]+@[^\s@]+\.[^\s@]{2,}$/.test(email)

function readEmail(): string {
  const email = halfWidth(typed('trEmail')).trim()
  if (!emailOk(email)) throw new Error('请输入正确的邮箱地址，例如 name@school.example')
  return email
}

/** What the server is sent. Fails with what is missing. */
function readForm() {
  const email = readEmail()
  const password = typed('trPwd')
  if (mode === 'login') {
    if (!password) throw new Error('请输入密码')
    return { email, password }
  }
  // Comes before the code, so two different passwords are told first. The tab `code` has no
  // password to check.
  if (mode !== 'code') checkNewPassword(password, typed('trPwd2'))
  const { exist } = codes.codeFor(email, MODES[mode].purpose)
  const code = readCode(typed('trCode'))
  // `exist` is missing when the answer to the code request was lost. Then neither this line nor
  // the next stops the user, and the server decides.
  if (mode === 'signup' && exist) throw new Error('这个邮箱已经注册过了，切到「登录」直接进')
  if (mode === 'code' && exist === false) throw new Error('这个邮箱还没注册，切到「注册」先建账号')
  if (mode === 'code') return { email, code }
  const nickname = mode === 'signup' ? { nickname: typed('trNick').trim() } : {}
  return { email, code, password, ...nickname }
}

/** Whoever has a new account, or a new password, can sign in with it. */
async function signInAfter(email: string, password: string) {
  const answer = await tryPassword(email, password)
  // An answer without a user means that the password was refused, which gives `undefined`. A
  // missing answer comes back wrapped instead, so the two cases stay apart.
  return answer && !answer.user ? undefined : { answer: answer as SignInAnswer | undefined }
}

async function send() {
  const sent = readForm()
  // What depends on the tab or the box is read before the wait, as the user may change either
  // meanwhile.
  const { path, welcome } = MODES[mode]
  const isReset = mode === 'reset'
  const keeps = mode === 'login' || mode === 'signup'
  const isRemembered = $<HTMLInputElement>('trRem').checked
  const { email, password = '' } = sent
  const makes = mode === 'signup' || isReset
  const ask = async () => ({ answer: await trySignIn<SignInAnswer>(path, sent) })
  // Signing up and resetting change the account, so after a lost answer signing in with the new
  // password tells whether it was done.
  const { answer } = makes
    ? await makeSure(`${path} ${email}`, ask, () => signInAfter(email, password))
    : await ask()
  if (!answer) return
  keep(MAIL_KEY, email)
  // An unticked box removes what was remembered. Signing in with a code leaves it alone, and a
  // reset replaces it only for the same address.
  if (keeps) remember(isRemembered ? { email, pwd: password } : undefined)
  if (isReset) renewRemembered({ email, pwd: password })
  setMode('login')
  toast(welcome(displayName(answer.user)), 3200)
}

function render() {
  // Widened to `Mode`, because `code` has no `password` and the narrow type wouldn't let it be
  // read.
  const { go, busy, password }: Mode = MODES[mode]
  const isNew = mode !== 'login'
  for (const tab of form().querySelectorAll<HTMLElement>('[data-mode]')) {
    tab.classList.toggle('on', tab.dataset.mode === mode)
    setAttr(tab, 'aria-selected', String(tab.dataset.mode === mode))
  }
  for (const part of form().querySelectorAll<HTMLElement>('[data-modes]')) {
    part.hidden = !part.dataset.modes!.split(' ').includes(mode)
  }
  // Runs after the loop, and `||=` can only hide the box, never show one that the loop has hidden.
  $('trRemBox').hidden ||= !canRemember()
  setText($('trGo').querySelector('span')!, go)
  setAttr($('trGo'), 'data-busy', busy)
  setText($('trPwdLabel'), password ?? '')
  setText($('trPwd2Label'), mode === 'reset' ? '确认新密码' : '确认密码')
  setAttr($('trPwd'), 'placeholder', isNew ? '至少 8 位，含字母和数字' : '注册时设的密码')
  setAttr($('trPwd'), 'autocomplete', isNew ? 'new-password' : 'current-password')
}

/** Fills in what this computer knows, as far as nothing was typed. */
async function prefill() {
  const email = $<HTMLInputElement>('trEmail')
  const password = $<HTMLInputElement>('trPwd')
  email.value ||= kept(MAIL_KEY) ?? ''
  const known = await readRemembered()
  email.value ||= known?.email ?? ''
  // Checked after the wait, since the user may have typed or changed tabs by then. The password
  // goes in only beside its own address; with nothing remembered the last comparison ends it.
  if (mode !== 'login' || password.value || email.value !== known?.email) return
  password.value = known.pwd
  $<HTMLInputElement>('trRem').checked = true
}

function setMode(next: ModeName) {
  mode = next
  leaveEmailForm()
  render()
}

export function showEmailForm() {
  render()
  prefill()
}

export function leaveEmailForm() {
  codes.forget()
  leaveForm(form())
  hidePasswords(form())
  // Values set by script fire no `input` event, so the hint is brought up to date by hand.
  compare()
}

async function sendCode() {
  const { purpose }: Mode = MODES[mode]
  const asked = mode
  try {
    tellNothing(form())
    await codes.send(readEmail(), purpose!)
  } catch (error) {
    // A failure that arrives after a change of tab isn't shown under the wrong one.
    if (mode === asked) tellFailure(form(), error)
  }
}

export function startEmailForm() {
  codes = codeSender($('trSendCode'))
  compare = compareAsTyped($('trPwd'), $('trPwd2'), $('trPwd2Hint'))
  letShowPasswords(form())
  onSend(form(), send)
  $('trSendCode').addEventListener('click', sendCode)
  for (const tab of form().querySelectorAll<HTMLElement>('[data-mode]')) {
    tab.addEventListener('click', () => {
      // Choosing the same tab again would forget a code that was already sent.
      if (tab.dataset.mode === mode) return
      setMode(tab.dataset.mode as ModeName)
      prefill()
    })
  }
}
