import type { TextObject } from '../../lesson/objects'
import { type Block, cellKey, type Table } from './record'

const LINE = 1.24

export interface Look {
  /** The text of a cell as a text of the page: ruler and editor set it like any other. */
  text: TextObject
  /** Absent where the fill of the table shows. */
  fill?: string
  valign: 'top' | 'middle' | 'bottom'
  pad: number
  lineHeight: number
}

/** What the cells of a block look like: as its first cell. */
export function lookOf(table: Table, [r, c]: Block): Look {
  const { tbStyle, cellStyle, cells, fontFamily } = table
  const own = cellStyle[cellKey(r, c)] ?? {}
  const isHead = tbStyle.head && r === 0
  const band = tbStyle.zebra && r % 2 ? tbStyle.zebraBg : undefined
  const size = Math.max(6, own.font || tbStyle.font)
  const pad = Math.max(2, own.pad ?? tbStyle.pad ?? 0.36 * Math.max(6, tbStyle.font))
  return {
    text: {
      ...{ type: 'text', id: '', x: 0, y: 0, w: 0, h: 0 },
      ...{ text: cells[r][c], size, lineHeight: LINE, padding: pad, font: fontFamily },
      bold: isHead || own.bold,
      color: own.color ?? (isHead ? tbStyle.headColor : tbStyle.color),
      align: own.align ?? tbStyle.align,
    },
    fill: own.fill ?? (isHead ? tbStyle.headFill : band),
    valign: own.valign ?? tbStyle.valign,
    pad,
    lineHeight: size * LINE,
  }
}
