/** A local high of some ground. */
export interface Top {
  /** Its place in the list of heights. */
  at: number
  /** Metres to go down from it before higher ground, or the edge of the region, is reached. */
  rise: number
  /** Where that is: the pass to the higher ground. */
  pass: number
}

const AROUND = [
  [-1, -1],
  [0, -1],
  [1, -1],
  [-1, 0],
  [1, 0],
  [-1, 1],
  [0, 1],
  [1, 1],
]

/**
 * Finds all local highs. The ground comes out of the water from its highest sample down: each one
 * that follows begins an island or joins those beside it, of which only the highest goes on.
 */
export function findTops(heights: Float32Array, cols: number): Top[] {
  // Stands for all that lies beyond the region or isn't known, and is higher than anything.
  const EDGE = heights.length
  /** From each sample that is out of the water the way to the top of its island. */
  const towards = new Int32Array(heights.length + 1).fill(-1)
  towards[EDGE] = EDGE
  const topOf = (start: number) => {
    let at = start
    while (towards[at] !== at) {
      towards[at] = towards[towards[at]]
      at = towards[at]
    }
    return at
  }
  const beside = (at: number, [dx, dy]: number[]) => {
    const column = (at % cols) + dx
    const other = at + dy * cols + dx
    return column >= 0 && column < cols && Number.isFinite(heights[other]) ? other : EDGE
  }
  const order = Uint32Array.from(heights.keys())
    .filter((at) => Number.isFinite(heights[at]))
    .sort((a, b) => heights[b] - heights[a])
  const tops: Top[] = []
  for (const at of order) {
    let island = at
    towards[at] = at
    for (const way of AROUND) {
      const other = beside(at, way)
      const next = towards[other] < 0 ? island : topOf(other)
      if (next === island) continue
      const isLower = island !== EDGE && (next === EDGE || heights[next] > heights[island])
      const [ends, stays] = isLower ? [island, next] : [next, island]
      const rise = heights[ends] - heights[at]
      if (rise > 0) tops.push({ at: ends, rise, pass: at })
      towards[ends] = stays
      island = stays
    }
  }
  return tops
}
