import { clamp } from '../../core/basics/numbers'
import { toast } from '../../core/windows/messages'
import { editedObjects } from '../../lesson/page/selection'
import type { ImageObject, PageObject } from '../../lesson/records/objects'
import { slideObjects } from '../../lesson/records/state'
import { cropTo, isCropped, isTurned } from '../../objects/picture/crop'
import { fillPage, fitted, resizeAbout } from '../../objects/picture/fit'
import { choosePicture } from '../../objects/picture/picture-files'
import { changeSelected } from '../fields/fields'
import { objCm } from '../fields/place'

const isImage = (object: PageObject): object is ImageObject => object.type === 'img'

/** What the tab of pictures changes. */
export const selectedImages = () => editedObjects().filter(isImage)

/** Changes all selected pictures as one undo step, or as none when that makes no difference. */
export const changeImages = (change: (image: ImageObject, index: number) => void) =>
  changeSelected(() => selectedImages().forEach(change))

/** The selected images with their pictures; nothing when one of them can't be read. */
export async function readSelected(): Promise<HTMLImageElement[] | undefined> {
  const pictures = selectedImages().map(({ src }) => Object.assign(new Image(), { src }))
  try {
    await Promise.all(pictures.map((picture) => picture.decode()))
    return pictures
  } catch {
    toast('这张图读不出来', 2400, true)
    return undefined
  }
}

/** Changes the selected pictures by what they are like as files. False when that can't be known. */
async function changeLoaded(change: (image: ImageObject, picture: HTMLImageElement) => void) {
  const images = selectedImages()
  const pictures = await readSelected()
  // Who selects something else meanwhile doesn't want it changed.
  if (!pictures || selectedImages().some((image, index) => image !== images[index])) return false
  changeImages((image, index) => change(image, pictures[index]))
  return true
}

/** As large as a new one. */
export async function resetSize() {
  const room = { w: 0.46, h: 0.8 }
  const change = (image: ImageObject, picture: HTMLImageElement) =>
    resizeAbout(image, fitted(image, picture, room))
  if (await changeLoaded(change)) toast('已还原成插入时的大小', 2000)
}

/** As high as the width asks for, but no higher than the page. */
function restoreShape(image: ImageObject, picture: HTMLImageElement) {
  Object.assign(image, fitted(image, picture, { w: clamp(image.w, 0, 1), h: 1 }))
}

export async function restoreShapes() {
  if (await changeLoaded(restoreShape)) toast('已按图片原始比例调整高度', 2000)
}

/** Makes the leading picture the background of its page. */
export async function makeBackground() {
  const image = selectedImages().at(-1)
  if (!image) return toast('先选中一张图片')
  const isDone = await changeLoaded((other, picture) => {
    if (other !== image) return
    fillPage(image, picture)
    const list = slideObjects()
    list.unshift(...list.splice(list.indexOf(image), 1))
  })
  if (isDone) toast('已铺满整页并置底；要还原就按 Ctrl+Z', 2600)
}

/** Puts another picture in place of the selected ones, whole and undistorted. */
export function replacePictures() {
  const ids = selectedImages().map(({ id }) => id)
  choosePicture((picture) => {
    const images = slideObjects().filter(isImage)
    const chosen = images.filter(({ id }) => ids.includes(id))
    if (!chosen.length) return toast('要更换的图片已经不在了', 2600, true)
    changeSelected(() => {
      for (const image of chosen) {
        Object.assign(image, { src: picture.src, crop: undefined })
        restoreShape(image, picture)
      }
    })
    toast('已更换图片', 1800)
  })
}

/** Brings back what was cut away. */
export function uncrop() {
  if (selectedImages().some(isTurned)) return toast('先点「角度归零」再恢复整张图', 2800)
  changeImages((image) => cropTo(image, { l: 0, t: 0, r: 0, b: 0 }))
}

/** Says how large the leading picture is, as a file and on the page. */
export async function tellSize() {
  const image = selectedImages().at(-1)
  const picture = (await readSelected())?.at(-1)
  if (!image || !picture) return
  const { naturalWidth, naturalHeight } = picture
  const size = Math.round((image.src.length * 0.75) / 1024)
  const cm = objCm(image).map((side) => side.toFixed(1))
  const crop = isCropped(image) ? ' · 已裁剪' : ''
  toast(
    `原始 ${naturalWidth}×${naturalHeight} px · 约 ${size} KB · 页面上 ${cm.join('×')} cm${crop}`,
    4200,
  )
}
