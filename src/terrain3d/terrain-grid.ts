import { nextRevision } from '../core/state/dem'
import { isWholePage } from '../core/state/easel'
import { isLayerShown } from '../core/state/layers'
import type { Grid, WorkGrid } from '../core/state/records'
import { type Layer, S } from '../core/state/state'
import { viewAffine, viewLayer } from '../mapview/view/view'
import { smoothingPasses } from './settings'

/** The relief that the 3D view draws: a reduced and smoothed copy of a work grid. */
export interface Grid3d extends Grid {
  data: Float32Array
  /** Names these samples in cache keys. */
  revision: number
  min: number
  max: number
  /** The highest ground in each of equally wide rings around the middle; -Infinity for none. */
  crest: Float32Array
}

export type TerrainWork = WorkGrid & { data: Float32Array }

/** A grid that carries samples; those of feature layers are only an extent. */
export function terrainOf(work: WorkGrid | undefined): TerrainWork | undefined {
  return work?.data?.length ? (work as TerrainWork) : undefined
}

export type Land = Layer & { work: TerrainWork }

const isLand = (layer: Layer | undefined): layer is Land => !!terrainOf(layer?.work)

/**
 * The layer whose terrain is shown: that of the map, else the first there is. So the relief stays while
 * the current layer is a new, empty one.
 */
export function d3Land(): Land | undefined {
  const shown = viewLayer()
  return isLand(shown) ? shown : S.layers.find(isLand)
}

/** The layers with drawings on this land: its own, and those without terrain, which lie in the map's cells. */
export const layersOn = (land: Land) =>
  S.layers.filter(
    (layer) =>
      layer === land ||
      (land === viewLayer() && !layer.work && isLayerShown(layer) && viewAffine(layer)),
  )

export const d3Work = () => d3Land()?.work

/** Cells that the longer side of the relief has at most, on the stage and in a window. */
const MOST_CELLS = { stage: 384, window: 192 }

/** Means of the known samples in `cols` x `rows` blocks of a grid; NaN where a block has none. */
function blockMeans({ cols: width, rows: height, data }: TerrainWork, cols: number, rows: number) {
  const means = new Float32Array(cols * rows)
  const sums = new Float64Array(cols)
  const counts = new Uint32Array(cols)
  const edges = Int32Array.from({ length: cols + 1 }, (_, i) => Math.floor((i * width) / cols))
  for (let j = 0; j < rows; j++) {
    const end = Math.floor(((j + 1) * height) / rows)
    sums.fill(0)
    counts.fill(0)
    for (let row = Math.floor((j * height) / rows); row < end; row++) {
      let at = row * width
      for (let i = 0; i < cols; i++) {
        const last = row * width + edges[i + 1]
        let sum = 0
        let count = 0
        for (; at < last; at++) {
          const value = data[at]
          if (value - value !== 0) continue
          sum += value
          count++
        }
        sums[i] += sum
        counts[i] += count
      }
    }
    for (let i = 0; i < cols; i++) means[j * cols + i] = sums[i] / counts[i]
  }
  return means
}

/**
 * One pass along the rows (`step` 1) or the columns (`step` = `cols`): a cell takes a quarter of each
 * neighbour. Beside a hole it keeps its value.
 */
function blend(from: Float32Array, to: Float32Array, cols: number, step: number) {
  const length = step === 1 ? cols : from.length / cols
  for (let at = 0; at < from.length; at++) {
    const place = step === 1 ? at % cols : Math.floor(at / cols)
    const centre = from[at]
    const before = place ? from[at - step] : centre
    const after = place < length - 1 ? from[at + step] : centre
    const mean = (before + 2 * centre + after) / 4
    to[at] = mean - mean === 0 ? mean : centre
  }
}

/** Smooths heights in place. Missing cells stay missing and lend nothing to their neighbours. */
function smoothGrid3d(data: Float32Array, cols: number, passes: number) {
  const between = new Float32Array(data.length)
  for (let pass = 0; pass < passes; pass++) {
    blend(data, between, cols, 1)
    blend(between, data, cols, cols)
  }
}

function extremes(data: Float32Array): { min: number; max: number } {
  let min = Number.POSITIVE_INFINITY
  let max = Number.NEGATIVE_INFINITY
  for (const value of data) {
    if (value < min) min = value
    if (value > max) max = value
  }
  return min <= max ? { min, max } : { min: 0, max: 1 }
}

/** The share of all heights that a contour line lies above its own: so a sea at that height isn't all line. */
export const HAIR = 0.001

/**
 * Keeps land above the line at 0 m, and sea below, as they were before smoothing: beside a deep sea
 * that line would run far inland.
 */
function keepCoast(data: Float32Array, sharp: Float32Array) {
  const { min, max } = extremes(data)
  if (min > 0) return
  const shore = 2 * HAIR * (max - min)
  for (let at = 0; at < data.length; at++) {
    if (sharp[at] > 0) data[at] = Math.max(data[at], shore)
    else if (data[at] > 0) data[at] = 0
  }
}

/** Rings from the middle of a relief to its corners. */
export const RINGS = 32

function crestOf(data: Float32Array, cols: number, rows: number): Float32Array {
  const crest = new Float32Array(RINGS).fill(Number.NEGATIVE_INFINITY)
  const width = Math.hypot(cols, rows) / 2 / RINGS
  for (let j = 0, at = 0; j < rows; j++) {
    const south = j + 0.5 - rows / 2
    for (let i = 0; i < cols; i++, at++) {
      const east = i + 0.5 - cols / 2
      const ring = Math.floor(Math.sqrt(east * east + south * south) / width)
      if (data[at] > crest[ring]) crest[ring] = data[at]
    }
  }
  return crest
}

/** Reduces a work grid to the size that the 3D view draws, with square cells, and smooths it. */
export function build3dGrid(work: TerrainWork, passes: number, most = MOST_CELLS.stage): Grid3d {
  const factor = Math.max(1, Math.max(work.cols, work.rows) / most)
  const cols = Math.max(1, Math.round(work.cols / factor))
  const rows = Math.max(1, Math.round(work.rows / factor))
  const data = factor > 1 ? blockMeans(work, cols, rows) : work.data.slice()
  const sharp = data.slice()
  smoothGrid3d(data, cols, passes)
  keepCoast(data, sharp)
  const cellSize = (work.cellSize * work.cols) / cols
  const crest = crestOf(data, cols, rows)
  return { revision: nextRevision(), cols, rows, data, cellSize, crest, ...extremes(data) }
}

type Models = WeakMap<WorkGrid, { passes: number; grid: Grid3d }>

/** The reliefs of each work grid, with the smoothing that they have. */
const built: Record<keyof typeof MOST_CELLS, Models> = {
  stage: new WeakMap(),
  window: new WeakMap(),
}

/** The relief of the terrain shown; built anew only for another work grid or another smoothing. */
export function d3Grid(): Grid3d | undefined {
  const work = d3Work()
  if (!work) return undefined
  const passes = smoothingPasses()
  const place = isWholePage() ? 'stage' : 'window'
  const known = built[place].get(work)
  if (known?.passes === passes) return known.grid
  const grid = build3dGrid(work, passes, MOST_CELLS[place])
  built[place].set(work, { passes, grid })
  return grid
}
