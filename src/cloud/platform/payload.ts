import { readSetting } from '../../core/input/read-settings'
import { DEM } from '../../core/state/dem'
import { reason } from '../../core/windows/messages'
import { fileText } from '../../project/files/file-text'
import { moveDrawings } from '../../project/records/file-cells'
import { type Heavy, Json, Parts, partsIn, type Stand } from '../../project/records/parts'
import type { GridRecord, LayerRecord, Snapshot } from '../../project/records/records'
import { hasWork } from '../../project/workspace/changes'
import { type Taken, takeWorkspace } from '../../project/workspace/snapshot'
import { buildWorkGrid, reducedSize } from '../../terrain/grid/work-grid'

/** The longest project that the server takes, in letters. */
export const MOST = 4 * 1024 * 1024

/** A project as the server holds it. */
interface Payload {
  text: string
  /** Its terrain has fewer samples than on this computer. */
  isReduced: boolean
}

/** The sides of terrain that are tried in turn, in cells, until the project is short enough. */
const SIDES = [1024, 724, 512, 362, 256]

/** The terrain in fewer samples, with its place on the globe. */
function reduceGrid(grid: GridRecord, data: Float32Array, side: number): GridRecord {
  const { cols, rows, cellSize } = grid
  const work = buildWorkGrid(new DEM(cols, rows, data, { cellSize }), side)
  return { ...grid, cols: work.cols, rows: work.rows, cellSize: work.cellSize, data: work.data! }
}

/** All lists of layers that a project has. */
function layersOf({ layers, lesson }: Snapshot): LayerRecord[] {
  const pages = lesson?.slides ?? []
  const envs = pages.flatMap(({ env, decoEnv = [] }) => [env, ...decoEnv.map(({ env }) => env)])
  return [...layers, ...envs.flatMap((env) => env?.layers ?? [])]
}

/**
 * A copy of a project whose terrain has at most so many cells along a side, and no more than the map
 * works with. Drawings are in blocks of the terrain, so they come along.
 */
function reduce({ snapshot, parts }: Taken, most: number): Taken {
  const copy = structuredClone(snapshot)
  const pool: Record<string, GridRecord> = {}
  const made = new Parts(parts)
  for (const layer of layersOf(copy)) {
    const grid = copy.demPool?.[layer.demKey ?? '']
    if (!grid) continue
    const working = readSetting('workRes', layer.ui?.workRes ?? copy.ui?.workRes)
    // Views of terrain without a place on the globe only fit the cells that the map works with.
    const side = grid.xll === undefined ? working : Math.min(working, most)
    const key = `${layer.demKey}|${side}`
    const samples = made.get((grid.data as Stand).$part) as Float32Array
    if (!pool[key]) {
      const reduced = reduceGrid(grid, samples, side)
      pool[key] = { ...reduced, data: made.take(reduced.data as Float32Array) }
    }
    const [from, to] = [reducedSize(grid.cols, grid.rows, working), pool[key]]
    moveDrawings(layer, { ox: 0, oy: 0, sx: to.cols / from.cols, sy: to.rows / from.rows })
    layer.demKey = key
  }
  copy.demPool = pool
  // Without pages nothing notes which cells a view is in: the whole map is shown then.
  if (!copy.lesson) copy.views = []
  return { snapshot: copy, parts: made }
}

/** Letters that a project will have, without writing it. */
function lengthOf({ snapshot, parts }: Taken): number {
  const letters = (part: Heavy | undefined) => {
    if (part instanceof Float32Array) return 4 * Math.ceil(part.byteLength / 3)
    return (part instanceof Json ? part.text : (part ?? '')).length
  }
  const heavy = partsIn(snapshot).map((name) => letters(parts.get(name)))
  return heavy.reduce((sum, length) => sum + length, JSON.stringify(snapshot).length)
}

function shorten(taken: Taken): { taken: Taken; isReduced: boolean } {
  if (lengthOf(taken) <= MOST) return { taken, isReduced: false }
  let reduced = taken
  for (const side of SIDES) {
    reduced = reduce(taken, side)
    if (lengthOf(reduced) <= MOST) break
  }
  return { taken: reduced, isReduced: true }
}

/** Megabytes for messages, with one decimal at most. */
export const megabytes = (size: number) => `${Math.round((size / 1024 / 1024) * 10) / 10} MB`

/** What is said when something can't be sent. */
export interface PackWords {
  empty: string
  failed: string
  tooLarge(size: string): string
}

/**
 * The workspace as one text, as the server takes it. Terrain that is too fine for that is sent
 * coarser. Fails with what to tell the user.
 */
export function packWorkspace(name: string, words: PackWords, thumb?: string | null): Payload {
  if (!hasWork()) throw new Error(words.empty)
  let packed: Payload
  try {
    const whole = takeWorkspace(name)
    if (thumb) whole.snapshot.thumb = thumb
    const { taken, isReduced } = shorten(whole)
    packed = { text: [...fileText(taken)].join(''), isReduced }
  } catch (error) {
    throw new Error(`${words.failed}：${reason(error)}`, { cause: error })
  }
  const { length } = packed.text
  if (length > MOST) throw new Error(words.tooLarge(megabytes(length)))
  return packed
}
