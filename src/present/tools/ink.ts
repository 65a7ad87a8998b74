import { on } from '../../core/joints/announce'
import { $ } from '../../core/markup/element'
import { lessonApply } from '../../lesson/deck/pages'
import { pageScale } from '../../lesson/records/page-scale'
import { LESSON, type Page, slideOf } from '../../lesson/records/state'
import { type PassingStep, recordPassing } from '../../mapview/undo/history'
import { pixelRatio, sizeSurface } from '../../mapview/view/frame'

export interface Stroke {
  color: string
  /** In page pixels, so that it lies where it was on a screen of another size. */
  points: [x: number, y: number][]
}

/** How wide a stroke is, in page pixels. */
const WIDTH = 3.2

/** What was written on each page in this class. */
let ink = new WeakMap<Page, Stroke[]>()

/** No page inside a page is open in class. */
const strokes = () => {
  const page = slideOf()
  return (page && ink.get(page)) ?? []
}

const surface = () => $<HTMLCanvasElement>('teachInk')

/** Draws a stroke from one of its points on: a longer one only has its new end drawn. */
function draw({ color, points }: Stroke, from = 0) {
  const pen = surface().getContext('2d')!
  const scale = pageScale() * pixelRatio()
  pen.setTransform(scale, 0, 0, scale, 0, 0)
  Object.assign(pen, { strokeStyle: color, lineWidth: WIDTH, lineCap: 'round', lineJoin: 'round' })
  pen.beginPath()
  // Without any length not even a dot would be drawn.
  pen.moveTo(points[from][0] - 0.01, points[from][1])
  for (const point of points.slice(from)) pen.lineTo(...point)
  pen.stroke()
}

/** Draws the ink of the page shown. */
function drawInk() {
  surface().width = 0
  if (strokes().length) fitSurface()
  for (const stroke of strokes()) draw(stroke)
}

function fitSurface() {
  const { clientWidth, clientHeight } = $('pageWrap')
  sizeSurface(surface(), clientWidth, clientHeight)
}

/** Puts back what was written on a page, and shows it. */
const stepTo = (page: Page, before: Stroke[]): PassingStep => ({
  goBack() {
    if (slideOf() !== page) lessonApply(LESSON.slides.indexOf(page))
    const wayBack = stepTo(page, strokes())
    ink.set(page, before)
    drawInk()
    return wayBack
  },
})

/** Writes these strokes on the page shown, in place of those before. */
function rewrite(now: Stroke[]) {
  const page = slideOf()
  if (!page) return
  recordPassing(stepTo(page, strokes()))
  ink.set(page, now)
}

/** Begins a stroke on the page shown. */
export function beginStroke(stroke: Stroke) {
  rewrite([...strokes(), stroke])
  fitSurface()
  draw(stroke)
}

export function extendStroke(stroke: Stroke, points: Stroke['points']) {
  const end = stroke.points.length - 1
  stroke.points.push(...points)
  draw(stroke, end)
}

/** Wipes the ink of the page shown. */
export function wipeInk() {
  if (strokes().length) rewrite([])
  drawInk()
}

/** Ink lasts as long as the class. */
export function startInk() {
  on('mode', () => {
    if (LESSON.mode !== 'teach') ink = new WeakMap()
    drawInk()
  })
  for (const fact of ['page', 'frame size'] as const) on(fact, drawInk)
}
