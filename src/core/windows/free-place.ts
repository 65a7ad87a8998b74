import { clamp } from '../basics/numbers'
import { placeOnScreen } from './movable'

/** A piece of the screen, in pixels. */
interface Area {
  left: number
  top: number
  right: number
  bottom: number
  /** How much it matters that it is seen; 1 when absent. */
  weight?: number
}

/** Space that a box keeps from its room's edges and from what it must not hide. */
const GAP = 8

/** The part of an area that a box hides, up to 1. */
function hiddenPart(area: Area, box: Area): number {
  const across = Math.min(area.right, box.right) - Math.max(area.left, box.left)
  const down = Math.min(area.bottom, box.bottom) - Math.max(area.top, box.top)
  const all = (area.right - area.left) * (area.bottom - area.top)
  return across > 0 && down > 0 ? (across * down) / all : 0
}

/** Where a box of this length can begin: where it is, at the ends, beside what is taken. */
function begins(at: number, length: number, room: [number, number], taken: [number, number][]) {
  const first = room[0] + GAP
  const last = Math.max(first, room[1] - length - GAP)
  const beside = taken.flatMap(([from, to]) => [to + GAP, from - GAP - length])
  return [at, first, last, ...beside].map((begin) => clamp(begin, first, last))
}

/** The place in a room where a box hides least of what is taken, as near to its own as that goes. */
function freePlace(box: Area, room: Area, taken: Area[]): { left: number; top: number } {
  const [width, height] = [box.right - box.left, box.bottom - box.top]
  const across = taken.map(({ left, right }): [number, number] => [left, right])
  const down = taken.map(({ top, bottom }): [number, number] => [top, bottom])
  let best = { left: box.left, top: box.top, cost: Number.POSITIVE_INFINITY }
  for (const left of begins(box.left, width, [room.left, room.right], across)) {
    for (const top of begins(box.top, height, [room.top, room.bottom], down)) {
      const there = { left, top, right: left + width, bottom: top + height }
      const hidden = taken.reduce(
        (sum, area) => sum + hiddenPart(area, there) * (area.weight ?? 1),
        0,
      )
      const way = Math.hypot(left - box.left, top - box.top)
      const cost = hidden + way / 1e6
      if (cost < best.cost) best = { left, top, cost }
    }
  }
  return best
}

export interface Point {
  x: number
  y: number
}

/** Pixels around a point that belong to it. */
const REACH = 17

const around = ({ x, y }: Point): Area => ({
  left: x - REACH,
  top: y - REACH,
  right: x + REACH,
  bottom: y + REACH,
})

function moveOff(box: HTMLElement, room: HTMLElement, taken: Area[]) {
  const now = box.getBoundingClientRect()
  const { left, top } = freePlace(now, room.getBoundingClientRect(), taken)
  if (left !== now.left || top !== now.top) placeOnScreen(box, left, top)
}

const areasOf = (selector: string, except?: Element): Area[] =>
  [...document.querySelectorAll(selector)]
    .filter((part) => !except?.contains(part) && part.checkVisibility())
    .map((part) => part.getBoundingClientRect())

/** Bars that no window hides as it or they appear, wherever the user had put it. */
const barAreas = () => areasOf('.stays-free')

const OPEN = '.window.show:not(.docked)'
/** Each button of a head counts as much as a whole window: it closes what lies there. */
const WINDOWS = `${OPEN}, ${OPEN} .window-head > button`

/** Where the things are now that windows rather leave free, too, but that are no elements. `start.ts` fills it. */
export const seenPlaces: (() => DOMRect[])[] = []

/** What a window rather leaves free. A small bar stands beside what it belongs to, also there. */
function seenAreas(box: HTMLElement): Area[] {
  if (!box.matches('.window')) return []
  const areas = [...areasOf('.stays-seen'), ...seenPlaces.flatMap((places) => places())]
  return areas.map(({ left, top, right, bottom }) => ({ left, top, right, bottom, weight: 0.4 }))
}

/** Moves a floating box off the windows that are open, and off some points of the screen. */
export function findRoom(box: HTMLElement, room: HTMLElement, points: Point[] = []) {
  const taken = [...areasOf(WINDOWS, box), ...seenAreas(box), ...points.map(around)]
  moveOff(box, room, [...barAreas(), ...taken])
}

/** Moves it off these bars alone. */
export function freeBars(box: HTMLElement, room: HTMLElement) {
  const bars = barAreas()
  if (bars.length) moveOff(box, room, bars)
}
