import { $, setText } from '../../core/markup/element'
import { readDataUrl } from '../../core/markup/pictures'
import { askNamed } from '../../core/outside/server'
import { notDone } from '../../core/outside/server-answers'
import { reason, toast } from '../../core/windows/messages'
import { onFilesChosen } from '../../core/work/files'
import { WF_PRESETS } from '../../tutor/workflow/workflows'
import { makeOnce } from '../panels/make-once'
import { whenUserLeaves } from '../panels/owner'
import { changeLesson, type LessonPlace } from './change-lesson'
import { changed, known, setKnown } from './known'
import { isOpen, type Lesson } from './records'
import { act, askLessons } from './refresh'

/** Megabytes that a course project may have. */
const MOST_MB = 100
const MB = 1024 * 1024

/** Number of the class for which the form is open. */
let openFor: number | undefined
/** The project that pupils shall begin with. */
let chosen: File | undefined
/** A project that didn't reach its lesson. */
let lost: { place: LessonPlace; file: File; why: string } | undefined

export const isLessonFormOpen = () => openFor !== undefined && openFor === known.open?.id
/** Why a lesson has no project; empty when it has one, or none was meant for it. */
export const projectLoss = ({ id, project_file }: Partial<Lesson> = {}) =>
  lost?.place.lesson === id && lost?.why && !project_file
    ? notDone('课堂项目', '没有传上去', lost.why)
    : ''

const field = (id: string) => $<HTMLInputElement>(id)

function choose(file?: File) {
  chosen = file
  const size = file && `（${(file.size / MB).toFixed(1)}MB）`
  setText($('clsLsnProjName'), file ? file.name + size : '未选择')
}

function showForm(ofClass?: number) {
  openFor = ofClass
  choose()
  setKnown({ problem: '' })
}

export function openLessonForm() {
  showForm(known.open?.id)
  $('clsLsn').scrollIntoView()
  field('clsLsnTitle').focus()
}

export function closeLessonForm() {
  if (openFor !== undefined) showForm()
}

function take(file: File) {
  if (file.size > MOST_MB * MB) return toast(`文件太大（上限 ${MOST_MB}MB）`, 3000, true)
  choose(file)
  toast('课堂项目已选好，开课后学生就能下载')
}

/** Tries again to give a lesson its project. */
export async function sendProject(): Promise<boolean> {
  if (!lost) return false
  const { place, file } = lost
  try {
    const body = { name: file.name, payload: await readDataUrl(file) }
    await changeLesson(place, '/project', { body }, (now) => !!now?.project_file)
    lost = undefined
    return true
  } catch (error) {
    lost = { place, file, why: reason(error) }
    return false
  }
}

function emptyForm() {
  for (const id of ['clsLsnTitle', 'clsLsnObj', 'clsLsnTask', 'clsLsnWf']) field(id).value = ''
}

/** Starts the lesson. It goes on without its project when that can't be sent. */
export const createLesson = () =>
  act(async () => {
    const { open } = known
    if (!open) return
    const [title, objectives, task, wf_preset] = [
      'clsLsnTitle',
      'clsLsnObj',
      'clsLsnTask',
      'clsLsnWf',
    ].map((id) => field(id).value.trim())
    if (!title) throw new Error('给这节课起个名字，例如「等高线的判读（第 1 课时）」')
    const body = { title, objectives, task, wf_preset }
    const path = `/classes/${open.id}/lessons`
    const lesson = await makeOnce({
      path,
      wish: body,
      make: async () => (await askNamed<{ lesson: Lesson }>(path, 'lesson', { body })).lesson,
      // One that arrived unheard and was ended since is not the one that is wanted now.
      list: async () => (await askLessons(open.id)).filter(isOpen),
    })
    const place = { lesson: lesson.id, ofClass: open.id }
    lost = chosen && { place, file: chosen, why: '' }
    emptyForm()
    showForm()
    const hasProject = await sendProject()
    if (lost) toast(`开课了，但${projectLoss(lesson)}。可以再传一次`, 6000, true)
    else toast(`开课了，学生那边已经能看到这一节${hasProject ? '（含课堂项目）' : ''}`, 3200)
  })

function forget() {
  openFor = undefined
  lost = undefined
  choose()
  emptyForm()
  changed()
}

export function startLessonForm() {
  for (const { id, name, lt } of WF_PRESETS) {
    $('clsLsnWf').append(new Option(lt ? `${name} —— ${lt}` : name, id))
  }
  $('clsLsnProj').addEventListener('click', () => $('clsLsnFile').click())
  onFilesChosen('clsLsnFile', ([file]) => take(file))
  $('clsLsnCancel').addEventListener('click', closeLessonForm)
  $('clsLsn').addEventListener('submit', (event) => {
    event.preventDefault()
    createLesson()
  })
  whenUserLeaves(forget)
}
