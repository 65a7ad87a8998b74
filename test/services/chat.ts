import { json, type Service } from './answer'

/** The key that the models ask for, and one of an account without money. */
export const CHAT_KEY = 'sk-class'
export const EMPTY_KEY = 'sk-empty'

interface Asked {
  model: string
  messages: { role: string; content: string }[]
  max_tokens: number
}

const MEMBERS = ['model', 'messages', 'max_tokens']

/** What models of real services do that others don't. */
interface Model {
  /** Tokens that it thinks before it says anything. */
  thinks?: number
  /** It answers in parts. */
  isInParts?: true
  /** It refuses every other temperature. */
  temperature?: number
}

export const MODELS: Record<string, Model> = {
  'class-1': {},
  'class-thinker': { thinks: 1500 },
  'class-brooder': { thinks: 20_000 },
  'class-parts': { isInParts: true },
  'class-fixed': { temperature: 1 },
}

/** Answers a plan when one is asked for, else with a figure that stands in the facts of the map. */
function say({ messages }: Asked): string {
  const all = messages.map(({ content }) => content).join('\n')
  const question = messages.at(-1)!.content
  if (all.includes('可选模块'))
    return '```json\n{"name":"看山形","view":"3d","mods":["d3","lyr"]}\n```'
  const figure = /相对高差 ([\d,]+) m/.exec(all)?.[1]
  return `**你问**：${question}\n<img src=x onerror="alert(1)">${figure ? `图上高差 ${figure} m` : '可用'}`
}

function complete(asked: Asked, { thinks = 0, isInParts }: Model) {
  const hasRoom = asked.max_tokens > thinks
  const text = hasRoom ? say(asked) : ''
  const message = {
    role: 'assistant',
    content: isInParts
      ? [
          { type: 'text', text: text.slice(0, 9) },
          { type: 'text', text: text.slice(9) },
        ]
      : text,
    ...(thinks && { reasoning_content: '先看高程……' }),
  }
  return json({ choices: [{ index: 0, message, finish_reason: hasRoom ? 'stop' : 'length' }] })
}

/** Why a service doesn't answer, in its own words. What follows them is cut off by the host. */
function refuse(status: number, message: string) {
  const error = {
    message,
    type: 'invalid_request_error',
    param: null,
    code: 'invalid_request_error',
  }
  return json({ error, request: 'x'.repeat(300) }, status)
}

/** Chat models in the common form. */
export const chat: Service = ({ url, method, headers, body }) => {
  if (!url.pathname.endsWith('/chat/completions')) return undefined
  if (headers.authorization === `Bearer ${EMPTY_KEY}`) return refuse(402, 'Insufficient Balance')
  if (headers.authorization !== `Bearer ${CHAT_KEY}`) return refuse(401, 'invalid api key')
  const { temperature, ...asked }: Asked & { temperature?: number } = JSON.parse(body)
  const model = MODELS[asked.model]
  if (!model) {
    const names = Object.keys(MODELS).join(', ')
    const words = `The supported API model names are ${names}, but you passed ${asked.model}.`
    return refuse(400, words)
  }
  const fixed = model.temperature
  if (fixed && (temperature ?? fixed) !== fixed)
    return refuse(400, `invalid temperature: only ${fixed} is allowed for this model`)
  const isSound = method === 'POST' && Object.keys(asked).join() === MEMBERS.join()
  if (!isSound) return refuse(400, `unexpected members: ${Object.keys(asked)}`)
  return complete(asked, model)
}
