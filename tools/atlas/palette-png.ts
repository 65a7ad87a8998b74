import { crc32, deflateSync } from 'node:zlib'

function chunk(type: string, data: Uint8Array): Uint8Array {
  const body = Buffer.concat([Buffer.from(type), data])
  const length = Buffer.alloc(4)
  length.writeUInt32BE(data.length)
  const check = Buffer.alloc(4)
  check.writeUInt32BE(crc32(body))
  return Buffer.concat([length, body, check])
}

/** Each row as its difference from the one above: areas of one colour pack best this way. */
function packRows(pixels: Uint8Array, width: number, height: number): Uint8Array {
  const rows = new Uint8Array((width + 1) * height)
  for (let j = 0; j < height; j++) {
    rows[j * (width + 1)] = 2
    for (let i = 0; i < width; i++) {
      const above = j ? pixels[(j - 1) * width + i] : 0
      rows[j * (width + 1) + 1 + i] = pixels[j * width + i] - above
    }
  }
  return deflateSync(rows, { level: 9 })
}

/**
 * A PNG whose pixels hold the numbers of their colours, counted from 1; 0 is transparent. Colours
 * are written as in style sheets.
 */
export function palettePng(
  pixels: Uint8Array,
  width: number,
  height: number,
  colours: string[],
): Uint8Array {
  const header = Buffer.alloc(13)
  header.writeUInt32BE(width)
  header.writeUInt32BE(height, 4)
  header.set([8, 3], 8)
  const palette = Buffer.from(`000000${colours.join('').replaceAll('#', '')}`, 'hex')
  return Buffer.concat([
    Buffer.from('89504e470d0a1a0a', 'hex'),
    chunk('IHDR', header),
    chunk('PLTE', palette),
    chunk('tRNS', Buffer.alloc(1)),
    chunk('IDAT', packRows(pixels, width, height)),
    chunk('IEND', Buffer.alloc(0)),
  ])
}
