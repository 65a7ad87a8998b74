import { halfWidth } from '../../core/basics/full-width'
import { type Item, MOST_ITEMS } from './record'

/** The data as it is typed: a line for each item. */
export const dataText = (items: Item[]) =>
  items.map(({ label, value }) => `${label},${value}`).join('\n')

export interface ReadData {
  items: Item[]
  /** How many lines or items were left out. */
  left: number
}

/** Digits in groups of three are one number: "1,234". */
const GROUPED = /^[+-]?\d{1,3}(,\d{3})+(\.\d+)?(?!\d)/

function readValue(typed: string, row: number): number {
  const text = halfWidth(typed)
  const grouped = GROUPED.exec(text)?.[0]
  const number = grouped?.replaceAll(',', '') ?? text
  const rest = grouped ? text.slice(grouped.length) : text
  if (/[,\t]\s*[+-]?\d/.test(rest)) throw new Error(`第 ${row} 行有不止一列数值，每行只写一个`)
  const value = Number.parseFloat(number)
  if (Number.isNaN(value)) throw new Error(`第 ${row} 行的数值不是数字`)
  return value
}

/** Reads lines of "label,value". Fails with a message that names the line. */
export function readData(text: string): ReadData {
  const lines = text.split(/\r?\n/).filter((line) => line.trim())
  const items = lines.flatMap((line, at) => {
    const [, label, rest] = /^([^,，\t]*)[,，\t](.*)$/.exec(line) ?? []
    if (rest === undefined) return []
    const value = readValue(rest.trim().replace(/^["“]|["”]$/g, ''), at + 1)
    return [{ label: label.trim().slice(0, 10) || `项${at + 1}`, value }]
  })
  if (!items.length) throw new Error('至少填一行「标签,数值」')
  const kept = items.slice(0, MOST_ITEMS)
  return { items: kept, left: lines.length - kept.length }
}
