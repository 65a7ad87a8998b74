import { fileIn } from '../../core/basics/base64'
import { h } from '../../core/markup/element'

/** Shorter addresses, in characters, cost nothing as they are. */
const LIGHT = 60_000

/** Whether it holds a large photo. These have no transparent parts: a copy can lie below them. */
export const isLargePhoto = (address: string) =>
  address.length > LIGHT && address.startsWith('data:image/jpeg')

/** Pixels that a page takes in the list of pages. Photos have their small copies from there. */
export const THUMB_W = 300

interface SmallPhoto {
  address: string
  width: number
  /** Data address of the same photo, so many pixels wide. */
  small: Promise<string>
  /** The same, as soon as it is there. */
  made?: string
}

/** The ones made last, oldest first. They are made once, not for every picture of their page. */
let kept: SmallPhoto[] = []
const MOST_KEPT = 60

async function reduce(address: string, width: number): Promise<string> {
  const photo = await createImageBitmap(fileIn(address), {
    resizeWidth: width,
    resizeQuality: 'high',
  })
  const surface = h('canvas', { width: photo.width, height: photo.height })
  surface.getContext('2d')!.drawImage(photo, 0, 0)
  photo.close()
  return surface.toDataURL('image/webp', 0.8)
}

/** A copy of a photo, so many pixels wide. */
export function smallPhoto(address: string, width: number): Promise<string> {
  const known = kept.find((photo) => photo.width === width && photo.address === address)
  // Drawings, and what can't be read, stay as they are.
  const photo: SmallPhoto = known ?? { address, width, small: reduce(address, width) }
  if (!known) {
    photo.small = photo.small.then((made) => (photo.made = made)).catch(() => address)
  }
  kept = [...kept.filter((other) => other !== photo), photo].slice(-MOST_KEPT)
  return photo.small
}

/** The small copy of a large photo that was made last, if there is any. */
export const knownCopy = (address: string): string | undefined =>
  isLargePhoto(address)
    ? kept.findLast((photo) => photo.made && photo.address === address)?.made
    : undefined

/** Exchanges the photos in a drawing for small ones, so that a picture of it is made quickly. */
export async function lightenPhotos(drawing: Element, width: number) {
  const lighten = async (image: Element) => {
    const address = image.getAttribute('href') ?? ''
    if (address.length > LIGHT) image.setAttribute('href', await smallPhoto(address, width))
  }
  await Promise.all([...drawing.querySelectorAll('image')].map(lighten))
}
