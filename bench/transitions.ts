/*
 * Records how long the frames last while one lesson page replaces another, for three kinds of
 * transition. The map and a deck are prepared once; then each kind is set on all slides, the page
 * is turned six times, and the frames of those turns are reported together.
 */
import { h } from '../src/core/markup/element'
import { lessonEnterPrep, lessonStartTeach } from '../src/lesson/deck/modes'
import { addSlide, lessonApply } from '../src/lesson/deck/pages'
import { LESSON } from '../src/lesson/records/state'
import { fitView } from '../src/mapview/hand/fits'
import keyframes from '../src/present/page/transitions.css?inline'
import { report } from '../tools/bench-page'
import { nextFrame } from './support/frames'
import { hills, openWith } from './support/workbench'

const SIDE = 2048
const TURNS = 6

await openWith(hills(SIDE), { workRes: SIDE, ctInterval: 50 })
document.head.append(h('style', {}, keyframes))
lessonEnterPrep()
fitView()
addSlide()
lessonStartTeach()

/** The frames of a page that comes, from the one after it was put on the stage. */
async function turn(): Promise<number[]> {
  // Swaps between slides 0 and 1, so it relies on the slide that was added during the preparation.
  lessonApply(1 - LESSON.cur)
  await nextFrame()
  const page = document.getElementById('pageWrap')!
  const frames: number[] = []
  // The clock starts after the first frame, which keeps the work of putting up the page out of the
  // figures.
  let last = performance.now()
  while (page.getAnimations({ subtree: true }).length) {
    await nextFrame()
    const now = performance.now()
    frames.push(now - last)
    last = now
  }
  return frames
}

for (const transition of ['fade', 'push', 'wipe']) {
  for (const slide of LESSON.slides) slide.transition = transition
  const frames: number[] = []
  for (let n = 0; n < TURNS; n++) frames.push(...(await turn()))
  report(`a frame of "${transition}" over ${SIDE}² cells`, frames, 17)
}
