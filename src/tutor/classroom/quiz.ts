import { on } from '../../core/joints/announce'
import { redraw } from '../../core/joints/redraw'
import { $, h, mk, setText } from '../../core/markup/element'
import { S } from '../../core/state/state'
import { findRoom } from '../../core/windows/free-place'
import { type Area, elementsOnPage } from '../../core/windows/in-sight'
import { type MarkedDialog, markedDialog } from '../../core/windows/marked-dialog'
import { toast } from '../../core/windows/messages'
import { unplace } from '../../core/windows/movable'
import type { ScreenPainter } from '../../mapview/screen/screen-layer'
import { markText } from '../../mapview/screen/screen-marks'
import { demToScreen } from '../../mapview/view/view'
import { borrowFlatMap, returnFlatMap } from './flat-map'
import { type Question, quizGen } from './quiz-questions'

const quiz = { list: [] as Question[], idx: 0, score: 0, answered: false }

let dialog: MarkedDialog

const question = (): Question | undefined => quiz.list[quiz.idx]

/** Marks the place that is asked about. */
export const quizMark: ScreenPainter = {
  name: 'place of the quiz',
  ofStage: true,
  paint(group) {
    const at = question()?.at
    if (!at || !dialog.isOpen()) return
    const [cx, cy] = demToScreen(at.x, at.y)
    const mark = mk('g', { id: 'quizMark', 'data-ui': 1, fill: 'none', stroke: '#d92b2b' }, group)
    mk('circle', { cx, cy, r: 13, stroke: '#fff', 'stroke-width': 6 }, mark)
    mk('circle', { cx, cy, r: 13, 'stroke-width': 3 }, mark)
    mk('circle', { cx, cy, r: 1.5, 'stroke-width': 3 }, mark)
    markText(mark, cx + 18, cy - 8, '？', '#d92b2b', { size: 26, weight: 700, edge: 5 })
  },
}

/** Where the ring around the place is that is asked about, with the "？" beside it. */
export function questionPlace(): Area[] {
  const at = question()?.at
  if (!at || !dialog.isOpen()) return []
  const [x, y] = demToScreen(at.x, at.y)
  return [{ left: x - 17, right: x + 48, top: y - 34, bottom: y + 17 }]
}

/** The height of the card with a long explanation. */
const EXPLAINED = 'min(450px, 82vh)'
/** Its widths, in pixels: in a small window there may be no room for a wide one beside the place. */
const WIDTHS = [520, 430, 350, 280]

function hidesPlace(): boolean {
  const [card] = elementsOnPage(dialog.box)
  return questionPlace().some(
    ({ left, right, top, bottom }) =>
      left < card.right && right > card.left && top < card.bottom && bottom > card.top,
  )
}

/**
 * Keeps the whole card on the screen, and off the place that is asked about. A question has room for
 * its explanation below, so that the answer doesn't move the card. False when it hides the place.
 */
function findPlace(): boolean {
  const { box } = dialog
  box.style.minHeight = EXPLAINED
  findRoom(box, document.body)
  const isFree = !hidesPlace()
  box.style.minHeight = ''
  return isFree
}

/** Places the card for another question, as wide as that allows. */
function placeCard() {
  for (const width of WIDTHS) {
    dialog.box.style.setProperty('--card', `${width}px`)
    if (findPlace()) return
  }
}

function answer(picked: number) {
  const now = question()
  if (!now || quiz.answered) return
  quiz.answered = true
  const isRight = picked === now.ans
  if (isRight) quiz.score++
  for (const [at, option] of $('quizBody')
    .querySelectorAll<HTMLButtonElement>('button')
    .entries()) {
    option.disabled = true
    option.classList.toggle('right', at === now.ans)
    option.classList.toggle('wrong', at === picked && !isRight)
  }
  const verdict = isRight ? '答对了！' : `正确答案是 ${'ABCD'[now.ans]}.`
  const look = isRight ? 'good' : 'bad'
  $('quizBody').append(
    h('div', { id: 'quizExp', role: 'status' }, h('b', { class: look }, verdict), h('br'), now.exp),
  )
  writeCount()
  $('quizNext').hidden = false
  placeCard()
  $('quizNext').focus()
}

function writeCount() {
  const place = `第 ${quiz.idx + 1} / ${quiz.list.length} 题　`
  setText($('quizCount'), `${question() ? place : ''}得分 ${quiz.score}`)
}

function paintQuestion({ q, opts }: Question) {
  const options = opts.map((text, at) =>
    h(
      'button',
      { type: 'button', class: 'quiz-opt', 'data-qi': at, onclick: () => answer(at) },
      `${'ABCD'[at]}. ${text}`,
    ),
  )
  $('quizBody').replaceChildren(h('p', {}, q), ...options)
  $('quizNext').hidden = true
  setText($('quizNext'), quiz.list[quiz.idx + 1] ? '下一题' : '查看成绩')
}

const GRADES: [least: number, look: string, words: string][] = [
  [80, 'good', '太棒了！等高线判读很扎实。'],
  [60, 'fair', '不错！再练几题就更稳了。'],
  [0, 'bad', '继续加油！多看图、多练习。'],
]

function paintResult() {
  const { score, list } = quiz
  const percentage = Math.round((100 * score) / list.length)
  const [, look, words] = GRADES.find(([least]) => percentage >= least)!
  $('quizBody').replaceChildren(
    h('div', { id: 'quizScore', class: look }, `${percentage}分`),
    h('p', {}, `答对 ${score} / ${list.length} 题`),
    h('p', {}, words),
  )
  setText($('quizNext'), '再来一轮')
}

function paint() {
  const now = question()
  $('quizBody').classList.toggle('done', !now)
  if (now) paintQuestion(now)
  else paintResult()
  writeCount()
  redraw()
  placeCard()
}

function next() {
  if (!question()) return tolQuizStart()
  if (!quiz.answered) return
  quiz.idx++
  quiz.answered = false
  paint()
}

/** Begins a quiz about the map on the screen. */
export function tolQuizStart() {
  if (!S.work?.data) return toast('先载入 DEM 数据再出题', 2600)
  borrowFlatMap('quiz')
  const list = quizGen()
  if (!list.length) return returnFlatMap('quiz')
  Object.assign(quiz, { list, idx: 0, score: 0, answered: false })
  // Windows that were open the last time may be closed now.
  if (!dialog.isOpen()) unplace(dialog.box)
  dialog.open()
  paint()
}

/** Without it the map has no mark. */
function closed() {
  redraw()
  returnFlatMap('quiz')
}

export function startQuiz() {
  $('quizNext').addEventListener('click', next)
  dialog = markedDialog('quizCard', { closeButton: 'quizClose', confirm: next, closed })
  on('pupil gone', dialog.close)
}
