import { pause } from '../../core/basics/timing'
import { user } from '../../core/outside/server'
import { isPupil } from '../../core/outside/user'
import { reason } from '../../core/windows/messages'
import { howtoAnswer } from '../answers/howto'
import { localAnswer } from '../answers/local-answer'
import { type Answer, plainAnswer, readAnswer } from '../answers/pieces'
import { systemPrompt } from '../answers/prompt'
import { AIError } from './completion'
import { provingConnection } from './connection'
import { askAI, hasKey, type Message, tutorSettings } from './provider'

/** What came of a question. */
export interface Reply {
  answer: Answer
  note: '' | 'empty' | 'busy' | 'error'
}

/** What is shown while a question is answered. */
export interface Shown {
  question(text: string, isFromPhone: boolean): void
  /** Shows that the tutor thinks. Answers the call that ends it. */
  thinking(): () => void
  answer(answer: Answer): void
  error(answer: Answer): void
}

const KEPT = 16
const SENT = 6

interface Talk {
  /** What was said, for the AI. */
  history: Message[]
  isBusy: boolean
  /** The pupil who asks, by the number of the account. */
  pupil?: number
  /** The conversation that this pupil found, perhaps a teacher's. */
  before?: Talk
}

const newTalk = (): Talk => ({ history: [], isBusy: false })

let talk = newTalk()

export const isAnswering = () => talk.isBusy

/** Begins anew. An answer that is still to come belongs to the conversation before. */
export function forgetTalk() {
  talk = newTalk()
}

/** Goes back to what was said before a pupil asked something. */
export function forgetPupilTalk() {
  talk = talk.before ?? newTalk()
}

export const isPupilTalk = () => talk.pupil !== undefined

/** Whether a pupil who isn't signed in any more has asked something: nobody else may read it. */
export const isTalkOfOtherPupil = () => isPupilTalk() && talk.pupil !== user()?.id

/** A pupil goes on with what was said, in a conversation that ends when the pupil goes. */
function beginPupilTalk() {
  const who = user()
  if (isPupil(who) && !isPupilTalk()) talk = { ...talk, pupil: who?.id, before: talk }
}

function remember(own: Talk, question: string, answer: Answer) {
  const said: Message[] = [
    { role: 'user', content: question },
    { role: 'assistant', content: plainAnswer(answer) },
  ]
  own.history = [...own.history, ...said].slice(-KEPT)
}

/** It takes long enough that a class sees its question before the answer. */
async function findAnswer(question: string): Promise<Answer> {
  const howto = howtoAnswer(question)
  if (howto) {
    await pause(220)
    return howto
  }
  if (!hasKey()) {
    await pause(380)
    return localAnswer(question)
  }
  const messages: Message[] = [
    { role: 'system', content: systemPrompt(tutorSettings()) },
    ...talk.history.slice(-SENT),
    { role: 'user', content: question },
  ]
  return readAnswer(await provingConnection(() => askAI(messages)))
}

function failure(what: string, error: unknown): Answer {
  const advice = error instanceof AIError && error.advice
  return [`${what}：${reason(error)}`, ...(advice ? ['\n', advice] : [])]
}

/** Answers one question at a time: others are refused meanwhile. */
export async function askTutor(text: string, shown: Shown, isFromPhone: boolean): Promise<Reply> {
  const question = text.trim()
  if (!question) return { answer: [], note: 'empty' }
  if (talk.isBusy) return { answer: ['上一个问题还在回答，请稍等一下再问。'], note: 'busy' }
  beginPupilTalk()
  const own = talk
  own.isBusy = true
  shown.question(question, isFromPhone)
  const stopThinking = shown.thinking()
  try {
    const answer = await findAnswer(question)
    stopThinking()
    if (own === talk) shown.answer(answer)
    remember(own, question, answer)
    return { answer, note: '' }
  } catch (error) {
    stopThinking()
    if (own === talk) shown.error(failure('请求失败', error))
    return { answer: [`请求失败：${reason(error)}`], note: 'error' }
  } finally {
    own.isBusy = false
  }
}

/** One answer beside the conversation, for trying out how the tutor speaks. */
export async function tryAnswer(question: string): Promise<Answer> {
  if (!hasKey()) {
    const note = { muted: '（未配置接口，这是内置模板的回答）' }
    return [...localAnswer(question), '\n\n', note]
  }
  const messages: Message[] = [
    { role: 'system', content: systemPrompt(tutorSettings()) },
    { role: 'user', content: question },
  ]
  try {
    return readAnswer(await askAI(messages))
  } catch (error) {
    return [...failure('调用失败', error), '\n', '没配接口也可以用内置模板试试。']
  }
}
