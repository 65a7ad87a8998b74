/*
 * Lists the pages of the lesson with their texts, and leads from an entry to its page or object. A
 * function wrapped by thenOutline brings the list up to date after each call. The blocks are
 * rebuilt only when the data behind them has changed, while the mark of the current page is set
 * either way.
 */
import { editName } from '../../core/input/edit-name'
import { $, clearEl, h } from '../../core/markup/element'
import { lessonApply } from '../../lesson/deck/pages'
import { renameSlide } from '../../lesson/deck/slide-actions'
import { selectObjects } from '../../lesson/page/selection'
import { slideBgOf } from '../../lesson/records/backgrounds'
import { LESSON, type Page, slideObjects } from '../../lesson/records/state'

/** What the outline tells of a page. */
interface Item {
  title: string
  tag: string
  lines: { id: string; text: string }[]
}

const LONGEST = 26

/**
 * White space is joined before the length is measured, and texts left empty drop out. One of 26
 * characters stays whole; one of 27 keeps 26 and gains an ellipsis.
 */
function linesOf({ deco }: Page): Item['lines'] {
  const texts = deco.flatMap((object) => (object.type === 'text' ? [object] : []))
  const lines = texts.map(({ id, text = '' }) => ({ id, text: text.replace(/\s+/g, ' ').trim() }))
  return lines
    .filter(({ text }) => text)
    .map(({ id, text }) => ({
      id,
      text: text.length > LONGEST ? `${text.slice(0, LONGEST)}…` : text,
    }))
}

/**
 * The first match wins, so a hidden model page is told as hidden.
 */
function tagOf(page: Page): string {
  if (page.hidden) return '隐藏'
  if (page.type === 'model') return '模型'
  return slideBgOf(page) === 'blank' ? '白页' : '地图'
}

const itemOf = (page: Page): Item => ({
  title: page.title,
  tag: tagOf(page),
  lines: linesOf(page),
})

function goTo(index: number, id?: string) {
  if (index !== LESSON.cur || LESSON.sub) lessonApply(index)
  // Looks among the objects of the open page, so the page has to be turned first.
  if (id) selectObjects(slideObjects().filter((object) => object.id === id))
}

function rename(title: HTMLElement, index: number) {
  const owner = LESSON.slides[index]
  const keep = (text: string) => renameSlide(index, text)
  editName(title, { owner, key: 'title', label: '页面标题', keep })
}

function blockOf({ title, tag, lines }: Item, index: number): HTMLElement {
  const ondblclick = () => rename(name, index)
  // Its clicks bubble to the head around it, so pressing the title also opens the page.
  const name = h('button', { type: 'button', title: '双击改标题', ondblclick }, title)
  const head = h(
    'div',
    { class: 'outline-page', onclick: () => goTo(index) },
    h('span', { class: 'outline-no' }, index + 1),
    name,
    h('small', {}, tag),
  )
  const texts = lines.map(({ id, text }) =>
    h('button', { type: 'button', class: 'outline-text', onclick: () => goTo(index, id) }, text),
  )
  return h('li', {}, head, ...texts)
}

/** What the list was made from. */
let shown = ''

function showOutline() {
  const list = $('outlineList')
  // A title that is being typed stands there in its place.
  if (list.querySelector('input')) return
  const items = LESSON.slides.map(itemOf)
  const now = JSON.stringify(items)
  // Rebuilding replaces every button and loses the focus on it, which a mere change of page should
  // not cost.
  if (now !== shown) {
    shown = now
    clearEl(list)
    list.append(...items.map(blockOf))
    $('outlineEmpty').hidden = items.length > 0
  }
  for (const [index, block] of [...list.children].entries()) {
    block.classList.toggle('on', index === LESSON.cur)
  }
}

/** The wrapper by which the outline follows pages and texts. */
export const thenOutline = (below: () => void) => () => {
  below()
  showOutline()
}
