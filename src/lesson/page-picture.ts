import { $, h } from '../core/element'
import { S } from '../core/state'
import { draw3dTo, drawBaseForExport, drawBmForExport } from '../mapview/export-png'
import { svgToImage } from '../mapview/vector-picture'
import { lightenPhotos } from './light-photos'
import { PAGE_H, PAGE_W } from './page-scale'

/** The vector layers of the map, lowest first. */
const MAP_LAYERS = ['boundSvg', 'landSvg', 'vecLayer']

/** Each step of a picture waits for a moment in which the user does nothing, but not for long. */
const idleMoment = () =>
  new Promise((resolve) => requestIdleCallback(resolve, { timeout: 600 }))

const isDrawnOn = (layer: Element) => !!layer.querySelector('g > :not(g)')

/** Draws what the map has of pictures, and answers its vector layers as they are now. */
function drawMap(pen: CanvasRenderingContext2D, W: number, H: number): Promise<CanvasImageSource>[] {
  const { width, height } = pen.canvas
  const scale = width / W
  if (S.view3d) {
    draw3dTo(pen, W, H, scale, true)
    return []
  }
  drawBmForExport(pen, W, H, scale)
  drawBaseForExport(pen, W, H, scale)
  const layers = MAP_LAYERS.map((id) => $(id)).filter(isDrawnOn)
  return layers.map((layer) => svgToImage(layer, width, height, scale))
}

async function objectsNow(width: number, height: number): Promise<CanvasImageSource> {
  const objects = $('decoSvg').cloneNode(true) as Element
  await lightenPhotos(objects, width)
  return svgToImage(objects, width, height, width / PAGE_W)
}

/**
 * A picture of the whole page on the stage, so many pixels wide. It shows the page as it is at the
 * call, whatever is turned or edited until the picture is there.
 */
export async function pagePicture(width: number): Promise<HTMLCanvasElement> {
  const height = Math.round((width * PAGE_H) / PAGE_W)
  const picture = h('canvas', { width, height })
  const pen = picture.getContext('2d', { willReadFrequently: true })!
  pen.fillStyle = '#fff'
  pen.fillRect(0, 0, width, height)
  const { clientWidth: W, clientHeight: H } = $('pageWrap')
  const layers = S.mapHidden ? [] : drawMap(pen, W, H)
  for (const layer of [...layers, objectsNow(width, height)]) {
    const drawing = await layer
    await idleMoment()
    pen.drawImage(drawing, 0, 0)
  }
  return picture
}
