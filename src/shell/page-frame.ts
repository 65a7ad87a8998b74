import { announce } from '../core/announce'
import { $ } from '../core/element'

/** Room around the page at 100 %, on each side, in px. */
const MARGIN = 30
/** Narrower than this the frame keeps the size it has. */
const SMALLEST = 120

let zoom = 1

/** The largest 16:9 page that fits a stage, times the page zoom, in px. */
export function pageSize(stageWidth: number, stageHeight: number, scale: number) {
  const room = { w: stageWidth - 2 * MARGIN, h: stageHeight - 2 * MARGIN }
  const w = Math.min(room.w, (room.h * 16) / 9) * scale
  return { w: Math.round(w), h: Math.round((w * 9) / 16) }
}

/** Gives the page frame the size that the stage and the page zoom leave it. */
export function sizePage() {
  const stage = $('stage')
  const page = $('pageWrap')
  const { w, h } = pageSize(stage.offsetWidth, stage.offsetHeight, zoom)
  if (w <= SMALLEST || (page.offsetWidth === w && page.offsetHeight === h)) return
  page.style.width = `${w}px`
  page.style.height = `${h}px`
  announce('frame size')
}

export function pageZoom(): number {
  return zoom
}

/** Scales the page frame and shows its middle. The map follows by its own rule for a changed frame. */
export function scalePage(scale: number) {
  zoom = scale
  sizePage()
  const desk = $('desk')
  desk.scrollTo(
    (desk.scrollWidth - desk.clientWidth) / 2,
    (desk.scrollHeight - desk.clientHeight) / 2,
  )
}

export function startPageFrame() {
  new ResizeObserver(sizePage).observe($('stage'))
  sizePage()
}
