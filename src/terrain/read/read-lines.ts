import type { Reading } from './read-progress'

const PIECE = 1 << 24
/** Bytes between two looks at the clock. */
const STRETCH = 1 << 17
const FEED = 10
const BLANK = 32
const COMMA = 44

/** Bytes `from` to `to` of a line, without the line feed. */
type LineTaker = (bytes: Uint8Array, from: number, to: number) => void

/**
 * Hands over a text's lines one by one, reading it in pieces: a file of any size takes little
 * memory, and the page answers in between.
 */
export async function eachLine(text: Blob, reading: Reading, take: LineTaker) {
  let start = await markLength(text)
  let size = PIECE
  while (start < text.size) {
    const isLast = start + size >= text.size
    const bytes = new Uint8Array(await text.slice(start, start + size).arrayBuffer())
    const end = isLast ? bytes.length : bytes.lastIndexOf(FEED) + 1
    let looked = 0
    for (let from = 0; from < end; ) {
      const feed = bytes.indexOf(FEED, from)
      const to = feed < 0 ? end : feed
      take(bytes, from, to)
      from = to + 1
      if (from - looked < STRETCH) continue
      looked = from
      if (reading.due) await reading.pause((start + from) / text.size)
    }
    start += end
    size = end ? PIECE : size * 2
  }
}

async function markLength(text: Blob): Promise<number> {
  const [a, b, c] = new Uint8Array(await text.slice(0, 3).arrayBuffer())
  return a === 0xef && b === 0xbb && c === 0xbf ? 3 : 0
}

export function skipBlanks(bytes: Uint8Array, at: number, to: number): number {
  let n = at
  while (n < to && bytes[n] <= BLANK) n++
  return n
}

/** The first place from `at` on that is neither blank nor comma. */
export function skipGap(bytes: Uint8Array, at: number, to: number): number {
  let n = at
  while (n < to && (bytes[n] <= BLANK || bytes[n] === COMMA)) n++
  return n
}

/** The end of the word that begins at `at`. */
export function wordEnd(bytes: Uint8Array, at: number, to: number): number {
  let n = at
  while (n < to && bytes[n] > BLANK && bytes[n] !== COMMA) n++
  return n
}

const POWERS = Float64Array.from({ length: 23 }, (_, n) => 10 ** n)
const decoder = new TextDecoder()

/** The word's text. */
export function wordAt(bytes: Uint8Array, from: number, to: number): string {
  return decoder.decode(bytes.subarray(from, to))
}

/**
 * The number that a word begins with, whatever follows it; NaN when it begins with none. Of more
 * than 15 digits the last ones are rounded.
 */
export function numberAt(bytes: Uint8Array, from: number, to: number): number {
  let n = from
  const isNegative = bytes[n] === 45
  if (isNegative || bytes[n] === 43) n++
  let whole = 0
  let digits = 0
  let decimals = 0
  let point = false
  for (; n < to; n++) {
    const digit = bytes[n] - 48
    if (digit >= 0 && digit <= 9) {
      whole = whole * 10 + digit
      digits++
      if (point) decimals++
    } else if (bytes[n] === 46 && !point) point = true
    else break
  }
  if (!digits) return Number.NaN
  // Exponents are rare, and left to the language.
  const goesOn = n < to && bytes[n] > BLANK
  if (decimals >= POWERS.length || goesOn) return Number.parseFloat(wordAt(bytes, from, to))
  const value = whole / POWERS[decimals]
  return isNegative ? -value : value
}
