import { mk } from '../../core/markup/element'
import type { Box } from '../../core/state/records'
import { S } from '../../core/state/state'
import { growth } from '../../mapview/contours/contour-labels'
import { markText } from '../../mapview/screen/screen-marks'
import { viewLayer } from '../../mapview/view/view'
import { type Piece, type Rect, widthOf } from './pieces'
import { factor, mapFx } from './settings'

const LENGTHS = [1, 2, 5].flatMap((digit) => [0, 1, 2, 3, 4, 5].map((zeros) => digit * 10 ** zeros))
LENGTHS.sort((a, b) => a - b)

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

const lengthText = (metres: number) => (metres < 1000 ? `${metres} m` : `${metres / 1000} km`)

const INK = '#2b3440'
const EDGE = 10

/** The scale bar, in a corner of the map where the legend isn't. */
export function scalePiece(box: Box, page: Rect, legend?: Rect): Piece | undefined {
  const work = viewLayer()?.work
  const { scale, texts } = mapFx()
  const metresPerPixel = work && (work.cellSize / S.view.k) * growth()
  const metres = metresPerPixel && barLength(metresPerPixel, factor(scale.k), page.w)
  if (!metres) return undefined
  const length = metres / metresPerPixel
  const [w, h] = [length + 64, 36]
  const bottom = box.y1 - h - EDGE
  const beside = legend ? [{ x: legend.x + legend.w + 8, y: bottom }] : []
  const above = legend ? [{ x: legend.x, y: legend.y - h - 8 }] : []
  const right = box.x1 - w - EDGE
  const inside = ({ x, y }: { x: number; y: number }) => x <= right && y >= box.y0
  return {
    ...{ key: 'scale', isOnMap: true, w, h },
    places: [
      { x: box.x0 + EDGE, y: bottom },
      ...[...beside, { x: right, y: bottom }, ...above].filter(inside),
      { x: box.x0 + EDGE, y: box.y0 + EDGE },
    ],
    draw(group) {
      mk('rect', { width: w, height: h, rx: 4, fill: 'rgba(255,255,255,.88)' }, group)
      for (let part = 0; part < 4; part++) {
        const place = { x: 9 + (part * length) / 4, y: 21, width: length / 4, height: 7 }
        const fill = part % 2 ? '#fff' : INK
        mk('rect', { ...place, fill, stroke: INK, 'stroke-width': 0.8 }, group)
      }
      const text = texts.scaleLabel || lengthText(metres)
      const letters = { size: 12, weight: 600, edge: 0, anchor: 'middle' } as const
      // Above a short bar the text is wider, and begins on the plate all the same.
      const middle = Math.max(9 + length / 2, 6 + widthOf(text, letters.size, letters.weight) / 2)
      markText(group, middle, 15, text, INK, letters)
      markText(group, 17 + length, 28, '比例尺', '#4a5768', { size: 11, weight: 400, edge: 0 })
    },
  }
}
