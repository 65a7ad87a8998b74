import { announce, on } from '../core/joints/announce'
import { $ } from '../core/markup/element'
import { LESSON } from '../lesson/records/state'

/** Room around the page at 100 %, on each side, in px; on a narrow stage a share of its width. */
const MARGIN = 30
const MARGIN_SHARE = 1 / 40
/** Narrower than this the frame keeps the size it has. */
const SMALLEST = 120

let zoom = 1

/** The largest 16:9 page that fits a stage with a margin, times the page zoom, in px. */
export function pageSize(
  stageWidth: number,
  stageHeight: number,
  scale: number,
  margin = Math.min(MARGIN, stageWidth * MARGIN_SHARE),
) {
  const room = { w: stageWidth - 2 * margin, h: stageHeight - 2 * margin }
  const w = Math.min(room.w, Math.ceil((room.h * 16) / 9)) * scale
  return { w: Math.round(w), h: Math.round((w * 9) / 16) }
}

/**
 * Gives the page frame the size that the stage and the page zoom leave it; in class all there is above the
 * desk's edge.
 */
function sizePage() {
  const { offsetWidth, offsetHeight } = $('stage')
  const page = $('pageWrap')
  const isInClass = LESSON.mode === 'teach'
  const edge = Number.parseFloat(getComputedStyle($('desk')).paddingBottom)
  const { w, h } = isInClass
    ? pageSize(offsetWidth, offsetHeight - edge, 1, 0)
    : pageSize(offsetWidth, offsetHeight, zoom)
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

/** On a sharper screen the window keeps its size, but its drawings need more pixels. */
function watchPixels() {
  const sharpness = matchMedia(`(resolution: ${devicePixelRatio}dppx)`)
  const change = () => {
    announce('frame size')
    watchPixels()
  }
  sharpness.addEventListener('change', change, { once: true })
}

export function startPageFrame() {
  const room = new ResizeObserver(sizePage)
  for (const box of [$('stage'), $('desk')]) room.observe(box)
  on('mode', sizePage)
  sizePage()
  watchPixels()
}
