import { $ } from '../../core/element'
import { onFilesChosen } from '../../core/files'
import type { DropLayer, PasteLayer } from '../../core/incoming'
import { askingPage, landOn } from '../../core/landing'
import { reason, toast } from '../../core/messages'
import { readPicture } from '../../core/pictures'
import { insertDeco, replaceObjects } from '../../lesson/deco-edit'
import { type ImageObject, newObjectId } from '../../lesson/objects'
import { emptyFrame } from '../../lesson/placeholders'
import { LESSON, slideDeco } from '../../lesson/state'
import { fitted, resizeAbout } from './fit'

/** How much of the page a new picture takes at most, by the road that it came. */
const SIZES = {
  chosen: { w: 0.38, h: 0.9 },
  brought: { w: 0.42, h: 0.9 },
  added: { w: 0.46, h: 0.8 },
}

/** Adds a picture, bytes and all: in place of the frame that waits for one, else to the middle of the page. */
function insertPicture(picture: HTMLImageElement, road: keyof typeof SIZES) {
  const waiting = emptyFrame(slideDeco())
  const { x, y, w, h } = waiting?.[0] ?? { x: 0, y: 0, w: 1, h: 1 }
  const middle = { x: x + w / 2, y: y + h / 2, w: 0, h: 0 }
  const image: ImageObject = { id: newObjectId(), type: 'img', ...middle, src: picture.src }
  resizeAbout(image, fitted(image, picture, waiting ? { w, h } : SIZES[road]))
  if (waiting) replaceObjects(waiting, image)
  else insertDeco(image)
  toast(
    road === 'brought' ? '已粘贴为图片：拖动移动、四角缩放' : '图片已插入：拖动移动、四角缩放',
    2600,
  )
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

const bring = (file: Blob) => read(file, (picture) => insertPicture(picture, 'brought'))

/** Kinds of picture that can be shown. Others, such as GeoTIFF, are for the readers of terrain. */
const SHOWN = /^image\/(png|jpeg|gif|webp|bmp|svg\+xml|avif)$/

function pictureIn({ files }: DataTransfer): File | undefined {
  return LESSON.mode === 'prep' ? [...files].find(({ type }) => SHOWN.test(type)) : undefined
}

/** A picture dropped on the page is a picture; dropped on the data source it is terrain. */
export const pictureDrop: DropLayer = ({ dataTransfer, target }) => {
  const picture = $('stage').contains(target as Node) && dataTransfer && pictureIn(dataTransfer)
  if (picture) bring(picture)
  return !!picture
}

export const picturePaste: PasteLayer = (data) => {
  const picture = pictureIn(data)
  if (picture) bring(picture)
  return !!picture
}

const insertChosen: Take = (picture) => insertPicture(picture, 'chosen')

let takeChosen = insertChosen

/** Lets the user choose a picture file. */
export function choosePicture(take = insertChosen) {
  takeChosen = take
  $('prepImgInput').click()
}

/** The same from the tab of pictures, where new ones are larger. */
export const addPicture = () => choosePicture((picture) => insertPicture(picture, 'added'))

export function startDecoPictures() {
  onFilesChosen('prepImgInput', ([file]) => read(file, takeChosen))
}
