import { yieldFrame } from '../../core/basics/timing'
import { Json, putTogether, type Stand } from '../records/parts'
import type { Snapshot } from '../records/records'
import { samplesText } from '../records/samples-text'
import { readProject, samples } from '../workspace/read-project'
import type { Taken } from '../workspace/snapshot'

/*
 * A project file is one JSON text, which may be longer than any text in memory: it is written and read
 * in pieces, heavy parts apart from the rest.
 */

const STAND = /\{"\$part":"([^"\\]+)"\}/

/** The text of a project file in pieces that can follow one another. */
export function* fileText({ snapshot, parts }: Taken): Generator<string> {
  // Every second piece is the name of a part.
  const pieces = JSON.stringify(snapshot).split(STAND)
  for (const [n, piece] of pieces.entries()) {
    const part = n % 2 ? parts.get(piece) : undefined
    if (n % 2 === 0) yield piece
    else if (part === undefined) yield 'null'
    else if (typeof part === 'string') yield JSON.stringify(part)
    else if (part instanceof Json) yield part.text
    else {
      yield '"'
      yield* samplesText(part)
      yield '"'
    }
  }
}

/** Letters from which on a text is read apart from the rest. */
const LONG = 20_000

/** Letters of a text that can be joined. The samples of a large grid may be longer than any text. */
const JOINED = 100_000_000

/** Where a text that has begun ends: at a quote that no backslash stands before. */
function endOfText(piece: string, from: number): number {
  for (let quote = piece.indexOf('"', from); quote >= 0; quote = piece.indexOf('"', quote + 1)) {
    let start = quote
    while (start > from && piece[start - 1] === '\\') start--
    if ((quote - start) % 2 === 0) return quote
  }
  return -1
}

/** Takes a project file piece by piece. */
export class ProjectReader {
  /** The record, with stands for its long texts. */
  readonly #light: string[] = []
  /** Those that have backslashes, or are too long to be joined yet, are in pieces, as they stand in the file. */
  readonly #long: (string | string[])[] = []
  /** The long text that goes on in the next piece. */
  #open: string[] | undefined
  /** The end of a piece that only the next one decides about. */
  #rest = ''

  add(piece: string) {
    const text = this.#rest + piece
    let end = text.length
    while (text[end - 1] === '\\') end--
    this.#rest = text.slice(end)
    this.#take(text.slice(0, end))
  }

  #take(piece: string) {
    let from = this.#open ? this.#goOn(piece) : 0
    for (let start = piece.indexOf('"', from); start >= 0; ) {
      const end = endOfText(piece, start + 1)
      const stop = end < 0 ? piece.length : end
      if (stop - start > LONG) {
        this.#light.push(piece.slice(from, start), `{"$part":"${this.#long.length}"}`)
        this.#open = [piece.slice(start + 1, stop)]
        this.#long.push(this.#open)
        if (end < 0) return
        this.#close()
        from = end + 1
      } else if (end < 0) {
        this.#light.push(piece.slice(from, start))
        this.#rest = piece.slice(start) + this.#rest
        return
      }
      start = piece.indexOf('"', end + 1)
    }
    this.#light.push(piece.slice(from))
  }

  /** Goes on with the long text. Answers where the rest of the piece begins. */
  #goOn(piece: string): number {
    const end = endOfText(piece, 0)
    this.#open!.push(end < 0 ? piece : piece.slice(0, end))
    if (end < 0) return piece.length
    this.#close()
    return end + 1
  }

  /** Joins a long text as soon as it ends: all of them at once would hold the page up. */
  #close() {
    const pieces = this.#open!
    const length = pieces.reduce((sum, piece) => sum + piece.length, 0)
    this.#open = undefined
    if (length >= JOINED) return
    const text = pieces.join('')
    this.#long[this.#long.length - 1] = text.includes('\\') ? [text] : text
  }

  #longText(n: string): string | undefined {
    const text = this.#long[Number(n)]
    if (!Array.isArray(text)) return text
    const quoted = text.join('')
    return quoted.includes('\\') ? JSON.parse(`"${quoted}"`) : quoted
  }

  /**
   * Reads the samples of the grids, which are never joined: they may be longer than any text. The page
   * answers after each.
   */
  async #putGrids({ demPool, lesson }: Snapshot) {
    for (const grid of [demPool, lesson?.demPool].flatMap((pool) => Object.values(pool ?? {}))) {
      const stand = grid?.data as Stand | undefined
      const text = this.#long[Number(stand?.$part)]
      if (text === undefined) continue
      Object.assign(grid, { data: samples(text) })
      await yieldFrame()
    }
  }

  /** The project, or nothing when the file holds none. Fails when the file is damaged. */
  async end(): Promise<Snapshot | undefined> {
    // Editors of other systems put a mark before the text.
    const record = JSON.parse(this.#light.join('').replace(/^\uFEFF/, '') + this.#rest)
    if (this.#open) throw new SyntaxError('The file ends within a text')
    if (record) await this.#putGrids(record)
    return readProject(putTogether(record, (n) => this.#longText(n)))
  }
}
