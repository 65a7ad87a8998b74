import { clamp } from '../basics/numbers'
import { $ } from '../markup/element'
import {
  type Area,
  allInSight,
  areasOf,
  BESIDE_LINE,
  moved,
  type PageSize,
  sightOfChart,
  THINGS,
} from './in-sight'
import { placeOnScreen } from './movable'

/** Something that a box should leave free, in pixels of the screen. */
interface Taken {
  areas: Area[]
  weight: number
  spare?: number
}

/** Space that a box keeps from its room's edges and from what it must not hide. */
const GAP = 8

/** What it costs to stand a pixel away from its own place: little, so that no box jumps for nothing. */
const WAY = 1e-5

/** The part of an area that a box hides, up to 1. */
function hiddenPart(area: Area, box: Area): number {
  const across = Math.min(area.right, box.right) - Math.max(area.left, box.left)
  const down = Math.min(area.bottom, box.bottom) - Math.max(area.top, box.top)
  const all = (area.right - area.left) * (area.bottom - area.top)
  return across > 0 && down > 0 ? (across * down) / all : 0
}

/** What it costs to have a box there. */
function costOf(box: Area, taken: Taken[]): number {
  let cost = 0
  for (const { areas, weight, spare = 0 } of taken) {
    let hidden = 0
    for (const area of areas) hidden += hiddenPart(area, box)
    const part = hidden / areas.length - spare
    if (part > 0) cost += (weight * part) / (1 - spare)
  }
  return cost
}

/** Where a box of this length can begin: where it is, at the ends, beside what is taken. */
function begins(at: number, length: number, room: [number, number], taken: [number, number][]) {
  const first = room[0] + GAP
  const last = Math.max(first, room[1] - length - GAP)
  const beside = taken.flatMap(([from, to]) => [to + GAP, from - GAP - length])
  return new Set([at, first, last, ...beside].map((begin) => clamp(begin, first, last)))
}

/** The place in a room where a box costs least, as near to its own as that goes, and what it costs there. */
function freePlace(box: Area, room: Area, taken: Taken[]): { place: Area; cost: number } {
  // What may be hidden in part needs no room beside it.
  const edges = taken.flatMap(({ areas, spare }) => (spare ? [] : areas))
  const lefts = begins(
    box.left,
    box.right - box.left,
    [room.left, room.right],
    edges.map(({ left, right }) => [left, right]),
  )
  const tops = begins(
    box.top,
    box.bottom - box.top,
    [room.top, room.bottom],
    edges.map(({ top, bottom }) => [top, bottom]),
  )
  let best = { place: box, cost: Number.POSITIVE_INFINITY }
  for (const left of lefts) {
    for (const top of tops) {
      const place = moved(box, left - box.left, top - box.top)
      const way = WAY * Math.hypot(left - box.left, top - box.top)
      const cost = way < best.cost ? way + costOf(place, taken) : way
      if (cost < best.cost) best = { place, cost }
    }
  }
  return best
}

/** Moves a box to where it costs least when it is so high at least. */
function moveOff(box: HTMLElement, room: HTMLElement, taken: Taken[], least = 0) {
  const now = box.getBoundingClientRect()
  const bottom = Math.max(now.bottom, now.top + least)
  const size = { left: now.left, top: now.top, right: now.right, bottom }
  const { left, top } = freePlace(size, room.getBoundingClientRect(), taken).place
  // What its style sheet centres would grow to both sides.
  if (least || left !== now.left || top !== now.top) placeOnScreen(box, left, top)
}

const OPEN = '.window.show:not(.docked)'

/**
 * The other windows that are open. Each button of a head counts as much as a whole one: it closes what lies
 * there.
 */
const otherWindows = (box: Element): Taken[] =>
  [...document.querySelectorAll(`${OPEN}, ${OPEN} .window-head > button`)]
    .filter((part) => !box.contains(part) && part.checkVisibility())
    .map((part) => ({ areas: [part.getBoundingClientRect()], weight: 1 }))

/** Brings what is told of the page to its place on the screen. */
function onScreen(tell: (page: PageSize) => Taken[]): Taken[] {
  const { left, top, width, height } = $('pageWrap').getBoundingClientRect()
  return tell({ W: width, H: height })
    .filter(({ areas }) => areas.length)
    .map((thing) => ({ ...thing, areas: thing.areas.map((area) => moved(area, left, top)) }))
}

const barsOnScreen = () => onScreen((page) => [{ ...THINGS.bars, areas: areasOf('bars', page) }])

/**
 * Moves a floating box to where it hides least. A small bar stands beside what it belongs to, also where that
 * is on the page: it only has to be seen itself. One that will grow finds room for `least` pixels of height.
 */
export function findRoom(box: HTMLElement, room: HTMLElement, least = 0) {
  const onPage = box.matches('.bar') ? barsOnScreen() : onScreen(allInSight)
  moveOff(box, room, [...otherWindows(box), ...onPage], least)
}

/**
 * The shares of its width and height that a chart may have, and what it costs to be so small. A little lower it is
 * flatter, the lowest cuts off its text: only to hide less of the line.
 */
const CHART_SIZES = [
  { across: 1, down: 1, loss: 0 },
  { across: 0.86, down: 1, loss: 0.02 },
  { across: 1, down: 0.87, loss: 0.5 },
  { across: 0.86, down: 0.87, loss: 0.52 },
  { across: 1, down: 0.78, loss: 1 },
  { across: 0.86, down: 0.78, loss: 1.02 },
]

/**
 * Moves the chart of a line to where it hides least of that, then of all else. It becomes smaller where that
 * helps, and has its own size again where there is room.
 */
export function findRoomForChart(box: HTMLElement, room: HTMLElement) {
  for (const side of ['width', 'height']) box.style.removeProperty(side)
  const { left, top, width } = box.getBoundingClientRect()
  const others = otherWindows(box).map((part) => ({ ...part, weight: BESIDE_LINE }))
  const taken = [...others, ...onScreen(sightOfChart)]
  const around = room.getBoundingClientRect()
  const ways = CHART_SIZES.map(({ across, down, loss }) => {
    // Its texts need more lines when it is narrower.
    box.style.width = `${across * width}px`
    const height = down * box.getBoundingClientRect().height
    const size = { left, top, right: left + across * width, bottom: top + height }
    const { place, cost } = freePlace(size, around, taken)
    return { place, across, down, height, cost: cost + loss }
  })
  const best = ways.reduce((one, other) => (other.cost < one.cost ? other : one))
  if (best.across < 1) box.style.width = `${best.across * width}px`
  else box.style.removeProperty('width')
  if (best.down < 1) box.style.height = `${best.height}px`
  const { place } = best
  if (place.left !== left || place.top !== top) placeOnScreen(box, place.left, place.top)
}

/** Moves it off the bars alone: where it hides none it stays, also beside the room. */
export function freeBars(box: HTMLElement, room: HTMLElement) {
  const bars = barsOnScreen()
  if (costOf(box.getBoundingClientRect(), bars)) moveOff(box, room, bars)
}

/** Steps by which a height is tried, in pixels. */
const STEP = 8

/** What other windows leave of something, and of the share of it that may be hidden. */
function leftBy(windows: Taken[], thing: Taken): Taken {
  const { areas, spare } = thing
  if (!spare) return thing
  const free = areas.filter((area) => !windows.some((other) => hiddenPart(area, other.areas[0])))
  const still = spare * areas.length - (areas.length - free.length)
  return { ...thing, areas: free, spare: Math.max(0, still) / free.length }
}

/** The height up to which a box can grow where it stands without hiding more than one of this height. */
export function roomToGrow(box: HTMLElement, room: HTMLElement, least: number): number {
  const place = box.getBoundingClientRect()
  const others = otherWindows(box)
  const taken = [...others, ...onScreen(allInSight).map((thing) => leftBy(others, thing))]
  const costAt = (height: number) => {
    const { left, right, top } = place
    return costOf({ left, right, top, bottom: top + height + GAP }, taken)
  }
  const allowed = costAt(least)
  let height = least
  const most = room.getBoundingClientRect().bottom - GAP - place.top
  while (height + STEP <= most && costAt(height + STEP) <= allowed) height += STEP
  return height
}
