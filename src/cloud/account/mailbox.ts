/*
 * Shows the user's notes in a panel, counts the unread ones on a dot and pops up notices. A `user`
 * event sets off the count and, outside class, the question for popups; opening the panel reads
 * the list and then marks it read on the server. `newest` and `lastPopup` decide which answers
 * still count and when to ask again, and `forget` resets both when the user leaves. `startMailbox`
 * has to come first, because it makes both panels.
 */
import mailSvg from 'lucide-static/icons/mail.svg?raw'
import { on } from '../../core/joints/announce'
import type { Command } from '../../core/joints/commands'
import { $, h, setText } from '../../core/markup/element'
import { carriesLesson } from '../../core/outside/courseware'
import { askList, user } from '../../core/outside/server'
import { askChange } from '../../core/outside/server-changes'
import { afterClass } from '../../core/state/audience'
import { reason } from '../../core/windows/messages'
import { askAside } from '../panels/forms'
import { whenUserLeaves } from '../panels/owner'
import { makePanel, type Panel } from '../panels/panel'
import { shortTime } from '../panels/times'

interface Note {
  id: number
  title: string
  text: string
  /** `reply` answers the user's feedback; all others are notices. */
  kind: string
  popup: boolean
  read: boolean
  created_at: string
}

interface Notes {
  items: Note[]
  unread?: number
}

/** Notices that pop up are asked for so often at most, in ms. */
const POPUP_PAUSE = 300_000

let box: Panel
let popup: Panel
/**
 * So far back that the first question is never held up by the pause.
 */
let lastPopup = Number.NEGATIVE_INFINITY
/** The newest request of the list: only its answer is shown. */
let newest: object | undefined

/**
 * Zero or a missing count hides the dot; 99 is shown as it is, 100 as `99+`.
 */
function setDot(unread = 0) {
  $('qcMailDot').hidden = !unread
  setText($('qcMailDot'), unread > 99 ? '99+' : String(unread))
}

/**
 * `reply` is tested first, so an answer to feedback keeps its name even if it pops up.
 */
const kindOf = ({ kind, popup: pops }: Note) =>
  kind === 'reply' ? '反馈回复' : pops ? '通知 · 弹窗' : '通知'

function makeItem(note: Note): HTMLElement {
  const head = h(
    'header',
    {},
    note.title && h('b', {}, note.title),
    !note.read && h('span', { class: 'badge' }, '新'),
    h('small', {}, kindOf(note)),
    h('small', {}, shortTime(note.created_at)),
  )
  return h(
    'article',
    { class: `note-item ${note.read ? '' : 'unread'}` },
    head,
    h('p', {}, note.text),
  )
}

const words = (...lines: string[]) =>
  h('div', { class: 'empty-note' }, ...lines.flatMap((line) => [line, h('br')]))

function render({ items, unread = 0 }: Notes) {
  setText($('ntSub'), items.length && unread ? `${unread} 条未读` : '')
  const empty = words('信箱是空的。', '反馈的处理结果、平台通知都会出现在这里。')
  $('ntBody').replaceChildren(...(items.length ? items.map(makeItem) : [empty]))
}

const askNotes = () => askList<Notes>('/notes', 'items')

async function markRead() {
  // The change counts as made when the list is there and has nothing unread; a missing count is
  // taken as zero.
  const isMade = ({ items, unread }: Partial<Notes>) => !!items && !unread
  await askChange('/notes/read', { body: {} }, { isMade, look: askNotes, isMute: true })
  // Reached only when the change went through: after a failure the dot and the count stay.
  setDot()
  setText($('ntSub'), '')
}

async function openMailbox() {
  box.open()
  const own = {}
  newest = own
  $('ntBody').replaceChildren(words('正在读取…'))
  try {
    const notes = await askNotes()
    // The panel was opened again or the user left meanwhile, so this list is out of date.
    if (newest !== own) return
    render(notes)
    // What is new stays marked until the list is read again.
    if (notes.unread) markRead().catch(() => {})
  } catch (error) {
    if (newest === own) $('ntBody').replaceChildren(words(reason(error)))
  }
}

async function readAll() {
  await markRead()
  // The marks are taken off the items on show, without asking for the list again.
  for (const item of $('ntBody').querySelectorAll('.unread')) {
    item.classList.remove('unread')
    item.querySelector('.badge')?.remove()
  }
}

/**
 * Needs at least one note, which `askPopups` checks. Of three, the first is shown and `npMore`
 * speaks of 2 others.
 */
function pop([first, ...others]: Note[]) {
  setText($('npTitle'), first.title || '平台通知')
  setText($('npText'), first.text)
  setText($('npMore'), others.length ? `还有 ${others.length} 条，进「信箱」看` : '')
  popup.open($('npLater'))
}

/** The server hands each notice out once: it is asked only when nobody but the user looks. */
async function askPopups() {
  if (!user() || performance.now() - lastPopup < POPUP_PAUSE) return
  // Set before the request, so that another `user` event during the wait doesn't ask twice. A
  // failed request uses up the pause as well.
  lastPopup = performance.now()
  const { items } = await askList<Notes>('/notes/popup', 'items')
  // The class may end much later, so it is checked again that somebody is signed in.
  if (items.length) afterClass(() => user() && pop(items))
}

/** Counts what wasn't read yet. */
export async function refreshDot() {
  const asking = user()?.id
  if (!asking) return
  const { unread } = await askNotes()
  // Somebody else may have signed in during the wait, and the count belongs to the one who asked.
  if (user()?.id === asking) setDot(unread)
}

export const mailboxCommand: Command = {
  act: 'mailbox',
  label: '信箱',
  title: '站内信箱：反馈处理结果与平台通知都在这里',
  icon: mailSvg,
  run: openMailbox,
}

function forget() {
  // Makes an answer still on its way count as outdated, so it can't fill the list of the next
  // user.
  newest = undefined
  lastPopup = Number.NEGATIVE_INFINITY
  $('ntBody').replaceChildren()
  setDot()
}

export function startMailbox() {
  box = makePanel('noteBox', { isPersonal: true })
  popup = makePanel('notePop', { isPersonal: true })
  $('ntReadAll').addEventListener('click', () => {
    askAside(readAll)
  })
  $('npLater').addEventListener('click', popup.close)
  $('npOpen').addEventListener('click', () => {
    popup.close()
    openMailbox()
  })
  whenUserLeaves(forget)
  // With a lesson on board the panels and buttons work, but nothing is counted or popped up by
  // itself.
  if (carriesLesson()) return
  on('user', () => {
    refreshDot().catch(() => {})
    afterClass(() => askPopups().catch(() => {}))
  })
}
