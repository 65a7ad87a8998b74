import { clearEl, mk } from '../../core/markup/element'
import { isWholePage, onStage, part } from '../../core/state/easel'
import type { Box } from '../../core/state/records'
import type { SharedSettings } from '../../core/state/settings'
import { S } from '../../core/state/state'
import { areasOf } from '../../core/windows/in-sight'
import { growth, renderLabels } from '../../mapview/contours/contour-labels'
import { mapInnerBox } from '../../mapview/hand/fits'
import { dataCredit } from '../../mapview/screen/data-credit'
import { markText, widthOf } from '../../mapview/screen/screen-marks'
import { editInSeries } from '../../mapview/undo/edit-series'
import { pushUndo } from '../../mapview/undo/history'
import type { FramePainter } from '../../mapview/view/frame'
import { stageSize } from '../../mapview/view/view'
import { notePlaces } from './covered'
import { drawGraticule } from './graticule'
import { type LegendPiece, legendPiece } from './map-legend'
import { drawNorthArrow, NORTH } from './north-arrow'
import { drawSelection, fittingSize, type Piece, placeOf, type Rect } from './pieces'
import { scalePiece } from './scale-bar'
import { type FxKey, factor, mapAuthor, mapFx, mapTitle } from './settings'

/*
 * A finished map is the map below a white sheet with a window in it: gestures don't move the sheet,
 * pictures have it, and what it covers can't be hit.
 */

const INK = '#2b3440'

/** A thing on the sheet as it was last drawn. */
interface Placed {
  piece: Piece
  rect: Rect
}

/** What stands on a sheet, its legend as it was last worked out, and the settings it was made by. */
interface Things {
  placed: Placed[]
  legend?: LegendPiece
  settings?: SharedSettings
}

/** What can be taken hold of: the things on the stage. There are none in other views. */
export const onSheet: Things = { placed: [] }

export const findPlaced = (key: FxKey) => onSheet.placed.find(({ piece }) => piece.key === key)

/** Room above the map for the coordinates. */
const coordinateRow = () => (S.settings.mapGraticule ? 14 : 0)

function titlePiece({ x0, y0, x1 }: Box): Piece {
  const text = mapTitle()
  const size = fittingSize(text, 19, 700, x1 - x0 - 20)
  const w = Math.max(140, widthOf(text, size, 700) + 20)
  const y = y0 - 32 - coordinateRow()
  return {
    key: 'title',
    w,
    h: 28,
    places: [{ x: (x0 + x1 - w) / 2, y }],
    draw: (group) =>
      markText(group, w / 2, 21, text, '#16202e', { size, weight: 700, edge: 0, anchor: 'middle' }),
  }
}

function northPiece({ x1, y0 }: Box): Piece {
  const { size, style } = mapFx().north
  const k = factor(size)
  const [w, h] = [NORTH.w * k, NORTH.h * k]
  const places: Piece['places'] = [{ x: x1 - w - 8, y: y0 + 8 }]
  return { key: 'north', w, h, places, draw: (group) => drawNorthArrow(group, k, style) }
}

function authorText(): string {
  const now = new Date()
  const day = [now.getFullYear(), now.getMonth() + 1, now.getDate()].join('/')
  return `制图人：${mapAuthor() || '未署名'}　${day}`
}

/**
 * Who made the map, when that is wanted, and whose data is on it. Where a bar lies below, as in class, it
 * stands beside the title.
 */
function creditPiece({ x0, y0, x1, y1 }: Box): Piece | undefined {
  const text = [S.settings.mapCredit && authorText(), dataCredit()].filter(Boolean).join('　')
  if (!text) return undefined
  // The coordinates of the corner stand on the right.
  const size = fittingSize(text, 11, 400, x1 - x0 - 170)
  const w = widthOf(text, size)
  return {
    key: 'credit',
    w,
    h: 16,
    places: [
      { x: x0, y: y1 + 3 },
      { x: x1 - w, y: y0 - 19 - coordinateRow() },
    ],
    draw: (group) => markText(group, 0, 12, text, '#4a5768', { size, weight: 400, edge: 0 }),
  }
}

/** The white sheet, with a window for the map and lines around both. */
function drawPaper(group: SVGGElement, { w, h }: Rect, { x0, y0, x1, y1 }: Box) {
  const d = `M0 0H${w}V${h}H0ZM${x0} ${y0}H${x1}V${y1}H${x0}Z`
  mk('path', { d, fill: '#fff', 'fill-rule': 'evenodd' }, group)
  if (!S.settings.mapFrame) return
  const line = { fill: 'none', stroke: INK }
  const outer = { x: 3, y: 3, width: w - 6, height: h - 6 }
  mk('rect', { ...outer, ...line, 'stroke-width': 1.6 }, group)
  const inner = { x: x0, y: y0, width: x1 - x0, height: y1 - y0 }
  mk('rect', { ...inner, ...line, 'stroke-width': 1.1 }, group)
}

function drawThings(sheet: Element, isMoving: boolean): Things {
  const placed: Placed[] = []
  const [W, H] = stageSize()
  const unit = growth()
  const page = { x: 0, y: 0, w: W / unit, h: H / unit }
  const inner = mapInnerBox(W, H)
  const box = {
    x0: inner.x0 / unit,
    y0: inner.y0 / unit,
    x1: inner.x1 / unit,
    y1: inner.y1 / unit,
  }
  const group = mk('g', { transform: `scale(${unit})` }, sheet)
  drawPaper(group, page, box)
  const bars = areasOf('bars', { W, H }).map(({ left, top, right, bottom }) => ({
    x: left / unit,
    y: top / unit,
    w: (right - left) / unit,
    h: (bottom - top) / unit,
  }))
  if (S.settings.mapGraticule) drawGraticule(group, box, bars)

  const put = (piece: Piece | undefined): Rect | undefined => {
    if (!piece) return undefined
    // What lies on the map is lifted above them.
    const taken = [...(piece.isOnMap ? [] : bars), ...placed.map(({ rect }) => rect)]
    const rect = placeOf(piece, mapFx()[piece.key], page, taken)
    placed.push({ piece, rect })
    piece.draw(mk('g', { transform: `translate(${rect.x} ${rect.y})` }, group))
    if (isSelected(piece.key)) drawSelection(group, rect)
    return rect
  }
  put(titlePiece(box))
  const north = S.settings.mapNorth ? put(northPiece(box)) : undefined
  const newLegend = () => (S.settings.mapLegend ? legendPiece(box, north) : undefined)
  const legend = isMoving ? onSheet.legend : newLegend()
  const legendRect = put(legend)
  if (S.settings.mapScale) put(scalePiece(box, page, legendRect))
  put(creditPiece(box))
  return { placed, legend, settings: S.settings }
}

/**
 * Draws the sheet around the map, for the view and the settings of now. While the user only moves the
 * map, the legend stays as it was.
 */
export function drawAround(isMoving = false) {
  if (!isWholePage()) return
  const sheet = part('aroundMap')
  clearEl(sheet)
  const isShown = S.mapMode && !S.mapHidden
  const things = isShown ? drawThings(sheet, isMoving) : { placed: [], legend: undefined }
  notePlaces(sheet, things.placed)
  if (onStage()) Object.assign(onSheet, things)
}

/** Draws the sheet as it was changed, and the numbers of the lines, which keep off what stands there. */
export function drawSheet() {
  drawAround()
  renderLabels()
}

/** Changes something on the sheet, as one undo step. */
export function editSheet(change: () => void) {
  pushUndo()
  change()
  drawSheet()
}

/** The same for each letter that is typed, or each move of a slider: together they are one step. */
export function editSheetInSeries(change: () => void) {
  editInSeries(change)
  drawSheet()
}

/** The kind of the things on the sheet among all that can be selected on the map. */
export const ON_SHEET = 'sheet'

export const isSelected = (key: FxKey) => S.selObj?.kind === ON_SHEET && S.selObj.ref === key

export const aroundMap: FramePainter = {
  name: 'sheet around the map',
  moves: true,
  paint: ({ isMoving }) => drawAround(isMoving),
}
