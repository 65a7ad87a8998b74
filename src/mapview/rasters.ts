import { readControl } from '../core/controls'
import { isShown } from '../core/layers'
import { clamp } from '../core/numbers'
import { part } from '../core/sheet'
import { S } from '../core/state'
import { type Frame, sizeSurface } from './frame'
import { demToScreen, viewAffine } from './view'

/**
 * Draws the terrain rasters of the page as the map shows them, for a surface with `scale` pixels
 * to each stage pixel.
 */
export function drawRasters(ctx: CanvasRenderingContext2D, scale: number) {
  const opacity = Number.parseFloat(String(readControl('baseOpacity') ?? 1))
  const strength = clamp(Number.isNaN(opacity) ? 1 : opacity, 0, 1)
  ctx.save()
  ctx.imageSmoothingQuality = 'high'
  for (const layer of S.layers) {
    const { baseCanvas: raster } = layer
    const to = isShown(layer) && layer.sub.base && raster && layer.work ? viewAffine(layer) : null
    if (!to || !raster) continue
    const [left, top] = demToScreen(to.ox, to.oy)
    const size = S.view.k * scale
    ctx.globalAlpha = clamp(layer.opacity, 0, 1) * strength
    ctx.drawImage(
      raster,
      left * scale,
      top * scale,
      raster.width * to.sx * size,
      raster.height * to.sy * size,
    )
  }
  ctx.restore()
}

/** Draws the terrain rasters on their own surface, which follows a pan or zoom with the tiles. */
export function placeDemRasters({ W, H }: Frame) {
  const surface = part<HTMLCanvasElement>('demLayer')
  const ctx = surface.getContext('2d')
  if (!ctx) return
  sizeSurface(surface, W, H)
  ctx.clearRect(0, 0, surface.width, surface.height)
  drawRasters(ctx, surface.width / W)
}
