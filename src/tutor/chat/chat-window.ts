import { keep, kept } from '../../core/basics/keep'
import { on } from '../../core/joints/announce'
import { $, h, setText } from '../../core/markup/element'
import { type FloatingWindow, floatingWindow } from '../../core/windows/windows'
import { type Answer, drawAnswer } from '../answers/pieces'
import { connectionDot, connectionText } from './connection'
import {
  askTutor,
  forgetPupilTalk,
  forgetTalk,
  isAnswering,
  isPupilTalk,
  isTalkOfOtherPupil,
  type Reply,
  type Shown,
} from './conversation'

const USE_UI = 'mireth_ai_useui.v1'

/** Pixels above the question that is shown at the top. */
const GAP = 12

let panel: FloatingWindow | undefined

/** Shows the last question at the top and what follows it, or the end of the talk when all of that fits. */
function showLatest() {
  const talk = $('aiTalk')
  const asked = [...$('aiList').querySelectorAll('.u')].at(-1)
  if (asked) {
    talk.scrollTop += asked.getBoundingClientRect().top - talk.getBoundingClientRect().top - GAP
  }
}

function addMessage(looks: string, ...content: (Node | string)[]): HTMLElement {
  const attributes = { class: `aw-msg ${looks}`, 'data-pupil': isPupilTalk() }
  const message = h('div', attributes, ...content)
  $('aiList').append(message)
  showLatest()
  return message
}

const GREETING: Answer = [
  { bold: '我是这门课的助教' },
  '，只看你屏幕上这张图说话。\n问问：为什么这里的等高线有密有疏？这片地形适合发展什么？',
]

/** The conversation in the window. */
const shown: Shown = {
  question(text, isFromPhone) {
    addMessage('u', ...(isFromPhone ? [h('span', { class: 'aw-tag' }, '手机')] : []), text)
  },
  thinking() {
    markSend()
    const message = addMessage('a typing', '思考中…')
    return () => message.remove()
  },
  answer: (answer) => addMessage('a', ...drawAnswer(answer)),
  error: (answer) => addMessage('err', ...drawAnswer(answer)),
}

function greet() {
  if (!$('aiList').childElementCount) addMessage('a', ...drawAnswer(GREETING))
}

/** Opens the conversation. The focus stays where it is unless somebody wants to type. */
export function openChat(isTyping = true) {
  panel?.open()
  greet()
  if (isTyping) $('aiInput').focus()
}

export const closeChat = () => panel?.close()
export const isChatOpen = () => !!panel?.isOpen()

function markSend() {
  $<HTMLButtonElement>('aiSend').disabled = isAnswering()
}

/** Asks in the conversation. */
export async function askInChat(text: string, isFromPhone = false): Promise<Reply> {
  const reply = await askTutor(text, shown, isFromPhone)
  markSend()
  return reply
}

function send(event: Event) {
  event.preventDefault()
  const input = $<HTMLInputElement>('aiInput')
  if (isAnswering() || !input.value.trim()) return
  askInChat(input.value)
  input.value = ''
}

/** The next pupil reads nothing of these messages. */
function forget(messages: string) {
  for (const message of $('aiList').querySelectorAll(messages)) message.remove()
  $<HTMLInputElement>('aiInput').value = ''
  markSend()
  greet()
}

/** The workspace has become empty. */
function forgetAll() {
  forgetTalk()
  forget('.aw-msg')
}

/** Over a teacher's lesson, which stays, as does what the teacher has asked. */
function forgetPupil() {
  forgetPupilTalk()
  forget('[data-pupil]')
}

function showConnection() {
  $('aiDot').className = connectionDot()
  setText($('aiWinSubTxt'), connectionText())
}

export function startChat() {
  panel = floatingWindow($('aiWin'), { name: 'tutor', docks: true })
  new ResizeObserver(showLatest).observe($('aiTalk'))
  $('aiForm').addEventListener('submit', send)
  $('aiQuick').addEventListener('click', ({ target }) => {
    const question = (target as HTMLElement).dataset.q
    if (question) askInChat(question)
  })
  const useUi = $<HTMLInputElement>('aiUseUI')
  useUi.checked = kept(USE_UI) !== '0'
  useUi.addEventListener('change', () => keep(USE_UI, useUi.checked ? '1' : '0'))
  on('tutor', showConnection)
  on('pupil gone', forgetAll)
  // Who comes back after an expired sign-in finds the conversation.
  on('user', (why) => !why && isTalkOfOtherPupil() && forgetPupil())
  showConnection()
}
