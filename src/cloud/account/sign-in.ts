import { keep, kept } from '../../core/basics/keep'
import { $, setAttr } from '../../core/markup/element'
import { isStudentEdition } from '../../core/outside/edition'
import { AskError, isUnreached } from '../../core/outside/net'
import { askServer, changeServer, user } from '../../core/outside/server'
import { readServerAddress, serverAddress } from '../../core/outside/server-address'
import { isStrange } from '../../core/outside/server-answers'
import { displayName } from '../../core/outside/user'
import { toast } from '../../core/windows/messages'
import { leaveForm, onSend } from '../panels/forms'
import { leaveEmailForm, showEmailForm, startEmailForm } from './email-form'
import { leaveStudentForm, showStudentForm, startStudentForm } from './student-form'

/*
 * One place to sign in, which the gate and the account panel show in turn: for teachers, for pupils
 * or, before either, for the address of the school's server.
 */

const KIND_KEY = 'tolvane.kind.v1'

/** Addresses are taken for https where they don't say otherwise. */
const PLAIN = '学校的服务器如果没有 https，地址前面要写上 http://'

/** So long a server may take to say that it is there, in ms. */
const PATIENCE = 12_000

/** The user wants to give another address. */
let asksAddress = false

/** Whether the server is being asked who is signed in. */
let isWaiting = false

const kind = () =>
  isStudentEdition() || kept(KIND_KEY) === 'student' ? ('student' as const) : ('teacher' as const)

function view() {
  if (isWaiting) return 'wait'
  return asksAddress || !serverAddress() ? 'server' : kind()
}

const FIRST = { wait: 'trApi', server: 'trApi', student: 'trClsCode', teacher: 'trEmail' }

/** The field where typing begins: the first that is empty. */
export function firstField(): HTMLElement {
  const form = $(FIRST[view()]).closest('form')!
  const fields = [...form.querySelectorAll<HTMLInputElement>('label:not([hidden], .check) input')]
  return fields.find((field) => !field.value) ?? $(FIRST[view()])
}

function render() {
  const shown = view()
  for (const part of $('signIn').querySelectorAll<HTMLElement>('[data-view]')) {
    part.hidden = !part.dataset.view!.split(' ').includes(shown)
  }
  if (isStudentEdition()) $('trKinds').hidden = true
  for (const button of $('trKinds').querySelectorAll<HTMLElement>('[data-kind]')) {
    button.classList.toggle('on', button.dataset.kind === shown)
    setAttr(button, 'aria-pressed', String(button.dataset.kind === shown))
  }
  if (shown === 'teacher') showEmailForm()
  if (shown === 'student') showStudentForm()
}

/** Shows the place to sign in within this box. */
export function showSignIn(host: HTMLElement) {
  if ($('signIn').parentElement !== host) host.append($('signIn'))
  render()
}

/** Passwords, codes and PINs go when the place closes. */
export function leaveSignIn() {
  asksAddress = false
  leaveEmailForm()
  leaveStudentForm()
  leaveForm($('trServer'))
}

/** Tells that the server is being asked who is signed in, or has answered. */
export function waitForServer(isAsked: boolean) {
  isWaiting = isAsked
  render()
}

async function connect() {
  const typed = $<HTMLInputElement>('trApi').value
  if (!typed.trim()) throw new Error('先填服务器地址')
  const address = readServerAddress(typed)
  if (!address) throw new Error('地址格式不对，示例：https://map.school.example/tolvane')
  await changeServer(address).catch(() => {})
  if (!user()) await checkServer()
  asksAddress = false
  render()
  toast(user() ? `已连上服务器，${displayName(user())}` : '地址已记下，请登录', 3200)
}

/** Fails when nobody answers there. What an older server refuses to tell is an answer, too. */
async function checkServer() {
  try {
    await askServer('/health', { limit: PATIENCE })
  } catch (error) {
    if (!(error instanceof AskError) || error.status) return
    if (isStrange(error)) throw new AskError(`${error.message}，也可能是地址写错了`)
    const mayBePlain = isUnreached(error) && serverAddress().startsWith('https:')
    throw mayBePlain ? new AskError(`${error.message}。${PLAIN}`) : error
  }
}

function askAddress() {
  asksAddress = true
  $<HTMLInputElement>('trApi').value = serverAddress()
  render()
  $('trApi').focus()
}

export function startSignIn() {
  startEmailForm()
  startStudentForm()
  onSend($('trServer'), connect)
  for (const button of $('signIn').querySelectorAll('.form-address')) {
    button.addEventListener('click', askAddress)
  }
  for (const button of $('trKinds').querySelectorAll<HTMLElement>('[data-kind]')) {
    button.addEventListener('click', () => {
      if (button.dataset.kind === kind()) return
      leaveSignIn()
      keep(KIND_KEY, button.dataset.kind!)
      render()
    })
  }
}
