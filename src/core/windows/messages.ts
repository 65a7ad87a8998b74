import { isStorageForbidden } from '../basics/keep'
import { on } from '../joints/announce'
import { $ } from '../markup/element'
import { unseenPage } from '../state/easel'
import { findRoom } from './free-place'
import { unplace } from './movable'

const timers = new Map<string, ReturnType<typeof setTimeout>>()

function show(id: string, text: string, ms: number) {
  const box = $(id)
  if (!box) return
  box.textContent = text
  box.classList.add('show')
  clearTimeout(timers.get(id))
  timers.set(
    id,
    setTimeout(() => box.classList.remove('show'), ms),
  )
}

/**
 * Shows a message at the bottom of the window. The next one replaces it at once. One of work on a page
 * that isn't shown names that page. An error is what failed, not what the user has to do first.
 */
export function toast(text: string, ms = 2400, isError = false) {
  const page = unseenPage()
  $('toast')?.classList.toggle('err', isError)
  show('toast', page ? `「${page}」${text}` : text, ms)
}

/** Keeps the hint beside the windows, which can move while it is there. */
function placeTip() {
  const box = $('hudTip')
  if (!box?.classList.contains('show')) return
  unplace(box)
  findRoom(box, $('pageWrap'))
}

/** Shows a short hint at the top of the map, beside the windows that stand there. */
export function tip(text: string, ms = 1600) {
  if (unseenPage()) return toast(text, ms)
  show('hudTip', text, ms)
  placeTip()
}

/** Takes the hint away: something else begins that it doesn't speak of. */
export const dropTip = () => $('hudTip')?.classList.remove('show')

/** Takes all messages away: who looks at the screen next has no use for them. */
export function dropMessages() {
  $('toast')?.classList.remove('show')
  dropTip()
}

/** What the browser says in words of its own, by the names of its failures. */
const FAILURES: Record<string, string> = {
  AbortError: '已取消',
  QuotaExceededError: '磁盘空间不够',
  NotFoundError: '文件不在原来的位置了',
  NotAllowedError: '没有得到允许',
  NotReadableError: '文件读不出来',
  NoModificationAllowedError: '文件正被别的程序使用',
  UnknownError: '本机存储出错，磁盘可能满了',
}

/** A database that the browser's settings forbid fails in some browsers as one on a full disk does. */
const FORBIDDEN = ['SecurityError', 'UnknownError']

function failure({ name }: DOMException): string | undefined {
  const isForbidden = FORBIDDEN.includes(name) && isStorageForbidden()
  return isForbidden ? '浏览器的设置不允许在本机保存' : FAILURES[name]
}

/**
 * The words of a failure, for a message to the user. What isn't Chinese are words of the program's own
 * errors or of the browser, and help nobody in front of a class: `otherwise` stands in their place.
 */
export function reason(error: unknown, otherwise = '软件出错了，请再试一次'): string {
  const known = error instanceof DOMException && failure(error)
  if (known) return known
  const text = error instanceof Error ? error.message : String(error ?? '')
  if (/\p{Script=Han}/u.test(text)) return text
  console.error('The user is told nothing of this', error)
  return otherwise
}

export function startMessages() {
  on('windows', placeTip)
}
