import { fmtInt } from '../../core/basics/numbers'
import { ReadGrid } from './read-grid'
import { numberAt, skipGap, wordEnd } from './read-lines'
import type { Reading } from './read-progress'

/** Values that go into the grid at a time. */
const BATCH = 4096

/** More than any height: programs write such numbers where they have none. */
const TOO_HIGH = 1e38

/** The rows of values below the header of a text grid, which may break their lines anywhere. */
export class GridValues {
  readonly grid: ReadGrid
  /** Cells that the text speaks of, and how many of them have a number. */
  cells = 0
  numbers = 0
  private readonly cols: number
  private readonly rows: number
  private readonly missing: number
  private readonly batch = new Float64Array(BATCH)
  private waiting = 0
  private x = 0
  private y = 0

  constructor(cols: number, rows: number, missing: number) {
    this.cols = cols
    this.rows = rows
    this.missing = missing
    this.grid = new ReadGrid(cols, rows)
  }

  take(bytes: Uint8Array, from: number, to: number) {
    for (let at = skipGap(bytes, from, to); at < to && this.y < this.rows; ) {
      const end = wordEnd(bytes, at, to)
      const value = numberAt(bytes, at, end)
      const isNumber = Number.isFinite(value)
      if (isNumber) this.numbers++
      this.batch[this.waiting++] = Math.abs(value) < TOO_HIGH ? value : this.missing
      this.cells++
      if (this.waiting === BATCH || this.x + this.waiting === this.cols) this.flush()
      at = skipGap(bytes, end, to)
    }
  }

  flush() {
    this.grid.put(this.batch, 0, 1, this.waiting, this.x, this.y, this.missing)
    this.x += this.waiting
    this.waiting = 0
    if (this.x < this.cols) return
    this.x = 0
    this.y++
  }

  /** Leaves the cells after the text's last value without one. */
  finish() {
    this.flush()
    for (; this.y < this.rows; this.y++) {
      this.grid.skip(this.cols - this.x, this.x, this.y)
      this.x = 0
    }
  }

  /** Fails when most values lack, and remarks that some do. */
  check(reading: Reading) {
    const wanted = this.cols * this.rows
    if (this.numbers < wanted / 2) {
      throw new Error(`ASC 数据不完整（需要 ${wanted} 个高程值，实际 ${this.numbers} 个）`)
    }
    const lacking = wanted - this.cells
    if (lacking > 0) reading.remarks.push(`文件不完整，缺少 ${fmtInt(lacking)} 个高程值`)
  }
}
