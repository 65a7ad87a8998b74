/*
 * Keeps the cards of the page list in step with the deck and turns clicks, the context menu and
 * keys on them into page actions. Whatever `thenCards` wraps runs first, then the cards are drawn
 * from `LESSON`. Clicks find their action in `data-slide` and their page in the `data-i` of the
 * card, whereas keys act on the current page. The menu works on the current page too, so a card is
 * shown before its menu opens.
 */
import './slide-list.css'
import { editName } from '../core/edit-name'
import { $ } from '../core/element'
import type { KeyLayer } from '../core/input'
import { addSlide, lessonApply, lessonGo, toggleSlideBg } from './pages'
import { addAfter, deleteSlide, openSlideMenu, playFrom, renameSlide } from './slide-actions'
import { slideCard } from './slide-cards'
import { bindSlideDrag } from './slide-drag'
import { LESSON } from './state'

/** The page whose card was last brought into view. */
let seen = -1

/** Puts the cards in order, as far as they aren't. */
function arrange(list: Element, items: Element[]) {
  // Foreign cards go first, so that positions can be compared below. From A B C to C A B only C is
  // then inserted again, and A and B stay untouched, since moving an element in the document costs
  // it the focus.
  for (const item of [...list.children]) if (!items.includes(item)) item.remove()
  items.forEach((item, index) => {
    if (list.children[index] !== item) list.insertBefore(item, list.children[index] ?? null)
  })
}

function drawCards() {
  const list = $('spList')
  // Has to be asked before `arrange`, which may take the focused card out of the document.
  const hadFocus = list.contains(document.activeElement)
  const cards = LESSON.slides.map(slideCard)
  arrange(
    list,
    cards.map(({ item }) => item),
  )
  const current = cards[LESSON.cur]
  // An input in the list is a title being typed, and it keeps the focus.
  if (hadFocus && !list.querySelector('input')) current?.picture.focus({ preventScroll: true })
  // Only another current page scrolls the list, so a mere redraw leaves it where the teacher
  // scrolled it.
  if (seen !== LESSON.cur) current?.item.scrollIntoView({ block: 'nearest' })
  seen = LESSON.cur
}

/** The layer by which the cards follow the deck. */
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
  // The index is looked up again when the text arrives, as pages may have moved meanwhile. For a
  // page that is gone it is -1, which `renameSlide` ignores.
  editName(title, page.title, '页面标题', (text) => renameSlide(LESSON.slides.indexOf(page), text))
}

const indexOf = (target: EventTarget | null) =>
  Number((target as Element).closest<HTMLElement>('.sp2-card')?.dataset.i ?? -1)

const presses: Record<string, (index: number) => void> = {
  show: (index) => index !== LESSON.cur && lessonApply(index),
  rename: renameInList,
  background: (index) => toggleSlideBg(LESSON.slides[index]),
  play: playFrom,
  add: addAfter,
}

function onClick({ target }: MouseEvent) {
  // The innermost `data-slide` counts, so a button inside a larger marked area does its own
  // action.
  const act = (target as Element).closest<HTMLElement>('[data-slide]')?.dataset.slide ?? ''
  presses[act]?.(indexOf(target))
}

function onMenu(event: MouseEvent) {
  const index = indexOf(event.target)
  // Beside the cards the browser's own menu stays.
  if (index < 0) return
  event.preventDefault()
  if (index !== LESSON.cur) lessonApply(index)
  // Child and page share an index because `arrange` keeps the cards in the order of the deck.
  const box = $('spList').children[index].getBoundingClientRect()
  // The menu key names no place.
  const isPointed = event.clientX || event.clientY
  const at = isPointed ? { x: event.clientX, y: event.clientY } : { x: box.left + 30, y: box.top }
  openSlideMenu(at, () => renameInList(index))
}

const keys: Record<string, () => void> = {
  ArrowUp: () => lessonGo(-1),
  ArrowDown: () => lessonGo(1),
  Home: () => lessonGo(-LESSON.cur),
  // Steps past the end from wherever it starts, and so counts on `lessonGo` to stop at the last
  // page.
  End: () => lessonGo(LESSON.slides.length),
  Delete: () => deleteSlide(LESSON.cur),
  F2: () => renameInList(LESSON.cur),
}

/** What the keys do while the focus is on a card. */
export const slideKeys: KeyLayer = {
  name: 'slide list',
  key(event) {
    const run = keys[event.key]
    const isPlain = !event.ctrlKey && !event.metaKey && !event.altKey && !event.shiftKey
    if (!run || !isPlain || !$('spList').contains(event.target as Node)) return false
    run()
    return true
  },
}

export function startSlideList() {
  const list = $('spList')
  list.addEventListener('click', onClick)
  list.addEventListener('contextmenu', onMenu)
  bindSlideDrag(list)
  // Wrapped, so that the click event doesn't arrive as the first argument, which asks for a copy.
  $('spAdd').addEventListener('click', () => addSlide())
}
