import { dsvFormat } from 'd3-dsv'

/** Whether the bytes are UTF-8, which text in GBK hardly ever happens to be. */
function isUtf8(bytes: Uint8Array): boolean {
  try {
    new TextDecoder('utf-8', { fatal: true }).decode(bytes)
    return true
  } catch {
    return false
  }
}

/** Reads text of the encoding that these bytes have: UTF-8, GBK, or the "Unicode" of spreadsheets. */
export function decoderFor(bytes: Uint8Array): TextDecoder {
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return new TextDecoder('utf-16le')
  return new TextDecoder(isUtf8(bytes) ? 'utf-8' : 'gbk')
}

/** The text of a file as Chinese programs save it. */
export const readText = (bytes: Uint8Array): string => decoderFor(bytes).decode(bytes)

export type Separator = ',' | '\t'

/**
 * The rows of a table, with quoted cells whole; empty rows are left out. The first line tells what
 * separates the cells.
 */
export function readRows(text: string): string[][] {
  const [head] = text.split('\n', 1)
  const rows = readCells(text, head.includes('\t') ? '\t' : ',')
  return rows.filter((row) => row.some((cell) => cell.trim()))
}

/**
 * The same with empty rows, for who needs to know where each cell stands. Only quotes around a whole cell
 * are none of its text.
 */
export function readCells(text: string, separator: Separator): string[][] {
  const quoted = '"([^"]*(?:""[^"]*)*)"'
  const cell = new RegExp(`(?:${quoted}|([^${separator}\\r\\n]*))(${separator}|\\r?\\n|\\r|$)`, 'y')
  const rows: string[][] = []
  let row: string[] = []
  while (cell.lastIndex < text.length || row.length) {
    const [, inside, plain, end] = cell.exec(text)!
    row.push(inside?.replaceAll('""', '"') ?? plain)
    if (end === separator) continue
    rows.push(row)
    row = []
  }
  return rows
}

/** Cells as spreadsheets take them from the clipboard. */
export const writeCells = (rows: string[][]): string => dsvFormat('\t').formatRows(rows)
