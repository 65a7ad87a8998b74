import { isMark } from '../../core/state/possible-heights'

/** The most cells that a file is read into. */
const MAX_PIX = 36_000_000

export type Samples =
  Int8Array | Uint8Array | Int16Array | Int32Array | Uint32Array | Float32Array | Float64Array

/**
 * The samples of a DEM that is being read. A larger source shrinks while it comes in: each cell
 * is the mean of a block of `dec` x `dec` source cells, without those that are marks of missing heights.
 */
export class ReadGrid {
  readonly dec: number
  readonly cols: number
  readonly rows: number
  private readonly sums: Float32Array<ArrayBuffer>
  /** Values in each sum; empty while nothing shrinks. */
  private readonly counts: Uint32Array

  constructor(sourceCols: number, sourceRows: number) {
    const cells = sourceCols * sourceRows
    this.dec = cells > MAX_PIX ? Math.ceil(Math.sqrt(cells / MAX_PIX)) : 1
    this.cols = Math.ceil(sourceCols / this.dec)
    this.rows = Math.ceil(sourceRows / this.dec)
    this.sums = new Float32Array(this.cols * this.rows)
    this.counts = new Uint32Array(this.dec > 1 ? this.sums.length : 0)
  }

  /**
   * Takes `count` values of source row `y` from column `x` on, every `step`th from `first`.
   * Those equal to `missing` lack. Every source cell must be put or skipped.
   */
  put(
    values: Samples,
    first: number,
    step: number,
    count: number,
    x: number,
    y: number,
    missing: number,
  ) {
    const { sums, counts, dec } = this
    const row = Math.floor(y / dec) * this.cols
    if (dec === 1) {
      this.copy(values, first, step, count, row + x, Math.fround(missing))
      return
    }
    for (let n = 0, from = first; n < count; n++, from += step) {
      const value = values[from]
      if (value === missing) continue
      const cell = row + Math.floor((x + n) / dec)
      // It stands for its cell until a height comes.
      if (isMark(value)) {
        if (!counts[cell]) sums[cell] = value
        continue
      }
      sums[cell] = counts[cell] ? sums[cell] + value : value
      counts[cell]++
    }
  }

  private copy(
    values: Samples,
    first: number,
    step: number,
    count: number,
    at: number,
    missing: number,
  ) {
    const { sums } = this
    if (step === 1) sums.set(values.subarray(first, first + count), at)
    else for (let n = 0; n < count; n++) sums[at + n] = values[first + n * step]
    if (Number.isNaN(missing)) return
    for (let n = at; n < at + count; n++) if (sums[n] === missing) sums[n] = Number.NaN
  }

  /** Leaves `count` cells of source row `y` from column `x` on without a value. */
  skip(count: number, x: number, y: number) {
    const from = y * this.cols + x
    if (this.dec === 1) this.sums.fill(Number.NaN, from, from + count)
  }

  /** The samples, NaN where nothing came. */
  finish(): Float32Array<ArrayBuffer> {
    const { sums, counts } = this
    for (let n = 0; n < counts.length; n++) {
      sums[n] = counts[n] ? sums[n] / counts[n] : sums[n] || Number.NaN
    }
    return sums
  }

  /** How the source was shrunk, for the record's `source`. */
  note(sourceCols: number, sourceRows: number): string {
    if (this.dec === 1) return ''
    return ` · 原始 ${sourceCols}×${sourceRows}（读取时抽稀 1/${this.dec}）`
  }
}
