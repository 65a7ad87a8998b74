import { halfWidth } from '../../core/basics/full-width'
import { $, setText } from '../../core/markup/element'
import { askNamed } from '../../core/outside/server'
import { isUnclear, unclear } from '../../core/outside/server-answers'
import { isRefusal, ServerError } from '../../core/outside/server-errors'
import { reason, toast } from '../../core/windows/messages'
import { coolDown } from './cool-down'

/** A code that was mailed. */
interface SentCode {
  email: string
  purpose: string
  /** When, in ms. */
  at: number
  /** Whether the address has an account; missing when the answer was lost. */
  exist?: boolean
}

/** So long a code counts, in ms. */
const LIFE = 600_000

interface CodeAnswer {
  exist?: boolean
  resendAfter?: number
  /** A server without mail, for trying, hands the code over itself. */
  debugCode?: string
}

/** Tells where the code is, and writes it into its field when the server handed it over. */
export function tellCode({ debugCode }: CodeAnswer, field: HTMLInputElement, sent: string) {
  if (!debugCode) return toast(sent)
  field.value = debugCode
  toast(`调试模式：验证码 ${debugCode}（服务器尚未配置发信）`, 6000)
}

const HINT = '，邮箱里有验证码就直接填'

/** Has a code mailed. Nobody but the reader of the mail knows whether it was when the answer is lost. */
export async function mailCode<T>(ask: () => Promise<T>): Promise<T> {
  try {
    return await ask()
  } catch (error) {
    throw isRefusal(error) ? error : unclear(error as Error, HINT)
  }
}

/** Fails with what is wrong about a code, before the server is asked. */
export function readCode(typed: string): string {
  const code = halfWidth(typed).trim()
  if (!/^\d{4,8}$/.test(code)) throw new Error('请输入邮件里的数字验证码')
  return code
}

/** Has codes mailed for the form of e-mail addresses. */
export function codeSender(button: HTMLButtonElement) {
  const wait = coolDown(button, (left) => `${left} 秒后重发`)
  let sent: SentCode | undefined
  /** The request that counts: none after another tab was chosen. */
  let newest: object | undefined
  return {
    async send(email: string, purpose: string) {
      const own = {}
      newest = own
      const label = button.textContent!
      button.disabled = true
      setText(button, '发送中…')
      const keepSent = (exist?: boolean) => {
        if (newest === own) sent = { email, purpose, at: performance.now(), exist }
      }
      const ready = () => {
        setText(button, label)
        button.disabled = false
      }
      try {
        const options = { body: { email, purpose }, limit: 15_000 }
        const answer = await mailCode(() =>
          askNamed<CodeAnswer>('/auth/send-code', 'exist', options),
        )
        ready()
        wait(answer.resendAfter)
        if (newest !== own) return
        keepSent(!!answer.exist)
        tellCode(answer, $('trCode'), '验证码已发送，请查收邮箱（含垃圾箱）')
      } catch (error) {
        ready()
        if (isUnclear(reason(error))) keepSent()
        if (error instanceof ServerError && error.retryAfter) wait(error.retryAfter)
        throw error
      }
    },
    /** The code for this address; fails with what to do when there is none that counts. */
    codeFor(email: string, purpose: string): SentCode {
      if (sent?.email !== email || sent.purpose !== purpose) throw new Error('请先点「获取验证码」')
      if (performance.now() - sent.at > LIFE) throw new Error('验证码已过期，请重新获取')
      return sent
    },
    forget() {
      sent = newest = undefined
    },
  }
}
