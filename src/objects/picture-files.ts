import { $ } from '../core/element'
import { onFilesChosen } from '../core/files'
import type { DropLayer, PasteLayer } from '../core/incoming'
import { reason, toast } from '../core/messages'
import { readPicture } from '../core/pictures'
import { insertDeco } from '../lesson/deco-edit'
import { newObjectId } from '../lesson/objects'
import { PAGE_H, PAGE_W } from '../lesson/page-scale'
import { LESSON } from '../lesson/state'

/** Share of the page that a new picture takes at most. */
const WIDEST = 0.38
const HIGHEST = 0.9

/** A box around the middle of the page, in the proportions of a picture. Drawings may lack a size. */
function boxFor({ naturalWidth, naturalHeight }: HTMLImageElement) {
  const [width, height] = [naturalWidth || 4, naturalHeight || 3]
  const ratio = (height * PAGE_W) / (width * PAGE_H)
  const w = Math.min(WIDEST, HIGHEST / ratio)
  const h = w * ratio
  return { x: 0.32, y: Math.min(0.3, 1 - h), w, h }
}

/** Adds a picture file to the page, bytes and all. Tells the user when that can't be done. */
async function insertPicture(file: Blob) {
  try {
    const picture = await readPicture(file)
    insertDeco({ id: newObjectId(), type: 'img', ...boxFor(picture), src: picture.src })
    toast('图片已插入：拖动移动、四角缩放', 2600)
  } catch (error) {
    toast(reason(error), 3000, true)
  }
}

/** Kinds of picture that can be shown. Others, such as GeoTIFF, are for the readers of terrain. */
const SHOWN = /^image\/(png|jpeg|gif|webp|bmp|svg\+xml|avif)$/

function pictureIn({ files }: DataTransfer): File | undefined {
  return LESSON.mode === 'prep' ? [...files].find(({ type }) => SHOWN.test(type)) : undefined
}

/** A picture dropped on the page is a picture; dropped on the data source it is terrain. */
export const pictureDrop: DropLayer = ({ dataTransfer, target }) => {
  const picture = $('stage').contains(target as Node) && dataTransfer && pictureIn(dataTransfer)
  if (picture) insertPicture(picture)
  return !!picture
}

export const picturePaste: PasteLayer = (data) => {
  const picture = pictureIn(data)
  if (picture) insertPicture(picture)
  return !!picture
}

/** Lets the user choose a picture file. */
export function choosePicture() {
  $('prepImgInput').click()
}

export function startDecoPictures() {
  onFilesChosen('prepImgInput', ([file]) => insertPicture(file))
}
