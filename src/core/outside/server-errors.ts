import { AskError, isUnreached } from './net'
import { isPupil, type User } from './user'

/** What the server's error codes mean, where it has no Chinese words of its own. */
const MEANINGS: Record<string, string> = {
  NOT_SIGNED_IN: '登录状态已失效，请重新登录',
  BAD_CREDENTIALS: '邮箱或密码不正确',
  ACCOUNT_FROZEN: '账号已被管理员冻结，请联系管理员解冻',
  NOT_ADMIN: '当前账号没有管理员权限',
  NO_SUCH_USER: '找不到这个账号',
  CANNOT_LOCK_SELF: '不能把自己降级或冻结',
  LAST_ADMIN: '这是最后一个管理员，不能降级',
  BAD_CODE: '验证码不正确，请检查后重试',
  CODE_EXPIRED: '验证码已过期，请重新获取',
  CODE_LOCKED: '验证码输错次数太多，请重新获取',
  TOO_SOON: '发得太快了，等一会儿再试',
  TOO_MANY: '操作太频繁，等一会儿再试',
  TOO_MANY_TRIES: '密码错太多次了，过一会儿再试，或用邮箱验证码登录',
  MAIL_NOT_CONFIGURED: '服务器还没配好发信通道，请联系管理员',
  MAIL_FAILED: '邮件没发出去，请稍后重试',
  NOT_OWNER: '只能改自己发布的内容',
  NOT_FOUND: '这份内容不存在，或者作者已经下架',
  NO_FILE: '这份内容没有附带项目文件',
  EMAIL_TAKEN: '这个邮箱已经注册过了，直接登录即可',
  NO_ACCOUNT: '这个邮箱还没有注册，先点「注册」创建账号',
  WEAK_PASSWORD: '密码至少 8 位，且要同时含字母和数字',
  BAD_OLD_PASSWORD: '原密码不正确',
  TOO_LARGE: '项目太大，上限 4 MB',
}

/** A teacher who takes a pupil out of the class freezes the account, and can bring both back. */
const FOR_PUPILS: Record<string, string> = {
  ACCOUNT_FROZEN: '账号已停用，可能是老师把你移出了班级。请找老师恢复',
}

const meaningOf = (code: string, who?: User) =>
  (isPupil(who) ? FOR_PUPILS[code] : undefined) ?? MEANINGS[code]

export const EXPIRED = MEANINGS.NOT_SIGNED_IN
/** No failure: the user did it. */
export const LEFT_ELSEWHERE = '已在另一个窗口退出登录'
export const frozenWords = (who: User) => meaningOf('ACCOUNT_FROZEN', who)

/** The statuses of a server that has too much to do. */
const BUSY = [429, 503]
const BUSY_WORDS = '服务器现在很忙，过一会儿再试'

/** A refusal of the product's server. */
export class ServerError extends AskError {
  readonly code: string
  /** Seconds until the same may be asked again, where the server tells them. */
  readonly retryAfter?: number

  /** `who` was refused, if anybody was signed in. */
  constructor(status: number, answer: string, who?: User) {
    const { code = `HTTP_${status}`, message = '', retryAfter } = readError(answer)
    const isChinese = /\p{Script=Han}/u.test(message)
    const otherwise = BUSY.includes(status) ? BUSY_WORDS : `请求失败（${message || status}）`
    super(isChinese ? message : (meaningOf(code, who) ?? otherwise), status, answer)
    this.code = code
    this.retryAfter = retryAfter
  }
}

/** Whether the server has no time now, and would take the same later. */
export const isBusy = (error: unknown) =>
  error instanceof ServerError && BUSY.includes(error.status!)

/** Whether the server has surely not done what it was asked. Other failures can hide a lost answer. */
export const isRefusal = (error: unknown) =>
  error instanceof ServerError && (error.status! < 500 || isBusy(error))

/** The statuses of what stands before a server that it got no answer from. */
const UNHEARD = [502, 504]

/** Whether nobody has answered: what was asked may be done, or be done yet. */
export const isUnanswered = (error: Error) =>
  isUnreached(error) || (error instanceof ServerError && UNHEARD.includes(error.status!))

interface ErrorBody {
  code?: string
  message?: string
  retryAfter?: number
}

function readError(answer: string): ErrorBody {
  try {
    return JSON.parse(answer).error ?? {}
  } catch {
    return {}
  }
}
