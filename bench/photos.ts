/*
 * Compares turning to a page that has a large photo with turning to one that has none, on a
 * processor slowed down six times. Fifteen pages are prepared, with a photo of its own on each
 * even page from 2 to 14. They are then visited once in order, with a pause before each turn that
 * isn't counted, so each time is that of a first visit. The slowdown starts after the photos are
 * made and ends before the report.
 */
import { h } from '../src/core/markup/element'
import { lessonEnterPrep } from '../src/lesson/deck/modes'
import { addSlide, lessonApply } from '../src/lesson/deck/pages'
import { newObjectId } from '../src/lesson/records/objects'
import { LESSON } from '../src/lesson/records/state'
import { once, reportShare, slowDown } from '../tools/bench-page'
import { nextFrame } from './support/frames'
import { hills, openWith } from './support/workbench'

const PHOTOS = 7
/** Milliseconds that a class looks at a page before the next one. */
const LOOK = 3000

/** A photo of 12 megapixels as a data address of some megabytes. */
function makePhoto(seed: number): string {
  const canvas = h('canvas', { width: 4000, height: 3000 })
  const pen = canvas.getContext('2d')!
  const image = pen.createImageData(canvas.width, canvas.height)
  // A second view of the same bytes: one number writes the four channels of a pixel at once.
  const pixels = new Uint32Array(image.data.buffer)
  for (let n = 0; n < pixels.length; n++) {
    // The top byte keeps the pixel opaque. The middle part stays below 2^24, as 12,000,000 × 7 /
    // 16 is 5,250,000, so it can't reach that byte. The random part adds 0 to 63 as noise.
    pixels[n] = 0xff000000 | ((n * seed) >> 4) | (Math.random() * 64)
  }
  pen.putImageData(image, 0, 0)
  return canvas.toDataURL('image/jpeg', 0.9)
}

/** The third frame begins when the first one is on the display. */
async function turnTo(page: number) {
  lessonApply(page)
  for (let n = 0; n < 3; n++) await nextFrame()
}

await openWith(hills(512), { ctInterval: 50 })
lessonEnterPrep()
// Goes on to 15 pages, numbers 0 to 14, as page 0 is the start and seven pairs follow.
while (LESSON.slides.length <= 2 * PHOTOS) addSlide()
for (let n = 1; n <= PHOTOS; n++) {
  const frame = { id: newObjectId(), x: 0.1, y: 0.1, w: 0.7, h: 0.7 }
  LESSON.slides[2 * n].deco.push({ ...frame, type: 'img', src: makePhoto(n) })
}
await slowDown(6)
lessonApply(0)
const times: [photos: number[], others: number[]] = [[], []]
for (let n = 1; n < LESSON.slides.length; n++) {
  await new Promise((resolve) => setTimeout(resolve, LOOK))
  // Even pages, with a photo, go into the first list and odd ones into the second, seven times
  // each.
  times[n % 2].push(await once(() => turnTo(n)))
}
await slowDown(1)
reportShare(
  'a page with a photo of 12 megapixels, against one without, six times slower',
  ...times,
  1.2,
)
