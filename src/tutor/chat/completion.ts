import type { AskError } from '../../core/outside/net'
import { reason } from '../../core/windows/messages'
import { PROVIDERS } from './providers'

/** An AI that gave no answer, with a message to show and what helps against it. */
export class AIError extends Error {
  /** One line; empty where the message says all. */
  readonly advice: string

  constructor(message: string, advice = '') {
    super(message)
    this.advice = advice
  }
}

/** The AI was reached, but has said nothing: its room was used up by thinking. */
export class OnlyThought extends AIError {
  constructor() {
    super('模型一直在思考，没来得及回答', '再问一次，或把问题问得小一些')
  }
}

/** The message and the advice in one line. */
export function whyNoAnswer(error: unknown): string {
  const advice = error instanceof AIError && error.advice
  return [reason(error), ...(advice ? [advice] : [])].join(' —— ')
}

const checkAccess = () => `检查接口地址、密钥与网络；国内可用 ${PROVIDERS[0].url}`

const CHECK_MODEL = '在「AI 配置」里检查「模型名称」'
const ADVICE: Record<number, string> = {
  400: CHECK_MODEL,
  402: '账户余额不足，到服务商充值',
  404: CHECK_MODEL,
}

/** What a refusal says in its own words. The text may end in the middle, as the host cuts it. */
export function refusalWords(text: string): string {
  const found = /"message"\s*:\s*"((?:[^"\\\p{Cc}]|\\u[\da-f]{4}|\\[^u])*)("?)/iu.exec(text)
  if (!found?.[1]) return ''
  return JSON.parse(`"${found[1]}"`) + (found[2] ? '' : '…')
}

/** Why a request brought no answer of the AI. */
export function requestFailure(error: AskError): AIError {
  const { status, message, answer } = error
  if (status === 401) return new AIError('密钥不正确（401）', checkAccess())
  if (!status) return new AIError(message, checkAccess())
  const words = refusalWords(answer)
  return new AIError(words ? `服务商答复（HTTP ${status}）：${words}` : message, ADVICE[status])
}

interface Completion {
  choices?: {
    finish_reason?: string
    message?: { content?: unknown; reasoning_content?: unknown }
  }[]
}

/** Some AIs answer in parts, of which only texts are for the reader. */
function textOf(content: unknown): string {
  if (!Array.isArray(content)) return typeof content === 'string' ? content.trim() : ''
  const texts = content.filter((part) => part?.type === 'text').map(({ text }) => text)
  return texts.join('').trim()
}

/** What the AI says in an answer of its service. */
export function readCompletion(text: string): string {
  let answer: Completion | null
  try {
    answer = JSON.parse(text)
  } catch {
    throw new AIError(`返回不是 JSON：${text.slice(0, 120)}`, checkAccess())
  }
  const { message, finish_reason } = answer?.choices?.[0] ?? {}
  const said = textOf(message?.content)
  if (said) return said
  if (message?.reasoning_content || finish_reason === 'length') throw new OnlyThought()
  const words = refusalWords(text)
  throw words
    ? new AIError(`服务商答复：${words}`)
    : new AIError('返回里没有回答内容', checkAccess())
}
