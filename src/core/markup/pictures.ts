import type { Read } from '../basics/read-value'
import { h } from './element'
import { isNested, NESTED } from './nested-drawings'

/**
 * Takes a picture from a file. Only the picture itself: an address would tell its owner who opens the project.
 */
export const picture: Read<string> = (value) =>
  typeof value === 'string' && value.startsWith('data:image/') && !isNested(value)
    ? value
    : undefined

/** Pictures of more than this many MB are refused. */
const MOST_MB = 16

/** A file as an address that holds all of it. */
export function readDataUrl(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(reader.result as string)
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(file)
  })
}

/**
 * The picture in a file. Its `src` holds the file, byte for byte, so that it can be kept with a
 * project. Fails with a message for the user.
 */
export async function readPicture(file: Blob): Promise<HTMLImageElement> {
  if (file.size > MOST_MB * 1024 * 1024) throw new Error(`图片太大（上限 ${MOST_MB} MB）`)
  const picture = new Image()
  const address = await readDataUrl(file).catch(() => '')
  if (isNested(address)) throw new Error(NESTED)
  try {
    picture.src = address
    await picture.decode()
  } catch (cause) {
    throw new Error('这张图片读不出来', { cause })
  }
  return picture
}

/** Below this, of 255, a pixel lets through what lies behind it. */
const OPAQUE = 250

function isTransparent(pen: CanvasRenderingContext2D): boolean {
  const { data } = pen.getImageData(0, 0, pen.canvas.width, pen.canvas.height)
  for (let at = 3; at < data.length; at += 4) if (data[at] < OPAQUE) return true
  return false
}

/**
 * The data address of a picture whose longer side has at most so many pixels: JPEG of this quality, 0
 * to 1, or PNG when one can see through it. With a colour as `ground` it is always JPEG.
 */
export async function shrink(
  picture: HTMLImageElement,
  longest: number,
  quality: number,
  ground?: string,
): Promise<string> {
  await picture.decode()
  const { naturalWidth, naturalHeight } = picture
  const factor = Math.min(1, longest / Math.max(naturalWidth, naturalHeight))
  const [width, height] = [naturalWidth, naturalHeight].map((side) =>
    Math.max(1, Math.round(side * factor)),
  )
  const surface = h('canvas', { width, height })
  const pen = surface.getContext('2d')!
  pen.imageSmoothingQuality = 'high'
  if (ground) {
    pen.fillStyle = ground
    pen.fillRect(0, 0, width, height)
  }
  pen.drawImage(picture, 0, 0, width, height)
  return surface.toDataURL(isTransparent(pen) ? 'image/png' : 'image/jpeg', quality)
}
