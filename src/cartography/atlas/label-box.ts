import { inRing } from '../../core/basics/corners'
import type { Box } from '../../core/state/records'
import type { Point } from './rings'

/** The room that a name takes about its middle, in kilometres. */
export const boxAt = ([x, y]: Point, width: number, height: number): Box => ({
  x0: x - width / 2,
  y0: y - height / 2,
  x1: x + width / 2,
  y1: y + height / 2,
})

/** Boxes that only touch don't overlap. */
const overlap = (a: Box, b: Box) => a.x0 < b.x1 && b.x0 < a.x1 && a.y0 < b.y1 && b.y0 < a.y1

export const isFree = (box: Box, taken: Box[]) => !taken.some((other) => overlap(box, other))

/** All around a place, nearest first, in heights of a label. */
const AROUND: Point[] = [[0, 0]]
for (let far = 0.25; far < 12; far += far < 4 ? 0.25 : 0.75) {
  for (let turn = 0; turn < 2 * Math.PI; turn += Math.PI / 8) {
    AROUND.push([1.4 * far * Math.cos(turn), far * Math.sin(turn)])
  }
}

export const isWithin = ([x, y]: Point, rings: Point[][]) =>
  rings.some((ring) => inRing(x, y, ring))

/**
 * Where the name of an area goes: as near to its home as it is free, and within the area when home is
 * and there is room.
 */
export function findRoom(
  home: Point,
  [width, height]: Point,
  rings: Point[][],
  taken: Box[],
): Point {
  const staysWithin = isWithin(home, rings)
  let nearest: Point | undefined
  for (const [across, down] of AROUND) {
    const place: Point = [home[0] + across * height, home[1] + down * height]
    if (!isFree(boxAt(place, width, height), taken)) continue
    if (!staysWithin || isWithin(place, rings)) return place
    nearest ??= place
  }
  return nearest ?? home
}
