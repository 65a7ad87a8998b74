/*
 * Builds small made-up terrains and checks which cells `computeViewshed` marks as seen (1), hidden
 * (2) or untold (0), and whether `computeLOS` finds a look blocked. Bare grids without a `dem`
 * have neither curvature nor water, so they test plain geometry. Cases that need the globe or the
 * sea go through `DEM` and `buildWorkGrid`.
 */
import { expect, test } from 'vitest'
import { DEM, M_PER_DEG } from '../../core/state/dem'
import type { Grid } from '../../core/state/records'
import { cellHeight, cellWidth } from '../grid/ground-size'
import { buildWorkGrid } from '../grid/work-grid'
import { computeLOS } from './sight-line'
import { computeViewshed } from './viewshed'

function plain(side: number): Grid & { data: Float32Array } {
  return { cols: side, rows: side, cellSize: 30, data: new Float32Array(side * side).fill(100) }
}

// With eye and target both at 0 m each top is level with the horizon: such a tie must count as
// seen.
test.each([
  [60, 60, 2, 40],
  [60.5, 59.7, 40, 2],
  [3.2, 118.9, 0, 0],
])(
  'on flat land everything around (%d, %d) is seen, up to the radius',
  (x, y, observer, target) => {
    const { vis, R, hidN } = computeViewshed(plain(120), x, y, observer, target, 50)!
    const missed: string[] = []
    for (let j = 0; j < 120; j++) {
      for (let i = 0; i < 120; i++) {
        const away = Math.hypot(i - x, j - y)
        const mark = vis[j * 120 + i]
        // Marks go to the cell nearest to a look, so cells within one cell of the rim may fall
        // either way and aren't checked.
        if ((away < R - 1 && mark !== 1) || (away > R + 1 && mark)) missed.push(`${i} ${j}`)
      }
    }
    expect(missed).toEqual([])
    expect(hidN).toBe(0)
  },
)

test('all around a hole is seen, and of the hole nothing is told', () => {
  const grid = plain(41)
  for (let j = 18; j < 23; j++) grid.data.fill(Number.NaN, j * 41 + 25, j * 41 + 30)
  const { vis } = computeViewshed(grid, 20, 20, 2, 0, 40)!
  expect([...vis]).toEqual([...grid.data].map((height) => (Number.isNaN(height) ? 0 : 1)))
})

test('a wall hides what is lower than the look over it', () => {
  const grid = plain(41)
  // The eye is at 120 m and the wall's top 10 m above it, 5 cells away. At column 30, twice as
  // far, the look over it passes 20 m above the eye, 40 m above the ground: between the targets of
  // 39 and 41 m.
  for (let j = 0; j < 41; j++) grid.data[j * 41 + 25] = 130
  const at = (target: number) => computeViewshed(grid, 20, 20, 20, target, 40)!.vis[20 * 41 + 30]
  expect([at(2), at(39), at(41)]).toEqual([2, 2, 1])
})

test('a sight line that ends where no height is known is refused', () => {
  const grid = plain(10)
  grid.data[0] = Number.NaN
  expect(() => computeLOS(grid, 0, 0, 5, 5, 2, 2)).toThrow('没有高程数据')
  expect(computeLOS(grid, 1, 1, 5, 5, 2, 2)).toMatchObject({ blocked: false, eA: 100 })
})

/** Two islands in the sea on a map 6° wide: one is 1,000 m high, the other lies 300 km east of it. */
function islands(latitude: number, other: number, sea: number) {
  const step = 0.02
  const [cols, rows] = [300, 160]
  const metresEast = step * M_PER_DEG * Math.cos((latitude * Math.PI) / 180)
  const apart = 300_000 / metresEast
  const data = Float32Array.from({ length: cols * rows }, (_, n) => {
    const [x, y] = [(n % cols) - (cols - apart) / 2, Math.floor(n / cols) - rows / 2]
    const from = (column: number) => Math.hypot((x - column) * metresEast, y * step * M_PER_DEG)
    const height = Math.max(1000 - from(0) / 5, other - from(apart) / 5)
    return height > 0 ? height : sea
  })
  const extent = { xll: 150, xur: 156, yll: latitude - 1.6, yur: latitude + 1.6 }
  const about = { ...extent, cellSize: step * M_PER_DEG, inDegrees: true }
  const grid = buildWorkGrid(new DEM(cols, rows, data, about), 1024)
  const scale = grid.cols / cols
  const [west, east] = [(cols - apart) / 2, (cols + apart) / 2].map((x) => Math.round(x * scale))
  return { grid, west, east, y: rows / 2 }
}

/** Kilometres to the horizon from so many metres above the sea, as seafarers know them. */
const horizon = (height: number) => 3.85 * Math.sqrt(height)

test.each([
  ['at the equator', 0, 0],
  ['at the equator, with its floor', 0, -4000],
  ['at the equator, over a shelf', 0, -400],
  ['in the north', 50, 0],
])('from an island the sea is seen up to the horizon: %s', (_, latitude, sea) => {
  const { grid, west: x, y } = islands(latitude, 0, sea)
  const { vis, eObs } = computeViewshed(grid, x, y, 20, 2, 160)!
  const seen = (dx: number, dy: number) => {
    let steps = 75
    // Coming in from outside, the first visible cell is the farthest one; at the latest the walk
    // ends on the observer's own cell, which is always marked.
    while (vis[(y + dy * steps) * grid.cols + x + dx * steps] !== 1) steps--
    return (steps * (dx ? cellWidth(grid, y) : cellHeight(grid))) / 1000
  }
  // The factor 3.85 agrees with `globeOf`: √(2 × 6,371,000 / 0.86) is about 3,849 m. An eye at 900
  // m would see 115.5 km, and a target of 2 m adds 5.4 km.
  const far = horizon(eObs + 20) + horizon(2)
  for (const way of [seen(1, 0), seen(0, 1)]) expect(Math.abs(way - far)).toBeLessThan(4)
})

test.each([
  ['water', 0],
  ['sea floor', -4000],
  ['no heights', Number.NaN],
])('over 300 km a summit is seen when it rises above the horizon; between them: %s', (_, sea) => {
  // From 1,000 m the horizon is about 122 km off. A summit of 1,500 m adds 149 km, too little for
  // 300; one of 3,500 m adds 228 km, which is enough.
  const found = [1500, 3500].map((height) => {
    const { grid, west, east, y } = islands(30, height, sea)
    const { vis } = computeViewshed(grid, west, y, 0, 0, 160)!
    return [computeLOS(grid, west, y, east, y, 0, 0).blocked, vis[y * grid.cols + east]]
  })
  expect(found).toEqual([
    [true, 2],
    [false, 1],
  ])
})

test.each([
  ['a shallow sea', [120, 38], -40, -40, 0],
  ['a shallow sea that is cut out of the map', [120, 38], -40, Number.NaN, 0],
  ['a deep sea between its coasts', [120, 38], -3000, 80, 0],
  ['a pit', [124, 42], -150, 80, -150],
  ['a part of the Turpan Basin', [89, 42.7], -150, -120, -150],
])('a look from %s begins at its water or its ground', (_, [lon, lat], middle, edge, eye) => {
  const side = 20
  const data = Float32Array.from({ length: side * side }, (_, n) => {
    const [x, y] = [n % side, Math.floor(n / side)]
    // The rim, 3 cells wide, tells sea from pit: water stands at 0 m if the outermost known ground
    // is below 0 m, unless the map lies in a dry basin. The deep sea has a high rim and is known
    // by its depth alone.
    return Math.min(x, y, side - 1 - x, side - 1 - y) < 3 ? edge : middle
  })
  const extent = { xll: lon - 0.1, xur: lon + 0.1, yll: lat - 0.1, yur: lat + 0.1 }
  const dem = new DEM(side, side, data, { ...extent, cellSize: 1113, inDegrees: true })
  expect(computeLOS(buildWorkGrid(dem, 512), 9, 9, 12, 10, 2, 2).eA).toBe(eye)
})

test('the earth is round under terrain whose size is known; nobody knows that of a picture', () => {
  const isBlocked = [{ cellSize: 30 }, {}].map((scale) => {
    const dem = new DEM(500, 4, new Float32Array(2000).fill(100), scale)
    // Over 498 cells of 30 m the look sags by about 3.8 m in the middle, more than the 1 m that
    // its ends stand above the ground.
    return computeLOS(buildWorkGrid(dem, 512), 1, 1, 499, 1, 1, 1).blocked
  })
  expect(isBlocked).toEqual([true, false])
})
