/*
 * Measures a lesson page with ten live maps in windows: moving one map inside its window, dragging
 * a window, turning the page, and finally turning a 3D window against the 3D stage. The steps
 * share one page and build on each other: the first window stays selected as the object to be
 * moved, and the last part strips the page down to it. Ratios are taken against a plain shape and
 * the stage.
 */
import { $, h } from '../src/core/markup/element'
import { S } from '../src/core/state/state'
import { makeInnerPage } from '../src/embeds/inner/inner-page'
import mapStyle from '../src/embeds/inner/map-content.css?inline'
import { contentOf } from '../src/embeds/windows/windows'
import windowStyle from '../src/embeds/windows/windows.css?inline'
import { lessonEnterPrep, lessonStartTeach } from '../src/lesson/deck/modes'
import { addSlide, lessonApply } from '../src/lesson/deck/pages'
import { renderObjects } from '../src/lesson/page/draw-objects'
import { addObject, addObjects } from '../src/lesson/page/edit-objects'
import { selectObjects } from '../src/lesson/page/selection'
import type { PageObject } from '../src/lesson/records/objects'
import { slideObjects } from '../src/lesson/records/state'
import { fitView } from '../src/mapview/hand/fits'
import { panBy } from '../src/mapview/hand/pointer'
import { setView } from '../src/mapview/hand/tools'
import { draw3d } from '../src/mapview/view/frame'
import { genTerrain } from '../src/terrain/files/sample-terrain'
import { turnBy } from '../src/terrain3d/pointer-3d'
import { compare, time } from '../tools/bench-page'
import { DRAG_GOAL, eachFrame, FRAMES, nextFrame } from './support/frames'
import { openWith } from './support/workbench'

/** Ten maps in windows, two rows of five. */
const newWindows = () =>
  Array.from({ length: 10 }, (_, n) => {
    // Columns lie 0.2 apart and windows are 0.18 wide, which leaves a gap of 0.02. Window 7 is in
    // column 2 of the second row: x 0.41, y 0.55.
    const place = { x: 0.01 + 0.2 * (n % 5), y: n < 5 ? 0.05 : 0.55, w: 0.18, h: 0.4 }
    return { ...makeInnerPage(n), ...place }
  })

await openWith(genTerrain('mountain'), {})
document.head.append(h('style', {}, windowStyle + mapStyle))
lessonEnterPrep()
fitView()
addSlide()
lessonApply(0)
addObjects(newWindows())
renderObjects()
await nextFrame()
await nextFrame()

const first = slideObjects()[0]
selectObjects([first])
// Pictures for the cards wait for the release.
window.dispatchEvent(new PointerEvent('pointerdown'))
const moveInside = (move: () => void) => contentOf(first)!.moveMap!(move)

/**
 * Sideways the map goes ten frames one way and ten back, so it ends each twenty where it began;
 * the steps of 2 add up.
 */
const pan = () => eachFrame((n) => moveInside(() => panBy(n % 20 < 10 ? 4 : -4, 2)))
await time(`ten maps, one is moved inside, ${FRAMES} frames`, pan, DRAG_GOAL)

let drawn = 0
/**
 * Counts changes whose target lies in the content of a map. Moving a window should change only its
 * frame, so a single one is reported as an error.
 */
const watch = new MutationObserver((changes) => {
  drawn += changes.filter(({ target }) => (target as Element).closest('.map-content')).length
})
watch.observe($('liveLayer'), { subtree: true, childList: true, attributes: true })
/**
 * Ten steps of 0.004 take the object 0.04 to the right and ten bring it back, so repeated runs
 * don't carry it off the page.
 */
const dragIt = (object: PageObject) => () =>
  eachFrame((n) => {
    object.x += n % 20 < 10 ? 0.004 : -0.004
    renderObjects()
  })
const dragWindow = dragIt(first)
await dragWindow()
// The observer goes before the comparison, whose times would otherwise include its work.
watch.disconnect()
if (drawn) console.error(`  maps were drawn while a window was dragged: ${drawn} changes`)

const shape = { id: 's', type: 'shape', x: 0.4, y: 0.4, w: 0.18, h: 0.1 } as const
const dragShape = dragIt(addObject({ ...shape }))
await compare('a window dragged among ten maps against a shape', dragWindow, dragShape, 1.2)

let page = 0
const turnPage = async () => {
  page = 1 - page
  lessonApply(page)
  await nextFrame()
  await nextFrame()
}
await time('a page turn to or from ten maps', turnPage, 100)
// An odd number of turns ends on the other page. The steps below work on the page with the maps,
// so it is brought back first.
if (page) await turnPage()

/** Waits for the picture: without a graphics processor the drawing is the work. */
const seen = (surface: HTMLCanvasElement) => {
  const copy = h('canvas', { width: 1, height: 1 })
  const pen = copy.getContext('2d')!
  // Shrinks the surface to one pixel and reads that back. The read can't answer before the drawing
  // is done.
  pen.drawImage(surface, 0, 0, 1, 1)
  pen.getImageData(0, 0, 1, 1)
}
// Removes all windows but the first, which is then enlarged and switched to 3D, so that one window
// is compared with the stage.
slideObjects().splice(1)
Object.assign(first, { x: 0.1, w: 0.42, h: 0.42, view3d: true })
renderObjects()
await nextFrame()
await nextFrame()
const block = $('liveLayer').querySelector<HTMLCanvasElement>('canvas:last-of-type')!
const turnWindow = async () => {
  moveInside(() => turnBy(9, 0))
  await nextFrame()
  seen(block)
}
const turnStage = async () => {
  S.cam3d.yaw += 0.07
  draw3d()
  await nextFrame()
  seen($('cv3d'))
}
setView('3d')
// While preparing, the picture for the card would come between.
lessonStartTeach()
await nextFrame()
await compare('a turn in a 3D window against one of the stage', turnWindow, turnStage, 0.33)
