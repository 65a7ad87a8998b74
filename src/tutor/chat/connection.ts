import { announce } from '../../core/joints/announce'
import { OnlyThought, whyNoAnswer } from './completion'
import { askAI, hasKey, tutorSettings } from './provider'

/** How the tutor stands to its AI: none set up, not proven yet, answering, or failing. */
type Connection = 'off' | 'pending' | 'ok' | 'err'

let state: Connection = 'off'
/** Why it fails; empty while it doesn't. */
let problem = ''
/** Grows with each attempt: only the newest says how things stand. */
let attempts = 0
let probedAt = Number.NEGATIVE_INFINITY

/** Ordinary probes aren't made more often, in ms. */
const PAUSE = 8000

export function aiState(): Connection {
  if (!hasKey()) return 'off'
  return state === 'off' ? 'pending' : state
}

export const connectionProblem = () => problem

function connectionIs(next: Connection, why = '') {
  if (next === state && why === problem) return
  state = next
  problem = why
  announce('tutor')
}

/** Runs a request to the AI, which tells how the connection is. */
export async function provingConnection<T>(request: () => Promise<T>): Promise<T> {
  const attempt = ++attempts
  const tell = (...now: Parameters<typeof connectionIs>) => {
    if (attempt === attempts) connectionIs(...now)
  }
  try {
    const answer = await request()
    tell('ok')
    return answer
  } catch (error) {
    if (error instanceof OnlyThought) tell('ok')
    else tell('err', whyNoAnswer(error))
    throw error
  }
}

/** Asks the AI for a word. True when it answers. */
export async function probeAi(isForced = false): Promise<boolean> {
  if (!hasKey()) {
    connectionIs('off')
    return false
  }
  if (!isForced && performance.now() - probedAt < PAUSE) return state === 'ok'
  probedAt = performance.now()
  connectionIs('pending')
  const word = [{ role: 'user' as const, content: '连通性测试，只回复 OK' }]
  await provingConnection(() => askAI(word, 8)).catch(() => {})
  return state === 'ok'
}

const WORDS: Record<Connection, string> = {
  off: '',
  pending: '待验证',
  ok: '已连接',
  err: '连接失败',
}

/** Red is for what failed: without an AI nothing has. */
const DOTS: Record<Connection, string> = { off: 'off', pending: 'mid', ok: 'on', err: '' }

/** The classes of a dot that shows the connection. */
export const connectionDot = () => `st-dot ${DOTS[aiState()]}`

/** The connection in a few words, beside the tutor's name. */
export function connectionText(): string {
  const now = aiState()
  return now === 'off' ? '内置模板 · 离线' : `${tutorSettings().model} · ${WORDS[now]}`
}
