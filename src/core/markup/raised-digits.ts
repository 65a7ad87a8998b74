import { halfWidth } from '../basics/full-width'
import { parseOutside } from './markup'

const PLAIN = '0123456789+-'

/** Some text programs raise by style alone, and formulas have elements of their own. */
const elementsFor = (way: 'sup' | 'sub', style: string) =>
  `${way}, m${way} > :nth-child(2), [style*="vertical-align:${style}"], [style*="vertical-align: ${style}"]`

const RAISING = [
  [elementsFor('sup', 'super'), '⁰¹²³⁴⁵⁶⁷⁸⁹⁺⁻'],
  [elementsFor('sub', 'sub'), '₀₁₂₃₄₅₆₇₈₉₊₋'],
]

/**
 * Writes raised and lowered numbers with the characters for them: as plain text, 10²⁴ would be 1024. Letter
 * by letter, so that each keeps its place.
 */
export function raiseDigits(root: HTMLElement) {
  for (const [raising, signs] of RAISING) {
    for (const element of root.querySelectorAll(raising)) {
      const text = halfWidth(element.textContent)
      if (!/^\s*[\d+-]+\s*$/.test(text)) continue
      element.textContent = text.replace(/[\d+-]/g, (digit) => signs[PLAIN.indexOf(digit)])
    }
  }
}

/** Letters before and after a number that tell it from others of the same digits. */
const REACH = 20

/** How many letters are the same in two texts from these places on, in steps of 1 or -1. */
function alike(one: string, at: number, other: string, from: number, step: number): number {
  let count = 0
  while (count < REACH && one[at + count * step] === other[from + count * step]) count++
  return count
}

/** Where this part of one text stands in another, from a place on: where most around it is the same. */
function findPart(one: string, [start, end]: [number, number], other: string, from: number) {
  const part = one.slice(start, end)
  let [found, most] = [-1, 0]
  let at = other.indexOf(part, from)
  while (at >= 0 && most < 2 * REACH) {
    const before = alike(one, start - 1, other, at - 1, -1)
    const around = before && before + alike(one, end, other, at + part.length, 1)
    if (around > most) [found, most] = [at, around]
    at = other.indexOf(part, at + 1)
  }
  return found
}

const solid = (text: string) => text.replace(/\s+/g, '')

/** The plain text of a clipboard, with the numbers raised and lowered that are so in the HTML beside it. */
export function withRaisedDigits(text: string, html: string): string {
  if (!/<m?su[bp]\b|vertical-align/i.test(html)) return text
  const body = parseOutside(html)
  const before = solid(body.textContent)
  raiseDigits(body)
  const after = solid(body.textContent)
  // Blanks and line breaks differ between the two, so they are compared without.
  const places = Array.from(text.matchAll(/\S/g), ({ index }) => index)
  const letters = text.split('')
  const plain = solid(text)
  let from = 0
  for (let start = 0; start < after.length; start++) {
    let end = start
    while (end < after.length && before[end] !== after[end]) end++
    if (end === start) continue
    const at = findPart(before, [start, end], plain, from)
    if (at >= 0) {
      for (let n = start; n < end; n++) letters[places[at + n - start]] = after[n]
      from = at + end - start
    }
    start = end
  }
  return letters.join('')
}
