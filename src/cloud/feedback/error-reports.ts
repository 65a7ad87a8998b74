/*
 * Turns uncaught script errors and unhandled rejections into an offer to report them. take sifts a
 * failure and shortens it, afterClass decides when ask may run, and ask opens the prompt and keeps
 * the failure for send. Nothing is sent until the user agrees.
 */
import { $, setText } from '../../core/markup/element'
import { AskError } from '../../core/outside/net'
import { user } from '../../core/outside/server'
import { notDone } from '../../core/outside/server-answers'
import { afterClass } from '../../core/state/audience'
import { reason, toast } from '../../core/windows/messages'
import { setWorking, tellProblem } from '../panels/forms'
import { makePanel, type Panel } from '../panels/panel'
import { sendFeedback } from './my-feedback'
import { aboutProgram, type Failure, isNoise, reportText, withoutFolders } from './report-text'

/** The first moments are not the user's. */
const ASK_AFTER = 3000
const ASK_MOST = 2
const LONGEST = 600

let prompt: Panel
let isWriting = () => false
let startedAt = 0
let asked = 0
/** The failures that the user was asked about. */
const seen = new Set<string>()
let failure: Failure | undefined

function ask(found: Failure) {
  // Place and message together tell failures apart; long ones count as the same when their first
  // 180 characters agree.
  const key = `${found.where}|${found.message}`.slice(0, 180)
  const isBusy = isWriting() || prompt.isOpen()
  // These tests come before anything is noted, so a failure that is dropped while the user is busy
  // can still be asked about later. The user is tested again because ask may run long after take.
  if (!user() || isBusy || asked >= ASK_MOST || seen.has(key)) return
  seen.add(key)
  asked++
  failure = found
  setText($('fbReport'), reportText(found))
  tellProblem(prompt.box, '')
  prompt.open($('fbNo'))
}

/** Offers to report a failure that nobody handled. */
function take(where: string, error: unknown, words = '') {
  // What a server refuses is told where it was asked, and may name people.
  if (!user() || performance.now() - startedAt < ASK_AFTER || error instanceof AskError) return
  // Anything can be thrown, even null or a plain string, hence the empty object and the chain of
  // fallbacks.
  const { stack, message } = (error ?? {}) as Partial<Error>
  const whole = String(stack || message || words || error || '')
  if (isNoise(whole)) return
  const found = { where, message: withoutFolders(whole).slice(0, LONGEST), time: new Date() }
  afterClass(() => ask(found))
}

async function send() {
  if (!failure) return
  // Sends the very text that the prompt shows.
  const text = $('fbReport').textContent
  const body = { text, auto: true, ...aboutProgram(), where: failure.where }
  setWorking($('fbYes'), true)
  try {
    const { id } = await sendFeedback(body)
    prompt.close()
    toast(`已上报，编号 #${id}，谢谢！`, 3200)
  } catch (error) {
    // With the prompt closed meanwhile there is no place for the words, so a toast tells them.
    if (prompt.isOpen()) tellProblem(prompt.box, reason(error))
    else afterClass(() => toast(notDone('问题', '没有上报', reason(error)), 5000, true))
  }
  setWorking($('fbYes'), false)
}

/** `isOpen` tells whether the user is writing about a problem already. */
export function startErrorReports(isOpen: () => boolean) {
  isWriting = isOpen
  startedAt = performance.now()
  prompt = makePanel('fbAsk', { isPersonal: true, besideCancels: true })
  $('fbNo').addEventListener('click', prompt.close)
  $('fbYes').addEventListener('click', send)
  window.addEventListener('error', ({ error, message }) => take('页面脚本', error, message))
  window.addEventListener('unhandledrejection', (event) => take('未处理的 Promise', event.reason))
}
