import { mk } from '../../core/markup/element'
import type { Box } from '../../core/state/records'
import { growth } from '../../mapview/contours/contour-labels'
import { LENGTHS, scaleText } from '../../mapview/screen/scale-bar'
import { markText, widthOf } from '../../mapview/screen/screen-marks'
import { metresPerPixel, viewLayer } from '../../mapview/view/view'
import { type Piece, type Rect, smallness } from './pieces'
import { factor, mapFx } from './settings'

/** Pixels that the bar should come near to without passing them. */
const TARGET = 140
/** The largest share of the page's width that it may take. */
const WIDEST = 0.62

/** Metres that the bar shows, for so many metres a pixel; nothing where even the least is too long. */
export function barLength(metresPerPixel: number, k: number, W: number): number | undefined {
  const room = Math.min(TARGET * k, WIDEST * W)
  const metres = LENGTHS.findLast((length) => length / metresPerPixel <= room) ?? LENGTHS[0]
  const pixels = metres / metresPerPixel
  return pixels > 12 && pixels <= WIDEST * W ? metres : undefined
}

const INK = '#2b3440'
const EDGE = 10
const LETTERS = { size: 12, weight: 600, edge: 0, anchor: 'middle' } as const

/** The scale bar, in a corner of the map where the legend isn't. It shrinks with the sheet, as that does. */
export function scalePiece(box: Box, page: Rect, legend?: Rect): Piece | undefined {
  if (!viewLayer()) return undefined
  const { scale, texts } = mapFx()
  const [top, bottom] = [box.y0, box.y1].map((y) => y * growth())
  const size = smallness()
  const metresPerUnit = metresPerPixel((top + bottom) / 2) * growth() * size
  const metres = barLength(metresPerUnit, factor(scale.k), page.w / size)
  if (!metres) return undefined
  const length = metres / metresPerUnit
  const text = texts.scaleLabel || scaleText(metres, top, bottom)
  const textWidth = widthOf(text, LETTERS.size, LETTERS.weight)
  const plate = { width: Math.max(length + 64, textWidth + 12), height: 36 }
  const [w, h] = [plate.width * size, plate.height * size]
  const low = box.y1 - h - EDGE
  const beside = legend ? [{ x: legend.x + legend.w + 8, y: low }] : []
  const above = legend ? [{ x: legend.x, y: legend.y - h - 8 }] : []
  const right = box.x1 - w - EDGE
  const inside = ({ x, y }: { x: number; y: number }) => x <= right && y >= box.y0
  return {
    key: 'scale',
    isOnMap: true,
    w,
    h,
    places: [
      { x: box.x0 + EDGE, y: low },
      ...[...beside, { x: right, y: low }, ...above].filter(inside),
      { x: box.x0 + EDGE, y: box.y0 + EDGE },
    ],
    draw(sheet) {
      const group = mk('g', { transform: `scale(${size})` }, sheet)
      mk('rect', { ...plate, rx: 4, fill: 'rgba(255,255,255,.88)' }, group)
      for (let part = 0; part < 4; part++) {
        const place = { x: 9 + (part * length) / 4, y: 21, width: length / 4, height: 7 }
        const fill = part % 2 ? '#fff' : INK
        mk('rect', { ...place, fill, stroke: INK, 'stroke-width': 0.8 }, group)
      }
      // Above a short bar the text is wider, and begins on the plate all the same.
      const middle = Math.max(9 + length / 2, 6 + textWidth / 2)
      markText(group, middle, 15, text, INK, LETTERS)
      markText(group, 17 + length, 28, '比例尺', '#4a5768', { size: 11, weight: 400, edge: 0 })
    },
  }
}
