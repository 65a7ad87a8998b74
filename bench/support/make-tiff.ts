/** Writes TIFF files as map programs do: strips of a few rows, each packed by itself. */

export type Packing = 'none' | 'deflate' | 'lzw'

/**
 * What tag 259 says for each packing.
 */
const CODES = { none: 1, lzw: 5, deflate: 8 }
/** Bytes of a strip that is still unpacked, at least one row. */
const STRIP = 8192

/**
 * Codes 0 to 255 stand for single bytes and the next two are reserved, so words of several bytes
 * count from 258.
 */
const START = 258
const CLEAR = 256
const END = 257

/**
 * Reads the longest word already known, writes its code, and notes that word plus the next byte as
 * a new one. Readers build the same table from the codes alone, so the moments of growing and
 * clearing must match theirs. Needs at least one byte.
 */
function packLzw(bytes: Uint8Array): Uint8Array<ArrayBuffer> {
  // Enough in any case: a byte causes at most one code of 12 bits, and clearing codes are rare.
  const out = new Uint8Array(bytes.length * 2 + 16)
  let at = 0
  let held = 0
  let bits = 0
  let width = 9
  const write = (code: number) => {
    // Codes are joined with the highest bit first, and `held` keeps the fewer than 8 bits that
    // fill no byte yet. The first code, 256 in 9 bits, gives the byte 128 and leaves one zero bit.
    held = (held << width) | code
    for (bits += width; bits >= 8; ) {
      bits -= 8
      out[at++] = held >> bits
    }
    held &= (1 << bits) - 1
  }
  let known = new Map<number, number>()
  let next = START
  write(CLEAR)
  let word = bytes[0]
  for (let n = 1; n < bytes.length; n++) {
    // The key joins the code of the word so far with the next byte. The byte takes the low 8 bits,
    // so different pairs can't meet in one key.
    const longer = (word << 8) | bytes[n]
    const code = known.get(longer)
    if (code !== undefined) {
      word = code
      continue
    }
    write(word)
    known.set(longer, next++)
    // The table is emptied before codes would need more than 12 bits. CLEAR still goes out in the
    // old width, so `width` may fall back to 9 only after it.
    if (next === 4094) {
      write(CLEAR)
      known = new Map()
      next = START
      // Otherwise codes widen as soon as the table is full for their width: after entry 511,
      // `next` is 512 and the following codes take 10 bits.
      width = 9
    } else if (next === 1 << width) width++
    word = bytes[n]
  }
  write(word)
  write(END)
  // Fills the last byte up with zeros on the right.
  out[at++] = held << (8 - bits)
  return out.slice(0, at)
}

async function packDeflate(bytes: Uint8Array<ArrayBuffer>): Promise<Uint8Array<ArrayBuffer>> {
  // The format named `deflate` here has the zlib header and checksum around the data, as TIFF
  // expects for code 8.
  const stream = new Blob([bytes]).stream().pipeThrough(new CompressionStream('deflate'))
  return new Uint8Array(await new Response(stream).arrayBuffer())
}

/** Stores each sample as the step from the one before it. */
function takeSteps(samples: Uint8Array | Uint16Array, rowSize: number) {
  for (let end = samples.length; end > 0; end -= rowSize) {
    // Goes from the end of the row to its start, so that the sample before is still unchanged: 10,
    // 12, 15 becomes 10, 2, 3. The first sample of a row stays whole. A fall wraps around, as 5
    // after 7 is stored as 65534 in 16 bits, and adding wraps back.
    for (let n = end - 1; n > end - rowSize; n--) samples[n] -= samples[n - 1]
  }
}

/** Puts the highest bytes of a row first, then the second ones, and stores their steps. */
function splitFloats(rows: Uint8Array, cols: number) {
  for (let from = 0; from < rows.length; from += cols * 4) {
    // The row is written over in place, so its bytes are read from a copy.
    const row = rows.slice(from, from + cols * 4)
    // Floats lie in memory with the lowest byte first. With 100 columns, byte 7 is the highest of
    // the second float and goes to place 1, while byte 4, its lowest, goes to 301.
    for (let n = 0; n < row.length; n++) rows[from + (3 - (n % 4)) * cols + (n >> 2)] = row[n]
  }
  takeSteps(rows, cols * 4)
}

/** A picture of heights: floats, or whole metres in 16 bits. */
export async function makeTiff(
  heights: Float32Array<ArrayBuffer> | Int16Array<ArrayBuffer>,
  cols: number,
  packing: Packing,
): Promise<Blob> {
  const size = heights.BYTES_PER_ELEMENT
  const rows = heights.length / cols
  // With 1000 columns of floats, a strip has two rows. With 6000 columns a row alone is over the
  // limit, and the strip has that one row.
  const stripRows = Math.max(1, Math.floor(STRIP / (cols * size)))
  const strips: Uint8Array<ArrayBuffer>[] = []
  for (let j = 0; j < rows; j += stripRows) {
    // `slice` makes a copy with a buffer of its own. The predictors therefore leave the caller's
    // heights alone, and `part.buffer` has nothing but this strip.
    const part = heights.slice(j * cols, (j + stripRows) * cols)
    const bytes = new Uint8Array(part.buffer)
    if (packing !== 'none' && size === 4) splitFloats(bytes, cols)
    // This view shares its buffer with `bytes`, so the steps are already in what gets packed
    // below.
    if (packing !== 'none' && size === 2) takeSteps(new Uint16Array(part.buffer), cols)
    strips.push(
      packing === 'lzw' ? packLzw(bytes) : packing === 'deflate' ? await packDeflate(bytes) : bytes,
    )
  }
  // TIFF wants its tags in rising order. The places of the strips, tag 273, are still open, and
  // `tags[5]` fills them in below, so a new tag before it would shift that index.
  const tags: [tag: number, value: number | number[]][] = [
    [256, cols],
    [257, rows],
    [258, size * 8],
    [259, CODES[packing]],
    [262, 1],
    [273, []],
    [277, 1],
    [278, stripRows],
    [279, strips.map((strip) => strip.length)],
    [317, packing === 'none' ? 1 : size === 4 ? 3 : 2],
    [339, size === 4 ? 3 : 2],
  ]
  // The header has 8 bytes, the count 2, each tag 12, and the closing 4 stay zero: no further
  // directory. Eleven tags make 146.
  const listAt = 8 + 2 + tags.length * 12 + 4
  // Two lists follow, places and lengths, with 4 bytes a strip in each. The first strip begins
  // right after them.
  let offset = listAt + strips.length * 8
  tags[5][1] = strips.map((strip) => {
    offset += strip.length
    return offset - strip.length
  })
  const head = new DataView(new ArrayBuffer(listAt + strips.length * 8))
  // Written with the highest byte first, this gives the letters II and the number 42 in
  // little-endian order, which holds for all the rest.
  head.setUint32(0, 0x49492a00)
  head.setUint32(4, 8, true)
  head.setUint16(8, tags.length, true)
  let lists = listAt
  tags.forEach(([tag, value], n) => {
    const at = 10 + n * 12
    const values = [value].flat()
    const isInside = values.length === 1
    head.setUint16(at, tag, true)
    // Type 4 is a whole number of 32 bits, used for all tags here.
    head.setUint16(at + 2, 4, true)
    head.setUint32(at + 4, values.length, true)
    // A single value stands in the entry itself, so a file of one strip needs no lists. Several
    // values go into a list, and the entry tells where it starts.
    head.setUint32(at + 8, isInside ? values[0] : lists, true)
    if (isInside) return
    for (const item of values) {
      head.setUint32(lists, item, true)
      lists += 4
    }
  })
  return new Blob([head, ...strips])
}
