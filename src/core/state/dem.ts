import { clamp } from '../basics/numbers'
import { clearFaults } from './faulty-cells'
import { gridStats } from './grid-stats'
import type { Extent } from './records'

/** Metres in a degree of latitude, wherever degrees become a cell size. */
export const M_PER_DEG = 111320

const RAD = Math.PI / 180

/** Cells this close to a square pass for one: to make them anew would only blur them. */
const NEARLY = 0.004

/** Where a grid that was cut out of another one stands. */
interface GridOrigin {
  /** Revision of the grid that everything was cut from. */
  grid: number
  /** Column and row of the first cell in that grid. */
  x: number
  y: number
}

/** How far a terrain was moved from where its source has it, in degrees east and north. */
export interface TerrainMove {
  /** From the offset datum of Chinese map services to WGS-84. */
  datum?: [lon: number, lat: number]
  /** By hand. */
  nudge?: [lon: number, lat: number]
}

export interface DemOptions extends Partial<Extent> {
  nodata?: number
  cellSize?: number
  name?: string
  source?: string
  zUnit?: string
  inDegrees?: boolean
  isUnscaled?: boolean
  /** Metres in a unit of the samples: 1 when absent. */
  metresPerUnit?: number
  /** Absent for a grid that is no part of another. */
  origin?: GridOrigin
  /** Already part of the extent. */
  moved?: TerrainMove
}

/**
 * An elevation grid with its extent and statistics. When it is built, faulty cells among the given samples
 * become missing ones; they are never changed afterwards.
 */
export class DEM {
  readonly cols: number
  readonly rows: number
  /** Metres, row 0 in the north; NaN where a sample is missing. */
  readonly data: Float32Array
  /** The value that the source declared as missing; its samples are NaN already. */
  readonly nodata?: number
  /** Ground size of a cell in metres; its height, where `inDegrees` gives it another width. */
  cellSize: number
  name: string
  /** One line about where the data came from. */
  source: string
  /** Outer edges in WGS-84 degrees; all four or none. Longitudes are counted on across 180°: from 170 to 190. */
  xll?: number
  yll?: number
  xur?: number
  yur?: number
  zUnit: string
  /**
   * Cells are steps of longitude and latitude, which get narrower towards the poles. All others are
   * square on the ground, also when their extent was measured in degrees.
   */
  readonly inDegrees: boolean
  /** Nobody knows how large the cells are: pictures don't say it. Their size is an assumption. */
  readonly isUnscaled: boolean
  /** Names these samples in cache keys. */
  readonly revision: number = nextRevision()
  readonly origin: GridOrigin
  /** Part of the extent already. Replaced whole, by `placeTerrain` only; saved with the grid. */
  moved: TerrainMove

  min = Number.POSITIVE_INFINITY
  max = Number.NEGATIVE_INFINITY
  /** Of all ground: each cell counts by its area. */
  mean = 0
  valid = 0
  invalid = 0
  hist?: Uint32Array
  p1?: number
  p99?: number

  constructor(cols: number, rows: number, data: Float32Array, options: DemOptions = {}) {
    this.cols = cols
    this.rows = rows
    this.data = data
    this.nodata = options.nodata
    this.cellSize = options.cellSize || 30
    this.name = options.name || 'DEM'
    this.source = options.source ?? ''
    this.xll = options.xll
    this.yll = options.yll
    this.xur = options.xur
    this.yur = options.yur
    this.zUnit = options.zUnit ?? 'm'
    this.inDegrees = options.inDegrees ?? false
    this.isUnscaled = options.isUnscaled ?? !options.cellSize
    this.origin = options.origin ?? { grid: this.revision, x: 0, y: 0 }
    this.moved = options.moved ?? {}
    // A part of other terrain has only sound cells: the lowest ones of a coast may look like faults in it.
    const { nodata, origin, metresPerUnit } = options
    const weights = { cols, weightOf: (row: number) => this.narrowing((row + 0.5) / rows) }
    const settle = () => clearFaults(data, weights, nodata, metresPerUnit)
    Object.assign(this, origin ? gridStats(data, nodata, weights) : settle())
  }

  get(i: number, j: number): number {
    if (i < 0 || j < 0 || i >= this.cols || j >= this.rows) return Number.NaN
    return this.data[j * this.cols + i]
  }

  geoInfo(): Extent | null {
    const { xll, yll, xur, yur } = this
    if (xll === undefined) return null
    return { xll, yll: yll!, xur: xur!, yur: yur! }
  }

  /** Latitude at this share of the way from the north edge to the south edge. */
  latitudeAt(down: number): number {
    return clamp(this.yur! - down * (this.yur! - this.yll!), -90, 90)
  }

  /** Width of cells there, beside those at the equator: steps of longitude get narrower towards the poles. */
  narrowing(down: number): number {
    const isNarrowing = this.inDegrees && this.yur !== undefined
    return isNarrowing ? Math.cos(this.latitudeAt(down) * RAD) : 1
  }

  /** Width of a cell on the ground for each metre of its height. */
  get cellAspect(): number {
    const { xll, yll, xur, yur, cols, rows } = this
    if (!this.inDegrees || xll === undefined) return 1
    const aspect = (((xur! - xll) / cols) * this.narrowing(0.5) * rows) / (yur! - yll!)
    return Math.abs(aspect - 1) < NEARLY ? 1 : aspect
  }
}

let revisions = 0

/** A number that no other grid or contour set of this run has. */
export function nextRevision(): number {
  return ++revisions
}
