import { mk } from '../../core/markup/element'
import { boxOf, type ObjectBox } from '../../lesson/page/object-box'
import { type DrawObject, OBJECT_FONT } from '../../lesson/records/objects'
import type { SubPage } from '../../lesson/records/state'
import { widthOf } from '../../mapview/screen/screen-marks'

/** Letters of the name, in page pixels. */
const LETTERS = 12

/** What is written on the frame. Names that older programs gave by themselves are shortened. */
export function labelOf(title = ''): string {
  const text = title.replace(/\s+/g, ' ').trim()
  if (!text.startsWith('页中页')) return text
  const number = /\d+$/.exec(text)?.[0]
  return number ? `图 ${number}` : ''
}

/** As much of a text as there is room for. */
function cut(text: string, room: number): string {
  if (widthOf(text, LETTERS) <= room) return text
  const letters = [...text]
  while (letters.length > 3 && widthOf(`${letters.join('')}…`, LETTERS) > room) letters.pop()
  return `${letters.join('')}…`
}

/** A name at the upper left of a window, as far as the window is large enough. */
export function drawLabel(group: SVGGElement, name: string, { x, y, w, h }: ObjectBox) {
  if (!name || w <= 64 || h <= 44) return
  const text = cut(name, w - 26)
  const width = widthOf(text, LETTERS) + 14
  const pill = { x: x + 6, y: y + 6, width, height: 20, rx: 4, fill: '#1a2432', opacity: 0.72 }
  mk('rect', pill, group)
  const font = { 'font-size': LETTERS, 'font-family': OBJECT_FONT, fill: '#fff' }
  mk('text', { ...font, x: x + 13, y: y + 20.3 }, group).textContent = text
}

/** Lines that can be seen on any map. */
export function drawBorder(group: SVGGElement, { x, y, w, h }: ObjectBox) {
  const line = (out: number, stroke: string, width: number) => {
    const place = { x: x - out, y: y - out, width: w + 2 * out, height: h + 2 * out }
    mk('rect', { ...place, fill: 'none', stroke, 'stroke-width': width }, group)
  }
  line(2, 'rgba(26,36,50,.28)', 3)
  line(0, '#fff', 3)
  line(0, 'rgba(26,36,50,.55)', 1)
}

/** Stands in the frame where no window can be: on the cards of pages that weren't shown yet. */
function drawCard(group: SVGGElement, { thumb }: SubPage, { x, y, w, h }: ObjectBox) {
  const card = mk('g', { class: 'instead-of-window', 'data-ui': 1 }, group)
  const place = { x, y, width: w, height: h }
  mk('rect', { ...place, fill: '#fff' }, card)
  if (thumb) mk('image', { ...place, href: thumb }, card)
}

/** The frame of a page inside the page. On the stage its window lies below, and shows through. */
export const drawFrame: DrawObject<SubPage> = (group, page, W, H) => {
  const box = boxOf(page, W, H)
  drawCard(group, page, box)
  drawBorder(group, box)
  drawLabel(group, labelOf(page.title), box)
}
