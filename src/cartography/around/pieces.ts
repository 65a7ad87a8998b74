import { clamp } from '../../core/basics/numbers'
import { mk } from '../../core/markup/element'
import { stageWidth } from '../../core/state/easel'
import type { Shift } from '../../core/state/records'
import { standAbove } from '../../core/windows/in-sight'
import { growth, PLAIN_WIDTH } from '../../mapview/contours/contour-labels'
import { TOOL_BLUE } from '../../mapview/marks/style'
import { widthOf } from '../../mapview/screen/screen-marks'
import type { FxKey } from './settings'

/** All sizes on the sheet are pixels of a plain page; the whole grows with the stage. */
export interface Place {
  x: number
  y: number
}

export interface Rect extends Place {
  w: number
  h: number
}

/** One thing on the sheet that the user can move. */
export interface Piece {
  key: FxKey
  w: number
  h: number
  /** Where it stands by itself: the first of these where nothing else is. */
  places: [Place, ...Place[]]
  /** It lies on the map, not beside it. */
  isOnMap?: boolean
  /** Draws it with its upper left corner at the origin. */
  draw(group: SVGGElement): void
}

/** Things on the sheet keep so far off each other. */
export const GAP = 6

const overlap = (a: Rect, b: Rect) =>
  a.x < b.x + b.w + GAP && b.x < a.x + a.w + GAP && a.y < b.y + b.h + GAP && b.y < a.y + a.h + GAP

/** Keeps a thing on the page, where it can be reached. */
export function keepOn(page: Rect, { x, y, w, h }: Rect): Rect {
  const along = (at: number, size: number, room: number) =>
    clamp(at, 2, Math.max(2, room - size - 2))
  return { x: along(x, w, page.w), y: along(y, h, page.h), w, h }
}

/** Keeps a thing that lies on the map above what would cover it there, such as the bar of a class. */
function keepSeen(page: Rect, rect: Rect): Rect {
  const unit = growth()
  const { x, y, w, h } = rect
  const box = { left: x * unit, right: (x + w) * unit, top: y * unit, bottom: (y + h) * unit }
  const { top } = standAbove(box, { W: page.w * unit, H: page.h * unit })
  return { ...rect, y: y + (top - box.top) / unit }
}

/** How large a sheet is that is smaller than a plain page, beside that; else 1. */
export const smallness = () => Math.min(1, stageWidth() / PLAIN_WIDTH)

/** Where a thing is that the user has moved from its home. On a smaller sheet it is as much nearer. */
export const movedFrom = ({ x, y }: Place, { dx, dy }: Shift): Place => ({
  x: x + dx * smallness(),
  y: y + dy * smallness(),
})

/** Where a thing stands, given what the user has moved it by and what stands there already. */
export function placeOf(piece: Piece, shift: Shift, page: Rect, taken: Rect[]): Rect {
  const { places, w, h, isOnMap } = piece
  const [home] = places
  const put = ({ x, y }: Place) => {
    const rect = keepOn(page, { x, y, w, h })
    return isOnMap ? keepSeen(page, rect) : rect
  }
  if (shift.dx || shift.dy) return put(movedFrom(home, shift))
  const rects = places.map(put)
  return rects.find((rect) => !taken.some((other) => overlap(rect, other))) ?? rects[0]
}

/** A dashed frame around the selected thing, which pictures leave out. */
export function drawSelection(group: SVGGElement, { x, y, w, h }: Rect) {
  const line = { stroke: TOOL_BLUE, 'stroke-width': 1.4, 'stroke-dasharray': '5 3', fill: 'none' }
  const place = { x: x - 3, y: y - 3, width: w + 6, height: h + 6, rx: 4 }
  mk('rect', { ...place, ...line, 'data-ui': 1 }, group)
}

/** The size in which a text has room: smaller than wanted where it must. */
export function fittingSize(text: string, size: number, weight: number, room: number): number {
  return size * Math.min(1, Math.max(1, room) / Math.max(1, widthOf(text, size, weight)))
}
