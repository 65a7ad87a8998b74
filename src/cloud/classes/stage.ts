import { $, setText } from '../../core/markup/element'
import { showToClass } from '../../core/state/audience'
import { dropMessages, reason, toast } from '../../core/windows/messages'
import { setWorking } from '../panels/forms'
import { makePanel, type Panel } from '../panels/panel'
import { loadWork } from '../platform/class-work'
import type { Work } from './records'
import { fillCover } from './work-cover'

/** The works that the teacher or the pupil pages through, and the one on the big screen. */
export const stage: { works: Work[]; at: number } = { works: [], at: -1 }

let panel: Panel
let endShow = () => {}
/** Runs when a work was opened in the workbench. */
let loaded: () => void

/** The works with a project; of starred ones only those, when the one that was pressed has a star. */
function queueFor({ id }: Work, works: Work[]): Work[] {
  const whole = works.filter(({ has_file }) => has_file)
  const starred = whole.filter(({ picked }) => picked)
  return starred.some((work) => work.id === id) ? starred : whole
}

function render() {
  const { works, at } = stage
  const work = works[at]
  setText($('clsStageWho'), work.owner_name ?? '')
  setText($('clsStageTitle'), work.title)
  setText($('clsStageAt'), `${at + 1} / ${works.length}`)
  fillCover($('clsStageView'), work, '这张作品没有截图')
  const [previous, next] = ['clsStagePrev', 'clsStageNext'].map((id) => $<HTMLButtonElement>(id))
  previous.hidden = next.hidden = works.length < 2
  previous.disabled = at === 0
  next.disabled = at === works.length - 1
}

/** Shows a work to the class; the others can be paged through. */
export function openStage(work: Work, others: Work[]) {
  const works = queueFor(work, others)
  const at = works.findIndex(({ id }) => id === work.id)
  if (at < 0) return toast('这份作品没有附带项目文件', 2600, true)
  Object.assign(stage, { works, at })
  if (!panel.isOpen()) endShow = showToClass()
  dropMessages()
  panel.open()
  render()
}

export function stepStage(steps: number) {
  const at = stage.at + steps
  if (!stage.works[at]) return
  stage.at = at
  render()
  // A button that can't be pressed any more would take the keys along.
  panel.box.focus()
}

export const closeStage = () => panel.close()

async function load() {
  const { id, title, owner_name } = stage.works[stage.at]
  const button = $<HTMLButtonElement>('clsStageLoad')
  setWorking(button, true)
  try {
    if (await loadWork(id, title || '这份作品', owner_name)) {
      panel.close()
      loaded()
      toast(`已载入「${title}」到工作台`, 3000)
    }
  } catch (error) {
    toast(reason(error), 3200, true)
  }
  setWorking(button, false)
}

const STEPS: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1 }

export function startStage(whenLoaded: () => void) {
  loaded = whenLoaded
  const closed = () => {
    Object.assign(stage, { works: [], at: -1 })
    for (const id of ['clsStageWho', 'clsStageTitle']) setText($(id), '')
    $('clsStageView').querySelector('img')!.removeAttribute('src')
    endShow()
  }
  panel = makePanel('clsStage', { isPersonal: true, closed })
  $('clsStagePrev').addEventListener('click', () => stepStage(-1))
  $('clsStageNext').addEventListener('click', () => stepStage(1))
  $('clsStageClose').addEventListener('click', panel.close)
  $('clsStageLoad').addEventListener('click', load)
  panel.box.addEventListener('keydown', (event) => {
    if (!STEPS[event.key]) return
    event.preventDefault()
    stepStage(STEPS[event.key])
  })
}
