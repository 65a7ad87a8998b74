import { DEM } from '../core/dem'
import { yieldFrame } from '../core/timing'
import type { GridRecord } from './records'

/** Young browsers turn bytes into text by themselves, several times as fast. */
interface Base64 {
  toBase64?(): string
}
interface FromBase64 {
  fromBase64?(text: string): Uint8Array<ArrayBuffer>
}

/** A multiple of three bytes, so that the texts of the parts join. */
const PART = 8190

function bytesToText(bytes: Uint8Array): string {
  const parts: string[] = []
  for (let at = 0; at < bytes.length; at += PART) {
    parts.push(btoa(String.fromCharCode(...bytes.subarray(at, at + PART))))
  }
  return parts.join('')
}

function textToBytes(text: string): Uint8Array<ArrayBuffer> {
  const letters = atob(text)
  const bytes = new Uint8Array(letters.length)
  for (let n = 0; n < bytes.length; n++) bytes[n] = letters.charCodeAt(n)
  return bytes
}

/** Base64 text of the floats, lowest byte first. */
export function f32B64(values: Float32Array): string {
  const bytes = new Uint8Array(values.buffer, values.byteOffset, values.byteLength)
  return (bytes as Base64).toBase64?.() ?? bytesToText(bytes)
}

/** Fails for a text that is not base64 or ends within a number. */
export function b64F32(text: string): Float32Array<ArrayBuffer> {
  const bytes = (Uint8Array as FromBase64).fromBase64?.(text) ?? textToBytes(text)
  return new Float32Array(bytes.buffer)
}

/** The grids of a project by the names that its layers know them by: each one stands once. */
export class GridPool {
  readonly grids = new Map<string, DEM>()
  readonly #names = new Map<DEM, string>()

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
}

const START_CELLS = 6
const START_TEXT = 24

/** Made of what tells most grids apart; the data is only looked at where it begins. */
function demSnapKey({ name, cols, rows, cellSize, xll, yll, data }: DEM): string {
  const textLength = 4 * Math.ceil((4 * data.length) / 3)
  const start = f32B64(data.subarray(0, START_CELLS)).slice(0, START_TEXT)
  return [name, cols, rows, cellSize, xll, yll, textLength, start].join('|')
}

const bitsOf = ({ data }: DEM) => new Uint32Array(data.buffer, data.byteOffset, data.length)

function isSame(other: DEM | undefined, dem: DEM): boolean {
  if (!other || other === dem) return true
  if (JSON.stringify(aboutGrid(other)) !== JSON.stringify(aboutGrid(dem))) return false
  const [a, b] = [bitsOf(other), bitsOf(dem)]
  for (let n = 0; n < a.length; n++) if (a[n] !== b[n]) return false
  return a.length === b.length
}

/** All of a grid but its samples. */
export function aboutGrid(dem: DEM): Omit<GridRecord, 'data'> {
  const { cols, rows, cellSize, name, xll, xur, yll, yur, source, moved } = dem
  return { cols, rows, cellSize, name, xll, xur, yll, yur, source, moved: { ...moved } }
}

/** The grids as files and the library hold them. */
export async function writeGrids(grids: Map<string, DEM>): Promise<Record<string, GridRecord>> {
  const pool: Record<string, GridRecord> = {}
  for (const [name, dem] of grids) {
    await yieldFrame()
    pool[name] = { ...aboutGrid(dem), data: f32B64(dem.data) }
  }
  return pool
}

/** The same for grids that are still samples, as the autosave keeps them. */
export function gridsAsText(pool: Record<string, GridRecord> = {}): Record<string, GridRecord> {
  const asText = ({ data, ...about }: GridRecord) => ({
    ...about,
    data: data instanceof Float32Array ? f32B64(data) : data,
  })
  return Object.fromEntries(Object.entries(pool).map(([name, grid]) => [name, asText(grid)]))
}

function decode(data: GridRecord['data']): Float32Array | undefined {
  try {
    return typeof data === 'string' ? b64F32(data) : data
  } catch {
    return undefined
  }
}

function samplesOf({ cols, rows, data }: GridRecord): Float32Array {
  const samples = decode(data)
  const isWhole = cols > 0 && rows > 0 && samples?.length === cols * rows
  if (!isWhole) throw new Error('地形数据不完整')
  return samples
}

/** A grid of a project. Fails when samples are missing. */
export function demFromSnap(grid: GridRecord, layerName: string): DEM {
  const { cols, rows, cellSize, source, moved, xll, yll, xur, yur } = grid
  const isPlaced = [xll, yll, xur, yur].every((edge) => edge !== undefined)
  return new DEM(cols, rows, samplesOf(grid), {
    ...{ cellSize, source, moved, name: grid.name || layerName },
    ...(isPlaced && { xll, yll, xur, yur }),
  })
}

/** Reads all grids of a project. */
export async function readGrids(pool: Record<string, GridRecord>): Promise<Map<string, DEM>> {
  const grids = new Map<string, DEM>()
  for (const [name, grid] of Object.entries(pool)) {
    await yieldFrame()
    grids.set(name, demFromSnap(grid, ''))
  }
  return grids
}
