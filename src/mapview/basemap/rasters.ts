import { clamp } from '../../core/basics/numbers'
import { operation } from '../../core/joints/operation'
import { h } from '../../core/markup/element'
import { part } from '../../core/state/easel'
import { isLayerShown, settingsNow } from '../../core/state/layers'
import type { Affine } from '../../core/state/records'
import { type Layer, S } from '../../core/state/state'
import { type Frame, sizeSurface } from '../view/frame'
import { demToScreen, viewAffine } from '../view/view'

/** A raster over the terrain of a layer, one pixel a cell. Higher folders put theirs on it. */
export const overTerrain = operation((_layer: Layer): HTMLCanvasElement | undefined => undefined)

/** Pale grey copies of rasters: a filter would take too long in each frame. */
const pale = new WeakMap<HTMLCanvasElement, HTMLCanvasElement>()

function paleOf(raster: HTMLCanvasElement): HTMLCanvasElement {
  const known = pale.get(raster)
  if (known) return known
  const { width, height } = raster
  const copy = h('canvas', { width, height })
  const pen = copy.getContext('2d')!
  pen.filter = 'grayscale(1) contrast(.4) brightness(1.4)'
  pen.drawImage(raster, 0, 0)
  pale.set(raster, copy)
  return copy
}

/** Lays a raster of a layer's cells on the ground that they cover. */
function drawRaster(
  ctx: CanvasRenderingContext2D,
  scale: number,
  to: Affine,
  raster: HTMLCanvasElement,
) {
  const [left, top] = demToScreen(to.ox, to.oy)
  const size = S.view.k * scale
  const [width, height] = [raster.width * to.sx * size, raster.height * to.sy * size]
  ctx.drawImage(raster, left * scale, top * scale, width, height)
}

/**
 * Draws the terrain rasters of the page as the map shows them, for a surface with `scale` pixels
 * to each stage pixel.
 */
export function drawRasters(ctx: CanvasRenderingContext2D, scale: number) {
  const { baseOpacity: strength } = settingsNow()
  ctx.save()
  ctx.imageSmoothingQuality = 'high'
  for (const layer of S.layers) {
    const to = isLayerShown(layer) && layer.work ? viewAffine(layer) : null
    if (!to) continue
    const raster = layer.sub.base && layer.baseCanvas
    const over = overTerrain(layer)
    ctx.globalAlpha = clamp(layer.opacity, 0, 1) * strength
    // The legend explains the colours above, with which those below would mix.
    if (raster) drawRaster(ctx, scale, to, over ? paleOf(raster) : raster)
    ctx.globalAlpha = 1
    if (over) drawRaster(ctx, scale, to, over)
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
