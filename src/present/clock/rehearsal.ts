import rehearseSvg from 'lucide-static/icons/timer.svg?raw'
import { spanText } from '../../core/basics/numbers'
import { announce, on } from '../../core/joints/announce'
import type { Command } from '../../core/joints/commands'
import { $, h, setText } from '../../core/markup/element'
import { openDialog } from '../../core/windows/dialogs'
import { dropTip, toast } from '../../core/windows/messages'
import { lessonStartTeach } from '../../lesson/deck/modes'
import { LESSON, type Page, slideOf } from '../../lesson/records/state'
import { pushUndo } from '../../mapview/undo/history'
import { SHORTEST } from './auto-play'
import { classTime } from './time'

/** A rehearsal that runs. Times are those of the class, in ms. */
interface Rehearsal {
  began: number
  /** The page that is being timed, and since when. */
  page: Page
  since: number
  /** Seconds that were spent on each page so far. */
  spent: Map<Page, number>
}

let run: Rehearsal | undefined

/** Adds the time since then to the page that was shown, and goes on with the one shown now. */
function count(rehearsal: Rehearsal) {
  const { spent, page, since } = rehearsal
  spent.set(page, (spent.get(page) ?? 0) + (classTime() - since) / 1000)
  rehearsal.page = slideOf() ?? page
  rehearsal.since = classTime()
}

/** Shows how long the rehearsal and its page have lasted, in whole seconds as the clock does. */
export function showRehearsal() {
  if (!run) return
  const since = (time: number) => spanText(Math.floor((classTime() - time) / 1000))
  setText($('rehNow'), since(run.since))
  setText($('rehAll'), since(run.began))
}

function startRehearsal() {
  if (LESSON.mode !== 'teach') lessonStartTeach()
  const page = slideOf()
  if (LESSON.mode !== 'teach' || !page) return
  const now = classTime()
  run = { began: now, page, since: now, spent: new Map() }
  showRehearsal()
  $('rehearseBar').hidden = false
  // The class that began with it has told so.
  dropTip()
  toast('排练计时开始：正常翻页讲，结束时看每页用时', 3000)
}

/** A rehearsal of less than a second, that nobody ended on purpose, was none. */
function endRehearsal(isAsked: boolean) {
  if (!run) return
  count(run)
  const { spent } = run
  run = undefined
  $('rehearseBar').hidden = true
  for (const [page, seconds] of spent) page.rehearseSec = Math.round(seconds)
  announce('edit')
  const total = [...spent.values()].reduce((sum, seconds) => sum + seconds, 0)
  if (isAsked || total >= 1) showSummary(spent, total)
}

/** Pages that were only leafed past, for no longer than this in seconds, keep what they had. */
const LEAFED = 0.4

/** Lets the lesson play by itself as it was rehearsed. */
function takeTimes(spent: Map<Page, number>) {
  const timed = LESSON.slides.filter((page) => (spent.get(page) ?? 0) > LEAFED)
  if (timed.length) pushUndo()
  for (const page of timed) page.autoSec = Math.max(SHORTEST, Math.round(spent.get(page)!))
  const told = timed.length
    ? `已按排练用时设置 ${timed.length} 页自动换页：先点「动画 → 自动放映」，再开始授课`
    : '这次没有可用的计时'
  toast(told, 3200)
}

function showSummary(spent: Map<Page, number>, total: number) {
  const { slides } = LESSON
  const rows = slides.map((page, index) => {
    const seconds = spent.get(page)
    const time = seconds === undefined ? '—' : spanText(seconds)
    return h('tr', {}, h('td', {}, index + 1), h('td', {}, page.title), h('td', {}, time))
  })
  const names = ['#', '页面', '用时'].map((name) => h('th', {}, name))
  const mean = spanText(total / Math.max(1, slides.length))
  const button = (label: string, look: string, act: () => void) =>
    h('button', { type: 'button', class: `btn ${look}`, onclick: act }, label)
  const use = () => {
    close()
    takeTimes(spent)
  }
  const done = button('知道了', 'primary', () => close())
  const box = h(
    'div',
    { id: 'rehSummary', class: 'dialog', role: 'dialog', 'aria-modal': 'true' },
    h('h2', { class: 'dialog-head' }, '排练用时'),
    h('p', {}, '总时长 ', h('b', {}, spanText(total)), ` · 共 ${slides.length} 页 · 平均 ${mean}`),
    h('div', { class: 'reh-pages' }, h('table', {}, h('tr', {}, ...names), ...rows)),
    h('div', { class: 'dialog-foot' }, button('按这次用时自动放映', '', use), done),
  )
  const close = openDialog(box, { cancel: () => close(), besideCancels: true }, done)
}

export const rehearsalCommands: Command[] = [
  {
    act: 'rehearse',
    label: '排练计时',
    title: '试讲一遍，软件记下每页用了多久，结束时给汇总',
    icon: rehearseSvg,
    run: startRehearsal,
  },
]

export function startRehearsals() {
  $('rehStop').addEventListener('click', () => endRehearsal(true))
  on('page', () => run && slideOf() !== run.page && count(run))
  on('mode', () => LESSON.mode !== 'teach' && endRehearsal(false))
}
