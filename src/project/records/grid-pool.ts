import { yieldFrame } from '../../core/basics/timing'
import { DEM } from '../../core/state/dem'
import type { Features } from '../../core/state/features'
import { Parts } from './parts'
import type { GridRecord } from './records'
import { f32B64 } from './samples-text'

/** The grids of a project by the names that its layers know them by: each one stands once, as do features. */
export class GridPool {
  /** Samples and other heavy parts of the record that is being made. */
  readonly parts = new Parts()
  readonly grids = new Map<string, DEM>()
  readonly #names = new Map<DEM, string>()
  readonly #features = new Map<Features, number>()

  /** The number of features, and whether no layer before has them. */
  featuresKey(feat: Features): { key: number; isNew: boolean } {
    const known = this.#features.get(feat)
    const key = known ?? this.#features.size + 1
    this.#features.set(feat, key)
    return { key, isNew: !known }
  }

  /** The name of a grid, which joins the pool unless an equal one is there. */
  nameOf(dem: DEM): string {
    const known = this.#names.get(dem)
    if (known) return known
    const name = this.#freeName(dem)
    this.#names.set(dem, name)
    if (!this.grids.has(name)) this.grids.set(name, dem)
    return name
  }

  /** Another grid may begin like this one. */
  #freeName(dem: DEM): string {
    const plain = demSnapKey(dem)
    let name = plain
    for (let n = 2; !isSame(this.grids.get(name), dem); n++) name = `${plain}|${n}`
    return name
  }

  /** The grids as the record holds them, with their samples among the parts. */
  records(): Record<string, GridRecord> {
    const record = (dem: DEM) => ({ ...aboutGrid(dem), data: this.parts.take(dem.data) })
    return Object.fromEntries([...this.grids].map(([name, dem]) => [name, record(dem)]))
  }
}

const START_CELLS = 6
const START_TEXT = 24

/** Made of what tells most grids apart; the data is only looked at where it begins. */
function demSnapKey({ name, cols, rows, cellSize, xll, yll, data }: DEM): string {
  const textLength = 4 * Math.ceil((4 * data.length) / 3)
  const start = f32B64(data.subarray(0, START_CELLS)).slice(0, START_TEXT)
  return [name, cols, rows, cellSize, xll, yll, textLength, start].join('|')
}

const bitsOf = (data: Float32Array) => new Uint32Array(data.buffer, data.byteOffset, data.length)

/** Samples that were found to be the same as others, which stand for them. */
const twins = new WeakMap<Float32Array, Float32Array>()

function isSameData(data: Float32Array, other: Float32Array): boolean {
  if (data === other || twins.get(data) === other) return true
  const [a, b] = [bitsOf(data), bitsOf(other)]
  for (let n = 0; n < a.length; n++) if (a[n] !== b[n]) return false
  if (a.length !== b.length) return false
  twins.set(data, other)
  return true
}

function isSame(other: DEM | undefined, dem: DEM): boolean {
  if (!other || other === dem) return true
  const isAlike = JSON.stringify(aboutGrid(other)) === JSON.stringify(aboutGrid(dem))
  return isAlike && isSameData(dem.data, other.data)
}

/** All of a grid but its samples. */
export function aboutGrid(dem: DEM): Omit<GridRecord, 'data'> {
  const { cols, rows, cellSize, inDegrees, isUnscaled, name, xll, xur, yll, yur } = dem
  const about = { name, xll, xur, yll, yur, source: dem.source, moved: { ...dem.moved } }
  return { cols, rows, cellSize, inDegrees, isUnscaled, ...about }
}

function samplesOf({ cols, rows, data }: GridRecord): Float32Array {
  const isWhole = data instanceof Float32Array && cols > 0 && data.length === cols * rows
  if (!isWhole) throw new Error('地形数据不完整')
  return data
}

/**
 * Whether cells take as many degrees of longitude as of latitude. Old projects don't say what kind
 * of cells a grid has, but only files in degrees have such ones.
 */
function hasEqualSteps({ cols, rows, xll = 0, yll = 0, xur = 0, yur = 0 }: GridRecord): boolean {
  const aspect = ((xur - xll) * rows) / ((yur - yll) * cols)
  return Math.abs(aspect - 1) < 0.01
}

/** Terrain by region, of whose cells older versions said that they are square on the ground. */
const BY_REGION = /^中国 DEM · /

/** Pictures, of whose cells older versions said that they are 30 m wide. */
const OF_PICTURE = /^PNG 高度图/

/** A grid of a project. Fails when samples are missing. */
export function demFromSnap(grid: GridRecord, layerName: string): DEM {
  const { cols, rows, cellSize, source, moved, xll, yll, xur, yur } = grid
  const inDegrees = BY_REGION.test(source ?? '') || (grid.inDegrees ?? hasEqualSteps(grid))
  const isPlaced = [xll, yll, xur, yur].every((edge) => edge !== undefined)
  return new DEM(cols, rows, samplesOf(grid), {
    cellSize,
    source,
    moved,
    name: grid.name || layerName,
    isUnscaled: grid.isUnscaled ?? OF_PICTURE.test(source ?? ''),
    ...(isPlaced && { xll, yll, xur, yur, inDegrees }),
  })
}

/** Reads all grids of a project. One whose samples are gone is none. */
export async function readGrids(pool: Record<string, GridRecord>): Promise<Map<string, DEM>> {
  const grids = new Map<string, DEM>()
  for (const [name, grid] of Object.entries(pool)) {
    if (!grid.data) continue
    await yieldFrame()
    grids.set(name, demFromSnap(grid, ''))
  }
  return grids
}
