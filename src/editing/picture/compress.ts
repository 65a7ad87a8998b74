import { shrink } from '../../core/markup/pictures'
import { toast } from '../../core/windows/messages'
import type { ImageObject } from '../../lesson/records/objects'
import { isCropped } from '../../objects/picture/crop'
import { changeImages, readSelected, selectedImages } from './edit'

const LONGEST = 1600
const QUALITY = 0.82
/** Pictures of fewer letters are small enough. */
const SMALL = 120_000

/** What can hold a moving picture. */
const MAY_MOVE = /^data:image\/(gif|webp|png|avif)[;,]/

/** Whether a picture moves, which a smaller copy wouldn't. */
async function isMoving(src: string): Promise<boolean> {
  const type = MAY_MOVE.exec(src) && /^data:([^;,]+)/.exec(src)![1]
  if (!type) return false
  if (typeof ImageDecoder === 'undefined') return /gif|webp/.test(type)
  const data = await (await fetch(src)).arrayBuffer()
  const decoder = new ImageDecoder({ data, type })
  try {
    await decoder.tracks.ready
    return !!decoder.tracks.selectedTrack?.animated
  } finally {
    decoder.close()
  }
}

/** The smaller copy of a picture; the picture itself when there is none. */
async function smaller({ src }: ImageObject, picture: HTMLImageElement): Promise<string> {
  if (src.length < SMALL) return src
  const copy = await shrink(picture, LONGEST, QUALITY)
  return copy.length < src.length ? copy : src
}

const kb = (letters: number) => `${Math.round(letters / 1024)} KB`

const total = (texts: string[]) => texts.reduce((sum, { length }) => sum + length, 0)

/** Makes the selected pictures small enough for a page. */
export async function compressPictures() {
  const images = selectedImages()
  if (images.some(isCropped)) {
    return toast('已经裁过的图先「恢复整张图」再压缩，否则裁切框会重新计算', 3200)
  }
  const pictures = await readSelected()
  if (!pictures) return
  const before = images.map(({ src }) => src)
  if (before.every(({ length }) => length < SMALL)) return toast('这张图本来就不大，不用压', 2400)
  const moving = await Promise.all(before.map(isMoving))
  if (moving.every(Boolean)) return toast('动图压缩后就不动了，保持原图', 2600)
  const after = await Promise.all(
    images.map((image, n) => (moving[n] ? image.src : smaller(image, pictures[n]))),
  )
  if (after.every((src, n) => src === before[n])) return toast('压缩后反而更大，保持原图', 2600)
  changeImages((image) => {
    image.src = after[images.indexOf(image)] ?? image.src
  })
  toast(`已压缩：${kb(total(before))} → ${kb(total(after))}`, 3000)
}
