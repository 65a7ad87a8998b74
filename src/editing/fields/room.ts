import { kindOf, type PageObject } from '../../lesson/records/objects'
import { PAGE_H } from '../../lesson/records/page-scale'

/** Page pixels that what an object holds takes from top to bottom; 0 for what fits into any box. */
export const heightOf = (object: PageObject): number => kindOf(object)?.heightOf?.(object) ?? 0

/**
 * Changes objects. A text that needs more room than before, as with larger letters, gets it, and none is made
 * lower than it is. One that ended with its text goes on doing so.
 */
export function withRoom(objects: readonly PageObject[], change: () => void) {
  const before = objects.map((object) => ({ h: object.h, height: heightOf(object) }))
  change()
  for (const [at, object] of objects.entries()) {
    const { h, height } = before[at]
    const now = heightOf(object)
    const isFull = h === object.h && Math.abs(h * PAGE_H - height) < 1
    if (isFull && now !== height) object.h = now / PAGE_H
    else if (now > height || object.h < h) object.h = Math.max(object.h, now / PAGE_H)
  }
}
