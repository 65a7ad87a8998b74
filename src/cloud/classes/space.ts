/*
 * Shows a pupil the class, the lesson that goes on, the own works and those of others, and lets
 * the pupil hand in work or fetch the class project. `renderSpace` draws it all from `known` and
 * `today` and may run at every round of answers. Handing in goes through `act`, which asks the
 * server anew afterwards. Fetching the project changes nothing there, so `takeProject` does
 * without `act` and reports its failures in a toast.
 */
import { $, h, setText } from '../../core/markup/element'
import { askServer, user } from '../../core/outside/server'
import { reason, toast } from '../../core/windows/messages'
import { download } from '../../core/work/files'
import { openFetched } from '../../project/dialogs/open'
import { leftHere } from '../../project/files/left-here'
import { forgetCovers } from '../panels/covers'
import { setWorking } from '../panels/forms'
import { clockOf } from '../panels/times'
import { submitWork, tellArrival } from './hand-in'
import { known } from './known'
import { fillList } from './list'
import type { Lesson, SchoolClass, Work } from './records'
import { act } from './refresh'
import { openStage } from './stage'
import { myClass, today } from './today'
import { reviewBadge, scoreBadge } from './wall'
import { makeCover } from './work-cover'

/** The lesson whose work has been given a name. */
let named: number | undefined

const titleField = () => $<HTMLInputElement>('clsWorkTitle')

function show(id: string, text: string) {
  $(id).hidden = !text
  setText($(id), text)
}

/** Works of the class that aren't listed with the lesson. */
const others = () => today.mates.filter(({ id }) => !today.own.some((own) => own.id === id))

/**
 * The row is put together at the click, from the works of that moment: own ones first, then the
 * others, none of them twice.
 */
const toStage = (work: Work) => openStage(work, [...today.own, ...others()])

function makeOwn(work: Work): HTMLElement {
  const { title, created_at, comment } = work
  return h(
    'article',
    {},
    h('b', {}, title),
    reviewBadge(work, '已交'),
    scoreBadge(work),
    h('small', {}, clockOf(created_at)),
    h('button', { type: 'button', class: 'btn', onclick: () => toStage(work) }, '看大图'),
    comment && h('p', {}, `老师的评语：${comment}`),
  )
}

function makeMate(work: Work): HTMLElement {
  const { owner_name, title } = work
  // A work by this pupil can stand here when `today.own` lacks it. It is told by the owner's name,
  // and then shows score and comment as well.
  const isOwn = owner_name === user()?.nickname
  return h(
    'article',
    {},
    makeCover(work, () => toStage(work)),
    h('b', {}, owner_name),
    h('span', {}, title),
    isOwn && h('p', {}, scoreBadge(work)),
    isOwn && work.comment && h('small', {}, `老师的评语：${work.comment}`),
  )
}

/** Offers a name for the work, which the pupil may change. */
function nameWork(lesson?: Lesson | null) {
  // Drawing is repeated while the pupil types, so a name is offered only when the lesson changes;
  // otherwise each round would overwrite the field. When the lesson is over, the field is emptied.
  if (named === lesson?.id) return
  named = lesson?.id
  titleField().value = lesson ? `${lesson.title.slice(0, 40)} - ${user()?.nickname ?? ''}` : ''
}

function renderLesson(lesson: Lesson) {
  const { title, objectives, task, project_file, allow_upload } = lesson
  setText($('clsMyTitle'), title)
  show('clsMyAim', objectives ? `目标：${objectives}` : '')
  show('clsMyTask', task ? `任务：${task}` : '')
  $('clsMyProj').hidden = !project_file
  setText($('clsMyProj').querySelector('span')!, `下载课堂项目（${project_file}）`)
  // A missing `allow_upload` counts as shut, so the form shows only when the server has plainly
  // allowed it.
  $('clsMyShut').hidden = !!allow_upload
  $('clsMySend').hidden = !allow_upload
  const left = leftHere()
  setText($('clsMyLeft'), left && `。${left}留在这台电脑上，老师只在作品的图片里看得到`)
}

function renderClass({
  name,
  grade,
  subject,
  teacher_name,
  count = 0,
  allow_peer_view,
}: SchoolClass) {
  setText($('clsMyName'), name)
  setText($('clsMyTeacher'), teacher_name || '—')
  setText($('clsMyMates'), `${count} 人`)
  const place = grade ? `${name}（${grade}）` : name
  const facts = [`姓名：${user()?.nickname || '—'}`, `班级：${place}`, `科目：${subject || '—'}`]
  setText($('clsMyFacts'), facts.join('　'))
  $('clsMyAlone').hidden = !!allow_peer_view
}

/** A pupil's side of the class. */
export function renderSpace() {
  const [one, { lesson, own }, mates] = [myClass(), today, others()]
  // Until the server has answered, a missing class proves nothing, so the note that there is none
  // waits for `isHeard`.
  $('clsNoClass').hidden = !!one || !known.isHeard
  $('clsSpace').hidden = !one
  // An empty class wipes the texts of the former one, which would otherwise remain in the hidden
  // part.
  renderClass(one ?? { id: 0, name: '', status: '' })
  // Only `null` brings up the waiting note; with `undefined` neither the note nor a lesson is
  // shown.
  $('clsMyWait').hidden = lesson !== null
  $('clsMyLesson').hidden = !lesson
  if (lesson) renderLesson(lesson)
  nameWork(lesson)
  fillList($('clsMyWorks'), own, makeOwn)
  $('clsMatesBox').hidden = !mates.length
  fillList($('clsMates'), mates, makeMate)
}

/** Hands in what the workbench shows. */
export async function handIn() {
  const [one, { lesson }] = [myClass(), today]
  if (!one || !lesson) return
  const button = $<HTMLButtonElement>('clsSubmit')
  if (button.matches('.working')) return
  setWorking(button, true)
  // `act` catches what goes wrong and answers false, so the button is freed below even after a
  // failure.
  await act(async () => {
    const title = titleField().value
    const sent = await submitWork({ class_id: one.id, lesson_id: lesson.id, title })
    // Comes before the refresh that `act` makes after this function, so that the covers are
    // forgotten by the time the works are drawn again.
    forgetCovers()
    tellArrival(sent)
  }, '作品没有交上去')
  setWorking(button, false)
}

/** Saves the class project and opens it. Whoever keeps the own work has the file. */
async function takeProject(leavePanel: () => void) {
  if (!today.lesson) return
  const path = `/lessons/${today.lesson.id}/project`
  const button = $<HTMLButtonElement>('clsMyProj')
  setWorking(button, true)
  try {
    const { payload, name } = await askServer<{ payload?: string; name?: string }>(path)
    // The project comes as a data URL within the answer; anything else counts as no project. The
    // return still passes through `finally`, which frees the button.
    if (!payload?.startsWith('data:')) return toast('没有找到课堂项目', 2400, true)
    // `fetch` only decodes the data URL here and asks no server.
    const file = new File([await (await fetch(payload)).blob()], name || '课堂项目.tolvane')
    // Saved first: if opening fails afterwards, the pupil has the file all the same.
    download(file, file.name)
    toast('已开始下载课堂项目')
    leavePanel()
    await openFetched(file)
  } catch (error) {
    toast(reason(error), 3600, true)
  } finally {
    setWorking(button, false)
  }
}

export function startSpace(leavePanel: () => void) {
  $('clsMySend').addEventListener('submit', (event) => {
    // Without this the browser would send the form itself and load the page anew.
    event.preventDefault()
    handIn()
  })
  $('clsMyProj').addEventListener('click', () => takeProject(leavePanel))
}
