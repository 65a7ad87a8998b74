import { fmt } from '../../core/basics/numbers'
import { $, mk, setText } from '../../core/markup/element'
import { isWholePage } from '../../core/state/easel'
import { S } from '../../core/state/state'
import { standAbove } from '../../core/windows/in-sight'
import { groundSize, ifAssumed } from '../../terrain/grid/ground-size'
import { growth } from '../contours/contour-labels'
import { metresPerPixel, screenToDem, viewLayer, viewToLonLat } from '../view/view'
import { creditPlace } from './data-credit'
import type { ScreenPainter } from './screen-layer'
import { markText, widthOf } from './screen-marks'

/** Metres that a scale bar can show. */
export const LENGTHS = [0, 1, 2, 3, 4, 5, 6].flatMap((zeros) =>
  [1, 2, 5].map((digit) => digit * 10 ** zeros),
)

/** Pixels of a plain stage that the bar should come near to without passing them. */
const TARGET = 110

/** The length of the bar for a scale in metres a pixel; nothing where no bar would help. */
function scaleBarLength(metresPerPixel: number): { metres: number; pixels: number } | null {
  const metres = LENGTHS.findLast((length) => length <= TARGET * metresPerPixel) ?? 1
  const pixels = metres / metresPerPixel
  return pixels > 8 && pixels < 320 ? { metres, pixels } : null
}

/** Scales that differ by less look the same. */
const SAME_SCALE = 1.1

/** Degrees around the equator with its scale. */
const AT_EQUATOR = 3

function latitudeText(lat: number): string {
  const degrees = Math.round(Math.abs(lat))
  if (degrees <= AT_EQUATOR) return '赤道'
  return `${lat > 0 ? '北纬' : '南纬'} ${degrees}°`
}

/** What must be known of the scale between two heights of the stage, to measure with it. */
function scaleNote(top: number, bottom: number): string {
  const assumed = ifAssumed(viewLayer()?.work.dem)
  if (assumed) return assumed
  const middle = (top + bottom) / 2
  const scales = [top, middle, bottom].map(metresPerPixel)
  const place = viewToLonLat(...screenToDem(0, middle))
  const isSame = Math.max(...scales) <= SAME_SCALE * Math.min(...scales)
  return isSame || !place ? '' : `（${latitudeText(place[1])}）`
}

/** A length as the scale bar of a map names it that reaches from one height of the stage to another. */
export function scaleText(metres: number, top: number, bottom: number): string {
  const length = metres >= 1000 ? `${metres / 1000} km` : `${metres} m`
  return length + scaleNote(top, bottom)
}

/** The bar that the stage shows; the cartography view has one of its own. */
export const shownBar = () =>
  viewLayer() && isWholePage() && !S.mapMode && scaleBarLength(metresPerPixel() * growth())

/** The bar at the lower right, above the credit. */
export const scaleBar: ScreenPainter = {
  name: 'scale bar',
  paint(group, { W, H }) {
    const unit = growth()
    const bar = shownBar()
    if (!bar) return
    const { metres, pixels } = bar
    const text = scaleText(metres, 0, H)
    const letters = { size: 10.5, weight: 500, edge: 0, anchor: 'middle' } as const
    const width = Math.max(pixels, widthOf(text, letters.size, letters.weight))
    const start = (width - pixels) / 2
    const below = creditPlace({ W, H })?.top ?? H
    const bottom = Math.min(H - 28 * unit, below - 4 * unit)
    const home = {
      left: W - (width + 29) * unit,
      right: W - 15 * unit,
      top: bottom - 28 * unit,
      bottom,
    }
    const place = standAbove(home, { W, H })
    const transform = `translate(${place.left + 7 * unit} ${place.top + 16 * unit}) scale(${unit})`
    const host = mk('g', { id: 'scaleBar', transform }, group)
    const plate = { x: -7, y: -16, width: width + 14, height: 28, rx: 4 }
    mk('rect', { ...plate, fill: 'rgba(255,255,255,.9)' }, host)
    const line = `M${start} -4v8m0 -4h${pixels}m0 -4v8`
    mk('path', { d: line, fill: 'none', stroke: '#2b3440', 'stroke-width': 1.3 }, host)
    markText(host, width / 2, -6, text, '#2b3440', letters)
  },
}

/** Writes scale and extent beside the map. */
export function updateHud() {
  const grid = viewLayer()?.work
  setText($('hudScale'), `每像素 ${fmt(metresPerPixel())} m`)
  if (!grid) return setText($('hudExtent'), '')
  const { width, height } = groundSize(grid, S.boxSel)
  setText(
    $('hudExtent'),
    `范围 ${fmt(width / 1000)} × ${fmt(height / 1000)} km${ifAssumed(grid.dem)}`,
  )
}
