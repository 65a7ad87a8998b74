import { parseOutside } from './markup'
import { raiseDigits } from './raised-digits'

/** A cell of a table from outside: its text, and how many rows and columns it takes. */
export interface OutsideCell {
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
    line.before('\n')
    line.after('\n')
  }
  const spanned = (count: number) => Math.min(count, MOST_SPANNED)
  return [...(table?.rows ?? [])].map((row) =>
    [...row.cells].map((cell) => ({
      text: cell.textContent,
      rows: spanned(cell.rowSpan || MOST_SPANNED),
      cols: spanned(cell.colSpan),
    })),
  )
}
