import { DEM } from '../../core/state/dem'
import { DAMAGED, decodePNG8, decodePNG16, type Pixels } from './png'

/** What is said of a picture that is none of terrain. */
export const NO_HEIGHTS = '图片的颜色不是高程编码'

/** How a picture's colours tell heights. */
type PngMode = 'terrarium' | 'mapbox' | 'gray8' | 'gray16'

const HEIGHT: Record<PngMode, (r: number, g: number, b: number) => number> = {
  terrarium: (r, g, b) => r * 256 + g + b / 256 - 32768,
  mapbox: (r, g, b) => -10000 + (r * 65536 + g * 256 + b) * 0.1,
  gray8: (r) => r,
  gray16: (high, low) => high * 256 + low,
}

/** Deeper than the deepest sea, higher than the highest mountain. */
const LOWEST = -12000
const HIGHEST = 9000

/** Pixels looked at along each side to tell the mode. */
const LOOKS = 64

/** Decodes what isn't a plain 8-bit PNG with the browser's own means. */
async function decodePicture(file: Blob): Promise<Pixels> {
  const bitmap = await createImageBitmap(file, { colorSpaceConversion: 'none' })
  const { width: w, height: h } = bitmap
  const context = new OffscreenCanvas(w, h).getContext('2d')!
  context.drawImage(bitmap, 0, 0)
  bitmap.close()
  return { w, h, ch: 4, data: new Uint8Array(context.getImageData(0, 0, w, h).data.buffer) }
}

/**
 * Decodes a picture into the colours that stand in the file. The browser would cut 16-bit greys to
 * half of their digits.
 */
export async function loadImageBitmap(file: Blob): Promise<Pixels> {
  const bytes = new Uint8Array(await file.arrayBuffer())
  const deep = await decodePNG16(bytes).catch(() => undefined)
  if (deep && deep.ch <= 2) return deep
  try {
    return await decodePNG8(bytes)
  } catch {
    return decodePicture(file).catch(() => {
      throw new Error(DAMAGED)
    })
  }
}

/** Takes the encoding that gives heights that the Earth has. */
export function detectPngMode({ w, h, ch, data, isDeep }: Pixels): PngMode {
  if (isDeep) return 'gray16'
  const isColour = ch >= 3
  const stepX = Math.max(1, w / LOOKS)
  const stepY = Math.max(1, h / LOOKS)
  let isGrey = true
  const plausible = { terrarium: 0, mapbox: 0 }
  for (let j = 0; j < h; j += stepY) {
    for (let i = 0; i < w; i += stepX) {
      const at = (Math.floor(j) * w + Math.floor(i)) * ch
      const [r, g, b] = isColour ? data.subarray(at, at + 3) : [0, 0, 0]
      if (r !== g || g !== b) isGrey = false
      for (const mode of ['terrarium', 'mapbox'] as const) {
        const height = HEIGHT[mode](r, g, b)
        if (height > LOWEST && height < HIGHEST) plausible[mode]++
      }
    }
  }
  if (isGrey) return 'gray8'
  return plausible.terrarium > plausible.mapbox ? 'terrarium' : 'mapbox'
}

/** Reads the heights that a picture's colours tell, one cell a pixel. */
export function parsePNGImage(pixels: Pixels, mode: PngMode, name: string): DEM {
  const { w, h, ch, data, isDeep } = pixels
  const heightOf = HEIGHT[mode]
  const [green, blue] = ch >= 3 || isDeep ? [1, 2] : [0, 0]
  const size = isDeep ? 2 * ch : ch
  const heights = new Float32Array(w * h)
  for (let n = 0, at = 0; n < heights.length; n++, at += size) {
    heights[n] = heightOf(data[at], data[at + green], data[at + blue])
  }
  const range = mode === 'gray8' ? '，0–255 m' : ''
  const dem = new DEM(w, h, heights, {
    name: name || 'PNG 高度图',
    source: `PNG 高度图（${mode}${range}）`,
  })
  if (dem.p99! > HIGHEST) throw new Error(NO_HEIGHTS)
  return dem
}
