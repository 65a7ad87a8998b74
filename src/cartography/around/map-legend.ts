import { isTicked, readControl } from '../../core/controls'
import { mk } from '../../core/element'
import { isLayerShown } from '../../core/layers'
import { clamp, fmtStep, readNumber } from '../../core/numbers'
import type { Box } from '../../core/records'
import { rampColor } from '../../core/schemes'
import type { Layer } from '../../core/state'
import { type GroundKey, keyOfMap } from '../../mapview/ground-key'
import { markText } from '../../mapview/screen-marks'
import { viewLayer } from '../../mapview/view'
import { type LegendRow, legendRows } from '../legend/parts'
import { drawSample, SAMPLE } from '../legend/samples'
import { type Piece, type Place, type Rect, widthOf } from './pieces'
import { mapFx } from './settings'

const INK = '#2b3440'
const SIZE = 11
const ROW = 19
const PAD = 12
const RAMP = { w: 176, h: 11, cells: 48 }

/** A text of the legend that the user can change. The place is within the legend. */
export interface LegendText extends Rect {
  /** Names the row in the settings. */
  key: string
  text: string
}

interface LegendPiece extends Piece {
  texts: LegendText[]
}

/** The colours of the ground, with their values below. */
function drawRamp(group: SVGGElement, { ramp, marks }: GroundKey, top: number) {
  const cell = RAMP.w / RAMP.cells
  for (let i = 0; i < RAMP.cells; i++) {
    const place = { x: PAD + i * cell, y: top, width: cell + 0.6, height: RAMP.h }
    mk('rect', { ...place, fill: `rgb(${rampColor(ramp, i / (RAMP.cells - 1))})` }, group)
  }
  const outline = { x: PAD, y: top, width: RAMP.w, height: RAMP.h, fill: 'none', stroke: '#8a94a2' }
  mk('rect', { ...outline, 'stroke-width': 0.8 }, group)
  const letters = { size: SIZE, weight: 400, edge: 0 }
  const bottom = top + RAMP.h + SIZE + 3
  markText(group, PAD, bottom, marks[0], INK, letters)
  markText(group, PAD + RAMP.w, bottom, marks[2], INK, { ...letters, anchor: 'end' })
}

/** The head of the legend: what the colours of the ground mean, or else how far apart the lines are. */
interface Head {
  key?: GroundKey
  title: string
  /** Where the rows begin below it. */
  height: number
}

function headOf(layer: Layer, size: number): Head {
  const key = keyOfMap()
  const below = 12 + SIZE * size
  if (key) {
    const title = mapFx().rows[key.id] || key.title
    return { key, title, height: below + RAMP.h + SIZE + 10 }
  }
  const interval = isLayerShown(layer) && layer.sub.ct ? layer.contours?.interval : undefined
  if (!interval) return { title: '', height: 6 }
  return { title: `等高距 ${fmtStep(interval, interval)} m`, height: below }
}

interface Row extends LegendRow {
  text: string
}

/** The rows, each with the text that the user gave it. Two layers may have rows of one kind. */
function rowsOnMap(): Row[] {
  const { rows } = mapFx()
  const withSymbols = isTicked('mapLegendSym')
  const listed = new Map<string, Row>()
  for (const row of legendRows()) {
    const { onMap, name } = row
    const isLeftOut = !onMap || (!withSymbols && onMap.startsWith('sym:'))
    if (!isLeftOut && !listed.has(onMap)) listed.set(onMap, { ...row, text: rows[onMap] || name })
  }
  return [...listed.values()]
}

/** How the rows stand side by side so that the legend isn't higher than the map. */
function columnsOf(rows: Row[], room: number, size: number): Row[][] {
  const most = Math.max(1, Math.floor(room / (ROW * size)))
  const each = Math.ceil(rows.length / Math.ceil(rows.length / most))
  const columns: Row[][] = []
  for (let first = 0; first < rows.length; first += each) {
    columns.push(rows.slice(first, first + each))
  }
  return columns
}

/** Corners of the map where it may stand: the chosen one, else whichever is free. */
function cornersFor(box: Box, w: number, h: number): [Place, ...Place[]] {
  const [left, right] = [box.x0 + 10, box.x1 - w - 10]
  const [top, bottom] = [box.y0 + 10, box.y1 - h - 10]
  const corners = {
    bl: { x: left, y: bottom },
    tr: { x: right, y: top },
    br: { x: right, y: bottom },
  }
  const chosen = corners[readControl('mapLegendPos') as keyof typeof corners] ?? corners.bl
  // Below the north arrow, which has the upper right corner.
  const below = chosen === corners.tr ? [{ x: right, y: top + 52 }] : []
  return [chosen, ...below, corners.bl, corners.br]
}

/** The legend on the map: heights, symbols and whatever else is drawn there. */
export function legendPiece(box: Box): LegendPiece | undefined {
  const layer = viewLayer()
  if (!layer) return undefined
  const size = clamp(readNumber(readControl('mapLegendFs')) ?? 1, 0.6, 2)
  const letters = { size: SIZE * size, weight: 400, edge: 0 }
  const { key, title, height } = headOf(layer, size)
  const columns = columnsOf(rowsOnMap(), box.y1 - box.y0 - height - 70, size)
  if (!title && !columns.length) return undefined
  const indent = SAMPLE.w * size + 8
  const widths = columns.map(
    (rows) => indent + Math.max(...rows.map(({ text }) => widthOf(text, letters.size))) + PAD,
  )
  const headWidth = key ? RAMP.w : widthOf(title, letters.size, 600)
  const w = Math.max(headWidth + 2 * PAD, PAD + widths.reduce((sum, width) => sum + width, 0))
  const h = height + ROW * size * (columns[0]?.length ?? 0) + (columns.length ? 6 : 0)
  const texts: LegendText[] = []
  if (key) texts.push({ key: key.id, text: title, x: 0, y: 0, w, h: 10 + SIZE * size })
  const cells: { row: Row; at: Place }[] = []
  let x = PAD
  columns.forEach((rows, column) => {
    rows.forEach((row, i) => {
      const at = { x, y: height + i * ROW * size }
      cells.push({ row, at })
      texts.push({ key: row.onMap!, text: row.text, ...at, w: widths[column], h: ROW * size })
    })
    x += widths[column]
  })
  return {
    ...{ key: 'legend', w, h, texts },
    places: cornersFor(box, w, h),
    draw(group) {
      const plate = { width: w, height: h, rx: 5, fill: 'rgba(255,255,255,.94)' }
      mk('rect', { ...plate, stroke: 'rgba(43,52,64,.35)', 'stroke-width': 0.9 }, group)
      markText(group, PAD, 5 + SIZE * size, title, INK, { ...letters, weight: 600 })
      if (key) drawRamp(group, key, 12 + SIZE * size)
      for (const { row, at } of cells) {
        const sample = mk('g', { transform: `translate(${at.x} ${at.y}) scale(${size})` }, group)
        drawSample(sample, row.sample)
        markText(group, at.x + indent, at.y + 12 * size, row.text, INK, letters)
      }
    },
  }
}
