import { nextRevision } from './dem'
import { toast } from './messages'
import type { Contours, Grid, WorkGrid } from './records'
import { smoothData, type Trace, type TraceJob, trace } from './trace'
import type { TraceReply, TraceRequest } from './trace-worker'
import TraceWorker from './trace-worker?worker&inline'

/** How contours are made of a work grid. Heights in metres. */
export interface ContourParams {
  /** `undefined` while the user is still typing: there are no contours then, and no message. */
  interval?: number
  /** Lowest and highest level; `undefined` chooses them by the terrain. */
  base?: number
  top?: number
  /** Smoothing passes, 0 to 3. */
  smooth: number
  /** Every how many levels a line is an index line; 0 for none. */
  indexEvery: number
}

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

function planLevels(work: WorkGrid, params: ContourParams, tell: Refusal): Plan | undefined {
  const refuse = (message: string, ms: number) => {
    tell(message, ms)
    return undefined
  }
  const { interval } = params
  if (interval === undefined) return undefined
  if (!(interval > 0)) return refuse('等高距必须大于 0', 2600)
  const [low, high] = middleHeights(work)
  const base = params.base ?? Math.ceil((low - 1e-6) / interval) * interval
  const top = params.top ?? Math.max(base + interval, Math.floor(high / interval) * interval)
  if (top <= base) return refuse('终止高程必须大于起始高程', 2600)
  const kMax = Math.floor((top - base) / interval + 1e-6)
  if (kMax > MAX_LEVELS) return refuse(`等高距过小，将生成 ${kMax} 条等高线，已中止`, 3200)
  return { base, top, interval, kMax }
}

function toContours(work: WorkGrid, plan: Plan, indexEvery: number, traced: Trace): Contours {
  const { cols, rows, cellSize } = work
  return {
    revision: nextRevision(),
    levels: traced.segments.map((seg, k) => ({
      elev: plan.base + k * plan.interval,
      isIndex: indexEvery > 0 && k % indexEvery === 0,
      seg,
    })),
    ...plan,
    count: traced.segments.reduce((sum, seg) => sum + seg.length / 4, 0),
    grid: { cols, rows, cellSize, data: traced.data },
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
  return toContours(work, plan, params.indexEvery, trace(traceJob(work, plan, params.smooth)))
}

/** The same, traced by the worker while the page goes on. */
export async function computeContoursAsync(
  work: WorkGrid,
  params: ContourParams,
  refuse = tellRefusal,
): Promise<Contours | undefined> {
  const plan = planLevels(work, params, refuse)
  if (!plan) return undefined
  const job = traceJob(work, plan, params.smooth)
  const traced = await traceInWorker(job).catch(() => trace(job))
  return toContours(work, plan, params.indexEvery, traced)
}

/** The grid that the contours of a layer are traced on, for analyses that shall agree with them. */
export function smoothGrid(grid: Grid, passes: number): Grid {
  const { cols, rows, cellSize } = grid
  return { cols, rows, cellSize, data: smoothData(grid.data!, cols, rows, passes) }
}

interface Waiter {
  resolve(traced: Trace): void
  reject(reason: Error): void
}

/** One worker for the program's life; `null` after it could not be made or broke down. */
let worker: Worker | null | undefined
let requests = 0
const waiting = new Map<number, Waiter>()

function takeReply({ data: reply }: MessageEvent<TraceReply>) {
  const waiter = waiting.get(reply.id)
  waiting.delete(reply.id)
  if (reply.segments && reply.data) {
    waiter?.resolve({ segments: reply.segments, data: reply.data })
  } else waiter?.reject(new Error(reply.error))
}

function giveWorkerUp() {
  worker?.terminate()
  worker = null
  for (const waiter of waiting.values()) waiter.reject(new Error('worker 异常'))
  waiting.clear()
}

function getWorker(): Worker | null {
  if (worker !== undefined) return worker
  try {
    worker = new TraceWorker()
    worker.onmessage = takeReply
    worker.onerror = giveWorkerUp
  } catch {
    worker = null
  }
  return worker
}

function traceInWorker(job: TraceJob): Promise<Trace> {
  return new Promise((resolve, reject) => {
    const tracer = getWorker()
    if (!tracer) return reject(new Error('no worker'))
    const request: TraceRequest = { ...job, id: ++requests, data: job.data.slice() }
    waiting.set(request.id, { resolve, reject })
    tracer.postMessage(request, [request.data.buffer])
  })
}
