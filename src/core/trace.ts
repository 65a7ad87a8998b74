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

/** How many levels lie below each height of a row; -1 where the height is missing. */
function countBelow(job: TraceJob, data: Float32Array, row: number, counts: Int32Array) {
  const { cols, base, interval, kMax } = job
  const start = row * cols
  for (let i = 0; i < cols; i++) {
    const count = Math.ceil((data[start + i] - base) / interval)
    counts[i] = Number.isNaN(count) ? -1 : count < 0 ? 0 : count > kMax ? kMax + 1 : count
  }
}

/** Segments of all levels, in arrays that grow. */
class SegmentLists {
  readonly lists: Float32Array[]
  readonly used: Int32Array

  constructor(levels: number) {
    this.lists = Array.from({ length: levels }, () => new Float32Array(256))
    this.used = new Int32Array(levels)
  }

  /** The list of a level with room for two more segments. */
  roomIn(level: number): Float32Array {
    const list = this.lists[level]
    if (this.used[level] + 8 <= list.length) return list
    const longer = new Float32Array(list.length * 2)
    longer.set(list)
    this.lists[level] = longer
    return longer
  }
}

/**
 * Traces the lines of equal height: for each level the segments that cross the cells, from north to
 * south and west to east. A height equal to a level counts as below it.
 */
export function trace(job: TraceJob): Trace {
  const { cols, rows, base, interval, kMax } = job
  const data = smoothData(job.data, cols, rows, job.smooth)
  const out = new SegmentLists(kMax + 1)
  let north = new Int32Array(cols)
  let south = new Int32Array(cols)
  countBelow(job, data, 0, south)

  for (let j = 0; j < rows - 1; j++) {
    ;[north, south] = [south, north]
    countBelow(job, data, j + 1, south)
    for (let i = 0; i < cols - 1; i++) {
      const na = north[i]
      const nb = north[i + 1]
      const nc = south[i + 1]
      const nd = south[i]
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
        const edges = LINES[kind]
        const list = out.roomIn(k)
        let n = out.used[k]
        for (let e = 0; e < edges.length; e++) {
          switch (edges[e]) {
            case 0:
              list[n++] = i + (level - a) / (b - a)
              list[n++] = j
              break
            case 1:
              list[n++] = i + 1
              list[n++] = j + (level - b) / (c - b)
              break
            case 2:
              list[n++] = i + (level - d) / (c - d)
              list[n++] = j + 1
              break
            default:
              list[n++] = i
              list[n++] = j + (level - a) / (d - a)
          }
        }
        out.used[k] = n
      }
    }
  }
  return { segments: out.lists.map((list, k) => list.slice(0, out.used[k])), data }
}
