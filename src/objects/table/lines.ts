import type { TextObject } from '../../lesson/records/objects'
import { setParagraphs } from '../text/text-lines'

/** The text of a cell, and the page pixels that it has from edge to edge. */
export interface Setting {
  text: TextObject
  width: number
  /** More lines have no room. */
  most: number
}

/** What cells have in common whose texts can be set in one column. */
const lookKey = ({ text, width }: Setting) =>
  [width.toFixed(1), text.size, text.bold, text.padding, text.font].join('|')

/** Sets the texts of one look. */
function setColumn(cells: readonly Setting[]) {
  const [{ text: object, width }] = cells
  return { object, width, paragraphs: cells.flatMap(({ text }) => text.text!.split('\n')) }
}

/** The lines that were set for a table, by look and text. */
const kept = new WeakMap<object, Map<string, string[]>>()

/**
 * The lines of the cells of a table, as if none had to be cut. Only those whose text, look or width
 * is new are set, all in one go.
 */
export function linesOf(table: object, cells: readonly Setting[]): string[][] {
  const before = kept.get(table)
  const lines = new Map<string, string[]>()
  const columns = new Map<string, Map<string, Setting>>()
  const keys = cells.map((cell) => {
    const look = lookKey(cell)
    const key = `${look}|${cell.text.text}`
    const known = before?.get(key)
    if (known) lines.set(key, known)
    else columns.set(look, (columns.get(look) ?? new Map()).set(key, cell))
    return key
  })
  const set = setParagraphs([...columns.values()].map((column) => setColumn([...column.values()])))
  for (const [at, column] of [...columns.values()].entries()) {
    for (const [key, { text }] of column) {
      const paragraphs = set[at].splice(0, text.text!.split('\n').length)
      lines.set(
        key,
        paragraphs.flat().map((line) => line.text.trimEnd()),
      )
    }
  }
  kept.set(table, lines)
  return keys.map((key) => lines.get(key)!)
}

let pen: OffscreenCanvasRenderingContext2D

/** Shortens a line until it and the sign that something is missing have room. */
function endCut(line: string, { text, width }: Setting): string {
  pen ??= new OffscreenCanvas(1, 1).getContext('2d')!
  pen.font = `${text.bold ? 700 : 500} ${text.size}px ${text.font}`
  const room = width - 2 * text.padding!
  const letters = [...line]
  while (letters.length && pen.measureText(`${letters.join('')}…`).width > room) letters.pop()
  return `${letters.join('')}…`
}

/** What is shown of the lines of a cell. */
export function cutLines(lines: string[], setting: Setting): string[] {
  const { most } = setting
  if (lines.length <= most) return lines
  return [...lines.slice(0, most - 1), endCut(lines[most - 1], setting)]
}
