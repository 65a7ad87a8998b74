/** Pixels as stored in the file: no colour management, rows from the top, channels interleaved. */
export interface Pixels {
  w: number
  h: number
  /** 1 grey, 2 grey and alpha, 3 RGB, 4 RGBA. */
  ch: number
  /** Each sample has two bytes, the high one first. */
  isDeep?: boolean
  data: Uint8Array
}

async function decompress(bytes: Uint8Array, format: CompressionFormat): Promise<Uint8Array> {
  const packed = new Blob([bytes as Uint8Array<ArrayBuffer>]).stream()
  const stream = packed.pipeThrough(new DecompressionStream(format))
  return new Uint8Array(await new Response(stream).arrayBuffer())
}

/** Inflates a zlib stream, also one without its checksum. */
async function inflateZlib(bytes: Uint8Array): Promise<Uint8Array> {
  if (typeof DecompressionStream === 'undefined') throw new Error('当前环境缺少 Deflate 解压功能')
  for (const [format, data] of [
    ['deflate', bytes],
    ['deflate-raw', bytes.subarray(2)],
  ] as const) {
    const inflated = await decompress(data, format).catch(() => null)
    if (inflated?.length) return inflated
  }
  throw new Error('PNG 数据解压失败')
}

const CHANNELS: Record<number, number> = { 0: 1, 2: 3, 4: 2, 6: 4 }

interface PngParts {
  w: number
  h: number
  depth: number
  colour: number
  interlace: number
  packed: Uint8Array[]
}

function readChunks(bytes: Uint8Array): PngParts {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  const png: PngParts = { w: 0, h: 0, depth: 0, colour: 0, interlace: 0, packed: [] }
  for (let at = 8; at + 8 <= bytes.length; ) {
    const length = view.getUint32(at)
    const type = String.fromCharCode(...bytes.subarray(at + 4, at + 8))
    const data = bytes.subarray(at + 8, at + 8 + length)
    if (type === 'IHDR' && data.length >= 13) {
      png.w = view.getUint32(at + 8)
      png.h = view.getUint32(at + 12)
      ;[png.depth, png.colour, , , png.interlace] = data.subarray(8)
    } else if (type === 'IDAT') png.packed.push(data)
    else if (type === 'IEND') break
    at += length + 12
  }
  return png
}

/** Says what to do about a picture that can't be read. */
export const DAMAGED = '文件已损坏或格式不对，请换一个文件'

function check({ w, h, depth, colour, interlace, packed }: PngParts, isDeep: boolean) {
  if (!w || !h) throw new Error(DAMAGED)
  const wanted = isDeep ? 16 : 8
  if (depth !== wanted) throw new Error(`仅支持 ${wanted} 位 PNG（实际 ${depth} 位）`)
  if (interlace) throw new Error('不支持隔行 PNG')
  if (!CHANNELS[colour]) throw new Error(`不支持的 PNG 颜色类型 ${colour}`)
  if (!packed.length) throw new Error(DAMAGED)
}

function joined(parts: Uint8Array[]): Uint8Array {
  if (parts.length === 1) return parts[0]
  const whole = new Uint8Array(parts.reduce((sum, part) => sum + part.length, 0))
  let at = 0
  for (const part of parts) {
    whole.set(part, at)
    at += part.length
  }
  return whole
}

function paeth(a: number, b: number, c: number): number {
  const da = Math.abs(b - c)
  const db = Math.abs(a - c)
  const dc = Math.abs(a + b - 2 * c)
  if (da <= db && da <= dc) return a
  return db <= dc ? b : c
}

/** Undoes one row's filter in place; `above` is the finished row before it, a pixel has `ch` bytes. */
function unfilterRow(filter: number, row: Uint8Array, above: Uint8Array, ch: number) {
  const size = row.length
  if (filter === 1) for (let n = ch; n < size; n++) row[n] += row[n - ch]
  else if (filter === 2) for (let n = 0; n < size; n++) row[n] += above[n]
  else if (filter === 3) {
    for (let n = 0; n < size; n++) row[n] += ((n < ch ? 0 : row[n - ch]) + above[n]) >> 1
  } else if (filter === 4) {
    for (let n = 0; n < ch; n++) row[n] += above[n]
    for (let n = ch; n < size; n++) row[n] += paeth(row[n - ch], above[n], above[n - ch])
  }
}

/** Decodes a PNG of 8-bit samples that is not interlaced. Fails when a part of it is missing. */
export const decodePNG8 = (bytes: Uint8Array) => decode(bytes, false)

/** The same for 16-bit samples. */
export const decodePNG16 = (bytes: Uint8Array) => decode(bytes, true)

async function decode(bytes: Uint8Array, isDeep: boolean): Promise<Pixels> {
  if (bytes.length < 16 || bytes[0] !== 0x89 || bytes[1] !== 0x50) {
    throw new Error('不是有效的 PNG')
  }
  const png = readChunks(bytes)
  check(png, isDeep)
  const { w, h } = png
  const ch = CHANNELS[png.colour]
  const filtered = await inflateZlib(joined(png.packed))
  const pixel = isDeep ? 2 * ch : ch
  const size = w * pixel
  if (filtered.length < (size + 1) * h) throw new Error('PNG 数据不完整')
  const data = new Uint8Array(size * h)
  let above = new Uint8Array(size)
  for (let j = 0; j < h; j++) {
    const at = j * (size + 1)
    const row = data.subarray(j * size, (j + 1) * size)
    row.set(filtered.subarray(at + 1, at + 1 + size))
    unfilterRow(filtered[at], row, above, pixel)
    above = row
  }
  return { w, h, ch, data, isDeep }
}
