import { $ } from '../../core/markup/element'
import { readPicture } from '../../core/markup/pictures'
import { reason, toast } from '../../core/windows/messages'
import { onFilesChosen } from '../../core/work/files'
import { askingPage, landOn } from '../../core/work/landing'
import { insertObjects, replaceObjects } from '../../lesson/page/edit-objects'
import { type ImageObject, newObjectId } from '../../lesson/records/objects'
import { emptyFrame } from '../../lesson/records/placeholders'
import { slideObjects } from '../../lesson/records/state'
import { fitted, resizeAbout } from './fit'

/** How much of the page a new picture takes at most, by the road that it came. */
const SIZES = {
  chosen: { w: 0.38, h: 0.9 },
  brought: { w: 0.42, h: 0.9 },
  added: { w: 0.46, h: 0.8 },
}

/** A picture in the middle of the page, bytes and all. */
function imageOf(picture: HTMLImageElement, road: keyof typeof SIZES): ImageObject {
  const place = { x: 0.5, y: 0.5, w: 0, h: 0 }
  const image: ImageObject = { id: newObjectId(), type: 'img', ...place, src: picture.src }
  resizeAbout(image, fitted(image, picture, SIZES[road]))
  return image
}

/** Makes an object of a picture file. Fails with a message for the user. */
export const readImage = async (file: Blob) => imageOf(await readPicture(file), 'brought')

/**
 * Puts a new picture in place of the frame that waits for one on the page, whole and in proportion. False
 * when none does.
 */
export function fillFrame(image: ImageObject): boolean {
  const waiting = emptyFrame(slideObjects())
  if (!waiting) return false
  const [{ x, y, w, h }] = waiting
  const scale = Math.min(w / image.w, h / image.h)
  const size = { w: image.w * scale, h: image.h * scale }
  Object.assign(image, { x: x + (w - size.w) / 2, y: y + (h - size.h) / 2, ...size })
  replaceObjects(waiting, image)
  return true
}

function insertPicture(picture: HTMLImageElement, road: keyof typeof SIZES) {
  const image = imageOf(picture, road)
  if (!fillFrame(image)) insertObjects(image)
  toast('图片已插入：拖动移动、四角缩放', 2600)
}

type Take = (picture: HTMLImageElement) => void

/** Reads a picture file for the page being edited. Tells the user when that can't be done. */
async function read(file: Blob, take: Take) {
  const page = askingPage()
  try {
    const picture = await readPicture(file)
    landOn(page, '图片', () => take(picture))
  } catch (error) {
    toast(reason(error), 3000, true)
  }
}

/** Kinds of picture that can be shown. Others, such as GeoTIFF, are for the readers of terrain. */
export const SHOWN = /^image\/(png|jpeg|gif|webp|bmp|svg\+xml|avif)$/

const insertChosen: Take = (picture) => insertPicture(picture, 'chosen')

let takeChosen = insertChosen

/** Lets the user choose a picture file. */
export function choosePicture(take = insertChosen) {
  takeChosen = take
  $('prepImgInput').click()
}

/** The same from the tab of pictures, where new ones are larger. */
export const addPicture = () => choosePicture((picture) => insertPicture(picture, 'added'))

export function startPictureFiles() {
  onFilesChosen('prepImgInput', ([file]) => read(file, takeChosen))
}
