import { readFileSync } from 'node:fs'
import { BAND_RECT, type Band, ELEV_BANDS, PREC_BANDS } from '../../src/cartography/atlas/bands'
import { albers, lonLatAt } from '../../src/cartography/atlas/projection'
import type { Point } from '../../src/cartography/atlas/rings'
import type { Grid } from '../../src/core/state/records'
import { rasterizePolygon } from '../../src/terrain/grid/area-mask'
import { sampleGrid } from '../../src/terrain/grid/sample-grid'
import { decodePNG8 } from '../../src/terrain/read/png'
import { palettePng } from './palette-png'

const COLS = 1320
const ROWS = 1505

/** A picture of the bands that the values fall into, transparent outside the rings. */
function bandPicture(bands: Band[], rings: Point[][], valueAt: (x: number, y: number) => number) {
  const [x0, y0, width, height] = BAND_RECT
  const inPixels = rings.map((ring) => {
    return ring.map(([x, y]): Point => [((x - x0) / width) * COLS, ((y - y0) / height) * ROWS])
  })
  const pixels = rasterizePolygon(inPixels, COLS, ROWS)
  for (let j = 0; j < ROWS; j++) {
    for (let i = 0; i < COLS; i++) {
      if (!pixels[j * COLS + i]) continue
      const value = valueAt(x0 + ((i + 0.5) / COLS) * width, y0 + ((j + 0.5) / ROWS) * height)
      pixels[j * COLS + i] = bands.findIndex(([bound]) => value < bound) + 1
    }
  }
  const colours = bands.map((band) => band[1])
  return palettePng(pixels, COLS, ROWS, colours)
}

/** The bands of a grid of base-2 logarithms of millimetres that covers the whole picture. */
export function rainPicture(rain: Grid, rings: Point[][]): Uint8Array {
  const [x0, y0, , height] = BAND_RECT
  return bandPicture(PREC_BANDS, rings, (x, y) => {
    const row = ((y - y0) / height) * rain.rows - 0.5
    return 2 ** sampleGrid(rain, (x - x0) / rain.cellSize - 0.5, row)
  })
}

/** The grey picture of the earth's relief rises by this many metres a step. */
const METRES_A_STEP = 25.1

/** The Turpan Basin below sea level, which that picture lacks: middle and half axes in km. */
const TURPAN = { middle: albers(89.25, 42.7), halfWidth: 68, halfHeight: 19 }

function isTurpan(x: number, y: number): boolean {
  const { middle, halfWidth, halfHeight } = TURPAN
  return Math.hypot((x - middle[0]) / halfWidth, (y - middle[1]) / halfHeight) < 1
}

/** The bands of a grey picture of the earth's relief, in degrees from edge to edge. */
export async function reliefPicture(file: string, rings: Point[][]): Promise<Uint8Array> {
  const { w, h, ch, data } = await decodePNG8(readFileSync(file))
  const steps = Float32Array.from({ length: w * h }, (_, n) => data[n * ch])
  const grid: Grid = { cols: w, rows: h, data: steps, cellSize: 1 }
  return bandPicture(ELEV_BANDS, rings, (x, y) => {
    if (isTurpan(x, y)) return -50
    const [lon, lat] = lonLatAt(x, y)
    const step = sampleGrid(grid, ((lon + 180) / 360) * w - 0.5, ((90 - lat) / 180) * h - 0.5)
    return (step + 0.5) * METRES_A_STEP
  })
}
