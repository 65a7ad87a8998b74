import { mk } from '../../core/markup/element'
import type { Box } from '../../core/state/records'
import { S } from '../../core/state/state'
import {
  intervalsOf,
  keysOfMap,
  linedLands,
  titleOf,
  wholeStage,
} from '../../mapview/contours/land-seen'
import { mapInnerBox } from '../../mapview/hand/fits'
import { stageSize, viewLayer } from '../../mapview/view/view'
import { type LegendRow, rowsIn } from '../legend/parts'
import { placeLegend } from './legend-place'
import { type Head, type Plate, plateOf, type Row } from './legend-plate'
import type { Piece, Rect } from './pieces'
import { mapFx } from './settings'

/** What the colours of the ground mean, in the user's words where there are some. */
function groundColours(window?: Box): Head {
  const { rows } = mapFx()
  const { keys, note } = keysOfMap(window)
  const inWords = keys.map((key) => {
    const title = titleOf({ ...key, title: rows[key.kind] || key.title })
    // Words for one terrain's colours are its own while others have theirs beside them, and stay so.
    const isOwn = key.of || key.id in rows
    return isOwn ? { ...key, title: rows[key.id] || title } : { ...key, id: key.kind, title }
  })
  return { keys: inWords, notes: note ? [note] : [] }
}

/** The colours within the frame of the map, and how far apart the lines are. */
function headOf(window: Box): Head {
  const { keys, notes } = groundColours(window)
  const intervals = intervalsOf(linedLands(window))
  return { keys, notes: intervals ? [...notes, `等高距 ${intervals}`] : notes }
}

/**
 * The rows of what lies in a part of the stage, each with the text that the user gave it. Two layers may have
 * rows of one kind.
 */
function rowsOnMap(window: Box, isListed: (row: LegendRow) => boolean): Row[] {
  const { rows } = mapFx()
  const listed = new Map<string, Row>()
  for (const row of rowsIn([window])) {
    const { onMap, name } = row
    if (!onMap || listed.has(onMap) || !isListed(row)) continue
    listed.set(onMap, { ...row, text: rows[onMap] || name })
  }
  return [...listed.values()]
}

export type LegendPiece = Plate & Piece

/** The legend on the finished map: heights, symbols and whatever else is drawn there. */
export function legendPiece(box: Box, north?: Rect): LegendPiece | undefined {
  if (!viewLayer()) return undefined
  const { mapLegendSym: withSymbols, mapLegendFs: size } = S.settings
  const window = mapInnerBox(...stageSize())
  const rows = rowsOnMap(window, ({ onMap }) => withSymbols || !onMap!.startsWith('sym:'))
  const head = headOf(window)
  const layOut = (count: number) => plateOf(head, rows, count, size)
  const plate = placeLegend(box, north, size, mapFx().legend, layOut)
  return plate && { ...plate, key: 'legend', isOnMap: true }
}

/** What pictures of the plain map have above and below the legend. */
const AROUND = { left: 14, above: 84, below: 30 }

/** The legend of pictures of the plain map: what these show, in the same words. */
export function pictureLegend(): Element | undefined {
  const [W, H] = stageSize()
  const { left, above, below } = AROUND
  const rows = rowsOnMap(wholeStage(), ({ isOff }) => !isOff)
  // The interval stands in the title of the picture.
  const head = groundColours()
  const layOut = (count: number) => plateOf(head, rows, count, 1)
  let plate = layOut(1)
  for (let count = 2; plate && plate.h > H - above - below && count <= rows.length; count++) {
    plate = layOut(count)
  }
  if (!plate) return undefined
  const drawing = mk('svg', { viewBox: `0 0 ${W} ${H}` })
  plate.draw(mk('g', { transform: `translate(${left} ${H - below - plate.h})` }, drawing))
  return drawing
}
