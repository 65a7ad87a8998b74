import { answerNodes } from './answer'
import './mobile.css'

/** The page that a phone opens: it pairs with the computer and puts questions to its tutor. */

const TOKEN = 'tolvane.remote.token'
const CODE = 'tolvane.remote.code'
const HEARTBEAT = 8000
const EXPIRED = '连接已失效，请重新输入配对码'

const QUICK = [
  ['疏密不同', '为什么这里的等高线有的密有的疏？'],
  ['适合做什么', '这片地形适合发展什么？'],
  ['高程高差', '最高点多高、高差多少？'],
  ['找河流', '河流一般出现在哪里？'],
]

const byId = <E extends HTMLElement>(id: string) => document.getElementById(id) as E
const code = byId<HTMLInputElement>('code')
const pairButton = byId<HTMLButtonElement>('pairBtn')
const question = byId<HTMLTextAreaElement>('q')
const send = byId<HTMLButtonElement>('send')

/** Private browsing may refuse the storage; the page works without it. */
function stored(key: string): string {
  try {
    return localStorage.getItem(key) ?? ''
  } catch {
    return ''
  }
}

function store(key: string, value: string) {
  try {
    if (value) localStorage.setItem(key, value)
    else localStorage.removeItem(key)
  } catch {
    // Asked again at the next visit.
  }
}

let token = stored(TOKEN)

interface Answer {
  ok?: boolean
  token?: string
  msg?: string
  html?: string
}

async function post(route: string, body: object): Promise<Answer> {
  const headers = { 'Content-Type': 'application/json' }
  const answer = await fetch(route, { method: 'POST', headers, body: JSON.stringify(body) })
  return answer.json()
}

function showState(text: string, isOn = false) {
  byId('st').textContent = text
  byId('dot').classList.toggle('on', isOn)
}

function keepToken(given: string) {
  token = given
  store(TOKEN, given)
}

function showChat() {
  byId('pair').hidden = true
  byId('chat').hidden = false
  showState('已连接电脑', true)
}

/** The code in the page's address, as the computer's QR code has it. */
const givenCode = () =>
  new URLSearchParams(location.search)
    .getAll('c')
    .find((c) => /^\d{6}/.test(c))
    ?.slice(0, 6)

function showPairing() {
  byId('chat').hidden = true
  byId('pair').hidden = false
  showState('未连接')
  const given = givenCode()
  if (given) store(CODE, given)
  code.value = given ?? stored(CODE)
}

/** The computer has ended the connection, and with it the code, which the page's address may still have. */
function expire() {
  keepToken('')
  store(CODE, '')
  history.replaceState(null, '', location.pathname)
  showPairing()
  byId('pairMsg').textContent = EXPIRED
}

function addBubble(kind: 'u' | 'a' | 'err' | 'think', content: Node | string): HTMLElement {
  const bubble = document.createElement('div')
  bubble.className = `m ${kind}`
  bubble.append(content)
  const list = byId('list')
  list.append(bubble)
  list.scrollTop = list.scrollHeight
  return bubble
}

async function pair() {
  // An input method may send full-width digits.
  const digits = code.value.normalize('NFKC').replace(/\D/g, '')
  const message = byId('pairMsg')
  if (digits.length !== 6) {
    message.textContent = '配对码是 6 位数字'
    return
  }
  pairButton.disabled = true
  message.textContent = '连接中…'
  try {
    const answer = await post('/api/pair', { code: digits })
    message.textContent = answer.ok ? '' : answer.msg || '连接失败'
    if (answer.ok) {
      keepToken(answer.token ?? '')
      store(CODE, digits)
      showChat()
      const welcome = '你问的问题会直接送到讲台电脑上的这张图，回答同时显示在电脑屏幕和这里。'
      addBubble('a', answerNodes(`<b>连上了。</b>${welcome}`))
    }
  } catch {
    message.textContent = '连不上电脑：网络不通'
  }
  pairButton.disabled = false
}

function showAnswer({ ok, html, msg }: Answer) {
  if (ok) addBubble('a', answerNodes(html))
  else if (msg?.includes('失效')) expire()
  else addBubble('err', msg || '没有收到回答')
}

async function ask(asked: string) {
  const text = asked.trim()
  if (!text || send.disabled) return
  send.disabled = true
  addBubble('u', answerNodes(text))
  const thinking = addBubble('think', answerNodes('助教正在看图 <i>…</i>'))
  try {
    const answer = await post('/api/ask', { token, text })
    thinking.remove()
    showAnswer(answer)
  } catch {
    thinking.remove()
    addBubble('err', '发送失败：网络中断')
  }
  send.disabled = false
}

async function beat() {
  if (!token) return
  try {
    const { ok } = await post('/api/hello', { token })
    showState(ok ? '已连接电脑' : '电脑端已关闭', ok)
  } catch {
    showState('网络中断')
  }
}

async function start() {
  // Another code was scanned since: it begins another connection.
  if (givenCode() && givenCode() !== stored(CODE)) keepToken('')
  if (!token) return showPairing()
  try {
    const { ok } = await post('/api/hello', { token })
    return ok ? showChat() : expire()
  } catch {
    // The token may still serve once the network is back.
  }
  showPairing()
}

function onEnter(field: HTMLElement, act: () => void) {
  field.addEventListener('keydown', (event) => {
    if (event.key !== 'Enter' || event.shiftKey) return
    // With some input methods the key comes after the word has ended, with a code of its own.
    if (event.isComposing || event.keyCode === 229) return
    event.preventDefault()
    act()
  })
}

function sendTyped() {
  if (send.disabled) return
  const text = question.value
  question.value = ''
  ask(text)
}

for (const [label, asked] of QUICK) {
  const button = document.createElement('button')
  button.type = 'button'
  button.textContent = label
  button.addEventListener('click', () => ask(asked))
  byId('quick').append(button)
}
pairButton.addEventListener('click', pair)
onEnter(code, pair)
send.addEventListener('click', sendTyped)
onEnter(question, sendTyped)
setInterval(beat, HEARTBEAT)
start()
