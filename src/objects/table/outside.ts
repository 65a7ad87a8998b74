import { readCells, type Separator } from '../../core/basics/read-text'
import { type OutsideCell, parseTable } from '../../core/markup/outside'
import { withRaisedDigits } from '../../core/markup/raised-digits'
import type { Block } from './record'

/** Cells as they were found outside, with those that are one. Rows can have different lengths. */
export interface Found {
  cells: string[][]
  merge: Block[]
}

/** A text in one line: where others end, a blank keeps their words apart. */
const clean = (text = '') => text.replace(/\s+/g, ' ').trim()

/** Gives each cell its place: those that others reach into are taken. */
function layOut(rows: OutsideCell[][]): Found {
  const cells: string[][] = rows.map(() => [])
  const merge: Block[] = []
  rows.forEach((row, r) => {
    let c = 0
    for (const { text, rows: high, cols: wide } of row) {
      while (cells[r][c] !== undefined) c++
      const last: Block = [r, c, Math.min(r + high, rows.length) - 1, c + wide - 1]
      if (last[2] > r || wide > 1) merge.push(last)
      for (let at = r; at <= last[2]; at++) {
        for (let side = c; side <= last[3]; side++) cells[at][side] ??= ''
      }
      cells[r][c] = clean(text)
    }
  })
  return { cells, merge }
}

/** A table in the HTML that spreadsheets, word processors and browsers copy. */
function fromHtml(html: string): Found | undefined {
  if (!/<table/i.test(html)) return undefined
  const rows = parseTable(html).filter((row) => row.length)
  return rows.length ? layOut(rows) : undefined
}

/** Paragraphs, headings and lists of a text program or web page: their commas belong to sentences. */
const isProse = (html: string) => /<(p|li|h[1-6])[\s>]/i.test(html)

/** Whether some paragraphs are items of a list, by their elements or as text programs mark its numbers. */
const isList = (html: string) => /<li[\s>]|mso-list: ?ignore/i.test(html)

/** Numbers as only lists have them: "1.", "(2)", "三、". */
const NUMBER = '[(（]?(?:\\d+(?:\\.\\d+)*|[a-z]|[ivx]+|[一二三四五六七八九十]+)[.．、)）]'
/** In a list also any sign, letters that a font shows as bullets, and bare numbers. */
const LISTED = `[^\\p{L}\\p{Nd}\\s]|[a-zØü]|[\\d.]+|第\\S{1,3}|${NUMBER}`

/** Puts a blank for the tab behind the bullets and numbers of a text. */
function joinMarkers(text: string, html: string): string {
  const marker = isList(html) ? LISTED : `[•●■◆]|${NUMBER}`
  return text.replace(new RegExp(`^[ \\t]*(${marker})\\t[ \\t]*`, 'gimu'), '$1 ')
}

/** Text with tabs or commas between the cells: at least two lines, one of them with two cells. */
function fromText(
  text: string,
  separator: Separator = text.includes('\t') ? '\t' : ',',
): Found | undefined {
  if (!text.includes('\n') || !text.includes(separator)) return undefined
  const cells = readCells(text, separator).map((row) => row.map(clean))
  const isTable = cells.length > 1 && cells.some((row) => row.length > 1)
  return isTable ? { cells, merge: [] } : undefined
}

/** Columns that a text program sets with tabs. A single tab before a paragraph only indents it. */
function fromProse(text: string, html: string): Found | undefined {
  const found = fromText(joinMarkers(text, html), '\t')
  return found?.cells.some((row) => row.filter(Boolean).length > 1) ? found : undefined
}

/** A table in plain text; the HTML beside it tells what kind of text that is. */
function fromPlain(text: string, html: string): Found | undefined {
  const lines = withRaisedDigits(text, html).replaceAll('\r', '').trimEnd()
  return isProse(html) ? fromProse(lines, html) : fromText(lines)
}

/** Cuts a table down to these rows and columns, from the first to before the last. */
export function cropFound({ cells, merge }: Found, [top, left, end, right]: Block): Found {
  const rows = cells.slice(top, end)
  const within = merge.map(([r0, c0, r1, c1]): Block => {
    const [first, side] = [Math.max(r0, top), Math.max(c0, left)]
    return [first - top, side - left, Math.min(r1, end - 1) - top, Math.min(c1, right - 1) - left]
  })
  return {
    cells: rows.map((row) => Array.from({ length: right - left }, (_, c) => row[left + c] ?? '')),
    merge: within.filter(([r0, c0, r1, c1]) => r1 >= r0 && c1 >= c0 && (r1 > r0 || c1 > c0)),
  }
}

/** Takes away empty rows and columns around the table. */
function trim(found: Found): Found {
  const { cells } = found
  const filled = cells.flatMap((row, r) => row.flatMap((text, c) => (text ? [[r, c]] : [])))
  if (!filled.length) return { cells: [], merge: [] }
  const [rows, cols] = [0, 1].map((side) => filled.map((cell) => cell[side]))
  const least = (all: number[]) => all.reduce((one, other) => Math.min(one, other))
  const most = (all: number[]) => all.reduce((one, other) => Math.max(one, other)) + 1
  return cropFound(found, [least(rows), least(cols), most(rows), most(cols)])
}

/** The table on the clipboard, without empty edges; nothing when it has none of two cells or more. */
export function tableIn(html: string, text: string): Found | undefined {
  const found = fromHtml(html) ?? fromPlain(text, html)
  const trimmed = found && trim(found)
  const count = (trimmed?.cells.length ?? 0) * (trimmed?.cells[0]?.length ?? 0)
  return count > 1 ? trimmed : undefined
}
