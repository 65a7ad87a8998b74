import { keep, kept } from '../../core/basics/keep'
import { pause } from '../../core/basics/timing'
import { on } from '../../core/joints/announce'
import { $ } from '../../core/markup/element'
import { carriesLesson } from '../../core/outside/courseware'
import { isStudentEdition, ownName } from '../../core/outside/edition'
import { askServer, hasSignIn, refreshUser, signOut, user } from '../../core/outside/server'
import { LEFT_ELSEWHERE } from '../../core/outside/server-errors'
import { localVersion } from '../../core/outside/version'
import { afterClass } from '../../core/state/audience'
import { toast } from '../../core/windows/messages'
import { makePanel, type Panel } from '../panels/panel'
import { firstField, leaveSignIn, showSignIn, waitForServer } from './sign-in'

/*
 * The gate invites to sign in and never locks: "先逛逛" leads on from each of its screens. It comes by
 * itself where there is a server to sign in to, until the user has sent it away.
 */

/** Each edition signs its own user out. */
const VERSION_KEY = ownName('tolvane.ui.ver')

/** So long the start waits for who is signed in, in ms. */
const PATIENCE = 4200

let gate: Panel

/** There is a server to sign in to, and this edition asks for that. */
let invites = false

let isDismissed = false

/** Opens the gate, on top of everything. */
export function openGate() {
  isDismissed = false
  showSignIn($('trBody'))
  gate.open(firstField())
}

function leaveGate() {
  isDismissed = !user()
  leaveSignIn()
}

/** Brings the gate in step with who is signed in. */
function sync() {
  const isSigningIn = !!$('signIn').offsetParent
  if (user()) gate.close()
  else if (invites && !isDismissed && !isSigningIn) openGate()
}

/** Whether another version of the program was started here before. */
function isNewVersion(): boolean {
  const version = `v${localVersion()}`
  const before = kept(VERSION_KEY)
  keep(VERSION_KEY, version)
  return !!before && before !== version
}

/** On a plain web server there is nothing to sign in to. */
async function isServerThere(): Promise<boolean> {
  await refreshUser().catch(() => {})
  if (user()) return true
  return askServer<{ version?: unknown }>('/health').then(
    ({ version }) => version !== undefined,
    () => false,
  )
}

/** The edition for pupils begins with the gate, also where no server is known yet. */
async function beginSignedIn() {
  invites = true
  openGate()
  if (!hasSignIn()) return
  waitForServer(true)
  await Promise.race([refreshUser().catch(() => {}), pause(PATIENCE)])
  waitForServer(false)
  afterClass(sync)
}

async function invite() {
  invites = await isServerThere()
  afterClass(sync)
}

export function startGate() {
  gate = makePanel('trGate', { besideCancels: true, closed: leaveGate })
  for (const id of ['trClose', 'trLater']) $(id).addEventListener('click', gate.close)
  on('user', (why) =>
    afterClass(() => {
      // After a class the user may be back.
      if (why && !user()) toast(why, 3600, why !== LEFT_ELSEWHERE)
      sync()
    }),
  )
  if (carriesLesson()) return
  const isServed = location.protocol.startsWith('http')
  if (!isServed && !isStudentEdition()) return
  if (isNewVersion() && hasSignIn()) {
    signOut()
    toast('软件已更新，请重新登录', 3600)
  }
  if (isStudentEdition()) beginSignedIn()
  else invite()
}
