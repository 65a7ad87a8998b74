import { expect, test } from 'vitest'
import { h } from './element'
import { readPicture, shrink } from './pictures'

/** A picture file with a blue ground, or with none. */
function file(width: number, height: number, ground?: string): Promise<Blob> {
  const canvas = h('canvas', { width, height })
  const pen = canvas.getContext('2d')!
  pen.fillStyle = ground ?? 'transparent'
  pen.fillRect(0, 0, width, height)
  return new Promise((resolve) => canvas.toBlob((blob) => resolve(blob!)))
}

async function shrunk(picture: HTMLImageElement, longest: number, ground?: string) {
  const small = new Image()
  small.src = await shrink(picture, longest, 0.8, ground)
  await small.decode()
  return [small.src.slice(5, 15), small.naturalWidth, small.naturalHeight]
}

test('a picture is read whole and made smaller, never larger; what is clear stays so', async () => {
  const photo = await readPicture(await file(400, 300, '#00f'))
  expect(photo.src).toMatch(/^data:image\/png/)
  expect(await shrunk(photo, 100)).toEqual(['image/jpeg', 100, 75])
  expect(await shrunk(photo, 900)).toEqual(['image/jpeg', 400, 300])
  const sign = await readPicture(await file(10, 2000))
  expect(await shrunk(sign, 100)).toEqual(['image/png;', 1, 100])
  expect(await shrunk(sign, 100, '#fff')).toEqual(['image/jpeg', 1, 100])
})

test('a file that is too large or no picture is refused in words', async () => {
  const text = new File(['地形'], '图.png', { type: 'image/png' })
  await expect(readPicture(text)).rejects.toThrow('这张图片读不出来')
  const heavy = new Blob([new Uint8Array(16 * 1024 * 1024 + 1)])
  await expect(readPicture(heavy)).rejects.toThrow('上限 16 MB')
})
