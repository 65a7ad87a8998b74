import type { Box, Cell, ContourLevel, Grid } from '../core/records'
import { levelLines } from './joined-lines'
import { stretches } from './line-stretches'

/** A place on a contour line where its height could be written. */
export interface LabelPlace {
  /** In work-grid cells. */
  x: number
  y: number
  /** Metres. */
  e: number
  /** Degrees that the text is turned by, so that it follows the line and reads from left to right. */
  angle: number
  /** How well the text sits: 1 on a straight stretch, less on a bend, an end or the terrain's edge. */
  fit: number
}

/** About as many places are looked at on each level. */
const PLACES = 40

const isInside = ({ x, y }: Cell, box: Box) =>
  x >= box.x0 && x <= box.x1 && y >= box.y0 && y <= box.y1

/** Places along the lines of a level for a text that is `width` cells wide. */
export function placesOnLevel(level: ContourLevel, grid: Grid, width: number): LabelPlace[] {
  const lines = levelLines(level)
  const { points } = lines
  const room = {
    x0: width / 2,
    y0: width / 2,
    x1: grid.cols - width / 2,
    y1: grid.rows - width / 2,
  }
  const at = (point: number): [x: number, y: number] => [points[2 * point], points[2 * point + 1]]
  return stretches(lines, PLACES, width, at).map(({ at: [x, y], angle, fit }) => ({
    x,
    y,
    e: level.elev,
    angle: (angle * 180) / Math.PI,
    fit: fit * (isInside({ x, y }, room) ? 1 : 0.3),
  }))
}

/** Equal numbers stand so many times further apart than others. */
const SAME_HEIGHT = 2.5

/** After its first number a level gets more only where they sit well. */
const GOOD_FIT = 0.85

/**
 * Chooses places by turns, one a level, so that every level gets a number before any gets two. In
 * each turn the level with the fewest places comes first. What is in view goes before the rest.
 */
export function choosePlaces(
  levels: LabelPlace[][],
  view: Box,
  distance: number,
  most: number,
): LabelPlace[] {
  const rank = (place: LabelPlace) => place.fit + (isInside(place, view) ? 10 : 0)
  let queues = levels
    .map((places) => [...places].sort((a, b) => rank(b) - rank(a)))
    .sort((a, b) => a.length - b.length)
  const chosen: LabelPlace[] = []
  const isFree = ({ x, y, e }: LabelPlace) =>
    chosen.every((other) => {
      const least = other.e === e ? distance * SAME_HEIGHT : distance
      return Math.hypot(other.x - x, other.y - y) >= least
    })
  for (let turn = 0; queues.length && chosen.length < most; turn++) {
    queues = queues.filter((queue) => {
      const at = queue.findIndex((place) => (!turn || place.fit >= GOOD_FIT) && isFree(place))
      if (at < 0 || chosen.length >= most) return false
      chosen.push(queue[at])
      queue.splice(0, at + 1)
      return true
    })
  }
  return chosen
}
