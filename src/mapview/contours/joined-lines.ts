import type { ContourLevel } from '../../core/state/records'

/** The lines of a contour level, each from end to end. */
export interface JoinedLines {
  /** x, y of all points, line after line, in work-grid cells. */
  points: Float32Array
  /** Where each line begins, counted in points, and last where the points end. */
  starts: number[]
}

/** Finds a segment by the exact place where it starts. Each is found once. */
class StartTable {
  private readonly slots: Int32Array
  private readonly mask: number
  private readonly bits: Int32Array
  private readonly seg: Float32Array

  constructor(seg: Float32Array) {
    this.seg = seg
    const size = 2 ** Math.ceil(Math.log2(Math.max(2, seg.length / 2)))
    this.slots = new Int32Array(size).fill(-1)
    this.mask = size - 1
    this.bits = new Int32Array(seg.buffer, seg.byteOffset, seg.length)
    for (let at = 0; at < seg.length; at += 4) {
      let slot = this.slotOf(at)
      while (this.slots[slot] >= 0) slot = (slot + 1) & this.mask
      this.slots[slot] = at
    }
  }

  /** A slot for the point at this place of the list. */
  private slotOf(at: number): number {
    const mixed = Math.imul(this.bits[at], 0x9e3779b1) ^ Math.imul(this.bits[at + 1], 0x85ebca6b)
    return (mixed ^ (mixed >>> 15)) & this.mask
  }

  /** The segment that starts where the one at `from` ends; -1 without any. */
  take(from: number, taken: Uint8Array): number {
    const { seg, slots, mask } = this
    const x = seg[from + 2]
    const y = seg[from + 3]
    for (let slot = this.slotOf(from + 2); slots[slot] >= 0; slot = (slot + 1) & mask) {
      const at = slots[slot]
      if (taken[at >> 2] || seg[at] !== x || seg[at + 1] !== y) continue
      taken[at >> 2] = 1
      return at
    }
    return -1
  }
}

/**
 * Joins segments into whole lines. Neighbouring cells give the same point on their common edge and
 * keep the higher ground on the same side, so a line goes on where a segment starts at its end.
 */
export function joinSegments(seg: Float32Array): JoinedLines {
  const count = seg.length >> 2
  const table = new StartTable(seg)
  const followed = new Uint8Array(count)
  const next = new Int32Array(count)
  for (let n = 0; n < count; n++) next[n] = table.take(4 * n, followed) >> 2

  const points = new Float32Array(4 * count)
  const starts: number[] = []
  const drawn = new Uint8Array(count)
  let used = 0
  const walk = (first: number) => {
    starts.push(used / 2)
    points[used++] = seg[4 * first]
    points[used++] = seg[4 * first + 1]
    for (let n = first; n >= 0 && !drawn[n]; n = next[n]) {
      drawn[n] = 1
      points[used++] = seg[4 * n + 2]
      points[used++] = seg[4 * n + 3]
    }
  }
  for (let n = 0; n < count; n++) if (!followed[n]) walk(n)
  for (let n = 0; n < count; n++) if (!drawn[n]) walk(n)
  starts.push(used / 2)
  return { points: points.slice(0, used), starts }
}

const joined = new WeakMap<Float32Array, JoinedLines>()

/** The lines of a level, joined once: its segments never change. */
export function levelLines(level: ContourLevel): JoinedLines {
  let lines = joined.get(level.seg)
  if (!lines) {
    lines = joinSegments(level.seg)
    joined.set(level.seg, lines)
  }
  return lines
}
