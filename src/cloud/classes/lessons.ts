/*
 * Draws the lessons of the opened class out of `known` and sends the teacher's changes to them.
 * Pausing uploads or ending a lesson goes through `change` and `act`: one change at a time, then a
 * new round of questions to the server. The records aren't altered here, so the screen follows
 * once that round has put new ones in place. `renderLessons` may run as often as needed, but
 * `startLessons` only once, or a click would count twice.
 */
import moreSvg from 'lucide-static/icons/chevron-right.svg?raw'
import { $, h, setText } from '../../core/markup/element'
import { icon } from '../../core/markup/markup'
import { hasValues } from '../../core/outside/server-changes'
import { toast } from '../../core/windows/messages'
import { dayOf } from '../panels/times'
import { changeLesson } from './change-lesson'
import { known } from './known'
import { isLessonFormOpen, openLessonForm, projectLoss, sendProject } from './lesson-form'
import { fillList } from './list'
import { isOpen, type Lesson } from './records'
import { act } from './refresh'
import { openWall } from './works'

/** Past lessons that are listed. */
const PAST = 8

/**
 * Needs an open class, whose number is taken at the click. `body` serves twice: as what is sent,
 * and as the values that `hasValues` looks for in the lesson. A failure skips the toast and
 * reaches `act`, which shows the reason.
 */
function change({ id: lesson }: Lesson, body: Partial<Lesson>, words: string) {
  const ofClass = known.open!.id
  const options = { method: 'PATCH', body }
  return act(async () => {
    await changeLesson({ lesson, ofClass }, '', options, (now) => hasValues(now, body))
    toast(words, 2800)
  })
}

function toggleUpload(lesson: Lesson) {
  const { allow_upload: isAllowed } = lesson
  change(lesson, { allow_upload: !isAllowed }, isAllowed ? '已暂停上交作品' : '已打开上交作品')
}

const end = (lesson: Lesson) =>
  change(lesson, { status: 'closed' }, '已结束上课，学生交不了新作品了')

/**
 * May depend on the record alone: `fillList` keeps the element while the record's JSON stays the
 * same, so anything else read here would go stale.
 */
function makeLesson(lesson: Lesson): HTMLElement {
  const { title, objectives, task, works = 0, pending, picked, allow_upload } = lesson
  const button = (label: string, run: () => void, name = '') =>
    h(
      'button',
      { type: 'button', class: `btn ${name}`, onclick: run, 'data-class': name ? null : true },
      label,
    )
  return h(
    'article',
    { class: 'cls-lesson' },
    h('header', {}, h('b', {}, title), h('span', { class: 'badge live' }, '上课中')),
    objectives && h('p', {}, `目标：${objectives}`),
    task && h('p', {}, `任务：${task}`),
    h(
      'p',
      { class: 'cls-figures' },
      h('span', {}, `已交 ${works} 份`),
      !!pending && h('span', { class: 'waits' }, `待审 ${pending} 份`),
      !!picked && h('span', {}, `星标 ${picked} 张`),
      !allow_upload && h('span', { class: 'bad' }, '已关闭上交'),
    ),
    h(
      'div',
      { class: 'row-buttons' },
      button('看作品墙', () => openWall(lesson), 'primary'),
      button(allow_upload ? '暂停上交' : '打开上交', () => toggleUpload(lesson)),
      button('结束上课', () => end(lesson)),
    ),
  )
}

function makePast(lesson: Lesson): HTMLElement {
  const { title, opened_at, created_at, works = 0, pending } = lesson
  // With 12 works, 3 of them pending, the line ends in `12 份 · 待审 3`; with none pending it stops
  // after the works.
  const about = `${dayOf(opened_at || created_at) || '—'} · ${works} 份`
  return h(
    'button',
    { type: 'button', onclick: () => openWall(lesson) },
    h('b', {}, title),
    h('span', {}, about + (pending ? ` · 待审 ${pending}` : '')),
    h('small', {}, '看作品', icon(moreSvg)),
  )
}

/** The lesson that goes on, and those before it; or the form for another one. */
export function renderLessons() {
  const { lessons, silence } = known
  const current = lessons?.find(isOpen)
  $('clsLsn').hidden = !isLessonFormOpen()
  $('clsLessons').hidden = isLessonFormOpen()
  $('clsNoLesson').hidden = !lessons || !!current
  fillList($('clsLesson'), current ? [current] : [], makeLesson)
  // Left out by identity, not by status: were two lessons open, the second would be listed here.
  const past = (lessons ?? []).filter((lesson) => lesson !== current)
  $('clsBefore').hidden = !past.length
  fillList($('clsPast'), past.slice(0, PAST), makePast)
  setText($('clsLsnNew'), current ? '另开一节课' : '开始一节课')
  $('clsLsnNew').classList.toggle('primary', !current)
  // While the lessons are still unknown the button stays away, unless the server is silent: then
  // one can be started without the list.
  $('clsLsnNew').hidden = !lessons && !silence
  $('clsWallAll').hidden = !lessons?.length
  $('clsLsnNote').hidden = !current
  setText($('clsLsnNote').querySelector('span')!, current?.title ?? '')
  const loss = projectLoss(current)
  $('clsProjLost').hidden = !loss
  setText($('clsProjLost').querySelector('span')!, loss)
}

export function startLessons() {
  $('clsLsnNew').addEventListener('click', openLessonForm)
  $('clsWallAll').addEventListener('click', () => openWall())
  $('clsProjAgain').addEventListener('click', () => {
    act(async () => {
      // `sendProject` catches its own failure, so `act` counts the try as done and refreshes; the
      // reason comes back through `projectLoss`.
      if (await sendProject()) toast('课堂项目已传上，学生可以下载了')
    })
  })
}
