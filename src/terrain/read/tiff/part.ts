import type { Samples } from '../read-grid'
import type { Reading } from '../read-progress'
import type { Block } from './blocks'
import { type SampleForm, SampleRoom } from './samples'
import { COMPRESSIONS } from './unpack'

/** Blocks that lie side by side in a file, and what it takes to read them. Plain data: workers get it. */
export interface Part {
  /** From the start of the first block to the end of the last one, or of the file. */
  bytes: Uint8Array
  blocks: Block[]
  compression: number
  form: SampleForm
}

export interface PartSamples {
  /** Of all pixels, block after block. */
  samples: Samples
  /** How many pixels each block has: a damaged file lacks the others. */
  pixels: number[]
}

/** Unpacks some blocks. The samples are valid until the room is used again. With a `reading` the page gets its turns. */
export async function readPart(
  { bytes, blocks, compression, form }: Part,
  room = new SampleRoom(form),
  reading?: Reading,
): Promise<PartSamples> {
  const { unpack } = COMPRESSIONS[compression]
  room.hold(blocks.reduce((sum, { width, height }) => sum + width * height, 0))
  const pixels: number[] = []
  let first = 0
  for (const { offset, size, width, height } of blocks) {
    const start = offset - blocks[0].offset
    const packed = bytes.subarray(start, start + size)
    const place = room.bytesOf(first, width * height)
    const written = packed.length < size ? 0 : await unpack(packed, place, reading)
    pixels.push(room.settle(first, width, written))
    first += width * height
  }
  return { samples: room.samples, pixels }
}
