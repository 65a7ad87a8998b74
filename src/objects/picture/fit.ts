import { isSideways } from '../../lesson/page/object-box'
import type { ImageObject } from '../../lesson/records/objects'
import { PAGE_H, PAGE_W } from '../../lesson/records/page-scale'
import { type Crop, cropOf, leftOver, MOST_CUT } from './crop'

/** Width and height as fractions of the page. */
interface Size {
  w: number
  h: number
}

/** What a picture tells of its size in pixels. Drawings may lack it. */
type Natural = Pick<HTMLImageElement, 'naturalWidth' | 'naturalHeight'>

/**
 * The largest size within the one given that shows a picture undistorted: the part of it that is
 * visible, turned as it stands.
 */
export function fitted(image: ImageObject, picture: Natural, most: Size): Size {
  const { across, down } = leftOver(cropOf(image))
  const width = (picture.naturalWidth || 4) * across
  const height = (picture.naturalHeight || 3) * down
  const shape = isSideways(image) ? height / width : width / height
  const ratio = (shape * PAGE_H) / PAGE_W
  const w = Math.min(most.w, most.h * ratio)
  return { w, h: w / ratio }
}

/** Gives an image another size about its middle. */
export function resizeAbout(image: ImageObject, { w, h }: Size) {
  image.x += (image.w - w) / 2
  image.y += (image.h - h) / 2
  Object.assign(image, { w, h })
}

/** What has to be cut off, evenly on both sides, so that the visible part has the shape of the page. */
function cutToPage(image: ImageObject, picture: Natural): Crop {
  const { h } = fitted(image, picture, { w: 1, h: Number.POSITIVE_INFINITY })
  const [across, down] = h < 1 ? [1 - h, 0] : [0, 1 - 1 / h]
  const before = cropOf(image)
  const left = leftOver(before)
  const x = (left.across * (isSideways(image) ? down : across)) / 2
  const y = (left.down * (isSideways(image) ? across : down)) / 2
  return { l: before.l + x, t: before.t + y, r: before.r + x, b: before.b + y }
}

/** Lets a picture cover the whole page as its background, turned by quarters as it stands. */
export function fillPage(image: ImageObject, picture: Natural) {
  image.rot = Math.round((image.rot ?? 0) / 90) * 90
  // Of a narrow strip too little would be left: then the whole picture is taken.
  if (Object.values(cutToPage(image, picture)).some((side) => side > MOST_CUT))
    image.crop = undefined
  Object.assign(image, { x: 0, y: 0, w: 1, h: 1, crop: cutToPage(image, picture) })
}
