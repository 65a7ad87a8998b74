/*
 * Runs the feedback panel: a tab for writing and a tab with what the user sent before. send and
 * polish both work on the text field, which holds the draft itself; pictures are kept by the
 * screenshots module. Starting it also begins the regular look for unread answers and the offers
 * to report errors.
 */
import feedbackSvg from 'lucide-static/icons/message-square-warning.svg?raw'
import { on } from '../../core/joints/announce'
import type { Command } from '../../core/joints/commands'
import { $ } from '../../core/markup/element'
import { askNamed, user } from '../../core/outside/server'
import { reason, toast } from '../../core/windows/messages'
import { openAccount } from '../account/account'
import { leaveForm, onSend, setWorking, tellNothing } from '../panels/forms'
import { whenUserLeaves } from '../panels/owner'
import { makePanel, type Panel } from '../panels/panel'
import { startErrorReports } from './error-reports'
import { forgetMine, LEVELS, loadMine, refreshUnread, sendFeedback } from './my-feedback'
import { aboutProgram } from './report-text'
import { forgetScreenshots, screenshots, startScreenshots, tellNote } from './screenshots'

const FIRST_LOOK = 1600
const LOOK_AGAIN = 120_000

let panel: Panel

const text = () => $<HTMLTextAreaElement>('fbText')

/**
 * Signed out, neither tab has content and `fbOut` shows instead. Opening the user's own tab reads
 * the list anew each time.
 */
function showTab(isMine: boolean) {
  $('fbTabWrite').classList.toggle('on', !isMine)
  $('fbTabMine').classList.toggle('on', isMine)
  $('fbOut').hidden = !!user()
  $('fbForm').hidden = !user() || isMine
  $('fbMine').hidden = !user() || !isMine
  if (!user()) return
  if (isMine) {
    // There the user sees what has arrived.
    tellNothing($('fbForm'))
    loadMine()
  } else if (!text().value) text().focus()
}

function openFeedback() {
  panel.open()
  showTab(false)
}

async function send() {
  const written = text().value.trim()
  // Counted after trimming, so five letters and a space are refused. The error is thrown for
  // onSend to deal with.
  if (written.length < 6) {
    text().focus()
    throw new Error('再写具体一点，至少 6 个字')
  }
  const body = { text: written, images: screenshots(), ...aboutProgram() }
  const { id, level = '' } = await sendFeedback(body)
  // Runs only once the server has answered with a number; a failed sending leaves the draft as it
  // was.
  forgetDraft()
  showTab(true)
  toast(`已提交，编号 #${id}（${LEVELS[level] ?? '待定'}）`, 3600)
}

interface Polished {
  text: string
  ai?: boolean
  note?: string
}

/** Has the server put the words in order. What the user types meanwhile stays. */
async function polish() {
  const before = text().value
  tellNothing($('fbForm'))
  if (before.trim().length < 4) {
    tellNote('先写几句，再让 AI 整理', 'warn')
    return text().focus()
  }
  setWorking($('fbPolish'), true)
  try {
    const body = { text: before.trim() }
    const answer = await askNamed<Polished>('/feedback/polish', 'text', { body })
    // If the text was edited while the server worked, the answer is dropped; `finally` still frees
    // the button.
    if (text().value !== before) return
    text().value = answer.text || before
    const rules = `已按规则整理：${answer.note || '服务器没配 AI 密钥，走的是本地规则版'}`
    const byAi = 'AI 已整理成规范描述（原意没改），可以再手动改，也可以再点一次'
    tellNote(answer.ai ? byAi : rules, 'ok')
  } catch (error) {
    tellNote(reason(error), 'warn')
  } finally {
    setWorking($('fbPolish'), false)
  }
}

function forgetDraft() {
  text().value = ''
  tellNote('')
  forgetScreenshots()
}

export const feedbackCommand: Command = {
  act: 'feedback',
  label: '反馈问题',
  title: '反馈问题 / 看我的反馈',
  icon: feedbackSvg,
  run: openFeedback,
}

/**
 * A look that fails is ignored, since nobody asked for it and the next one comes within two
 * minutes. A change of user triggers one too, which also clears the count after signing out.
 */
function lookForAnswers() {
  const look = () => refreshUnread().catch(() => {})
  setTimeout(look, FIRST_LOOK)
  setInterval(look, LOOK_AGAIN)
  window.addEventListener('focus', look)
  on('user', look)
}

export function startFeedback() {
  panel = makePanel('fbWrap', { isPersonal: true, closed: () => leaveForm($('fbForm')) })
  startScreenshots()
  onSend($('fbForm'), send)
  $('fbPolish').addEventListener('click', polish)
  $('fbTabWrite').addEventListener('click', () => showTab(false))
  $('fbTabMine').addEventListener('click', () => showTab(true))
  $('fbLogin').addEventListener('click', () => {
    panel.close()
    openAccount()
  })
  whenUserLeaves(() => {
    forgetDraft()
    forgetMine()
  })
  lookForAnswers()
  // Passes the function, not its result, so that each failure is checked against the panel's state
  // at that moment.
  startErrorReports(panel.isOpen)
}
