import { json, refusal, type Service } from './answer'

/** The key that the model asks for. */
export const CHAT_KEY = 'sk-class'

interface Asked {
  messages: { role: string; content: string }[]
}

const MEMBERS = ['model', 'messages', 'temperature', 'max_tokens']

/** Answers a plan when one is asked for, else with a figure that stands in the facts of the map. */
function say({ messages }: Asked): string {
  const all = messages.map(({ content }) => content).join('\n')
  const question = messages.at(-1)!.content
  if (all.includes('可选模块'))
    return '```json\n{"name":"看山形","view":"3d","mods":["d3","lyr"]}\n```'
  const figure = /相对高差 ([\d,]+) m/.exec(all)?.[1]
  return `**你问**：${question}\n<img src=x onerror="alert(1)">${figure ? `图上高差 ${figure} m` : '可用'}`
}

/** A chat model in the common form. */
export const chat: Service = ({ url, method, headers, body }) => {
  if (!url.pathname.endsWith('/chat/completions')) return undefined
  if (headers.authorization !== `Bearer ${CHAT_KEY}`) return refusal(401, 'invalid api key')
  const asked: Asked = JSON.parse(body)
  const isSound = method === 'POST' && Object.keys(asked).join() === MEMBERS.join()
  if (!isSound) return refusal(400, 'unexpected members')
  return json({ choices: [{ message: { role: 'assistant', content: say(asked) } }] })
}
