import { nextRevision } from '../../core/state/dem'
import type { Contours, Grid, WorkGrid } from '../../core/state/records'
import type { LayerSettings } from '../../core/state/settings'
import { toast } from '../../core/windows/messages'
import { Crew } from '../../core/work/crew'
import { smoothData, type Trace, type TraceJob, trace } from './trace'
import TraceWorker from './trace-worker?worker&inline'

/** How contours are made of a work grid. Heights in metres. */
export interface ContourParams {
  /** `undefined` for no contours. */
  interval?: number
  /** Lowest and highest level; `undefined` chooses them by the terrain. */
  base?: number
  top?: number
  /** Smoothing passes, 0 to 3. */
  smooth: number
  /** Every how many levels a line is an index line; 0 for none. */
  indexEvery: number
}

export const contourParams = (settings: LayerSettings): ContourParams => ({
  interval: settings.ctInterval,
  base: settings.ctBase,
  top: settings.ctTop,
  smooth: settings.ctSmooth,
  indexEvery: Math.trunc(settings.ctIndex),
})

/** Hears why contours were refused. */
type Refusal = (message: string, ms: number) => void

const MAX_LEVELS = 4000

const tellRefusal: Refusal = (message, ms) => toast(message, ms, true)

/** The middle 98 % of a grid's heights, or all where there are no percentiles. */
export function middleHeights(work: WorkGrid): [low: number, high: number] {
  return [work.p1 ?? work.min, work.p99 ?? work.max]
}

/** Heights of the levels: `kMax` + 1 of them, from `base` upwards. */
type Plan = Pick<Contours, 'base' | 'top' | 'interval' | 'kMax'>

/** The levels between two heights, or from and to where the parameters say. */
function levelsFor([low, high]: [number, number], interval: number, params: ContourParams): Plan {
  const base = params.base ?? Math.ceil((low - 1e-6) / interval) * interval
  const top = params.top ?? base + Math.max(1, Math.floor((high - base) / interval)) * interval
  return { base, top, interval, kMax: Math.floor((top - base) / interval + 1e-6) }
}

/** With so many times the lines that lie between the middle heights, a map can't be read. */
export const TOO_MANY_TIMES = 10

/** Lines that any map may have. */
export const READABLE_LINES = 100

/**
 * Levels from the lowest ground to the highest. Where nearly all ground is flat, such as the sea
 * around an island, a small interval would bring hundreds: then they keep to the middle heights.
 */
function levelsOfTerrain(work: WorkGrid, interval: number, params: ContourParams): Plan {
  // A line as high as the summit would have nothing within it.
  const all = levelsFor([work.min, work.max - 1e-6], interval, params)
  const middle = levelsFor(middleHeights(work), interval, params)
  const most = Math.max(READABLE_LINES, TOO_MANY_TIMES * (middle.kMax + 1))
  return all.kMax < Math.min(most, MAX_LEVELS + 1) ? all : middle
}

function planLevels(work: WorkGrid, params: ContourParams, tell: Refusal): Plan | undefined {
  const refuse = (message: string, ms: number) => {
    tell(message, ms)
    return undefined
  }
  const { interval } = params
  if (interval === undefined || !work.valid) return undefined
  if (!(interval > 0)) return refuse('等高距必须大于 0', 2600)
  const plan = levelsOfTerrain(work, interval, params)
  if (plan.top <= plan.base) return refuse('终止高程必须大于起始高程', 2600)
  if (plan.kMax <= MAX_LEVELS) return plan
  return refuse(`等高距过小，将生成 ${plan.kMax} 条等高线，已中止`, 3200)
}

/**
 * Whether a level is one of the index lines, every `every`th. They have round heights, as on printed
 * maps, unless the user has said where the levels begin: then they are counted from there.
 */
export function isIndexLevel(
  { indexFrom, interval }: Pick<Contours, 'indexFrom' | 'interval'>,
  elev: number,
  every: number,
): boolean {
  return every > 0 && Math.round((elev - indexFrom) / interval) % every === 0
}

function toContours(work: WorkGrid, plan: Plan, params: ContourParams, traced: Trace): Contours {
  const { cols, rows, cellSize, dem } = work
  const numbering = { interval: plan.interval, indexFrom: params.base ?? 0 }
  return {
    revision: nextRevision(),
    levels: traced.segments.map((seg, k) => {
      const elev = plan.base + k * plan.interval
      return { elev, isIndex: isIndexLevel(numbering, elev, params.indexEvery), seg }
    }),
    ...plan,
    ...numbering,
    count: traced.segments.reduce((sum, seg) => sum + seg.length / 4, 0),
    grid: { cols, rows, cellSize, dem, data: traced.data },
  }
}

function traceJob(work: WorkGrid, plan: Plan, smooth: number): TraceJob {
  const { cols, rows, data } = work
  const { base, interval, kMax } = plan
  return { cols, rows, data: data!, smooth, base, interval, kMax }
}

/** Traces on the page's own thread. `undefined` where the parameters give no contours. */
export function computeContours(work: WorkGrid, params: ContourParams): Contours | undefined {
  const plan = planLevels(work, params, tellRefusal)
  if (!plan) return undefined
  return toContours(work, plan, params, trace(traceJob(work, plan, params.smooth)))
}

/** One worker for the program's life. */
const tracer = new Crew<TraceJob, Trace>(() => new TraceWorker())

/** The same, traced by the worker while the page goes on. */
export async function computeContoursAsync(
  work: WorkGrid,
  params: ContourParams,
  refuse = tellRefusal,
): Promise<Contours | undefined> {
  const plan = planLevels(work, params, refuse)
  if (!plan) return undefined
  const job = traceJob(work, plan, params.smooth)
  const heights = job.data.slice()
  const traced = await tracer
    .ask({ ...job, data: heights }, [heights.buffer])
    .catch(() => trace(job))
  return toContours(work, plan, params, traced)
}

/** Of each grid the one that was last made of it, and by how many passes. */
const smoothed = new WeakMap<Grid, { passes: number; smooth: Grid }>()

/**
 * The grid that the contours of a layer are traced on, for analyses that shall agree with them. The same one
 * comes again, so that what is known of it stays known.
 */
export function smoothGrid(grid: Grid, passes: number): Grid {
  const last = smoothed.get(grid)
  if (last?.passes === passes) return last.smooth
  const { cols, rows, cellSize, dem } = grid
  const smooth = { cols, rows, cellSize, dem, data: smoothData(grid.data!, cols, rows, passes) }
  smoothed.set(grid, { passes, smooth })
  return smooth
}
