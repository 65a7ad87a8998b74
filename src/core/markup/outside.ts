import { parseOutside } from './markup'
import { raiseDigits } from './raised-digits'

/** Stands where a line ends that is seen as one. Line feeds only wrap the source. */
const BREAK = '\u2028'

/** Line feeds between two Chinese letters, which are one word. Between others they are a blank. */
const WRAP = /(?<=[\u2e80-\uffef])[^\S\u2028]*\n[^\S\u2028]*(?=[\u2e80-\uffef])/g

/** A cell of a table from outside, and how many rows and columns it takes. */
export interface OutsideCell {
  /** With white space of all kinds where a line ends. */
  text: string
  rows: number
  cols: number
}

/** No table has cells that are wider or higher. */
const MOST_SPANNED = 200

/** Whether a document from outside says more than its first table does. */
export function hasMoreThanTable(html: string): boolean {
  const body = parseOutside(html)
  body.querySelector('table')?.remove()
  return /\S/.test(body.textContent)
}

/** The first table of a document from outside. */
export function parseTable(html: string): OutsideCell[][] {
  const table = parseOutside(html).querySelector('table')
  if (table) raiseDigits(table)
  for (const line of table?.querySelectorAll('br, p, div, li') ?? []) {
    line.before(BREAK)
    line.after(BREAK)
  }
  const spanned = (count: number) => Math.min(count, MOST_SPANNED)
  return [...(table?.rows ?? [])].map((row) =>
    [...row.cells].map((cell) => ({
      text: cell.textContent.replace(WRAP, ''),
      rows: spanned(cell.rowSpan || MOST_SPANNED),
      cols: spanned(cell.colSpan),
    })),
  )
}
