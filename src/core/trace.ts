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
  /** For each level four numbers a segment (x1, y1, x2, y2), in the order of the cells. */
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
 * How many levels lie below each height of a row; -1 where the height is missing. Neighbours mostly
 * lie between the same two levels, so those are remembered.
 */
function countBelow(job: TraceJob, data: Float32Array, row: number, counts: Int32Array) {
  const { cols, base, interval, kMax } = job
  const start = row * cols
  let count = 0
  let under = Number.NEGATIVE_INFINITY
  let over = base
  for (let i = 0; i < cols; i++) {
    const height = data[start + i]
    if (!(height > under && height <= over)) {
      const below = Math.ceil((height - base) / interval)
      count = Number.isNaN(below) ? -1 : below < 0 ? 0 : Math.min(below, kMax + 1)
      under = count > 0 ? base + (count - 1) * interval : Number.NEGATIVE_INFINITY
      over = count > kMax ? Number.POSITIVE_INFINITY : base + count * interval
      if (count < 0) under = Number.POSITIVE_INFINITY
    }
    counts[i] = count
  }
}

/** The segments of one level, in an array that grows. */
class Segments {
  list = new Float32Array(1024)
  used = 0

  /** Adds the lines through the cell (i, j), whose corners run clockwise from the north-west. */
  add(
    kind: number,
    level: number,
    i: number,
    j: number,
    a: number,
    b: number,
    c: number,
    d: number,
  ) {
    if (this.used + 8 > this.list.length) this.grow()
    const { list } = this
    let n = this.used
    for (let e = kind * 4, end = e + EDGE_COUNTS[kind]; e < end; e++) {
      const edge = EDGES[e]
      if (edge === 0) {
        list[n] = i + (level - a) / (b - a)
        list[n + 1] = j
      } else if (edge === 1) {
        list[n] = i + 1
        list[n + 1] = j + (level - b) / (c - b)
      } else if (edge === 2) {
        list[n] = i + (level - d) / (c - d)
        list[n + 1] = j + 1
      } else {
        list[n] = i
        list[n + 1] = j + (level - a) / (d - a)
      }
      n += 2
    }
    this.used = n
  }

  grow() {
    const longer = new Float32Array(this.list.length * 2)
    longer.set(this.list)
    this.list = longer
  }
}

/**
 * Traces the lines of equal height: for each level the segments that cross the cells, from north to
 * south and west to east. A height equal to a level counts as below it.
 */
export function trace(job: TraceJob): Trace {
  const { cols, rows, base, interval, kMax } = job
  const data = smoothData(job.data, cols, rows, job.smooth)
  const levels = Array.from({ length: kMax + 1 }, () => new Segments())
  let north = new Int32Array(cols)
  let south = new Int32Array(cols)
  countBelow(job, data, 0, south)

  for (let j = 0; j < rows - 1; j++) {
    ;[north, south] = [south, north]
    countBelow(job, data, j + 1, south)
    let nb = north[0]
    let nc = south[0]
    for (let i = 0; i < cols - 1; i++) {
      const na = nb
      const nd = nc
      nb = north[i + 1]
      nc = south[i + 1]
      if (na === nb && nb === nc && nc === nd) continue
      const lowest = Math.min(na, nb, nc, nd)
      if (lowest < 0) continue
      const highest = Math.max(na, nb, nc, nd)
      const at = j * cols + i
      const a = data[at]
      const b = data[at + 1]
      const c = data[at + cols + 1]
      const d = data[at + cols]
      for (let k = lowest; k < highest; k++) {
        const level = base + k * interval
        let kind = (na > k ? 1 : 0) + (nb > k ? 2 : 0) + (nc > k ? 4 : 0) + (nd > k ? 8 : 0)
        if ((kind === 5 || kind === 10) && (a + b + c + d) / 4 > level) kind = kind === 5 ? 16 : 17
        levels[k].add(kind, level, i, j, a, b, c, d)
      }
    }
  }
  return { segments: levels.map(({ list, used }) => list.slice(0, used)), data }
}
