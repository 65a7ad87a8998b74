/*
 * Measures how long one more point of a stroke takes on a page that already has 200 strokes, first
 * the call alone and then until the frame is on display. The page must be in class before anything
 * is written. The measured stroke is begun last and goes on growing through both measurements.
 */
import { lessonEnterPrep, lessonStartTeach } from '../src/lesson/deck/modes'
import { beginStroke, extendStroke, type Stroke } from '../src/present/tools/ink'
import { time } from '../tools/bench-page'
import { hills, openWith } from './support/workbench'

const STROKES = 200
const POINTS = 60

await openWith(hills(512), {})
lessonEnterPrep()
lessonStartTeach()

function write(y: number): Stroke {
  const stroke: Stroke = { color: '#e53935', points: [[20, y]] }
  beginStroke(stroke)
  // Points come one by one, as from a pen: the first with the stroke itself, then 60 more, 10
  // units apart on a wave.
  for (let n = 0; n < POINTS; n++) extendStroke(stroke, [[20 + 10 * n, y + 30 * Math.sin(n)]])
  return stroke
}

for (let n = 0; n < STROKES; n++) write(2 * n)

/** Until the display has the frame. */
const shown = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve, 0)))

const stroke = write(500)
/**
 * Shared by both measurements, so a new point never falls on the one before.
 */
let x = 0
const go = () => extendStroke(stroke, [[x++, 270]])
const goAndShow = () => {
  go()
  return shown()
}
await time(`a point of a line on a page with ${STROKES}`, go, 1, 50)
await time('the same, until the display has it', goAndShow, 17, 50)
