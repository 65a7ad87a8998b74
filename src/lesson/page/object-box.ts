import { reachNow } from '../../core/input/fingers'
import { operation } from '../../core/joints/operation'
import type { Area, PageSize } from '../../core/windows/in-sight'
import { kindOf, type ObjectBase, type PageObject } from '../records/objects'
import { PAGE_H, PAGE_W, pageScale } from '../records/page-scale'
import { isUnfilled } from '../records/placeholders'
import { LESSON, slideObjects } from '../records/state'

/**
 * Whether an object of a page may be seen at all, also when that isn't the one on the stage. What is
 * still to be filled is there only for who prepares the page.
 */
export function isVisible(object: PageObject, page: readonly PageObject[]): boolean {
  const isClass = LESSON.mode === 'teach'
  if (object.hidden || (object.hideInTeach && isClass)) return false
  return !((isClass || LESSON.isPictured) && isUnfilled(object, page))
}

/** Whether an object is there for who looks at the page now. What isn't takes no press either. */
export const isShown = operation((object: PageObject) => isVisible(object, slideObjects()))

/** Where an object lies, in page pixels, before it is turned about its middle. */
export interface ObjectBox {
  x: number
  y: number
  w: number
  h: number
  /** Degrees clockwise. */
  turn: number
}

/** Corners of a box by the points of the compass; only the corners resize. */
export const CORNERS = ['nw', 'ne', 'sw', 'se'] as const
export type Corner = (typeof CORNERS)[number]

/** On which sides of the middle a corner lies: -1 left or top, 1 right or bottom. */
export function cornerSides(corner: Corner): [across: number, down: number] {
  return [corner.endsWith('e') ? 1 : -1, corner.startsWith('s') ? 1 : -1]
}

/** Nothing is drawn smaller than this, so that it can be seen and taken hold of. */
const SMALLEST_W = 24
const SMALLEST_H = 18

/**
 * Whether a picture lies on its side. Its width and height are those that it takes on the page, so
 * it is laid out in a box of the other shape and turned.
 */
export function isSideways(object: PageObject): boolean {
  const fromUpright = Math.abs((object.rot ?? 0) % 180)
  return !!kindOf(object)?.fillsPlace && fromUpright > 45 && fromUpright < 135
}

/**
 * The box that an object is drawn in, on a page of this size. Frame and hits follow it. Flat lines run
 * within it.
 */
export function boxOf(object: PageObject, W = PAGE_W, H = PAGE_H): ObjectBox {
  const w = Math.max(SMALLEST_W, object.w * W)
  const h = Math.max(SMALLEST_H, object.h * H)
  const box = { x: object.x * W, y: object.y * H, w, h, turn: object.rot ?? 0 }
  if (kindOf(object)?.canBeFlat?.(object)) {
    // A level line has the frame around it.
    box.x -= (w - object.w * W) / 2
    box.y -= (h - object.h * H) / 2
  }
  if (!isSideways(object)) return box
  return { ...box, x: box.x + (w - h) / 2, y: box.y + (h - w) / 2, w: h, h: w }
}

/** Turns a vector clockwise by so many degrees. */
export function turned(x: number, y: number, degrees: number): [x: number, y: number] {
  const angle = (degrees * Math.PI) / 180
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)]
  return [x * cos - y * sin, x * sin + y * cos]
}

/** A point of the page from the middle of a box, along the box's own sides. */
function fromMiddle(px: number, py: number, { x, y, w, h, turn }: ObjectBox) {
  return turned(px - x - w / 2, py - y - h / 2, -turn)
}

/**
 * Drawings stay while their object moves, by up to a page across and down. What lies further away, in
 * page pixels from the middle of the page, can't come onto it before it is drawn anew.
 */
const REACH = 2 * Math.hypot(PAGE_W, PAGE_H)

/** From where to where an object needs a drawing: heights in its box, before that is turned. */
export function reachOf(box: ObjectBox): [top: number, bottom: number] {
  const [, down] = fromMiddle(PAGE_W / 2, PAGE_H / 2, box)
  const middle = box.y + box.h / 2 + down
  return [middle - REACH, middle + REACH]
}

/** Screen pixels beside an object that still hit it. */
const HIT_SLACK = 2
/** Screen pixels around a corner that take hold of it; its mark is smaller. */
const GRIP = 9

function isIn(object: PageObject, px: number, py: number, beside = HIT_SLACK): boolean {
  const box = boxOf(object)
  const [x, y] = fromMiddle(px, py, box)
  const slack = beside / pageScale()
  return Math.abs(x) <= box.w / 2 + slack && Math.abs(y) <= box.h / 2 + slack
}

/** The topmost object that is seen at a point in page pixels. */
export const shownAt = (px: number, py: number): PageObject | undefined =>
  slideObjects().findLast((object) => isShown(object) && isIn(object, px, py))

/** Whether an object stays where it is when it is pressed. */
export const isFixed = (object: PageObject): boolean =>
  !!object.locked || !!kindOf(object)?.isBackground?.(object)

/** Where everything stands that was put on the page, but for its background. */
export function objectPlaces({ W, H }: PageSize): Area[] {
  const standing = slideObjects().filter(
    (object) => isShown(object) && !kindOf(object)?.isBackground?.(object),
  )
  return standing.map((object) => {
    const { x, y, w, h, turn } = boxOf(object, W, H)
    const corners = [turned(w / 2, h / 2, turn), turned(w / 2, -h / 2, turn)]
    const across = Math.max(...corners.map(([dx]) => Math.abs(dx)))
    const down = Math.max(...corners.map(([, dy]) => Math.abs(dy)))
    const [middleX, middleY] = [x + w / 2, y + h / 2]
    return {
      left: middleX - across,
      top: middleY - down,
      right: middleX + across,
      bottom: middleY + down,
    }
  })
}

/** The topmost object whose rim reaches out to a point. */
const besideAt = (px: number, py: number): PageObject | undefined =>
  slideObjects().findLast((object) => {
    const { rim } = kindOf(object) ?? {}
    return isShown(object) && isIn(object, px, py, rim && reachNow(rim))
  })

/** The one that an edit there is about. A fixed one shields what lies below it. */
export function objectAt(px: number, py: number): PageObject | undefined {
  const hit = shownAt(px, py) ?? besideAt(px, py)
  return hit && isFixed(hit) ? undefined : hit
}

/** The corner of an object under a point in page pixels. */
export function handleAt(object: PageObject, px: number, py: number): Corner | undefined {
  if (object.locked) return undefined
  const box = boxOf(object)
  const [x, y] = fromMiddle(px, py, box)
  const [grip, least] = [reachNow(GRIP) / pageScale(), GRIP / pageScale()]
  // The middle of a small object is left to move it.
  const isNear = (way: number, side: number) => {
    const inwards = side / 2 - way
    return -inwards <= grip && inwards <= Math.min(grip, Math.max(least, side / 3))
  }
  return CORNERS.find((corner) => {
    const [across, down] = cornerSides(corner)
    return isNear(x * across, box.w) && isNear(y * down, box.h)
  })
}

/** Puts an object's place and size back into page fractions. */
export function putBox(object: PageObject, { x, y, w, h }: ObjectBox) {
  const isLying = isSideways(object)
  const place: Pick<ObjectBase, 'x' | 'y' | 'w' | 'h'> = isLying
    ? { x: x + (w - h) / 2, y: y + (h - w) / 2, w: h, h: w }
    : { x, y, w, h }
  object.x = place.x / PAGE_W
  object.y = place.y / PAGE_H
  object.w = place.w / PAGE_W
  object.h = place.h / PAGE_H
}
