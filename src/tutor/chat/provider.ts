import { keep, keptRecord } from '../../core/basics/keep'
import { announce } from '../../core/joints/announce'
import { AskError, ask } from '../../core/outside/net'
import { readSecret, writeSecret } from '../../core/outside/secrets'
import { readCompletion, requestFailure } from './completion'

interface TutorSettings {
  /** Where questions go: a chat-completions service. */
  url: string
  model: string
  /** Short answers. */
  brief: boolean
  /** The tutor asks back first. */
  guide: boolean
  /** The built-in answers serve, whatever is set up. */
  local: boolean
}

const KEY = 'mireth_ai.v1'
const SECRET = 'ai'
const DEFAULTS: TutorSettings = { url: '', model: '', brief: true, guide: false, local: false }

let settings = DEFAULTS
/** The key belongs to the host that it was typed for: no other one may get it. */
let secret = { host: '', key: '' }
/** Whether the key is there at the next start. */
let lasts = true

export const tutorSettings = (): Readonly<TutorSettings> => settings
export const keyLasts = () => lasts

function hostOf(url: string): string {
  try {
    return new URL(url).host
  } catch {
    return ''
  }
}

/** The key for this address; empty when it was typed for another host. */
export const keyFor = (url: string) => (hostOf(url) === secret.host ? secret.key : '')

/** Whether questions can go to an AI. */
export const hasKey = () =>
  !settings.local && !!settings.url && !!settings.model && !!keyFor(settings.url)

/** The whole address of a service that was given by its server or its version. */
export function completeAddress(typed: string): string {
  const url = typed.trim().replace(/\/+$/, '')
  if (!url || /completions$/.test(url)) return url
  if (/\/v\d+$/.test(url)) return `${url}/chat/completions`
  return /\/v\d+\//.test(url) ? url : `${url}/v1/chat/completions`
}

const readStored = () => keptRecord<TutorSettings & { key: unknown }>(KEY)

/** Keeps the settings, and the key apart from them. False when the browser refuses. */
export async function saveTutorSettings(next: TutorSettings, key: string): Promise<boolean> {
  await ready
  const { url, model, brief, guide, local } = next
  settings = next
  secret = { host: hostOf(url), key }
  const others = { ...readStored() }
  delete others.key
  const isKept = keep(KEY, JSON.stringify({ ...others, url, model, brief, guide, local }))
  lasts = (await writeSecret(SECRET, key && JSON.stringify(secret))) || !key
  announce('tutor')
  return isKept
}

async function readKept() {
  const { key, ...stored } = readStored()
  settings = { ...DEFAULTS, ...stored }
  if (key) {
    // Older versions kept the key in the open.
    secret = { host: hostOf(settings.url), key: String(key) }
    lasts = await writeSecret(SECRET, JSON.stringify(secret))
    keep(KEY, JSON.stringify(stored))
  } else {
    try {
      const text = await readSecret(SECRET)
      if (text) secret = JSON.parse(text)
    } catch {
      // It has to be typed anew.
    }
  }
  announce('tutor')
}

let ready: Promise<void> = Promise.resolve()

/** Answers when the key has been read, which takes a moment. */
export const readTutorSettings = () => (ready = readKept())

export interface Message {
  role: 'system' | 'user' | 'assistant'
  content: string
}

/** AIs that think before they answer take long, in ms. */
const LIMIT = 90_000

/** What they think counts as if it were said: there is so much room for it, beside that for the answer. */
const FOR_THOUGHTS = 4000

/**
 * Its AIs think unless they are told not to, which a class would wait for. Other services may refuse to
 * be told.
 */
const THINKS_UNASKED = 'api.deepseek.com'

async function post(url: string, body: object): Promise<string> {
  const headers = { 'Content-Type': 'application/json', Authorization: `Bearer ${keyFor(url)}` }
  try {
    return await ask(url, { body: JSON.stringify(body), headers, limit: LIMIT })
  } catch (error) {
    throw error instanceof AskError ? requestFailure(error) : error
  }
}

/** Sends messages to the AI and answers what it says. Fails with a `AIError`. */
export async function askAI(messages: Message[], maxTokens?: number): Promise<string> {
  const { url, model, brief } = settings
  const max_tokens = FOR_THOUGHTS + (maxTokens || (brief ? 600 : 1100))
  const thinking = hostOf(url) === THINKS_UNASKED ? { type: 'disabled' } : undefined
  return readCompletion(await post(url, { model, messages, max_tokens, thinking }))
}

/** For whoever has messages of its own for the AI. */
export function aiComplete(messages: Message[], maxTokens?: number): Promise<string> {
  return hasKey() ? askAI(messages, maxTokens) : Promise.reject(new Error('未配置 AI 接口'))
}
