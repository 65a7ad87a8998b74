import { clamp } from '../core/basics/numbers'
import { type Corner, cornerSides, type ObjectBox, turned } from '../lesson/page/object-box'
import { PAGE_H, PAGE_W } from '../lesson/records/page-scale'

/** Where a moved box comes to lie, and the line that it snapped to, in page pixels. */
interface Stop {
  at: number
  guide?: number
}

type Place = Pick<ObjectBox, 'x' | 'y' | 'w' | 'h'>

/** Lines of the page that draw a moved box to them, in page pixels: upright ones and level ones. */
export interface SnapLines {
  across: number[]
  down: number[]
}

/** Fractions of the page where lines run: middle, edges and margins. */
const PAGE_LINES = [0.5, 0, 1, 0.05, 0.95]

/** The lines of the page itself, and the edges and middles of what lies on it. */
export function snapLines(others: readonly Place[]): SnapLines {
  const own = (page: number) => PAGE_LINES.map((part) => part * page)
  const of = (from: number, size: number) => [from, from + size / 2, from + size]
  return {
    across: [...own(PAGE_W), ...others.flatMap(({ x, w }) => of(x, w))],
    down: [...own(PAGE_H), ...others.flatMap(({ y, h }) => of(y, h))],
  }
}

/** A line has to be nearer by this much to be preferred to one before it. */
const SAME = 1e-6

/** The nearest line draws an edge or the middle of the box to it. */
function snapped(at: number, size: number, lines: number[], reach: number): Stop {
  let stop: Stop = { at }
  let nearest = reach + SAME
  for (const guide of lines) {
    for (const part of [size / 2, 0, size]) {
      const way = Math.abs(guide - part - at)
      if (way > nearest - SAME) continue
      nearest = way
      stop = { at: guide - part, guide }
    }
  }
  return stop
}

/**
 * How far a box can go along an axis. Something of a single object stays on the page, of several
 * all of them; what hangs over the edge already can stay as it is.
 */
function roomFor(from: number, size: number, page: number, isBlock: boolean): [number, number] {
  const last = isBlock ? page - size : page * 0.98
  return [Math.min(0, last, from), Math.max(0, last, from)]
}

function moveAlong(to: number, room: [number, number], snap: (at: number) => Stop) {
  const at = clamp(to, ...room)
  const stop = snap(at)
  return stop.at === clamp(stop.at, ...room) ? stop : { at }
}

/**
 * Moves a box by so many page pixels; lines within `reach` draw it to them. A block of several
 * objects stops at the edge of the page.
 */
export function moveBox(
  { x, y, w, h }: Place,
  [dx, dy]: [number, number],
  isBlock: boolean,
  lines: SnapLines = { across: [], down: [] },
  reach = 0,
): { across: Stop; down: Stop } {
  const snapX = (at: number) => snapped(at, w, lines.across, reach)
  const snapY = (at: number) => snapped(at, h, lines.down, reach)
  return {
    across: moveAlong(x + dx, roomFor(x, w, PAGE_W, isBlock), snapX),
    down: moveAlong(y + dy, roomFor(y, h, PAGE_H, isBlock), snapY),
  }
}

/** The box around places in page fractions, in page pixels. */
export function blockOf(places: readonly Place[]): ObjectBox {
  const [x, y] = [Math.min(...places.map(({ x }) => x)), Math.min(...places.map(({ y }) => y))]
  const right = Math.max(...places.map(({ x, w }) => x + w))
  const bottom = Math.max(...places.map(({ y, h }) => y + h))
  const [w, h] = [(right - x) * PAGE_W, (bottom - y) * PAGE_H]
  return { x: x * PAGE_W, y: y * PAGE_H, w, h, turn: 0 }
}

/** Moves objects by so many page pixels. */
export function shiftBy(objects: readonly Place[], dx: number, dy: number) {
  for (const object of objects) {
    object.x += dx / PAGE_W
    object.y += dy / PAGE_H
  }
}

/** Page pixels that a corner leaves of an object; smaller ones stay as they are. */
const LEAST_W = 38
const LEAST_H = 18

/** A line that is pulled as near as this to level or upright becomes so. */
const FLAT = 5

/** The length of a side that is pulled. A line may have none, or less when it is pulled past its other end. */
function pulled(from: number, way: number, least: number, canBeFlat: boolean): number {
  const length = from + way
  if (!canBeFlat) return Math.max(Math.min(from, least), length)
  return Math.abs(length) < FLAT ? 0 : length
}

/**
 * Lines run from the lower left to the upper right of their box. One whose sides have turned round lies in
 * a box that is turned by right angles instead.
 */
function turnedRound({ x, y, w, h, turn }: ObjectBox): ObjectBox {
  const [cx, cy] = [x + w / 2, y + h / 2]
  const quarters = w < 0 ? (h < 0 ? 2 : -1) : h < 0 ? 1 : 0
  const isLying = quarters % 2 !== 0
  const [long, high] = [Math.abs(isLying ? h : w), Math.abs(isLying ? w : h)]
  return { x: cx - long / 2, y: cy - high / 2, w: long, h: high, turn: turn + 90 * quarters }
}

/** How a corner is pulled. */
interface Pull {
  keepsRatio: boolean
  canBeFlat?: boolean
  /** The least height of a box so wide, in page pixels. */
  heightAt?: (w: number) => number
}

/** Pulls a corner by so many page pixels. The opposite corner stays where it is. */
export function resizeBox(
  box: ObjectBox,
  corner: Corner,
  dx: number,
  dy: number,
  { keepsRatio, canBeFlat = false, heightAt = () => 0 }: Pull,
): ObjectBox {
  const [across, down] = cornerSides(corner)
  const [wayX, wayY] = turned(dx, dy, -box.turn)
  let w = pulled(box.w, wayX * across, LEAST_W, canBeFlat)
  let h = pulled(box.h, wayY * down, LEAST_H, canBeFlat)
  if (keepsRatio && box.w && box.h) {
    const [scaleX, scaleY] = [w / box.w, h / box.h]
    const lead = Math.abs(scaleX - 1) >= Math.abs(scaleY - 1) ? scaleX : scaleY
    const least = Math.min(1, Math.max(LEAST_W / box.w, LEAST_H / box.h))
    const scale = canBeFlat ? lead : Math.max(lead, least)
    w = box.w * scale
    h = box.h * scale
  }
  if (!canBeFlat) h = Math.max(h, heightAt(w))
  const [shiftX, shiftY] = turned((across * (w - box.w)) / 2, (down * (h - box.h)) / 2, box.turn)
  const [cx, cy] = [box.x + box.w / 2 + shiftX, box.y + box.h / 2 + shiftY]
  return turnedRound({ x: cx - w / 2, y: cy - h / 2, w, h, turn: box.turn })
}
