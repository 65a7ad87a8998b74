import { editName } from '../../core/input/edit-name'
import { holdsCtrl, isField, type KeyHandler } from '../../core/input/input'
import { operation } from '../../core/joints/operation'
import { $, arrange } from '../../core/markup/element'
import { S } from '../../core/state/state'
import { lessonStartTeach } from '../deck/modes'
import { addSlide, lessonApply, lessonGo, toggleSlideBg } from '../deck/pages'
import { addAfter, deleteSlide, openSlideMenu, renameSlide } from '../deck/slide-actions'
import { isPageView } from '../page/page-state'
import { LESSON, slideOf } from '../records/state'
import { slideCard } from './slide-cards'
import { bindSlideDrag } from './slide-drag'

/** The card that was last brought into view, and its place: the teacher may have scrolled on since. */
let seen = ''

/** Brings the current card into view when it is another one. Lists that are hidden can't scroll. */
function showCurrent() {
  const list = $('spList')
  const here = `${slideOf()?.id} ${LESSON.cur}`
  if (here === seen || !list.clientHeight) return
  list.children[LESSON.cur]?.scrollIntoView({ block: 'nearest' })
  seen = here
}

/** Calls `showCurrent` after the page is laid out: to ask for a place before that takes longer than a page turn. */
let layout: ResizeObserver | undefined

function showWhenLaidOut() {
  const list = $('spList')
  layout?.unobserve(list)
  layout?.observe(list)
}

/** Draws each card as its page is now. */
export const drawCards = operation(() => {
  const list = $('spList')
  const hadFocus = list.contains(document.activeElement)
  const cards = LESSON.slides.map(slideCard)
  arrange(
    list,
    cards.map(({ item }) => item),
  )
  const current = cards[LESSON.cur]
  if (hadFocus && !list.querySelector('input')) current?.picture.focus({ preventScroll: true })
  showWhenLaidOut()
})

/** The wrapper by which the cards follow the deck. */
export function thenCards(below: () => void) {
  return () => {
    below()
    drawCards()
  }
}

/** Lets the teacher type another title in the place of the old one. */
function renameInList(index: number) {
  const page = LESSON.slides[index]
  if (!page) return
  const { title } = slideCard(page, index)
  const keep = (text: string) => renameSlide(LESSON.slides.indexOf(page), text)
  editName(title, { owner: page, key: 'title', label: '页面标题', keep })
}

const indexOf = (target: EventTarget | null) =>
  Number((target as Element).closest<HTMLElement>('.sp2-card')?.dataset.i ?? -1)

/** Turns to a page, also to the current one where its map isn't seen as the page has it. */
function show(index: number) {
  if (index !== LESSON.cur || !isPageView(S.shown)) lessonApply(index)
}

const presses: Record<string, (index: number) => void> = {
  show,
  rename: renameInList,
  background: (index) => toggleSlideBg(LESSON.slides[index]),
  play: lessonStartTeach,
  add: addAfter,
}

function onClick({ target }: MouseEvent) {
  const index = indexOf(target)
  if (index < 0 || isField(target)) return
  const act = (target as Element).closest<HTMLElement>('[data-slide]')?.dataset.slide
  presses[act ?? 'show'](index)
}

function onMenu(event: MouseEvent) {
  const index = indexOf(event.target)
  if (index < 0 || isField(event.target)) return
  event.preventDefault()
  show(index)
  openSlideMenu({ x: event.clientX, y: event.clientY }, () => renameInList(index))
}

const keys: Record<string, () => void> = {
  ArrowUp: () => lessonGo(-1),
  ArrowDown: () => lessonGo(1),
  Home: () => lessonGo(-LESSON.cur),
  End: () => lessonGo(LESSON.slides.length),
  Delete: () => deleteSlide(LESSON.cur),
  F2: () => renameInList(LESSON.cur),
}

/** What the keys do while the focus is on a card. */
export const slideKeys: KeyHandler = {
  key(event) {
    const run = keys[event.key]
    const isPlain = !holdsCtrl(event) && !event.altKey && !event.shiftKey
    if (!run || !isPlain || !$('spList').contains(event.target as Node)) return false
    // A key that is held deletes one page.
    if (!event.repeat || event.key !== 'Delete') run()
    return true
  },
}

export function startSlideList() {
  const list = $('spList')
  list.addEventListener('click', onClick)
  list.addEventListener('contextmenu', onMenu)
  bindSlideDrag(list)
  // It also hears when the list comes back, as after a class.
  layout = new ResizeObserver(showCurrent)
  showWhenLaidOut()
  $('spAdd').addEventListener('click', () => addSlide())
}
