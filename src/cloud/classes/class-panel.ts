import plusSvg from 'lucide-static/icons/user-plus.svg?raw'
import usersSvg from 'lucide-static/icons/users.svg?raw'
import { on } from '../../core/joints/announce'
import type { Command } from '../../core/joints/commands'
import { $, setText } from '../../core/markup/element'
import { isStudentEdition } from '../../core/outside/edition'
import { user } from '../../core/outside/server'
import { isPupil } from '../../core/outside/user'
import { suggestName } from '../../project/workspace/current'
import { openGate } from '../account/gate'
import { whenUserLeaves } from '../panels/owner'
import { makePanel, type Panel } from '../panels/panel'
import { createClass } from './class-actions'
import { renderDetail, startDetail } from './class-detail'
import { renderClassList } from './class-list'
import { leaveGrade, startGrade } from './grade'
import { known, leaveClass, setKnown } from './known'
import { closeLessonForm, startLessonForm } from './lesson-form'
import { startLessons } from './lessons'
import { startRandomPick } from './random-pick'
import { forgetClasses, isAsking, recallClasses, refresh } from './refresh'
import { startRoster } from './roster'
import { renderSpace, startSpace } from './space'
import { startStage } from './stage'
import { isTrimmed, startToday } from './today'
import { renderWall, startWall } from './wall'
import { leaveWall, startWorks, wall } from './works'

/** How often the panel asks for what it shows, in ms: within 10 seconds it is there. */
const EVERY = 8000

let panel: Panel

export const isClassPanelOpen = () => panel.isOpen()

function viewNow() {
  const hasNothing = !known.isHeard && (isPupil(user()) || !known.classes.length)
  if (hasNothing && !known.silence && known.view !== 'create') return 'wait'
  return isPupil(user()) ? 'space' : known.view
}

function subtitle(view: string): string {
  if (isPupil(user())) return '我的班级空间'
  if (view === 'wall') return wall.lesson?.title ?? '本班全部作品'
  return known.open?.name ?? '老师在这里建班、上课、看作品'
}

/** What changes something on the server can't be pressed while another change is under way. */
function renderBusy() {
  $('clsBusy').hidden = !known.isBusy
  const controls = '[data-class], [type=submit], .cls-settings input, #clsProjAgain'
  for (const control of panel.box.querySelectorAll<HTMLButtonElement>(controls)) {
    control.disabled = known.isBusy
  }
}

/** What the user wanted and wasn't done, and that the server doesn't answer: nothing is said twice. */
function renderProblems() {
  const { problem, silence } = known
  const lines = problem.includes(silence) ? [problem] : [problem, silence]
  const text = lines.filter(Boolean).join('\n')
  $('clsProblem').hidden = !text
  setText($('clsProblem'), text)
}

function render() {
  if (!panel.isOpen() || !user()) return
  const view = viewNow()
  for (const part of panel.box.querySelectorAll<HTMLElement>('[data-view]')) {
    part.hidden = !part.dataset.view!.split(' ').includes(view)
  }
  setText($('clsTitle'), view === 'wall' ? '作品墙' : '班级')
  setText($('clsSub'), subtitle(view))
  panel.box.classList.toggle('wide', view === 'wall')
  renderProblems()
  $('clsTabList').classList.toggle('on', view === 'list')
  $('clsTabCreate').classList.toggle('on', view === 'create')
  if (view === 'list') renderClassList()
  else if (view === 'detail' && known.open) renderDetail(known.open)
  else if (view === 'wall') renderWall()
  else if (view === 'space') renderSpace()
  renderBusy()
}

/** Opens the classes: those of the teacher, or the class of the pupil. */
export function openClasses(view?: 'create') {
  if (!user()) return openGate()
  leaveWall()
  closeLessonForm()
  if (view) leaveClass(view)
  else setKnown({ view: known.open ? 'detail' : 'list' })
  setKnown({ problem: '', silence: '' })
  recallClasses()
  panel.open(view && !isPupil(user()) ? $('clsName') : undefined)
  render()
  refresh()
}

export const closeClasses = () => panel.close()

export const classCommands: Command[] = [
  {
    act: 'clsCreate',
    label: '创建班级',
    title: '创建班级：得到班级号和 PIN 码，学生用它们登录',
    icon: plusSvg,
    run: () => openClasses('create'),
  },
  {
    act: 'clsManage',
    get label() {
      return isStudentEdition() ? '我的班级' : '管理班级'
    },
    title: '班级：老师建班、上课、看作品；学生进班级空间',
    icon: usersSvg,
    run: () => openClasses(),
  },
]

/** Pupils come and hand in while the teacher looks on; a lesson ends while workbenches are trimmed for it. */
function keepAsking() {
  setInterval(() => {
    const isWanted = user() && (panel.isOpen() || isTrimmed())
    if (isWanted && !document.hidden && !isAsking()) refresh()
  }, EVERY)
}

/** Makes the class that was typed in. */
export async function sendNewClass() {
  const [name, grade, subject] = ['clsName', 'clsGrade', 'clsSubject'].map((id) =>
    $<HTMLInputElement>(id).value.trim(),
  )
  if (await createClass({ name, grade, subject })) $<HTMLFormElement>('clsNew').reset()
}

function startNewClass() {
  const turnTo = (view: 'list' | 'create') => () => {
    setKnown({ problem: '' })
    leaveClass(view)
  }
  $('clsTabList').addEventListener('click', turnTo('list'))
  $('clsTabCreate').addEventListener('click', turnTo('create'))
  $('clsCancel').addEventListener('click', closeClasses)
  $('clsNew').addEventListener('submit', (event) => {
    event.preventDefault()
    sendNewClass()
  })
}

/** Nothing of the classes stays, not even in what is hidden. */
function forget() {
  forgetClasses()
  suggestName('')
  for (const draw of [renderClassList, renderWall, renderSpace]) draw()
  renderDetail({ id: 0, name: '', status: '' })
  for (const id of ['clsSub', 'clsProblem']) setText($(id), '')
}

export function startClasses() {
  panel = makePanel('clsPanel', { isPersonal: true, closed: leaveGrade })
  for (const start of [startNewClass, startDetail, startLessons, startLessonForm, startRoster])
    start()
  for (const start of [startRandomPick, startWorks, startWall, startGrade]) start()
  startStage(closeClasses)
  startToday()
  startSpace(closeClasses)
  whenUserLeaves(forget)
  on('classes', render)
  keepAsking()
}
