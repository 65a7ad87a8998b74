/*
 * Sends feedback, lists what the user sent along with the server's messages, and keeps the unread
 * mark on the feedback buttons. loadMine draws the list and clears the mark, while refreshUnread
 * only counts. They can overlap, so `newest` marks the latest list request and `readAt` the time
 * of the last successful one, and older answers are dropped by them.
 */
import { $, h, setAttr, setText } from '../../core/markup/element'
import { askList, askNamed, askServer, user } from '../../core/outside/server'
import { reason } from '../../core/windows/messages'
import { showCover } from '../panels/covers'
import { makeOnce } from '../panels/make-once'
import { fullTime } from '../panels/times'
import { smallPicture } from './screenshots'

export const LEVELS: Record<string, string> = { high: '紧急', mid: '一般', low: '不急' }

interface Item {
  id: number
  text: string
  level?: string
  /** `done`, or still open. */
  status: string
  created_at: string
  /** How many pictures came along. */
  imgs?: number
  reply?: string
  reply_at?: string
  /** Why it has this level. */
  reason?: string
}

interface Message {
  text: string
  created_at: string
  read: boolean
}

/** A text that is longer is folded. */
const LONG = 90
const SHOWN_MESSAGES = 8

/** Answers to questions asked before the list was read say nothing new. */
let readAt = 0
let newest: object | undefined

/**
 * From 10 on the label is "9+"; at zero the attribute gets null and the dot is hidden.
 */
function setUnread(count: number) {
  const label = count > 9 ? '9+' : String(count)
  for (const button of document.querySelectorAll('[data-act=feedback]')) {
    setAttr(button, 'data-unread', count ? label : null)
  }
  $('fbTabDot').hidden = !count
}

const heading = (title: string, hint: string) =>
  h('h3', { class: 'group-head' }, title, h('small', {}, hint))

/**
 * A text of exactly 90 characters stays whole, 91 get folded. toggle answers whether the class is
 * now set, so `true` means folded again and the button offers to expand.
 */
function foldable(text: string): HTMLElement[] {
  const body = h('p', { class: text.length > LONG ? 'folded' : '' }, text)
  if (text.length <= LONG) return [body]
  const fold = h('button', { type: 'button', class: 'link' }, '展开全文')
  fold.addEventListener('click', () => {
    setText(fold, body.classList.toggle('folded') ? '展开全文' : '收起')
  })
  return [body, fold]
}

function picturesOf({ id, imgs = 0 }: Item): HTMLElement {
  const row = h('div', { class: 'fb-pictures' })
  for (let n = 0; n < imgs; n++) {
    const picture = smallPicture(`反馈图片 ${n + 1}`)
    const place = h('div', { class: 'fb-picture' }, picture)
    // A picture that can't be loaded takes its frame along, leaving no gap in the row.
    picture.addEventListener('error', () => place.remove())
    row.append(place)
    // The path counts from 0 and the description from 1: two pictures are `img/0` and `img/1`.
    showCover(picture, `/feedback/${id}/img/${n}`)
  }
  return row
}

/**
 * A written reply wins over the status; without one, a finished item gets stock words and an open
 * one `false`.
 */
function replyTo({ reply, reply_at, status }: Item): HTMLElement | false {
  const done = status === 'done' && '已处理完成（管理员没有留言）'
  const text = reply ? `管理员回复　${fullTime(reply_at)}\n${reply}` : done
  return !!text && h('p', { class: 'fb-reply' }, text)
}

function makeItem(item: Item): HTMLElement {
  const { level = 'mid', status, text, created_at, reason: why } = item
  const isDone = status === 'done'
  // An unknown level is labelled like `mid`.
  const about = [LEVELS[level] ?? LEVELS.mid, isDone ? '已处理' : '处理中', fullTime(created_at)]
  const explains = !!why && !why.startsWith('管理员')
  return h(
    'article',
    { class: `fb-item ${level} ${isDone ? 'done' : ''}` },
    h('header', {}, ...about.map((part) => h('span', {}, part))),
    ...foldable(text),
    picturesOf(item),
    replyTo(item),
    explains && h('small', {}, `分级依据：${why}`),
  )
}

function makeMessage({ text, created_at }: Message): HTMLElement {
  const head = h('header', {}, h('span', {}, '消息'), h('span', {}, fullTime(created_at)))
  return h('article', { class: 'fb-item' }, head, h('p', {}, text))
}

const words = (...parts: (string | Node)[]) => h('p', { class: 'empty-note' }, ...parts)

function render(items: Item[], messages: Message[]) {
  // Takes the first eight in the order the server gave them.
  const told = messages.slice(0, SHOWN_MESSAGES).map(makeMessage)
  const hint = '处理完成后这里会收到通知，同时也会发邮件'
  const inbox = told.length ? [heading('站内消息', hint), ...told] : []
  const none = words('还没有提交过反馈。', h('br'), '遇到问题随时点「提交反馈」，我们会看到。')
  const own = items.length
    ? [heading('我的反馈', `共 ${items.length} 条`), ...items.map(makeItem)]
    : [none]
  $('fbMine').replaceChildren(...inbox, ...own)
}

interface Mine {
  items: Item[]
  notes?: Message[]
}

const askMine = () => askList<Mine>('/feedback/mine', 'items')

/** Sends feedback; `text` is what it says. */
export const sendFeedback = (body: { text: string }) =>
  makeOnce({
    path: '/feedback',
    wish: body,
    make: () => askNamed<Pick<Item, 'id' | 'level'>>('/feedback', 'id', { body }),
    list: async () => (await askMine()).items,
  })

/** Reads what came of the user's feedback. */
export async function loadMine() {
  // Each empty object is equal only to itself, so it serves as a ticket: a later loadMine or
  // forgetMine replaces `newest`, and this call then draws neither its list nor its error.
  const own = {}
  newest = own
  $('fbMine').replaceChildren(words('正在载入…'))
  try {
    const { items, notes = [] } = await askMine()
    if (newest !== own) return
    render(items, notes)
    const isNews = notes.some(({ read }) => !read)
    readAt = performance.now()
    setUnread(0)
    // Told to the server only after the list is drawn, and only if something was unread; a failure
    // here doesn't disturb the list.
    if (isNews) askServer('/feedback/read', { body: {} }).catch(() => {})
  } catch (error) {
    if (newest !== own) return
    const again = h('button', { type: 'button', class: 'btn', onclick: loadMine }, '重试')
    $('fbMine').replaceChildren(words(`载入失败：${reason(error)}`, h('br'), again))
  }
}

/** Counts the answers that the user hasn't seen. */
export async function refreshUnread() {
  const asking = user()?.id
  const asked = performance.now()
  if (!asking) return setUnread(0)
  const { notes } = await askNamed<{ notes: number }>('/feedback/unread', 'notes')
  // A count asked for at 5000 is dropped if the list was read at 5200, as it may include messages
  // just seen. It is also dropped when another user has signed in meanwhile.
  if (asked > readAt && user()?.id === asking) setUnread(notes)
}

export function forgetMine() {
  // Makes a list that is still on its way count as outdated, so that it can't appear for the next
  // user.
  newest = undefined
  $('fbMine').replaceChildren()
  setUnread(0)
}
