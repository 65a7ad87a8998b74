import type { TextObject } from '../../lesson/objects'
import { setTogether } from '../text-lines'

/** The text of a cell, and the page pixels that it has from edge to edge. */
export interface Setting {
  text: TextObject
  width: number
  /** More lines have no room. */
  most: number
}

const kept = new WeakMap<object, Map<string, string[]>>()

const keyOf = ({ text, width }: Setting) =>
  [width.toFixed(1), text.size, text.bold, text.padding, text.font, text.text].join('|')

/**
 * The lines of the cells of a table, as if none had to be cut. Only those whose text, look or width
 * is new are set, all in one go.
 */
export function linesOf(table: object, settings: readonly Setting[]): string[][] {
  const before = kept.get(table)
  const keys = settings.map(keyOf)
  const all = new Map(settings.map((setting, at) => [keys[at], setting]))
  const missing = [...all].filter(([key]) => !before?.has(key))
  const set = setTogether(missing.map(([, { text, width }]) => ({ object: text, width })))
  const lines = new Map([...all.keys()].map((key) => [key, before?.get(key) ?? []]))
  missing.forEach(([key], at) => {
    lines.set(key, set[at])
  })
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
