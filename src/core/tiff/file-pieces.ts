/** A little more than the blocks that usually lie side by side. */
const PIECE = 1 << 23

/** Reads a file's bytes a piece at a time, so that its size costs no memory. */
export class FilePieces {
  readonly size: number
  private readonly file: Blob
  private piece = new Uint8Array()
  private start = 0

  constructor(file: Blob) {
    this.file = file
    this.size = file.size
  }

  /** These bytes, valid until the next call. Callers stay inside the file. */
  bytes(offset: number, count: number): Uint8Array | Promise<Uint8Array> {
    const from = offset - this.start
    if (from >= 0 && from + count <= this.piece.length)
      return this.piece.subarray(from, from + count)
    return this.load(offset, count)
  }

  private async load(offset: number, count: number) {
    this.start = offset
    const end = offset + Math.max(count, PIECE)
    this.piece = new Uint8Array(await this.file.slice(offset, end).arrayBuffer())
    return this.piece.subarray(0, count)
  }
}
