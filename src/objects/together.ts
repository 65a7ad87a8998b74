import { clamp } from '../core/basics/numbers'
import type { PageObject } from '../lesson/records/objects'
import { PAGE_H, PAGE_W } from '../lesson/records/page-scale'

/** Room between objects that come together, and what a row of them takes of the page's width at most. */
const GAP = 0.01
const MOST_TOGETHER = 0.6
/** A row that would make all of them narrower than this is parted. */
const NARROWEST = 1 / 6

/** Lays objects side by side about a point of the page, in its fractions, as far as it has room there. */
function layBeside(objects: readonly PageObject[], scale: number, x: number, y: number) {
  const width = objects.reduce((sum, { w }) => sum + (w + GAP) * scale, -GAP * scale)
  let left = clamp(x - width / 2, 0, Math.max(0, 1 - width))
  for (const object of objects) {
    object.w *= scale
    object.h *= scale
    object.x = left
    object.y = clamp(y - object.h / 2, 0, Math.max(0, 1 - object.h))
    left += object.w + GAP * scale
  }
}

/** The room for each of so many objects when they fill the page in so many columns. */
function cellFor(count: number, cols: number) {
  const gap = { w: GAP, h: (GAP * PAGE_W) / PAGE_H }
  const w = Math.max(0, (1 - gap.w) / cols - gap.w)
  const h = Math.max(0, (1 - gap.h) / Math.ceil(count / cols) - gap.h)
  return { w, h, gap, scaleOf: (object: PageObject) => Math.min(w / object.w, h / object.h) }
}

/** Lays objects in rows over the whole page, as large as it has room for. */
function layInRows(objects: readonly PageObject[]) {
  const shown = (cols: number) => {
    const { scaleOf } = cellFor(objects.length, cols)
    return objects.reduce((sum, object) => sum + object.w * object.h * scaleOf(object) ** 2, 0)
  }
  const numbers = objects.map((_, at) => at + 1)
  const cols = numbers.reduce((best, other) => (shown(other) > shown(best) ? other : best))
  const { w, h, gap, scaleOf } = cellFor(objects.length, cols)
  objects.forEach((object, at) => {
    const scale = scaleOf(object)
    object.w *= scale
    object.h *= scale
    object.x = gap.w + (at % cols) * (w + gap.w) + (w - object.w) / 2
    object.y = gap.h + Math.floor(at / cols) * (h + gap.h) + (h - object.h) / 2
  })
}

/** Lays objects that come together side by side about a point of the page; many take the whole page. */
export function layTogether(objects: readonly PageObject[], x: number, y: number) {
  const full = objects.reduce((sum, { w }) => sum + w + GAP, -GAP)
  const scale = objects.length > 1 ? Math.min(1, MOST_TOGETHER / full) : 1
  const widest = Math.max(...objects.map(({ w }) => w))
  if (scale < 1 && widest * scale < NARROWEST) layInRows(objects)
  else layBeside(objects, scale, x, y)
}
