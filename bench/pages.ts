/*
 * Measures what ten pages on one large terrain cost: memory for adding them, time for a turn, a
 * thumbnail, and undo steps with many pictures. A turn is also compared with a redraw at a changed
 * scale. All pages are visited once before turns are timed, and the pictures are added after the
 * turns so that they burden just the undo steps.
 */
import { S } from '../src/core/state/state'
import { lessonEnterPrep } from '../src/lesson/deck/modes'
import { addSlide, lessonApply } from '../src/lesson/deck/pages'
import { lessonCaptureThumb } from '../src/lesson/list/thumbs'
import { newObjectId } from '../src/lesson/records/objects'
import { LESSON } from '../src/lesson/records/state'
import { fitView } from '../src/mapview/hand/fits'
import { pushUndo } from '../src/mapview/undo/history'
import { draw2d } from '../src/mapview/view/frame'
import { compare, longestBlock, memory, time } from '../tools/bench-page'
import { hills, openWith } from './support/workbench'

const SIDE = 2048
const PAGES = 10

/** Until the display has the frame. */
const shown = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve, 0)))

const addPages = () => {
  while (LESSON.slides.length < PAGES) addSlide()
}

await openWith(hills(SIDE), { workRes: SIDE, ctInterval: 50 })
lessonEnterPrep()
fitView()
const { count } = S.contours!
await memory(`${PAGES - 1} more pages of ${SIDE}² cells and ${count} segments`, addPages, 100)

let page = 0
const turn = async () => {
  // After page 9 comes page 0 again, so any number of runs is possible.
  page = (page + 1) % PAGES
  lessonApply(page)
  await shown()
}

/** As after a zoom: all lines and numbers are made for the new scale. */
let grown = false
const drawAnew = async () => {
  grown = !grown
  // Every second run takes the growth back, so the scale swings between two values and doesn't run
  // away over many runs.
  S.view.k *= grown ? 1.8 : 1 / 1.8
  draw2d()
  await shown()
}

// Ten turns show each page once and end on page 0, so the first visits stay out of the
// measurement.
for (let n = 0; n < PAGES; n++) await turn()
await time('a page turn', turn, 33)
await longestBlock('a picture of a page', lessonCaptureThumb, 50)
await compare('a page turn against drawing the page', turn, drawAnew, 1, 15)

/**
 * One text of two million characters serves all 2000 records. An undo step that keeps references
 * to it stays small, while one that copied the texts would handle four billion characters.
 */
const photo = 'x'.repeat(2_000_000)
for (const slide of LESSON.slides) {
  for (let n = 0; n < 200; n++) {
    const frame = { id: newObjectId(), x: 0.1, y: 0.1, w: 0.2, h: 0.2, rot: 0, hidden: false }
    slide.deco.push({ ...frame, type: 'img', src: photo, alpha: 1, radius: 4, borderWidth: 1 })
  }
}
await time(`an undo step with ${PAGES * 200} pictures on the pages`, pushUndo, 10)
await memory('40 more steps', () => Array.from({ length: 40 }, () => pushUndo()), 20)
