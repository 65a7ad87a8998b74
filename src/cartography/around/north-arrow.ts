import { mk } from '../../core/markup/element'
import { FONT, halo } from '../../mapview/marks/style'

const INK = '#2b3440'

/** The looks of the north arrow, by their number in the settings. */
export const NORTH_STYLES = ['经典', '罗盘星', '简约', '菱形针']

type Point = [x: number, y: number]

const shape = (points: Point[]) => `M${points.map((point) => point.join(' ')).join('L')}Z`

function disc(group: SVGElement) {
  const look = { fill: '#fff', stroke: INK, 'stroke-opacity': 0.5, 'stroke-width': 0.9 }
  mk('circle', { r: 13, ...look }, group)
}

function at(radius: number, degrees: number): Point {
  const turn = (degrees * Math.PI) / 180
  return [radius * Math.cos(turn), radius * Math.sin(turn)].map((side) => +side.toFixed(2)) as Point
}

/** Eight points; the first shows north. */
function star(): string {
  const points = Array.from({ length: 8 }, (_, i) => [
    at(i ? 10 : 11.5, 45 * i - 90),
    at(3.8, 45 * i - 67.5),
  ])
  return shape(points.flat())
}

const DRAW: ((group: SVGElement) => void)[] = [
  (group) => {
    disc(group)
    mk('path', { d: 'M0 -9L4 6L0 2.5L-4 6Z', fill: INK }, group)
  },
  (group) => {
    disc(group)
    mk('path', { d: star(), fill: INK }, group)
    mk('circle', { r: 1.7, fill: '#fff' }, group)
  },
  (group) => void mk('path', { d: 'M0 -13L4.4 11L0 6.5L-4.4 11Z', fill: INK }, group),
  (group) => {
    disc(group)
    const line = { stroke: INK, 'stroke-width': 0.8 }
    mk('path', { d: 'M0 -11L5.2 0L0 11Z', fill: '#fff', ...line }, group)
    mk('path', { d: 'M0 -11L-5.2 0L0 11Z', fill: INK, ...line }, group)
  },
]

/** The style that a number of the settings means. */
export const northStyle = (style: number) =>
  Math.min(Math.max(Math.round(style) || 0, 0), DRAW.length - 1)

/** The arrow without its letter, about the origin and 26 units high. */
export function drawNeedle(group: SVGElement, style: number) {
  DRAW[northStyle(style)](group)
}

/** Size of the whole arrow at factor 1, and where the middle of its needle lies. */
export const NORTH = { w: 30, h: 42, x: 15, y: 28 }

/** Draws the north arrow `k` times its plain size, with its upper left corner at the origin. */
export function drawNorthArrow(group: SVGElement, k: number, style: number) {
  const arrow = mk('g', { transform: `scale(${k}) translate(${NORTH.x} ${NORTH.y})` }, group)
  drawNeedle(arrow, style)
  const letters = { 'font-family': FONT, 'font-size': 11, 'font-weight': 700, fill: INK }
  const place = { y: -16, 'text-anchor': 'middle', ...halo(2.4) }
  mk('text', { ...letters, ...place }, arrow).textContent = 'N'
}
