/*
 * Draws a teacher's wall of handed-in works with its filter buttons, ticks and review buttons. The
 * state lives in `wall`; renderWall reads it and draws the bar first, then the cards, while the
 * listeners only change that state through works.ts and don't redraw by themselves. Clicking a
 * card's picture leads to openStage, and its other buttons to the star and the grade form.
 * startWall attaches the listeners to elements that are already in the page.
 */
import starSvg from 'lucide-static/icons/star.svg?raw'
import { $, h, setAttr, setText } from '../../core/markup/element'
import { icon } from '../../core/markup/markup'
import { tolConfirm } from '../../core/windows/dialogs'
import { shortTime } from '../panels/times'
import { aroundGrade, isGraded, leaveGrade, type MarkedWork, toggleGrade, withDraft } from './grade'
import { known } from './known'
import { fillList } from './list'
import type { Work } from './records'
import { openStage } from './stage'
import { makeCover } from './work-cover'
import {
  choose,
  filterWorks,
  leaveWall,
  review,
  toggleStar,
  type WorkFilter,
  wall,
  worksBy,
} from './works'

const REVIEWS: Record<string, string> = {
  pending: '待审',
  approved: '已通过',
  rejected: '已退回',
}

/**
 * Without a review the badge still gets the class `pending`, but its words are `none`, as REVIEWS
 * has no entry for an empty string.
 */
export const reviewBadge = ({ review = '' }: Work, none: string) =>
  h('span', { class: `badge ${review || 'pending'}` }, REVIEWS[review] ?? none)

/**
 * The type is tested, not the truth, so a score of 0 still gets its badge; without a number the
 * result is `false`.
 */
export const scoreBadge = ({ score }: Work) =>
  typeof score === 'number' && h('span', { class: 'badge score' }, `${score} 分`)

function makeWork(work: MarkedWork): HTMLElement {
  const { id, owner_name, title, picked, comment, created_at, isUnsaved } = work
  // Reads `wall.works` on the click, and hands over the whole list rather than the filtered one;
  // openStage picks from it what can be paged through.
  const toStage = () => openStage(work, wall.works ?? [])
  const tick = h('input', {
    type: 'checkbox',
    'aria-label': `选中 ${title}`,
    onchange: () => choose([id], tick.checked),
  })
  const button = (label: string | Element, title: string, run: () => void, name = '') =>
    h('button', { type: 'button', class: `btn ${name}`, title, onclick: run }, label)
  const star = () => toggleStar(work)
  return h(
    'article',
    { 'data-work': id },
    makeCover(work, toStage),
    tick,
    picked && h('span', { class: 'badge starred' }, icon(starSvg), '上讲台'),
    h('b', {}, owner_name),
    h('span', {}, title),
    h('span', {}, shortTime(created_at)),
    h(
      'p',
      {},
      reviewBadge(work, '作品'),
      scoreBadge(work),
      isUnsaved && h('span', { class: 'badge unsaved', title: '点「评」再保存一次' }, '未保存'),
    ),
    h(
      'footer',
      {},
      button(icon(starSvg), '星标，准备上讲台', star, picked ? 'on' : ''),
      button('评', '打分 / 写评语（可选，学生能看到）', () => toggleGrade(work)),
      button('上讲台', '在大屏幕上放这份作品', toStage),
    ),
    comment && h('small', { title: comment }, comment),
  )
}

function renderBar() {
  const labels: Record<WorkFilter, string> = { all: '全部', pending: '待审', picked: '星标' }
  for (const button of $('clsFilters').querySelectorAll<HTMLElement>('button')) {
    const filter = button.dataset.filter as WorkFilter
    const { length } = worksBy(filter)
    setText(button, wall.works ? `${labels[filter]} ${length}` : labels[filter])
    // The pending filter hides when nothing waits, but stays while it is the current one, so that
    // the pressed button doesn't vanish.
    button.hidden = filter === 'pending' && !length && wall.filter !== 'pending'
    button.classList.toggle('on', filter === wall.filter)
    setAttr(button, 'aria-pressed', String(filter === wall.filter))
  }
  const [count, waiting] = [wall.chosen.size, worksBy('pending').length]
  const waits = waiting ? `还有 ${waiting} 份待审` : wall.works ? '没有待审的作品' : ''
  setText($('clsChosen'), count ? `已选 ${count} 份` : waits)
  for (const id of ['clsApprove', 'clsReject']) $<HTMLButtonElement>(id).disabled = !count
}

function emptyWords(): string {
  if (!wall.works) return known.silence ? '' : '正在读取…'
  if (wall.works.length) return '这个筛选下没有作品。'
  return '这节课还没有人交作品。\n学生做好图，在「班级」面板里点「把现在的作品交给老师」就出现在这里。'
}

export function renderWall() {
  setText($('clsWallTitle'), wall.lesson?.title ?? '本班全部作品')
  renderBar()
  const found = worksBy(wall.filter)
  // Filtering the whole list again keeps its order and leaves a work that is being graded in
  // place, even when it no longer fits the filter.
  const works = (wall.works ?? []).filter((work) => found.includes(work) || isGraded(work))
  $('clsNoWork').hidden = !!works.length
  setText($('clsNoWork'), emptyWords())
  aroundGrade(() => fillList($('clsWorks'), works.map(withDraft), makeWork))
  for (const card of $('clsWorks').children as unknown as HTMLElement[]) {
    // Dataset values are strings and the set holds numbers: without Number, "7" would never match
    // 7.
    const isChosen = wall.chosen.has(Number(card.dataset.work))
    card.classList.toggle('chosen', isChosen)
    card.querySelector<HTMLInputElement>('[type=checkbox]')!.checked = isChosen
  }
}

async function giveBack() {
  const question = `把这 ${wall.chosen.size} 份作品退回给学生？\n\n退回后只有学生自己和老师看得到。`
  if (await tolConfirm(question, '退回')) review('reject')
}

export function startWall() {
  $('clsWallBack').addEventListener('click', leaveWall)
  for (const button of $('clsFilters').querySelectorAll<HTMLElement>('button')) {
    button.addEventListener('click', () => {
      // renderWall shows a graded work whatever the filter, so grading is left before the filter
      // changes.
      leaveGrade()
      filterWorks(button.dataset.filter as WorkFilter)
    })
  }
  $('clsSelAll').addEventListener('click', () => {
    // Earlier ticks go first, so just the shown pending works end up chosen: with 5 shown and 2
    // pending, 2. With none pending, choose still announces the cleared set.
    wall.chosen.clear()
    const shown = worksBy(wall.filter).filter(({ review }) => review === 'pending')
    choose(shown.map(({ id }) => id))
  })
  $('clsSelNone').addEventListener('click', () => choose([...wall.chosen], false))
  $('clsApprove').addEventListener('click', () => review('approve'))
  $('clsReject').addEventListener('click', giveBack)
}
