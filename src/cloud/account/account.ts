/*
 * Shows who is signed in, on the title row, the home page and the account panel, and runs the
 * panel's actions. `startAccount` builds the panel and connects its buttons once; after that the
 * `user` announcement redraws the buttons, and the panel too if it is open for someone signed in.
 * `openAccount` leads to the panel or the gate. Closing the panel clears up its forms, and a
 * leaving user's details are emptied.
 */
import userSvg from 'lucide-static/icons/circle-user.svg?raw'
import { on } from '../../core/joints/announce'
import type { Command } from '../../core/joints/commands'
import { $, setAttr, setText } from '../../core/markup/element'
import { isStudentEdition } from '../../core/outside/edition'
import { openOutside } from '../../core/outside/open-outside'
import { refreshUser, type SignInAnswer, user } from '../../core/outside/server'
import { serverAddress } from '../../core/outside/server-address'
import { askChange } from '../../core/outside/server-changes'
import { displayName, isAdmin, isPupil, roleName, type User } from '../../core/outside/user'
import { toast } from '../../core/windows/messages'
import { leaveWork } from '../../project/dialogs/next-pupil'
import { homeExpanded } from '../../workbench/home'
import { leaveForm, onSend } from '../panels/forms'
import { whenUserLeaves } from '../panels/owner'
import { makePanel, type Panel } from '../panels/panel'
import { openGate } from './gate'
import { hidePasswords, letShowPasswords, pwdOk, tryPassword } from './passwords'
import { readRemembered, remember, renewRemembered } from './remembered'
import { firstField, leaveSignIn, showSignIn } from './sign-in'

/**
 * Set by `startAccount`, which must run before `openAccount` can show the panel.
 */
let panel: Panel

/** Title row and home page tell who is signed in. */
function renderButtons() {
  const who = user()
  const name = who ? displayName(who) : '登录 / 注册'
  const dot = $('btnCloudAcc').querySelector('.acc-dot')!
  dot.classList.toggle('on', !!who)
  dot.classList.toggle('admin', isAdmin(who))
  setText($('qcUser'), name)
  const role = who ? roleName(who) : ''
  const title = who ? `已登录：${name}（${role}）　点击查看账号` : '登录后可用班级和开放平台'
  for (const id of ['btnCloudAcc', 'homeAcc']) setAttr($(id), 'title', title)
  setText($('homeAccName'), name)
  setText($('homeAccTier'), role)
  $('homeAcc').classList.toggle('on', !!who)
}

function wechatState({ wechat_at = 0, wechat_nick }: User): string {
  // The negated comparison also catches null, for which the default of 0 doesn't apply.
  if (!(wechat_at > 0)) return '未绑定，绑定后可以扫码登录'
  return `已绑定 ${wechat_nick || '微信'}，点击可解绑`
}

/** The page of the site where administrators work. */
const openAdmin = () => openOutside(new URL('admin.html', serverAddress()).href)

/**
 * The stored sign-in is read asynchronously and `renderSigned` doesn't wait, so this button may
 * change just after the rest.
 */
async function renderForget() {
  $('qcForget').hidden = !(await readRemembered())
}

function renderSigned(who: User) {
  for (const part of $('qcSigned').querySelectorAll<HTMLElement>('[data-for]')) {
    // Parts marked `student` show for pupils, and those with another mark for everyone else. For a
    // pupil, `student` gives true !== true, so the part isn't hidden.
    part.hidden = (part.dataset.for === 'student') !== isPupil(who)
  }
  const name = displayName(who)
  setText($('qcInitial'), name.slice(0, 1).toUpperCase() || '?')
  setText($('qcName'), name)
  setText($('qcRole'), roleName(who))
  setText($('qcEmail'), isPupil(who) ? '用老师给的班级号登录，不需要邮箱' : (who.email ?? ''))
  setText($('qcWxState'), wechatState(who))
  $('qcFrozen').hidden = who.status !== 'frozen'
  $('qcAdmin').hidden = !isAdmin(who)
  renderForget()
}

function render() {
  const who = user()
  setText($('qcTitle'), who ? '我的账号' : '账号')
  $('qcSigned').hidden = !who
  $('qcForms').hidden = !!who
  if (who) renderSigned(who)
  else showSignIn($('qcForms'))
}

/** Shows the account or, to whoever isn't signed in, where to do that. */
export function openAccount() {
  // Without a user, the student edition and the expanded home page use the gate; elsewhere the
  // panel holds the sign-in form.
  if (!user() && (isStudentEdition() || homeExpanded())) return openGate()
  render()
  panel.open()
  // What was changed elsewhere, or unheard, shows as soon as the server has told.
  if (user()) refreshUser().catch(() => {})
  else firstField().focus()
}

async function changePassword() {
  const [oldPassword, newPassword] = ['qcOldPwd', 'qcNewPwd'].map(
    (id) => $<HTMLInputElement>(id).value,
  )
  // Bad input throws before anything is sent, so the form keeps what was typed.
  if (!oldPassword) throw new Error('请输入原密码')
  const problem = pwdOk(newPassword)
  if (problem) throw new Error(problem)
  const { email } = user()!
  await askChange<SignInAnswer>(
    '/auth/change-password',
    { body: { oldPassword, newPassword } },
    {
      isMade: ({ token }) => !!token,
      // Signing in with the new password tells whether the change took effect. Without an answer,
      // the empty object has no token and so doesn't count as made.
      look: async () => (await tryPassword(email, newPassword)) ?? {},
      isMute: true,
    },
  )
  // Runs after the change has succeeded, so that the remembered password isn't replaced by one
  // that was refused. Without an email there is nothing to renew.
  if (email) renewRemembered({ email, pwd: newPassword })
  leaveForm($('qcChange'))
  toast('密码已更新')
}

function leave() {
  leaveForm($('qcChange'))
  hidePasswords($('qcChange'))
  // The sign-in form is left only while it stands in this panel; closing the panel mustn't disturb
  // it elsewhere.
  if ($('qcForms').contains($('signIn'))) leaveSignIn()
}

/** The next one at this computer, perhaps a pupil, finds no name. */
function forget() {
  for (const id of ['qcInitial', 'qcName', 'qcEmail', 'qcWxState']) setText($(id), '')
}

export const accountCommand: Command = {
  act: 'account',
  label: '账号',
  icon: userSvg,
  run: openAccount,
}

export function startAccount() {
  // Made first, because the rows below take `panel.close` as their listener.
  panel = makePanel('qcAcc', { isPersonal: true, closed: leave })
  onSend($('qcChange'), changePassword)
  letShowPasswords($('qcChange'))
  for (const rows of $('qcSigned').querySelectorAll('.acc-rows')) {
    rows.addEventListener('click', panel.close)
  }
  $('qcSignOut').addEventListener('click', async () => {
    // `leaveWork` can answer no, and then no sign-out is reported.
    if (await leaveWork()) toast('已退出登录')
  })
  $('qcAdmin').addEventListener('click', openAdmin)
  $('qcForget').addEventListener('click', async () => {
    // Called without a sign-in, then read again so that the button hides once nothing is stored.
    await remember()
    toast('已清掉本机保存的密码')
    renderForget()
  })
  whenUserLeaves(forget)
  on('user', () => {
    renderButtons()
    // Without a user the open panel isn't redrawn here; `openAccount` draws it afresh next time.
    if (panel.isOpen() && user()) render()
  })
  // The first drawing, for the state before any announcement arrives.
  renderButtons()
}
