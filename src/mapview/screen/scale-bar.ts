import { fmt } from '../../core/basics/numbers'
import { $, mk, setText } from '../../core/markup/element'
import { isWholePage } from '../../core/state/sheet'
import { S } from '../../core/state/state'
import { standAbove } from '../../core/windows/in-sight'
import { growth } from '../contours/contour-labels'
import { metresPerPixel, viewLayer } from '../view/view'
import type { ScreenPainter } from './screen-layer'
import { markText } from './screen-marks'

const LENGTHS = [1, 2, 5, 10, 20, 50, 100, 200, 500, 1000, 2000, 5000, 10000, 20000, 50000, 100000]

/** Pixels of a plain stage that the bar should come near to without passing them. */
const TARGET = 110

/** The length of the bar for a scale in metres a pixel; nothing where no bar would help. */
function scaleBarLength(metresPerPixel: number): { metres: number; pixels: number } | null {
  const metres = LENGTHS.findLast((length) => length <= TARGET * metresPerPixel) ?? 1
  const pixels = metres / metresPerPixel
  return pixels > 8 && pixels < 320 ? { metres, pixels } : null
}

const lengthText = (metres: number) => (metres >= 1000 ? `${metres / 1000} km` : `${metres} m`)

/** The bar at the lower right. The cartography view has one of its own. */
export const scaleBar: ScreenPainter = {
  name: 'scale bar',
  paint(group, { W, H }) {
    const unit = growth()
    const grid = viewLayer()?.work
    const bar = grid && isWholePage() && !S.mapMode && scaleBarLength(metresPerPixel() * unit)
    if (!bar) return
    const { metres, pixels } = bar
    const bottom = H - 28 * unit
    const home = {
      left: W - (pixels + 29) * unit,
      right: W - 15 * unit,
      top: bottom - 28 * unit,
      bottom,
    }
    const place = standAbove(home, { W, H })
    const transform = `translate(${place.left + 7 * unit} ${place.top + 16 * unit}) scale(${unit})`
    const host = mk('g', { id: 'scaleBar', transform }, group)
    const plate = { x: -7, y: -16, width: pixels + 14, height: 28, rx: 4 }
    mk('rect', { ...plate, fill: 'rgba(255,255,255,.9)' }, host)
    const line = `M0 -4V4M0 0H${pixels}M${pixels} -4V4`
    mk('path', { d: line, fill: 'none', stroke: '#2b3440', 'stroke-width': 1.3 }, host)
    const letters = { size: 10.5, weight: 500, edge: 0, anchor: 'middle' } as const
    markText(host, pixels / 2, -6, lengthText(metres), '#2b3440', letters)
  },
}

/** Writes scale and extent beside the map. */
export function updateHud() {
  const grid = viewLayer()?.work
  setText($('hudScale'), `每像素 ${fmt(metresPerPixel())} m`)
  if (!grid) return setText($('hudExtent'), '')
  const box = S.boxSel ?? { x0: 0, y0: 0, x1: grid.cols, y1: grid.rows }
  const km = (cells: number) => fmt((Math.abs(cells) * grid.cellSize) / 1000)
  setText($('hudExtent'), `范围 ${km(box.x1 - box.x0)} × ${km(box.y1 - box.y0)} km`)
}
