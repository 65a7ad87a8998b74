import { clamp } from '../core/basics/numbers'
import { $, clearEl, mk } from '../core/markup/element'
import { isInEditor } from '../lesson/page/draw-objects'
import { boxOf, CORNERS, cornerSides, type ObjectBox } from '../lesson/page/object-box'
import { lessonSel, selectedObjects } from '../lesson/page/selection'
import { kindOf, type PageObject } from '../lesson/records/objects'
import { PAGE_H, PAGE_W, pageScale } from '../lesson/records/page-scale'
import { LESSON, slideObjects } from '../lesson/records/state'

type Place = Pick<ObjectBox, 'x' | 'y' | 'w' | 'h'>

/** The lines of the page that a moved object has snapped to, in page pixels. */
let guides: { across?: number; down?: number } = {}

/** The lines that the next drawing shows: one at so much from the left, one from the top. */
export function setGuides(across?: number, down?: number) {
  guides = { across, down }
}

/** The rectangle that is being drawn to select what it touches, in page pixels. */
let marquee: Place | undefined

export function setMarquee(place?: Place) {
  marquee = place
}

/** Side of the square at a corner, in screen pixels. */
const GRIP = 8

/** Draws the frame of a selected object, and the corners of the one that leads. */
function drawObjectMarks(group: SVGGElement, object: PageObject, scale: number) {
  const { x, y, w, h, turn } = boxOf(object)
  const [cx, cy] = [(x + w / 2 - PAGE_W / 2) * scale, (y + h / 2 - PAGE_H / 2) * scale]
  const [width, height] = [w * scale, h * scale]
  const frame = mk('g', { transform: `translate(${cx} ${cy}) rotate(${turn})` }, group)
  const name = object === lessonSel() ? 'deco-frame' : 'deco-frame other'
  mk('rect', { class: name, x: -width / 2, y: -height / 2, width, height }, frame)
  kindOf(object)?.marks?.(object, frame, scale)
  for (const corner of object.locked || object !== lessonSel() ? [] : CORNERS) {
    const [across, down] = cornerSides(corner)
    const place = { x: (across * width - GRIP) / 2, y: (down * height - GRIP) / 2 }
    mk('rect', { class: 'deco-grip', ...place, width: GRIP, height: GRIP, rx: 1.5 }, frame)
  }
}

function drawGuides(group: SVGGElement, scale: number) {
  const [right, bottom] = [(PAGE_W / 2) * scale, (PAGE_H / 2) * scale]
  const { across, down } = guides
  if (across !== undefined) {
    const x = across * scale - right
    mk('line', { class: 'deco-guide', x1: x, x2: x, y1: -bottom, y2: bottom }, group)
  }
  if (down !== undefined) {
    const y = down * scale - bottom
    mk('line', { class: 'deco-guide', x1: -right, x2: right, y1: y, y2: y }, group)
  }
}

function drawMarquee(group: SVGGElement, { x, y, w, h }: Place, scale: number) {
  const place = { x: (x - PAGE_W / 2) * scale, y: (y - PAGE_H / 2) * scale }
  mk('rect', { class: 'deco-marquee', ...place, width: w * scale, height: h * scale }, group)
}

/** Side of the badge that tells of a link, in screen pixels. */
const BADGE = 15

/** Two rings of a chain in the upper right corner. */
function drawLinkBadge(group: SVGGElement, object: PageObject, scale: number) {
  const { x, y, w } = boxOf(object)
  const side = (value: number, most: number) => clamp(value, 2 / scale, most - (BADGE + 3) / scale)
  const left = (side(x + w - (BADGE + 2) / scale, PAGE_W) - PAGE_W / 2) * scale
  const top = (side(y + 2 / scale, PAGE_H) - PAGE_H / 2) * scale
  const badge = mk('g', { class: 'deco-link', transform: `translate(${left} ${top})` }, group)
  mk('rect', { width: BADGE, height: BADGE, rx: 4 }, badge)
  for (const way of [-2.3, 2.3]) {
    mk('circle', { cx: BADGE / 2 + way, cy: BADGE / 2 - way, r: 2.4 }, badge)
  }
}

function drawMarks() {
  const layer = $('decoMarks') as unknown as SVGSVGElement
  clearEl(layer)
  if (LESSON.mode !== 'prep') return
  const group = mk('g', {}, layer)
  const scale = pageScale()
  drawGuides(group, scale)
  for (const object of slideObjects()) {
    if (object.link && !object.hidden) drawLinkBadge(group, object, scale)
  }
  // An open editor has a frame of its own.
  for (const object of selectedObjects()) {
    if (!isInEditor(object)) drawObjectMarks(group, object, scale)
  }
  if (marquee) drawMarquee(group, marquee, scale)
}

/** The layer that draws what only editing needs, above the page and in screen pixels. */
export const thenMarks = (below: () => void) => () => {
  below()
  drawMarks()
}
