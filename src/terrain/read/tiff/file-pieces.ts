/** Files up to this size are read at once, which is fastest. */
const WHOLE = 1 << 28
/** Larger ones are read in pieces, so that their size costs no memory. */
const PIECE = 1 << 26

/** Gives the bytes of a file. */
export class FilePieces {
  readonly size: number
  private readonly file: Blob
  private start = 0
  private piece = new Uint8Array()

  constructor(file: Blob) {
    this.file = file
    this.size = file.size
  }

  /** These bytes, valid until the next call. Callers stay inside the file. */
  bytes(offset: number, count: number): Uint8Array | Promise<Uint8Array> {
    const from = offset - this.start
    if (from < 0 || from + count > this.piece.length) return this.load(offset, count)
    return this.piece.subarray(from, from + count)
  }

  private async load(offset: number, count: number): Promise<Uint8Array> {
    const isWhole = this.size <= WHOLE
    this.start = isWhole ? 0 : offset
    const end = isWhole ? this.size : offset + Math.max(count, PIECE)
    this.piece = new Uint8Array()
    this.piece = new Uint8Array(await this.file.slice(this.start, end).arrayBuffer())
    return this.bytes(offset, count)
  }
}
