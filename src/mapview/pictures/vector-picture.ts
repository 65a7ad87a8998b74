import { yieldFrame } from '../../core/basics/timing'
import { setAttr } from '../../core/markup/element'
import { part } from '../../core/state/easel'
import { stageSize } from '../view/view'

/**
 * Widens the lines that keep their width on screen, for a picture with more pixels than the screen.
 * Lines in units of the map grow with it by themselves. Answers how many there are.
 */
export function scaleStrokesForExport(root: Element, scale: number): number {
  let scaled = 0
  for (const line of root.querySelectorAll('[vector-effect][stroke-width]')) {
    const width = Number.parseFloat(line.getAttribute('stroke-width') ?? '')
    if (Number.isNaN(width)) continue
    line.setAttribute('stroke-width', String(width * scale))
    scaled++
  }
  return scaled
}

/**
 * The document of drawings that only serve pictures. It belongs to no window, so the browser loads none of
 * their photos: a large one holds the page up for longer than its picture takes.
 */
export const unseen = document.implementation.createHTMLDocument('')

/**
 * A vector layer as it is now, without what is out of sight and marks that only serve editing. The
 * layer of the contours brings the marks along that lie above it.
 */
export function copyVectors(layer: Element): Element {
  const copy = unseen.importNode(layer, true)
  if (layer === part('vecLayer')) {
    copy.append(...unseen.importNode(part('uiLayer'), true).childNodes)
  }
  for (const hidden of copy.querySelectorAll('[data-ui], [display="none"]')) hidden.remove()
  if (!copy.hasAttribute('viewBox')) setAttr(copy, 'viewBox', `0 0 ${stageSize().join(' ')}`)
  copy.removeAttribute('style')
  return copy
}

/** So many drawings are read at a time. The page can answer in between. */
const PART = 80

/** Letters of a path that take as long as a drawing of their own. */
const LONG_PATH = 2000

const weightOf = (drawing: Element) =>
  Math.max(1, (drawing.getAttribute('d')?.length ?? 0) / LONG_PATH)

/** Groups that may be drawn in parts: a page object and what is faded as a whole stay in one. */
function isDivisible(element: Element): boolean {
  return element.matches('g:not([data-obj])') && Number(element.getAttribute('opacity') ?? 1) === 1
}

/** Moves the first drawings into a copy of the groups around them. Answers that and what is left. */
function cutOff(from: Element, room: number): [part: Element, room: number] {
  const part = from.cloneNode(false) as Element
  for (const child of [...from.children]) {
    if (room <= 0) break
    if (child.localName === 'defs') part.append(child.cloneNode(true))
    else if (isDivisible(child)) {
      const [inner, left] = cutOff(child, room)
      part.append(inner)
      room = left
      if (!child.childElementCount) child.remove()
    } else {
      room -= weightOf(child)
      part.append(child)
    }
  }
  return [part, room]
}

async function toImage(drawing: Element): Promise<HTMLImageElement> {
  const text = new XMLSerializer().serializeToString(drawing)
  const picture = new Image()
  picture.src = `data:image/svg+xml;charset=utf-8,${encodeURIComponent(text)}`
  await picture.decode().catch((error) => {
    throw new Error('矢量层栅格化失败', { cause: error })
  })
  return picture
}

/**
 * Draws a copied vector layer over a whole picture, which has `scale` pixels for each unit of the
 * layer. The copy is used up.
 */
export async function drawVectors(pen: CanvasRenderingContext2D, copy: Element, scale: number) {
  setAttr(copy, 'width', pen.canvas.width)
  setAttr(copy, 'height', pen.canvas.height)
  scaleStrokesForExport(copy, scale)
  for (;;) {
    const [part, room] = cutOff(copy, PART)
    if (room === PART) return
    pen.drawImage(await toImage(part), 0, 0)
    await yieldFrame()
  }
}
