import { middleHeights, smoothGrid } from './contours'
import { type BaseParams, baseParams, contourParams, layerValues } from './layer-ui'
import { curLayer } from './layers'
import type { Grid, Viewshed, WorkGrid } from './records'
import { knownScheme, type Rgb, rampColor, schemeStops } from './schemes'
import { computeShade } from './shade'
import { S } from './state'

/** Tints of the viewshed by mark: visible and hidden, and how far they cover the ground. */
const TINTS: { color: Rgb; cover: number }[] = [
  { color: [0, 0, 0], cover: 0 },
  { color: [70, 190, 105], cover: 0.3 },
  { color: [90, 95, 105], cover: 0.34 },
]

const SHADES = 1024

/** Colours of the ground from the lowest to the highest, and the part of them that shade leaves. */
function groundColors({ mode, scheme }: BaseParams): { colors: Uint8Array; inShade: number } {
  const ramp = schemeStops(knownScheme(scheme))
  const colors = new Uint8Array(SHADES * 3)
  for (let n = 0; n < SHADES; n++) {
    const t = n / (SHADES - 1)
    const gray = 25 + 215 * t
    colors.set(mode === 'gray' ? [gray, gray, gray] : rampColor(ramp, t), n * 3)
  }
  return { colors, inShade: mode === 'gray' ? 0.25 : 0.34 }
}

function paintGround(pixels: Uint8ClampedArray, work: WorkGrid, grid: Grid, params: BaseParams) {
  const shade = computeShade(grid, params.azimuth, params.elevation, params.exaggeration)
  const { colors, inShade } = groundColors(params)
  const isShadeOnly = params.mode === 'shade'
  const data = grid.data!
  const [low, high] = middleHeights(work)
  const scale = (SHADES - 1) / (high - low || 1)
  for (let n = 0, at = 0; n < data.length; n++, at += 4) {
    const light = shade[n]
    if (Number.isNaN(light)) continue
    if (isShadeOnly) {
      pixels[at] = pixels[at + 1] = pixels[at + 2] = 30 + 225 * light
    } else {
      const position = (data[n] - low) * scale
      const color =
        3 * (position < 0 ? 0 : position > SHADES - 1 ? SHADES - 1 : Math.round(position))
      const part = inShade + (1 - inShade) * light
      pixels[at] = colors[color] * part
      pixels[at + 1] = colors[color + 1] * part
      pixels[at + 2] = colors[color + 2] * part
    }
    pixels[at + 3] = 255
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
export function buildBase(layer = curLayer(), values = layer && layerValues(layer)) {
  S.dataVer++
  const work = layer?.work
  if (!layer || !values || !work?.data) return
  const params = baseParams(values)
  const viewshed = layer.viewshedOn ? layer.viewshed : undefined
  if (params.mode === 'none' && !viewshed) {
    layer.baseCanvas = undefined
    return
  }
  const image = new ImageData(work.cols, work.rows)
  if (params.mode !== 'none') {
    const grid = layer.contours?.grid ?? smoothGrid(work, contourParams(values).smooth)
    paintGround(image.data, work, grid, params)
  }
  if (viewshed) paintViewshed(image.data, viewshed)
  const canvas = document.createElement('canvas')
  canvas.width = work.cols
  canvas.height = work.rows
  canvas.getContext('2d')!.putImageData(image, 0, 0)
  layer.baseCanvas = canvas
}
