import { yieldFrame } from '../../core/basics/timing'
import { operation } from '../../core/joints/operation'
import { $ } from '../../core/markup/element'
import { part } from '../../core/state/easel'
import { S } from '../../core/state/state'
import { reason, toast } from '../../core/windows/messages'
import { hideLoading, showLoading } from '../../core/work/busy'
import { download } from '../../core/work/files'
import { basemapImages } from '../basemap/basemap'
import { drawRasters } from '../basemap/rasters'
import { draw2d } from '../view/frame'
import { terrainName } from '../view/map-name'
import { viewLayer } from '../view/view'
import { drawExportFrame } from './export-frame'
import { copyVectors, drawVectors } from './vector-picture'

/** Pixels of the picture for each pixel of the stage. */
const SCALE = 2

/** Pixels between the edge of the picture and the frame around the map. */
const MARGIN = 6

type Pen = CanvasRenderingContext2D

/** Draws the basemap's tiles as they lie on the stage. A tile that has not come is left out. */
export function drawBmForExport(pen: Pen, scale: number) {
  pen.save()
  pen.globalAlpha = Number(part('bmLayer').style.opacity || 1)
  for (const image of basemapImages()) {
    if (!image.complete || !image.naturalWidth) continue
    const { left, top, width, height } = image.style
    const [x, y, w, h] = [left, top, width, height].map((text) => Number.parseFloat(text) * scale)
    pen.drawImage(image, x, y, w, h)
  }
  pen.restore()
}

/** Draws the terrain rasters as they lie on the stage. */
export function drawBaseForExport(pen: Pen, scale: number) {
  if (viewLayer()) drawRasters(pen, scale)
}

/**
 * Draws the 3D view into a picture of `scale` pixels to each of its own. `plain` leaves out what
 * can't be put into a file. The 3D view puts its drawing on this.
 */
export const draw3dTo = operation(
  (_pen: Pen, _W: number, _H: number, _scale: number, _plain: boolean) => {},
)

/** The legend of a picture of the plain map, drawn in stage pixels. The legends put theirs on this. */
export const legendOfPicture = operation((): Element | undefined => undefined)

/**
 * Keeps what lies on the finished map as it is now, and answers what draws it into a picture so many pixels
 * wide. The lesson puts the objects of its page on this.
 */
export const keepOnMap = operation(
  (_width: number): ((pen: Pen) => Promise<void>) =>
    () =>
      Promise.resolve(),
)

/** Draws the page on the stage, so many pixels wide, where it hides the map. The lesson draws it on this. */
export const pageOverMap = operation(
  (_width: number): Promise<HTMLCanvasElement> => Promise.reject(new Error('这里没有页面')),
)

/**
 * The vector layers of the map as they are now: boundaries, land use, contours and marks, and in the
 * cartography view the sheet around it all.
 */
export function copyMapVectors(): Element[] {
  const ids = ['boundSvg', 'landSvg', 'vecLayer', ...(S.mapMode ? ['aroundMap'] : [])]
  return ids.map((id) => copyVectors(part(id)))
}

/** Keeps what is drawn until `restore` inside the frame of the picture. */
function clipMap(pen: Pen, W: number, H: number) {
  // The sheet around the map of the cartography view is the frame there.
  const margin = S.mapMode ? 0 : MARGIN * SCALE
  pen.save()
  pen.beginPath()
  pen.rect(margin, margin, W * SCALE - 2 * margin, H * SCALE - 2 * margin)
  pen.clip()
}

/** Draws the map in its frame. Answers whether the vector layers are on it. */
async function drawMap(pen: Pen, W: number, H: number): Promise<boolean> {
  clipMap(pen, W, H)
  drawBmForExport(pen, SCALE)
  drawBaseForExport(pen, SCALE)
  try {
    const legend = S.mapMode ? undefined : legendOfPicture()
    const putObjects = S.mapMode ? keepOnMap(pen.canvas.width) : undefined
    for (const copy of [...copyMapVectors(), ...(legend ? [legend] : [])]) {
      await drawVectors(pen, copy, SCALE)
    }
    await putObjects?.(pen)
    return true
  } catch (error) {
    console.error('The vector layers are missing in the picture', error)
    return false
  } finally {
    pen.restore()
  }
}

function draw3dPicture(pen: Pen, W: number, H: number): boolean {
  const picture = document.createElement('canvas')
  picture.width = pen.canvas.width
  picture.height = pen.canvas.height
  draw3dTo(picture.getContext('2d')!, W, H, SCALE, true)
  clipMap(pen, W, H)
  pen.drawImage(picture, 0, 0)
  pen.restore()
  return true
}

function fileName(): string {
  const now = new Date()
  const date = [now.getFullYear(), now.getMonth() + 1, now.getDate()]
  const day = date.map((part) => String(part).padStart(2, '0')).join('-')
  if (S.mapHidden) return `课件页面_${day}.png`
  const name = terrainName(viewLayer()?.dem?.name ?? '地形图')
  return `${name}_${S.view3d ? '三维地形图' : '等高线图'}_${day}.png`
}

async function savePicture(canvas: HTMLCanvasElement, name: string) {
  const picture = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/png'))
  if (!picture) throw new Error('图片编码失败')
  download(picture, name)
}

function newPicture(W: number, H: number): [HTMLCanvasElement, Pen] {
  const canvas = document.createElement('canvas')
  canvas.width = W * SCALE
  canvas.height = H * SCALE
  return [canvas, canvas.getContext('2d')!]
}

/** Draws all of the picture as the map is now, though its lines take a while. */
async function drawAll(pen: Pen, W: number, H: number): Promise<boolean> {
  const [frame, framePen] = newPicture(W, H)
  framePen.scale(SCALE, SCALE)
  if (!S.mapMode) drawExportFrame(framePen, W, H)
  pen.fillStyle = '#fff'
  pen.fillRect(0, 0, pen.canvas.width, pen.canvas.height)
  const isWhole = S.view3d ? draw3dPicture(pen, W, H) : await drawMap(pen, W, H)
  pen.drawImage(frame, 0, 0)
  return isWhole
}

async function drawStage() {
  draw2d()
  const { clientWidth: W, clientHeight: H } = $(S.view3d ? 'cv3d' : 'cv2d')
  const [canvas, pen] = newPicture(W, H)
  return { canvas, isWhole: await drawAll(pen, W, H) }
}

async function drawPage() {
  return { canvas: await pageOverMap(SCALE * $('pageWrap').clientWidth), isWhole: true }
}

/** Saves what the map shows as a picture with twice the pixels of the stage, or the page that hides the map. */
export async function exportPNG() {
  if (!S.mapHidden && !viewLayer()) return toast('请先载入 DEM 数据', 2400)
  const work = showLoading('正在导出图片…')
  try {
    await yieldFrame()
    const name = fileName()
    const { canvas, isWhole } = S.mapHidden ? await drawPage() : await drawStage()
    await savePicture(canvas, name)
    if (!isWhole) return toast('矢量层导出失败，仅导出底图', 3000, true)
    const size = `${canvas.width} × ${canvas.height}`
    const about = S.mapHidden ? size : `${size}，矢量等高线已按 2 倍精度栅格化`
    toast(`已开始下载 PNG（${about}）`)
  } catch (error) {
    toast(`导出图片失败：${reason(error)}`, 4000, true)
  } finally {
    hideLoading(work)
  }
}
