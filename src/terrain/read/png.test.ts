/*
 * Has the browser encode a drawn picture as PNG, then checks that the decoder gives back the drawn
 * bytes and that damaged or foreign files are refused with their own messages.
 */
import { expect, test } from 'vitest'
import { decodePNG8 } from './png'

const SIZE = 64

/** A picture drawn by the browser, with every filter that its encoder thinks fit. */
async function picture() {
  const canvas = new OffscreenCanvas(SIZE, SIZE)
  const context = canvas.getContext('2d')!
  const image = context.createImageData(SIZE, SIZE)
  for (let n = 0; n < image.data.length; n++) {
    const [i, j] = [(n >> 2) % SIZE, Math.floor((n >> 2) / SIZE)]
    // Alpha stays at 255 because a canvas keeps colours multiplied by alpha, and other values
    // would not come back exactly.
    image.data[n] = n % 4 === 3 ? 255 : (i * i * (n % 4) + j * 7 + (i ^ j)) % 256
  }
  context.putImageData(image, 0, 0)
  const blob = await canvas.convertToBlob({ type: 'image/png' })
  return { samples: image.data, bytes: new Uint8Array(await blob.arrayBuffer()) }
}

test('a picture is decoded to the bytes that were drawn', async () => {
  const { samples, bytes } = await picture()
  const { w, h, ch, data } = await decodePNG8(bytes)
  expect([w, h]).toEqual([SIZE, SIZE])
  // The encoder may leave alpha out: with 3 channels this drops every fourth sample.
  const wanted = samples.filter((_, n) => n % 4 < ch)
  expect(data).toEqual(new Uint8Array(wanted))
})

test('what is not a whole picture of 8 bits is refused', async () => {
  const { bytes } = await picture()
  await expect(decodePNG8(bytes.subarray(0, bytes.length >> 1))).rejects.toThrow()
  const deep = bytes.slice()
  // Byte 24 is the depth and byte 25 the colour type: 8 bytes of signature, 8 of chunk head, 8 of
  // width and height.
  deep[24] = 16
  await expect(decodePNG8(deep)).rejects.toThrow('仅支持 8 位 PNG（实际 16 位）')
  const palette = bytes.slice()
  palette[25] = 3
  await expect(decodePNG8(palette)).rejects.toThrow('不支持的 PNG 颜色类型 3')
  const page = new TextEncoder().encode('<!doctype html><p>请先登录')
  await expect(decodePNG8(page)).rejects.toThrow('不是有效的 PNG')
})
