import { plainLon } from '../../core/basics/geodesy'
import { clamp } from '../../core/basics/numbers'
import { multiples } from '../../core/basics/round-steps'
import { mk } from '../../core/markup/element'
import type { Box } from '../../core/state/records'
import { S } from '../../core/state/state'
import { growth } from '../../mapview/contours/contour-labels'
import { markText, widthOf } from '../../mapview/screen/screen-marks'
import {
  countedToView,
  demToScreen,
  screenToDem,
  shownLongitudes,
  viewLayer,
  viewToLonLat,
} from '../../mapview/view/view'
import { fittingSize, type Rect } from './pieces'

const INK = '#2b3440'
const SIZE = 11
/** Pixels between coordinates and a bar. */
const GAP = 4

/** A longitude or latitude as on printed school maps: 118°47′30″E. */
export function fmtDMS(degrees: number, isLon: boolean): string {
  const value = isLon ? plainLon(degrees) : degrees
  const letter = isLon ? (value < 0 ? 'W' : 'E') : value < 0 ? 'S' : 'N'
  const seconds = Math.round(Math.abs(value) * 3600)
  const [d, m, s] = [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60, seconds % 60]
  return `${d}°${m}′${s ? `${s}″` : ''}${letter}`
}

const STEPS = [0.001, 0.002, 0.005, 0.01, 0.02, 0.05, 0.1, 0.2, 0.5, 1, 2, 5, 10, 20, 30]

/** Degrees between two lines of the net, for a map that is so many degrees wide. */
export const netStep = (width: number) => STEPS.findLast((step) => step <= width / 5) ?? STEPS[0]

/** A place on the globe, its longitude as the view counts it, in pixels of a plain page. */
function toPage(lon: number, lat: number): [x: number, y: number] {
  const [x, y] = countedToView(lon, lat) ?? [0, 0]
  const [sx, sy] = demToScreen(x, y)
  return [sx / growth(), sy / growth()]
}

interface Corners {
  west: number
  north: number
  east: number
  south: number
}

/**
 * What the frame around the map shows of the globe, beyond which a map of the world leaves room.
 * Nothing for terrain without a place there.
 */
function cornersOf({ x0, y0, x1, y1 }: Box): Corners | undefined {
  if (!viewLayer()?.work.geo) return undefined
  const [first, last] = shownLongitudes()
  const at = (x: number, y: number) => {
    const [lon, lat] = viewToLonLat(...screenToDem(x * growth(), y * growth()))!
    return [clamp(lon, first, last), clamp(lat, -90, 90)]
  }
  const [west, north] = at(x0, y0)
  const [east, south] = at(x1, y1)
  return east > west && north > south ? { west, north, east, south } : undefined
}

const LINE = { stroke: 'rgba(43,52,64,.4)', 'stroke-width': 0.8, 'stroke-dasharray': '3 4' }
const TICK = { stroke: INK, 'stroke-width': 0.9 }

/** Meridians and parallels, named outside the frame. `left` is where there is room for names. */
function drawNet(group: SVGGElement, box: Box, corners: Corners, left: number) {
  let free = left
  const { x0, y0, x1, y1 } = box
  const { west, north, east, south } = corners
  const step = netStep(east - west)
  const letters = { size: SIZE, weight: 400, edge: 0 }
  for (const lon of multiples(west, east, step)) {
    const [x] = toPage(lon, north)
    mk('path', { d: `M${x} ${y0}V${y1}`, ...LINE }, group)
    mk('path', { d: `M${x} ${y0}v5M${x} ${y1}v-5`, ...TICK }, group)
    const text = fmtDMS(lon, true)
    const half = widthOf(text, SIZE) / 2
    if (x - half < free || x + half > x1) continue
    markText(group, x, y0 - 4, text, INK, { ...letters, anchor: 'middle' })
    free = x + half + 8
  }
  let above = y1 + SIZE
  for (const lat of multiples(south, north, step)) {
    const [, y] = toPage(west, lat)
    mk('path', { d: `M${x0} ${y}H${x1}`, ...LINE }, group)
    mk('path', { d: `M${x0} ${y}h5M${x1} ${y}h-5`, ...TICK }, group)
    if (y > above) continue
    above = y - SIZE
    const text = fmtDMS(lat, false)
    markText(group, x0 - 4, y + 4, text, INK, { ...letters, anchor: 'end' })
    markText(group, x1 + 4, y + 4, text, INK, { ...letters, anchor: 'start' })
  }
}

/** The share of their size that coordinates keep where they have little room. */
const LEAST = 0.7

/** The size of a text below the map that ends at `right`: it has room beside the bar of a class. */
function sizeBeside(bars: Rect[], text: string, right: number, y: number): number {
  const left = right - widthOf(text, SIZE, 600)
  const ends = bars
    .filter((bar) => bar.x < left && bar.y < y + GAP && bar.y + bar.h > y - SIZE - GAP)
    .map((bar) => bar.x + bar.w + GAP)
  const size = fittingSize(text, SIZE, 600, right - Math.max(left, ...ends))
  return Math.max(LEAST * SIZE, size)
}

/**
 * Writes where two corners of the map lie, the north-western one above it and the south-eastern one
 * below, and draws the net when it is wanted.
 */
export function drawGraticule(group: SVGGElement, box: Box, bars: Rect[]) {
  const corners = cornersOf(box)
  if (!corners) return
  const { west, north, east, south } = corners
  const letters = { size: SIZE, weight: 600, edge: 0 }
  const first = `${fmtDMS(west, true)}\u2002${fmtDMS(north, false)}`
  const last = `${fmtDMS(east, true)}\u2002${fmtDMS(south, false)}`
  const [left] = toPage(west, north)
  const [right] = toPage(east, south)
  markText(group, left, box.y0 - 4, first, INK, letters)
  const y = box.y1 + SIZE + 4
  const size = sizeBeside(bars, last, right, y)
  markText(group, right, y, last, INK, { ...letters, size, anchor: 'end' })
  if (S.settings.mapGridNet) drawNet(group, box, corners, left + widthOf(first, SIZE, 600) + 8)
}
