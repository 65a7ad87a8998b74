import type { Samples } from '../read-grid'
import { NO_HEIGHTS } from '../read-png'
import { type Directory, Tag } from './directory'

const UNSIGNED = 1
const SIGNED = 2
const FLOAT = 3
const HORIZONTAL = 2
const FLOATING = 3

/** What samples of pictures mean: RGB, places in a palette, CMYK, YCbCr and CIE L*a*b*. */
const COLOURS = [2, 3, 5, 6, 8]

/** How an image writes its samples. */
export interface SampleForm {
  isLittle: boolean
  /** Bytes of a sample: 1, 2 or 4. */
  size: number
  isFloat: boolean
  isSigned: boolean
  predictor: number
  /** Samples of a pixel that lie side by side; the first one is read. */
  perPixel: number
  /** The sample that means that there is none; NaN when the file names none. */
  missing: number
}

export function readSampleForm(tags: Directory, noData: number): SampleForm {
  const bits = tags.tiffOne(Tag.bits, 1)
  const format = tags.tiffOne(Tag.sampleFormat, UNSIGNED)
  if (bits !== 8 && bits !== 16 && bits !== 32) {
    throw new Error(`不支持的位深：${bits} bit（仅支持 8/16/32）`)
  }
  if (format !== UNSIGNED && format !== SIGNED && format !== FLOAT) {
    throw new Error(`不支持的采样格式：${format}`)
  }
  const isFloat = format === FLOAT
  if (isFloat && bits !== 32) throw new Error(`不支持的采样格式：${bits} bit 浮点`)
  if (!isFloat && COLOURS.includes(tags.tiffOne(Tag.meaning, 1))) throw new Error(NO_HEIGHTS)
  // Heights below sea level come in files that call their 16 bits unsigned.
  const isWrapped = format === UNSIGNED && bits === 16
  return {
    isLittle: tags.isLittle,
    size: bits / 8,
    isFloat,
    isSigned: format === SIGNED || isWrapped,
    predictor: tags.tiffOne(Tag.predictor, 1),
    perPixel: tags.tiffOne(Tag.planes, 1) === 1 ? tags.tiffOne(Tag.samplesPerPixel, 1) : 1,
    missing: isFloat ? Math.fround(noData) : isWrapped && noData > 32767 ? noData - 65536 : noData,
  }
}

type Words = Uint8Array | Uint16Array | Uint32Array

function samplesIn(buffer: ArrayBuffer, { size, isFloat, isSigned }: SampleForm): Samples {
  if (isFloat) return new Float32Array(buffer)
  if (size === 1) return isSigned ? new Int8Array(buffer) : new Uint8Array(buffer)
  if (size === 2) return new Int16Array(buffer)
  return isSigned ? new Int32Array(buffer) : new Uint32Array(buffer)
}

function swapOrder(words: Words, size: number, from: number, to: number) {
  if (size === 2) {
    for (let n = from; n < to; n++) words[n] = (words[n] << 8) | (words[n] >> 8)
  } else if (size === 4) {
    for (let n = from; n < to; n++) {
      const word = words[n]
      words[n] = (word << 24) | ((word & 0xff00) << 8) | ((word >>> 8) & 0xff00) | (word >>> 24)
    }
  }
}

/** Undoes horizontal differencing in one row: each sample was stored as the step from the last. */
function undoPredictor(words: Words, from: number, to: number, perPixel: number) {
  for (let first = from; first < from + perPixel; first++) {
    let sum = 0
    for (let n = first; n < to; n += perPixel) {
      sum = (sum + words[n]) | 0
      words[n] = sum
    }
  }
}

/** The samples of some blocks, strips or tiles, one after another. One buffer serves time after time. */
export class SampleRoom {
  private readonly form: SampleForm
  private bytes = new Uint8Array()
  private words: Words = this.bytes
  samples: Samples = this.bytes
  private spare = new Uint32Array()

  constructor(form: SampleForm) {
    this.form = form
  }

  /** Makes room for so many pixels. */
  hold(pixels: number) {
    const { size, perPixel } = this.form
    const length = pixels * perPixel * size
    if (length <= this.bytes.length) return
    const buffer = new ArrayBuffer(Math.ceil(length / 4) * 4)
    this.bytes = new Uint8Array(buffer)
    this.words = [this.bytes, new Uint16Array(buffer), new Uint32Array(buffer)][size >> 1]
    this.samples = samplesIn(buffer, this.form)
  }

  /** The place for the unpacked bytes of so many pixels, from one on. */
  bytesOf(first: number, pixels: number): Uint8Array {
    const pixelSize = this.form.perPixel * this.form.size
    return this.bytes.subarray(first * pixelSize, (first + pixels) * pixelSize)
  }

  /** Makes samples of the bytes that were unpacked there. Answers for how many pixels they last. */
  settle(first: number, width: number, written: number): number {
    const { form, words } = this
    const rowSize = width * form.perPixel
    const start = first * form.perPixel
    let count = Math.floor(written / form.size)
    if (form.isFloat && form.predictor === FLOATING) {
      count -= count % rowSize
      for (let from = 0; from < count; from += rowSize) this.joinBytes(start + from, rowSize)
      return count / form.perPixel
    }
    if (!form.isLittle) swapOrder(words, form.size, start, start + count)
    if (form.predictor === HORIZONTAL) {
      const end = start + count
      for (let from = start; from < end; from += rowSize) {
        undoPredictor(words, from, Math.min(from + rowSize, end), form.perPixel)
      }
    }
    return Math.floor(count / form.perPixel)
  }

  /**
   * Undoes the floating-point predictor in one row: first all highest bytes stand there, then all
   * second ones and so on, each as the step from the last.
   */
  private joinBytes(from: number, rowSize: number) {
    const { perPixel } = this.form
    const row = this.bytes.subarray(from * 4, (from + rowSize) * 4)
    if (this.spare.length !== rowSize) this.spare = new Uint32Array(rowSize)
    const { spare } = this
    undoPredictor(row, 0, row.length, perPixel)
    for (let n = 0; n < rowSize; n++) {
      spare[n] =
        (row[n] << 24) |
        (row[n + rowSize] << 16) |
        (row[n + 2 * rowSize] << 8) |
        row[n + 3 * rowSize]
    }
    ;(this.words as Uint32Array).set(spare, from)
  }
}
