/** What a trace needs. Plain data: it also goes to the worker, which holds no other state. */
export interface TraceJob {
  cols: number
  rows: number
  /** Heights row by row, NaN where nothing is known. They stay as they are. */
  data: Float32Array
  /** Smoothing passes. */
  smooth: number
  /** Height of the lowest level. */
  base: number
  interval: number
  /** Index of the highest level; there is one more level than that. */
  kMax: number
}

export interface Trace {
  /**
   * For each level four numbers a segment (x1, y1, x2, y2), in the order of the cells. All levels
   * share one buffer.
   */
  segments: Float32Array[]
  /** The smoothed heights; the job's own without smoothing. */
  data: Float32Array
}

function meanWithNeighbours(
  data: Float32Array,
  cols: number,
  rows: number,
  i: number,
  j: number,
): number {
  const at = j * cols + i
  let sum = 4 * data[at]
  let weight = 4
  const add = (value: number) => {
    if (value - value !== 0) return
    sum += value
    weight++
  }
  if (i > 0) add(data[at - 1])
  if (i < cols - 1) add(data[at + 1])
  if (j > 0) add(data[at - cols])
  if (j < rows - 1) add(data[at + cols])
  return sum / weight
}

function smoothOnce(data: Float32Array, cols: number, rows: number): Float32Array {
  const smoothed = new Float32Array(data.length)
  for (let j = 0; j < rows; j++) {
    const isInside = j > 0 && j < rows - 1
    for (let i = 0; i < cols; i++) {
      const at = j * cols + i
      if (isInside && i > 0 && i < cols - 1) {
        const sum = 4 * data[at] + data[at - 1] + data[at + 1] + data[at - cols] + data[at + cols]
        if (sum - sum === 0) {
          smoothed[at] = sum / 8
          continue
        }
      }
      smoothed[at] = meanWithNeighbours(data, cols, rows, i, j)
    }
  }
  return smoothed
}

/**
 * Smooths heights: each pass moves a cell toward its four neighbours. Missing cells stay missing
 * and don't count. Without passes the answer is the array itself.
 */
export function smoothData(
  data: Float32Array,
  cols: number,
  rows: number,
  passes: number,
): Float32Array {
  let smoothed = data
  for (let pass = 0; pass < passes; pass++) smoothed = smoothOnce(smoothed, cols, rows)
  return smoothed
}

/**
 * The lines through a cell as pairs of edges (start, end): 0 north, 1 east, 2 south, 3 west. A case
 * adds 1, 2, 4, 8 for the corners above the level: north-west, north-east, south-east, south-west.
 * Cases 16 and 17 are the saddles 5 and 10 whose middle lies above the level.
 */
const LINES = [
  [],
  [3, 0],
  [0, 1],
  [3, 1],
  [1, 2],
  [3, 0, 1, 2],
  [0, 2],
  [3, 2],
  [2, 3],
  [2, 0],
  [0, 1, 2, 3],
  [2, 1],
  [1, 3],
  [1, 0],
  [0, 3],
  [],
  [0, 1, 2, 3],
  [0, 3, 1, 2],
]

/** The same in one flat table, four edges a case, and how many of them count. */
const EDGES = Uint8Array.from(LINES.flatMap((edges) => [...edges, 0, 0, 0, 0].slice(0, 4)))
const EDGE_COUNTS = Uint8Array.from(LINES, (edges) => edges.length)

/**
 * How many levels lie below each height; -1 where the height is missing. Neighbours mostly lie
 * between the same two levels, so those are remembered.
 */
function countBelow({ base, interval, kMax }: TraceJob, data: Float32Array): Int16Array {
  const counts = new Int16Array(data.length)
  let count = 0
  let under = Number.NEGATIVE_INFINITY
  let over = base
  for (let n = 0; n < data.length; n++) {
    const height = data[n]
    if (!(height > under && height <= over)) {
      const below = Math.ceil((height - base) / interval)
      count = Number.isNaN(below) ? -1 : below < 0 ? 0 : Math.min(below, kMax + 1)
      under = count > 0 ? base + (count - 1) * interval : Number.NEGATIVE_INFINITY
      over = count > kMax ? Number.POSITIVE_INFINITY : base + count * interval
      if (count < 0) under = Number.POSITIVE_INFINITY
    }
    counts[n] = count
  }
  return counts
}

/** Adds the segments that a row of cells has on each level: one a crossing, two in a saddle. */
function countRow(below: Int16Array, start: number, cols: number, segments: Int32Array) {
  let b = below[start]
  let c = below[start + cols]
  for (let at = start + 1; at < start + cols; at++) {
    const a = b
    const d = c
    b = below[at]
    c = below[at + cols]
    if (a === b && b === c && c === d) continue
    const lowest = Math.min(a, b, c, d)
    if (lowest < 0) continue
    const highest = Math.max(a, b, c, d)
    for (let k = lowest; k < highest; k++) segments[k]++
    for (let k = Math.max(b, d); k < Math.min(a, c); k++) segments[k]++
    for (let k = Math.max(a, c); k < Math.min(b, d); k++) segments[k]++
  }
}

/** Writes the segments of a row of cells, each level's from its place in `out` onwards. */
function traceRow(
  { cols, base, interval }: TraceJob,
  data: Float32Array,
  below: Int16Array,
  j: number,
  out: Float32Array,
  places: Int32Array,
) {
  let nb = below[j * cols]
  let nc = below[(j + 1) * cols]
  for (let i = 0; i < cols - 1; i++) {
    const at = j * cols + i
    const na = nb
    const nd = nc
    nb = below[at + 1]
    nc = below[at + cols + 1]
    if (na === nb && nb === nc && nc === nd) continue
    const lowest = Math.min(na, nb, nc, nd)
    if (lowest < 0) continue
    const highest = Math.max(na, nb, nc, nd)
    const a = data[at]
    const b = data[at + 1]
    const c = data[at + cols + 1]
    const d = data[at + cols]
    for (let k = lowest; k < highest; k++) {
      const level = base + k * interval
      let kind = (na > k ? 1 : 0) + (nb > k ? 2 : 0) + (nc > k ? 4 : 0) + (nd > k ? 8 : 0)
      if ((kind === 5 || kind === 10) && (a + b + c + d) / 4 > level) kind = kind === 5 ? 16 : 17
      let n = places[k]
      for (let e = kind * 4, end = e + EDGE_COUNTS[kind]; e < end; e++) {
        const edge = EDGES[e]
        if (edge === 0) {
          out[n++] = i + (level - a) / (b - a)
          out[n++] = j
        } else if (edge === 1) {
          out[n++] = i + 1
          out[n++] = j + (level - b) / (c - b)
        } else if (edge === 2) {
          out[n++] = i + (level - d) / (c - d)
          out[n++] = j + 1
        } else {
          out[n++] = i
          out[n++] = j + (level - a) / (d - a)
        }
      }
      places[k] = n
    }
  }
}

/**
 * Traces the lines of equal height: for each level the segments that cross the cells, from north to
 * south and west to east. A height equal to a level counts as below it.
 */
export function trace(job: TraceJob): Trace {
  const { cols, rows, kMax } = job
  const data = smoothData(job.data, cols, rows, job.smooth)
  const below = countBelow(job, data)
  const counts = new Int32Array(kMax + 1)
  for (let j = 0; j < rows - 1; j++) countRow(below, j * cols, cols, counts)

  const starts = new Int32Array(kMax + 2)
  for (let k = 0; k <= kMax; k++) starts[k + 1] = starts[k] + 4 * counts[k]
  const out = new Float32Array(starts[kMax + 1])
  const places = starts.slice()
  for (let j = 0; j < rows - 1; j++) traceRow(job, data, below, j, out, places)
  return { segments: Array.from(counts, (_, k) => out.subarray(starts[k], starts[k + 1])), data }
}
