import type { TextObject } from '../../lesson/records/objects'
import { headRows } from './grid'
import { type Block, cellKey, type Table, type TableStyle } from './record'

/** How high a line is, in sizes of its letters. */
export const LINE = 1.24

export interface Look {
  /** The text of a cell as a text of the page: ruler and editor set it like any other. */
  text: TextObject
  /** Absent where the fill of the table shows. */
  fill?: string
  align: TableStyle['align']
  valign: TableStyle['valign']
  pad: number
  lineHeight: number
}

/** What the cells of a block look like: as its first cell. */
export function lookOf(table: Table, [r, c]: Block): Look {
  const { tbStyle, cellStyle, cells, fontFamily } = table
  const own = cellStyle[cellKey(r, c)] ?? {}
  const head = headRows(table)
  const isHead = r < head
  // Below a heading the first row has the band, without one the second.
  const isBand = tbStyle.zebra && (r - Math.max(1, head)) % 2 === 0
  const size = Math.max(6, own.font || tbStyle.font)
  const pad = Math.max(2, own.pad ?? tbStyle.pad ?? 0.36 * Math.max(6, tbStyle.font))
  const align = own.align ?? tbStyle.align
  return {
    text: {
      type: 'text',
      id: '',
      x: 0,
      y: 0,
      w: 0,
      h: 0,
      text: cells[r][c],
      size,
      lineHeight: LINE,
      padding: pad,
      font: fontFamily,
      bold: isHead || own.bold,
      color: own.color ?? (isHead ? tbStyle.headColor : tbStyle.color),
      align,
    },
    fill: own.fill ?? (isHead ? tbStyle.headFill : isBand ? tbStyle.zebraBg : undefined),
    align,
    valign: own.valign ?? tbStyle.valign,
    pad,
    lineHeight: size * LINE,
  }
}
