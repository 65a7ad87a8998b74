import { curLayer } from '../../core/state/layers'
import type { Grid, Viewshed, WorkGrid } from '../../core/state/records'
import type { LayerSettings } from '../../core/state/settings'
import { S } from '../../core/state/state'
import { smoothGrid } from '../contours/contours'
import { hasShore, mapColours, type Spread } from './height-colours'
import { type Rgb, rampColor } from './schemes'
import { computeShade } from './shade'

/** Tints of the viewshed by mark: visible and hidden, and how far they cover the ground. */
const TINTS: { color: Rgb; cover: number }[] = [
  { color: [0, 0, 0], cover: 0 },
  { color: [70, 190, 105], cover: 0.3 },
  { color: [90, 95, 105], cover: 0.34 },
]

const SHADES = 1024

/** The colours between two heights as a table of three channels each, and how to find a place in it. */
function shadesOf({ low, high, ramp }: Spread) {
  const colors = new Float64Array(SHADES * 3)
  for (let n = 0; n < SHADES; n++) colors.set(rampColor(ramp, n / (SHADES - 1)), n * 3)
  return { low, scale: (SHADES - 1) / (high - low || 1), colors }
}

const WHITE: Spread = { low: 0, high: 1, ramp: [[0, [255, 255, 255]]] }

/** The part of the colour that is left in full shade. */
const IN_SHADE: Record<string, number> = { gray: 0.25, shade: 30 / 255 }

function paintGround(image: ImageData, work: WorkGrid, grid: Grid, settings: LayerSettings) {
  const shade = computeShade(grid, settings.sunAz, settings.sunEl, settings.zFactor)
  const colours = mapColours(work, settings)
  const below = shadesOf(colours?.sea ?? WHITE)
  const above = colours && hasShore(colours) ? shadesOf(colours.land) : below
  const inShade = IN_SHADE[settings.baseMode] ?? 0.34
  const data = grid.data!
  // Smoothed ground would wash the shore away.
  const heights = work.data!
  // Four channels at once, the lowest byte first.
  const pixels = new Uint32Array(image.data.buffer)
  for (let n = 0; n < data.length; n++) {
    const light = shade[n]
    if (Number.isNaN(light)) continue
    const { low, scale, colors } = heights[n] <= 0 ? below : above
    const position = (data[n] - low) * scale + 0.5
    const at = 3 * (position < 0 ? 0 : position >= SHADES ? SHADES - 1 : position | 0)
    const part = inShade + (1 - inShade) * light
    const red = (colors[at] * part + 0.5) | 0
    const green = (colors[at + 1] * part + 0.5) | 0
    const blue = (colors[at + 2] * part + 0.5) | 0
    pixels[n] = 0xff000000 | (blue << 16) | (green << 8) | red
  }
}

/** Lays the viewshed over the ground; where there is none, its tint lets the basemap through. */
function paintViewshed(pixels: Uint8ClampedArray, { vis }: Viewshed) {
  for (let n = 0, at = 0; n < vis.length; n++, at += 4) {
    if (vis[n] === 0) continue
    const { color, cover } = TINTS[vis[n]]
    const isBare = pixels[at + 3] === 0
    const part = isBare ? 1 : cover
    for (let c = 0; c < 3; c++) pixels[at + c] += (color[c] - pixels[at + c]) * part
    if (isBare) pixels[at + 3] = 255 * cover
  }
}

/**
 * Makes a layer's base raster, one pixel a cell: colours by height, shade and the viewshed while it
 * is shown. The transparent mode without a viewshed has none.
 */
export function buildBase(layer = curLayer()) {
  S.dataVer++
  const work = layer?.work
  if (!layer || !work?.data) return
  const { settings } = layer
  const viewshed = layer.viewshedOn ? layer.viewshed : undefined
  if (settings.baseMode === 'none' && !viewshed) {
    layer.baseCanvas = undefined
    return
  }
  const image = new ImageData(work.cols, work.rows)
  if (settings.baseMode !== 'none') {
    const grid = layer.contours?.grid ?? smoothGrid(work, settings.ctSmooth)
    paintGround(image, work, grid, settings)
  }
  if (viewshed) paintViewshed(image.data, viewshed)
  const canvas = document.createElement('canvas')
  canvas.width = work.cols
  canvas.height = work.rows
  canvas.getContext('2d')!.putImageData(image, 0, 0)
  layer.baseCanvas = canvas
}
