import { clamp } from '../core/numbers'
import { type Corner, cornerSides, type ObjectBox, turned } from '../lesson/deco-box'
import { PAGE_H, PAGE_W } from '../lesson/page-scale'

/** Where a moved object comes to lie, and the line of the page that it snapped to, in page pixels. */
interface Stop {
  at: number
  guide?: number
}

/** The middle of the page draws an object first, then the edges do. */
function snapped(at: number, size: number, page: number, reach: number): Stop {
  if (Math.abs(at + size / 2 - page / 2) <= reach) return { at: (page - size) / 2, guide: page / 2 }
  if (Math.abs(at) <= reach) return { at: 0, guide: 0 }
  if (Math.abs(at + size - page) <= reach) return { at: page - size, guide: page }
  return { at }
}

/** Moves along one axis; something of the object stays on the page. */
function moveAlong(from: number, way: number, size: number, page: number, reach: number): Stop {
  const at = clamp(from + way, Math.min(0, from), Math.max(page * 0.98, from))
  return snapped(at, size, page, reach)
}

type Place = Pick<ObjectBox, 'x' | 'y' | 'w' | 'h'>

/** Moves a box by so many page pixels; lines of the page within `reach` draw it to them. */
export function moveBox({ x, y, w, h }: Place, dx: number, dy: number, reach: number) {
  return {
    across: moveAlong(x, dx, w, PAGE_W, reach),
    down: moveAlong(y, dy, h, PAGE_H, reach),
  }
}

/** Page pixels that a corner leaves of an object; smaller ones stay as they are. */
const LEAST_W = 38
const LEAST_H = 18

/** Pulls a corner by so many page pixels. The opposite corner stays where it is. */
export function resizeBox(
  box: ObjectBox,
  corner: Corner,
  dx: number,
  dy: number,
  keepsRatio: boolean,
): ObjectBox {
  const [across, down] = cornerSides(corner)
  const [wayX, wayY] = turned(dx, dy, -box.turn)
  const leastX = Math.min(1, LEAST_W / box.w)
  const leastY = Math.min(1, LEAST_H / box.h)
  let scaleX = Math.max(leastX, 1 + (wayX * across) / box.w)
  let scaleY = Math.max(leastY, 1 + (wayY * down) / box.h)
  if (keepsRatio) {
    const lead = Math.abs(scaleX - 1) >= Math.abs(scaleY - 1) ? scaleX : scaleY
    scaleX = Math.max(lead, leastX, leastY)
    scaleY = scaleX
  }
  const [w, h] = [box.w * scaleX, box.h * scaleY]
  const [shiftX, shiftY] = turned((across * (w - box.w)) / 2, (down * (h - box.h)) / 2, box.turn)
  const [cx, cy] = [box.x + box.w / 2 + shiftX, box.y + box.h / 2 + shiftY]
  return { x: cx - w / 2, y: cy - h / 2, w, h, turn: box.turn }
}
