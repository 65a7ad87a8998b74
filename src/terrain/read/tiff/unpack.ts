import type { Reading } from '../read-progress'
import { lzwDecode } from './lzw'

/** Unpacks a block into `out` and answers how many bytes came. With a `reading` the page gets its turns. */
export type Unpack = (
  packed: Uint8Array,
  out: Uint8Array,
  reading?: Reading,
) => number | Promise<number>

/** Packed bytes that are handed over at a time. */
const PART = 1 << 18

function copy(stored: Uint8Array, out: Uint8Array): number {
  const count = Math.min(stored.length, out.length)
  out.set(stored.subarray(0, count))
  return count
}

function packBitsDecode(packed: Uint8Array, out: Uint8Array): number {
  let written = 0
  for (let at = 0; at < packed.length && written < out.length; ) {
    const head = (packed[at++] << 24) >> 24
    if (head >= 0) {
      const run = packed.subarray(at, at + Math.min(head + 1, out.length - written))
      out.set(run, written)
      written += run.length
      at += head + 1
    } else if (head > -128 && at < packed.length) {
      const end = Math.min(written + 1 - head, out.length)
      out.fill(packed[at++], written, end)
      written = end
    }
  }
  return written
}

async function feed(stream: WritableStream, packed: Uint8Array, reading?: Reading) {
  const writer = stream.getWriter()
  for (let at = 0; at < packed.length; at += PART) {
    await writer.write(packed.subarray(at, at + PART))
    if (reading?.due) await reading.pause()
  }
  await writer.close()
}

/** Feeds the stream by hand: one made from a `Blob` for each block is several times slower. */
async function inflate(
  format: CompressionFormat,
  packed: Uint8Array,
  out: Uint8Array,
  reading?: Reading,
): Promise<number> {
  const { writable, readable } = new DecompressionStream(format)
  // The reader fails for the same reason, and is heard.
  feed(writable, packed, reading).catch(() => {})
  const reader = readable.getReader()
  let written = 0
  for (;;) {
    const { done, value } = await reader.read()
    if (done) return written
    const part = value.subarray(0, out.length - written)
    out.set(part, written)
    written += part.length
  }
}

function hasZlibHead(packed: Uint8Array): boolean {
  const [first, second] = packed
  return packed.length > 6 && (first & 15) === 8 && ((first << 8) | second) % 31 === 0
}

async function deflateDecode(
  packed: Uint8Array,
  out: Uint8Array,
  reading?: Reading,
): Promise<number> {
  const isZlib = hasZlibHead(packed)
  const zlib = () => inflate('deflate', packed, out, reading)
  const raw = () => inflate('deflate-raw', isZlib ? packed.subarray(2) : packed, out, reading)
  let failure: unknown
  for (const attempt of isZlib ? [zlib, raw] : [raw, zlib]) {
    try {
      const written = await attempt()
      if (written) return written
    } catch (error) {
      failure = error
    }
  }
  throw new Error('Deflate 解压失败（文件已损坏）', { cause: failure })
}

/** The compression that is none. */
export const STORED = 1

/** The ways a block is stored, by the number that the file gives them. */
export const COMPRESSIONS: Record<number, { name: string; unpack: Unpack }> = {
  [STORED]: { name: '无压缩', unpack: copy },
  5: { name: 'LZW', unpack: lzwDecode },
  8: { name: 'Deflate', unpack: deflateDecode },
  32946: { name: 'Deflate', unpack: deflateDecode },
  32773: { name: 'PackBits', unpack: packBitsDecode },
}
