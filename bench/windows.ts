import { $, h } from '../src/core/element'
import { genTerrain } from '../src/core/sample-terrain'
import { S } from '../src/core/state'
import { makeInnerPage } from '../src/embeds/inner/inner-page'
import mapStyle from '../src/embeds/inner/map-content.css?inline'
import { contentOf } from '../src/embeds/windows/windows'
import windowStyle from '../src/embeds/windows/windows.css?inline'
import { addObjects, lessonAddDeco } from '../src/lesson/deco-edit'
import { renderDecoLayer } from '../src/lesson/deco-layer'
import { lessonEnterPrep, lessonStartTeach } from '../src/lesson/modes'
import type { PageObject } from '../src/lesson/objects'
import { addSlide, lessonApply } from '../src/lesson/pages'
import { selectObjects } from '../src/lesson/selection'
import { slideDeco } from '../src/lesson/state'
import { fitView } from '../src/mapview/fits'
import { draw3d } from '../src/mapview/frame'
import { panBy } from '../src/mapview/pointer'
import { setView } from '../src/mapview/tools'
import { turnBy } from '../src/terrain3d/pointer-3d'
import { compare, time } from '../tools/bench-page'
import { DRAG_GOAL, eachFrame, FRAMES, nextFrame } from './support/frames'
import { openWith } from './support/workbench'

/** Ten maps in windows, two rows of five. */
const newWindows = () =>
  Array.from({ length: 10 }, (_, n) => {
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
renderDecoLayer()
await nextFrame()
await nextFrame()

const first = slideDeco()[0]
selectObjects([first])
// Pictures for the cards wait for the release.
window.dispatchEvent(new PointerEvent('pointerdown'))
const moveInside = (move: () => void) => contentOf(first)!.moveMap!(move)

const pan = () => eachFrame((n) => moveInside(() => panBy(n % 20 < 10 ? 4 : -4, 2)))
await time(`ten maps, one is moved inside, ${FRAMES} frames`, pan, DRAG_GOAL)

let drawn = 0
const watch = new MutationObserver((changes) => {
  drawn += changes.filter(({ target }) => (target as Element).closest('.map-content')).length
})
watch.observe($('liveLayer'), { subtree: true, childList: true, attributes: true })
const dragIt = (object: PageObject) => () =>
  eachFrame((n) => {
    object.x += n % 20 < 10 ? 0.004 : -0.004
    renderDecoLayer()
  })
const dragWindow = dragIt(first)
await dragWindow()
watch.disconnect()
if (drawn) console.error(`  maps were drawn while a window was dragged: ${drawn} changes`)

const shape = { id: 's', type: 'shape', x: 0.4, y: 0.4, w: 0.18, h: 0.1 } as const
const dragShape = dragIt(lessonAddDeco({ ...shape }))
await compare('a window dragged among ten maps against a shape', dragWindow, dragShape, 1.2)

let page = 0
const turnPage = async () => {
  page = 1 - page
  lessonApply(page)
  await nextFrame()
  await nextFrame()
}
await time('a page turn to or from ten maps', turnPage, 100)
if (page) await turnPage()

/** Waits for the picture: without a graphics processor the drawing is the work. */
const seen = (surface: HTMLCanvasElement) => {
  const copy = h('canvas', { width: 1, height: 1 })
  const pen = copy.getContext('2d')!
  pen.drawImage(surface, 0, 0, 1, 1)
  pen.getImageData(0, 0, 1, 1)
}
slideDeco().splice(1)
Object.assign(first, { x: 0.1, w: 0.42, h: 0.42, view3d: true })
renderDecoLayer()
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
