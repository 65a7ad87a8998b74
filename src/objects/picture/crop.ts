import { clamp } from '../../core/basics/numbers'
import type { ImageObject } from '../../lesson/records/objects'

/** Fractions of a picture that are cut away on each side. */
export type Crop = NonNullable<ImageObject['crop']>

/** A tenth of the picture stays, whatever is cut away. */
export const MOST_CUT = 0.45

const sideOf = (value: unknown) => clamp(Number(value) || 0, 0, MOST_CUT)

export function cropOf({ crop }: ImageObject): Crop {
  return { l: sideOf(crop?.l), t: sideOf(crop?.t), r: sideOf(crop?.r), b: sideOf(crop?.b) }
}

/** What is left of width and height. */
export const leftOver = ({ l, t, r, b }: Crop) => ({ across: 1 - l - r, down: 1 - t - b })

export const isCropped = (image: ImageObject) => Object.values(cropOf(image)).some(Boolean)

/** Mirrored, the sides of the picture are seen on the other side of its frame. */
function mirrored({ flipX, flipY }: ImageObject, { l, t, r, b }: Crop): Crop {
  return { ...(flipX ? { l: r, r: l } : { l, r }), ...(flipY ? { t: b, b: t } : { t, b }) }
}

/** The cuts as they are seen: left is where the left of the frame is. */
export const seenCrop = (image: ImageObject) => mirrored(image, cropOf(image))

/** Cuts a picture as it is seen. What stays of it keeps its place and scale. */
export function cropTo(image: ImageObject, wanted: Partial<Crop>) {
  const before = seenCrop(image)
  const after = { ...before }
  for (const side of ['l', 't', 'r', 'b'] as const)
    after[side] = sideOf(wanted[side] ?? before[side])
  const whole = { w: image.w / leftOver(before).across, h: image.h / leftOver(before).down }
  image.x += whole.w * (after.l - before.l)
  image.y += whole.h * (after.t - before.t)
  image.w = whole.w * leftOver(after).across
  image.h = whole.h * leftOver(after).down
  image.crop = mirrored(image, after)
}

/** Cuts follow the sides of the picture, which on a turned one aren't those of its frame. */
export const isTurned = ({ rot = 0 }: ImageObject) => rot % 360 !== 0
