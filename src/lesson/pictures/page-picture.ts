import { operation } from '../../core/joints/operation'
import { $, h } from '../../core/markup/element'
import { part } from '../../core/state/easel'
import { S } from '../../core/state/state'
import {
  copyMapVectors,
  draw3dTo,
  drawBaseForExport,
  drawBmForExport,
} from '../../mapview/pictures/export-png'
import { copyVectors, drawVectors } from '../../mapview/pictures/vector-picture'
import { drawPageObjects } from '../page/draw-objects'
import { PAGE_H, PAGE_W } from '../records/page-scale'
import { LESSON } from '../records/state'
import { lightenPhotos } from './light-photos'

type Pen = CanvasRenderingContext2D

/** The ground of a page with a map, as `stage.css` has it. */
export const MAP_GROUND = '#efede6'

/** Draws what the map has of pictures at once, and answers its vector layers as they are now. */
export function drawMap(pen: Pen, W: number, H: number, scale: number): Element[] {
  if (S.view3d) {
    draw3dTo(pen, W, H, scale, true)
    return []
  }
  drawBmForExport(pen, scale)
  drawBaseForExport(pen, scale)
  return copyMapVectors()
}

/**
 * Keeps the windows on the page as they are now, and answers what draws them into its picture, below
 * the objects. `scale` is that of the picture to page pixels. The windows put their own on this.
 */
export const drawWindows = operation(
  (_scale: number): ((pen: Pen) => Promise<void>) =>
    () =>
      Promise.resolve(),
)

/** Keeps what lies on the page as it is now, and answers what draws it into a picture so many pixels wide. */
function keepObjects(width: number): (pen: Pen) => Promise<void> {
  const putWindows = drawWindows(width / PAGE_W)
  const objects = copyVectors(part('decoSvg'))
  return async (pen) => {
    await putWindows(pen)
    await lightenPhotos(objects, width)
    await drawVectors(pen, objects, width / PAGE_W)
  }
}

/** Keeps what lies on the page as files have it: without what still waits to be filled. */
function withoutWaiting<T>(keep: () => T): T {
  const before = LESSON.isPictured
  LESSON.isPictured = true
  drawPageObjects()
  try {
    return keep()
  } finally {
    LESSON.isPictured = before
    drawPageObjects()
  }
}

/** The wrapper by which a finished map has what lies on its page. */
export const withObjects = () => (width: number) => withoutWaiting(() => keepObjects(width))

/** The wrapper by which a page that hides the map is exported in its place. */
export const withPageAlone = () => (width: number) => withoutWaiting(() => pagePicture(width))

/**
 * A picture of the whole page on the stage, or on the easel that is drawn, so many pixels wide. It shows the page as it is at the
 * call, whatever is turned or edited until the picture is there. A device that has no 3D gets the
 * rest of the page, and `missing` hears of it.
 */
export async function pagePicture(
  width: number,
  missing?: (error: unknown) => void,
): Promise<HTMLCanvasElement> {
  const picture = h('canvas', { width, height: Math.round((width * PAGE_H) / PAGE_W) })
  const pen = picture.getContext('2d', { willReadFrequently: true })!
  pen.fillStyle = S.mapHidden ? '#fff' : MAP_GROUND
  pen.fillRect(0, 0, width, picture.height)
  const { clientWidth: W, clientHeight: H } = $('pageWrap')
  let map: Element[] = []
  try {
    if (!S.mapHidden) map = drawMap(pen, W, H, width / W)
  } catch (error) {
    if (!missing) throw error
    missing(error)
  }
  const putObjects = keepObjects(width)
  for (const layer of map) await drawVectors(pen, layer, width / W)
  await putObjects(pen)
  return picture
}
