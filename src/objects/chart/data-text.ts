import { halfWidth } from '../../core/basics/full-width'
import { type Item, MOST_ITEMS } from './record'
import { type Unit, unitIn } from './units'

/** The data as it is typed: a line for each item. */
export const dataText = (items: Item[]) =>
  items.map(({ label, value }) => `${label},${value}`).join('\n')

export interface ReadData {
  items: Item[]
  /** How many lines or items were left out. */
  left: number
}

/** A number, its digits in one or in groups of three: "1,234" and "1 234" as in books. */
const NUMBER =
  /^([+-]?(?:\d{1,3}([, ])\d{3}(?:\2\d{3})*(?!\d)|\d+|(?=\.\d))(?:\.\d*)?)(?:e([+-]?\d+))?/i

/** 万 and 亿 behind a number, also as 百万 or 万亿. */
const COUNT = /^ ?[十百千]?[万亿]+/
const POWERS: Record<string, number> = { 十: 1, 百: 2, 千: 3, 万: 4, 亿: 8 }
/** 百 and 千 by themselves, but for those that begin a unit, as in 千米 or 百帕. */
const FEW = /^ ?[百千](?![克米瓦卡帕伏安赫焦牛升字比巴])/

/**
 * What follows makes another number of it: a power of ten, or digits with no word or bracket before them, or right
 * behind the word, as in 1米5.
 */
const GOES_ON = /^(?: ?[×^]| ?x ?\d|[^\p{L}\p{Ps}]*[\d¼-¾²³¹⁰-⁹]| ?\p{Script=Han}+\d)/iu

/** A value as it was written, the power of ten of its 万 or 亿, and the unit behind them. */
interface Written {
  row: number
  digits: string
  exponent: number
  count: number
  unit?: Unit
}

function readValue(typed: string, row: number): Written {
  const text = halfWidth(typed).replace(/[^\S\t]/g, ' ')
  const [number, digits, , exponent] = NUMBER.exec(text) ?? []
  if (!number) throw new Error(`第 ${row} 行的数值不是数字`)
  const rest = text.slice(number.length)
  if (/[,\t]\s*[+-]?\d/.test(rest)) throw new Error(`第 ${row} 行有不止一列数值，每行只写一个`)
  const [count = ''] = COUNT.exec(rest) ?? FEW.exec(rest) ?? []
  if (GOES_ON.test(rest.slice(count.length))) {
    throw new Error(`第 ${row} 行的数值读不准，请写成一个普通的数，如 6300`)
  }
  const power = [...count].reduce((sum, sign) => sum + (POWERS[sign] ?? 0), 0)
  // Nobody counts in these: they are written out.
  const isFew = !/[万亿]/.test(count)
  return {
    row,
    digits: digits.replace(/[, ]/g, ''),
    exponent: Number(exponent ?? 0) + (isFew ? power : 0),
    count: isFew ? 0 : power,
    unit: unitIn(rest.slice(count.length)),
  }
}

/**
 * The values as numbers. All count in the smallest unit of their kind, and in the smallest of 万 and 亿; when
 * they have the same, the figures stay as they are.
 */
function inOneUnit(all: Written[]): number[] {
  const least = Math.min(...all.map(({ count }) => count))
  return all.map(({ row, digits, exponent, count, unit }) => {
    const alike = all.flatMap((other) =>
      other.unit?.kind === unit?.kind ? (other.unit ?? []) : [],
    )
    if (alike.some(({ own }) => own !== alike[0].own)) {
      throw new Error(`第 ${row} 行的单位换算不了，请把各行写成同一种单位`)
    }
    const larger = unit ? unit.power - Math.min(...alike.map(({ power }) => power)) : 0
    return Number(`${digits}e${exponent + count - least + larger}`)
  })
}

/** Words with a figure right behind them, where the only commas are those in the figure: "海拔8,848米". */
const JOINED = /^([^\d,，\t]*\p{Script=Han})[\s:：]*(\d{1,3}(?:[,，]\d{3})+(?![\d,，])[^,，\t]*)$/u

const wordsBeforeDigits = (line: string) => line.split(/[\s:：]*\d/)[0].trim()

/** Label and value of a line as they are written, among lines that begin with these words. */
function partLine(line: string, beginnings: string[]): string[] {
  const [, words, figure] = JOINED.exec(line.trim()) ?? []
  // "组1,120" beside "组2,98" numbers its items.
  if (words && beginnings.filter((other) => other === words).length === 1) return [words, figure]
  return /^([^,，\t]*)[,，\t](.*)$/.exec(line)?.slice(1) ?? []
}

/** Reads lines of "label,value". Fails with a message that names the line. */
export function readData(text: string): ReadData {
  const lines = text.split(/\r?\n/).filter((line) => line.trim())
  const beginnings = lines.map(wordsBeforeDigits)
  const items = lines.flatMap((line, at) => {
    const [label, rest] = partLine(line, beginnings)
    if (rest === undefined) return []
    const written = readValue(rest.trim().replace(/^["“]|["”]$/g, ''), at + 1)
    return [{ label: label.trim().slice(0, 10) || `项${at + 1}`, written }]
  })
  if (!items.length) throw new Error('至少填一行「标签,数值」')
  const kept = items.slice(0, MOST_ITEMS)
  const values = inOneUnit(kept.map(({ written }) => written))
  return {
    items: kept.map(({ label }, at) => ({ label, value: values[at] })),
    left: lines.length - kept.length,
  }
}
