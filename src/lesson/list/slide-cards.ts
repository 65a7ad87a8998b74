import playSvg from 'lucide-static/icons/play.svg?raw'
import plusSvg from 'lucide-static/icons/plus.svg?raw'
import { h, mk, setAttr, setText } from '../../core/markup/element'
import { iconButton } from '../../core/markup/markup'
import { drawObject } from '../page/draw-objects'
import { MAP_GROUND } from '../pictures/page-picture'
import { slideBgOf } from '../records/backgrounds'
import type { PageObject } from '../records/objects'
import { PAGE_H, PAGE_W } from '../records/page-scale'
import { LESSON, type Page, slideOf } from '../records/state'

/** The card of a page. Its elements stay, so that focus and double presses outlive a change. */
interface SlideCard {
  item: HTMLLIElement
  /** Shows the page; it has the focus when the card has it. */
  picture: HTMLButtonElement
  number: HTMLElement
  title: HTMLButtonElement
  background: HTMLButtonElement
  /** What the picture in place was made from. */
  source?: string
}

const cards = new WeakMap<Page, SlideCard>()

/** A button that is reached by the pointer; the keyboard has the menu of the card. */
function cardButton(act: string, title: string, drawing?: string) {
  const properties = { 'data-slide': act, tabindex: -1 }
  if (drawing) return iconButton(title, drawing, properties)
  return h('button', { type: 'button', title, ...properties })
}

function makeCard(): SlideCard {
  const number = h('span', { class: 'sp2-no' })
  const picture = h('button', { type: 'button', class: 'sp2-thumb', 'data-slide': 'show' })
  const title = cardButton('rename', '点一下改名')
  const background = cardButton('background', '')
  const acts = h(
    'div',
    { class: 'sp2-hover' },
    cardButton('play', '从这一页开始放映', playSvg),
    cardButton('add', '在这一页后面新建一页', plusSvg),
  )
  title.className = 'sp2-ttx'
  background.className = 'sp2-sw roomy'
  setAttr(background, 'role', 'switch')
  const foot = h('div', { class: 'sp2-tt' }, title, background)
  const item = h('li', { class: 'sp2-card', draggable: 'true' }, number, picture, acts, foot)
  return { item, picture, number, title, background }
}

/** The objects of a page as a picture of their own. */
export function drawObjects({ deco }: Page): SVGSVGElement {
  const drawing = mk('svg', { viewBox: `0 0 ${PAGE_W} ${PAGE_H}` })
  for (const object of deco) {
    if (!object.hidden) drawObject(mk('g', {}, drawing), object, PAGE_W, PAGE_H)
  }
  return drawing
}

/** Photos with longer addresses, in characters, take their time. */
const LIGHT = 60_000

const isLight = (object: PageObject) => !('src' in object && (object.src ?? '').length > LIGHT)

/** A page that has no picture yet. The one that is being made has its photos, too. */
function drawPage(page: Page): SVGSVGElement {
  const drawing = drawObjects({ ...page, deco: page.deco.filter(isLight) })
  const fill = slideBgOf(page) === 'map' ? MAP_GROUND : '#fff'
  drawing.prepend(mk('rect', { width: PAGE_W, height: PAGE_H, fill }))
  return drawing
}

/** The objects of a page that isn't on the stage are only drawn again when there are others. */
function showPicture(card: SlideCard, page: Page) {
  const { deco, thumb } = page
  const source = thumb ?? [slideBgOf(page), ...deco.map(({ id }) => id)].join()
  if (source === card.source && (thumb || page !== slideOf())) return
  card.source = source
  const shown = card.picture.firstElementChild
  // The old picture stands until the new one can be drawn.
  if (thumb && shown instanceof HTMLImageElement) shown.src = thumb
  else {
    const made = thumb ? h('img', { src: thumb, alt: '', draggable: 'false' }) : drawPage(page)
    card.picture.replaceChildren(made)
  }
}

const MAP_TIP = '交互页面：这一页可以载入底图（点一下改成空白页面）'
const BLANK_TIP = '空白页面：只放文字、图片和页中页（点一下改成交互页面，可载入底图）'

/** The card of a page as the page is now. */
export function slideCard(page: Page, index: number): SlideCard {
  const card = cards.get(page) ?? makeCard()
  cards.set(page, card)
  const isCurrent = index === LESSON.cur
  const isMap = slideBgOf(page) === 'map'
  card.item.dataset.i = String(index)
  card.item.classList.toggle('on', isCurrent)
  setAttr(card.picture, 'aria-current', isCurrent ? 'page' : null)
  setAttr(card.picture, 'aria-label', `第 ${index + 1} 页：${page.title}`)
  setAttr(card.picture, 'tabindex', isCurrent ? 0 : -1)
  setText(card.number, String(index + 1))
  setText(card.title, page.title)
  setAttr(card.title, 'title', `${page.title} · 单击切换，点标题可改名`)
  card.background.classList.toggle('on', isMap)
  setAttr(card.background, 'aria-checked', String(isMap))
  setAttr(card.background, 'title', isMap ? MAP_TIP : BLANK_TIP)
  showPicture(card, page)
  return card
}
