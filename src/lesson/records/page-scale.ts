import { $ } from '../../core/markup/element'

/**
 * Objects are laid out on a page of this size and drawn to the scale of the frame, so that a page
 * looks the same in the editor, in class, in pictures and in print. One pixel of the page is one
 * point of a sheet of 33.867 × 19.05 cm.
 */
export const PAGE_W = 960
export const PAGE_H = 540

/** Width and height of every page in page pixels. */
export function canvasWH(): [W: number, H: number] {
  return [PAGE_W, PAGE_H]
}

/** Screen pixels that a page pixel takes. Lengths in screen pixels divide by it: grab zones, guides. */
export function pageScale(): number {
  const page = $('pageWrap')
  // The width that it was given: what it has would make the browser lay out the window first.
  return (Number.parseFloat(page.style.width) || page.clientWidth) / PAGE_W || 1
}

/** A point of the window (`clientX`, `clientY`) in page pixels. */
export function screenToPage(x: number, y: number): [x: number, y: number] {
  const { left, top } = $('pageWrap').getBoundingClientRect()
  const scale = pageScale()
  return [(x - left) / scale, (y - top) / scale]
}

/** A point of the page in pixels of the window, for whatever floats over the page. */
export function pageToScreen(x: number, y: number): [x: number, y: number] {
  const { left, top } = $('pageWrap').getBoundingClientRect()
  const scale = pageScale()
  return [left + x * scale, top + y * scale]
}
