import { type Directory, Tag } from './directory'

const MOST_BLOCKS = 2_000_000
/** Bytes that are read at a time, unless a packed block has more. */
const PART = 1 << 20

/** A strip or tile, or some of its rows: where it lies in the file and in the image. */
export interface Block {
  offset: number
  /** Packed bytes. */
  size: number
  x: number
  y: number
  width: number
  height: number
}

/** The strips or tiles that hold the first band of an image. */
export class BlockTable {
  readonly count: number
  readonly width: number
  private readonly height: number
  private readonly across: number
  private readonly offsets: number[]
  private readonly sizes: number[]
  private readonly imageHeight: number
  private readonly isTiled: boolean

  constructor(tags: Directory, imageWidth: number, imageHeight: number) {
    const tileWidth = tags.tiffOne(Tag.tileWidth, 0)
    const tileHeight = tags.tiffOne(Tag.tileHeight, 0)
    this.isTiled = tileWidth > 0 && tileHeight > 0
    this.imageHeight = imageHeight
    this.width = this.isTiled ? tileWidth : imageWidth
    this.height = this.isTiled ? tileHeight : tags.tiffOne(Tag.rowsPerStrip, imageHeight)
    this.across = Math.ceil(imageWidth / this.width)
    this.count = this.across * Math.ceil(imageHeight / this.height)
    if (!(this.count <= MOST_BLOCKS)) {
      throw new Error(`TIFF 条带数量异常（${this.count}），文件可能已损坏`)
    }
    this.offsets = tags.tiffVals(this.isTiled ? Tag.tileOffsets : Tag.stripOffsets)
    this.sizes = tags.tiffVals(this.isTiled ? Tag.tileSizes : Tag.stripSizes)
    if (!this.offsets.length) throw new Error('TIFF 缺少影像数据偏移')
  }

  /** The numbers of the blocks in the order in which they lie in the file. */
  inFileOrder(): number[] {
    const { offsets } = this
    const order = Array.from({ length: this.count }, (_, n) => n)
    if (offsets.every((offset, n) => n === 0 || offset >= offsets[n - 1])) return order
    return order.sort((a, b) => offsets[a] - offsets[b])
  }

  at(n: number): Block {
    const y = Math.floor(n / this.across) * this.height
    return {
      offset: this.offsets[n] ?? this.offsets.at(-1) ?? 0,
      size: this.sizes[n] ?? this.sizes.at(-1) ?? 0,
      x: (n % this.across) * this.width,
      y,
      width: this.width,
      height: this.isTiled ? this.height : Math.min(this.height, this.imageHeight - y),
    }
  }
}

/**
 * The rows of a block that isn't packed, some at a time: a file may hold its whole image in one.
 * `rowBytes` are the bytes of one row.
 */
export function splitStored(block: Block, rowBytes: number): Block[] {
  const rows = Math.max(1, Math.floor(PART / rowBytes))
  const parts: Block[] = []
  for (let j = 0; j < block.height; j += rows) {
    const height = Math.min(rows, block.height - j)
    const left = Math.max(0, block.size - j * rowBytes)
    const size = Math.min(left, height * rowBytes)
    parts.push({ ...block, offset: block.offset + j * rowBytes, size, y: block.y + j, height })
  }
  return parts
}

/** Blocks in the order of the file, as many together as can be read at a time. `pixelBytes` are unpacked. */
export function* groupBlocks(blocks: Iterable<Block>, pixelBytes: number): Generator<Block[]> {
  let group: Block[] = []
  let bytes = 0
  for (const block of blocks) {
    const size = block.width * block.height * pixelBytes
    const reach = block.offset + block.size - (group[0] ?? block).offset
    if (group.length && Math.max(bytes + size, reach) > PART) {
      yield group
      group = []
      bytes = 0
    }
    group.push(block)
    bytes += size
  }
  if (group.length) yield group
}
