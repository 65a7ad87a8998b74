/*
 * Measures a drag of 30 selected objects, six of them large photos, by sending pointer events to
 * the page as a hand would cause them. The objects are put straight into the list of the current
 * page, selected and drawn, with the tab `obj` open beside them. After a pause of three seconds,
 * `drag` presses, moves once a frame and releases, and its time is held against the goal for 30
 * frames.
 */
import { $, h } from '../src/core/markup/element'
import { lessonEnterPrep } from '../src/lesson/deck/modes'
import { renderObjects } from '../src/lesson/page/draw-objects'
import { selectObjects } from '../src/lesson/page/selection'
import { newObjectId, type PageObject } from '../src/lesson/records/objects'
import { pageToScreen } from '../src/lesson/records/page-scale'
import { slideObjects } from '../src/lesson/records/state'
import { time } from '../tools/bench-page'
import { DRAG_GOAL, eachFrame, FRAMES } from './support/frames'
import { hills, openWith } from './support/workbench'

const COUNT = 30
const PHOTOS = 6

/** A photo of 12 megapixels with something on it everywhere. */
function photo(hue: number): string {
  const canvas = h('canvas', { width: 4000, height: 3000 })
  const pen = canvas.getContext('2d')!
  // The steps 733 and 397 scatter the 3000 rectangles over the canvas, and the changing hue and
  // lightness leave few even areas for JPEG to shrink.
  for (let n = 0; n < 3000; n++) {
    pen.fillStyle = `hsl(${hue + (n % 90)} 60% ${30 + (n % 50)}%)`
    pen.fillRect((n * 733) % 4000, (n * 397) % 3000, 240, 180)
  }
  return canvas.toDataURL('image/jpeg', 0.9)
}

function makeObject(index: number): PageObject {
  // Six objects stand in a row. Index 8 is column 2 of row 1, so x is 0.05 + 2 × 0.14 = 0.33 and y
  // is 0.21. The boxes are smaller than these steps and don't overlap.
  const place = { x: 0.05 + (index % 6) * 0.14, y: 0.05 + Math.floor(index / 6) * 0.16 }
  const box = { id: newObjectId(), ...place, w: 0.12, h: 0.14 }
  if (index < PHOTOS)
    return { ...box, type: 'img', src: photo(index * 60), radius: 8, shadow: true }
  return { ...box, type: 'text', text: `第 ${index} 个对象：黄土高原`, size: 18, bg: '#ffffff' }
}

await openWith(hills(256), { ctInterval: 50 })
lessonEnterPrep()
slideObjects().push(...Array.from({ length: COUNT }, (_, index) => makeObject(index)))
selectObjects(slideObjects())
document.querySelector<HTMLElement>('.col-tabs [data-rrt="obj"]')!.click()
renderObjects()
// Work that the first drawing has started, such as decoding the photos, gets time to finish before
// the drag is measured.
await new Promise((resolve) => setTimeout(resolve, 3000))

/**
 * Takes a place on the page and turns it into window coordinates, which pointer events carry. The
 * listeners have run when `dispatchEvent` returns, so their work falls into the measured time.
 */
function send(type: string, x: number, y: number) {
  const [clientX, clientY] = pageToScreen(x, y)
  const details = { bubbles: true, cancelable: true, clientX, clientY, buttons: 1 }
  $('pageWrap').dispatchEvent(new PointerEvent(type, details))
}

async function drag() {
  send('pointerdown', 100, 60)
  // The pointer stays between 104 and 146 across and between 64 and 100 down. It is released where
  // it was pressed, so a run has no way left over at its end.
  await eachFrame((n) => send('pointermove', 104 + (n % 15) * 3, 64 + (n % 10) * 4))
  send('pointerup', 100, 60)
}

await time(
  `${FRAMES} frames of dragging ${COUNT} objects, ${PHOTOS} of them photos`,
  drag,
  DRAG_GOAL,
)
