/*
 * Checks lengths, areas and slopes measured on grids against their true values on the globe. Small
 * synthetic sheets in degrees, and one with cells square in metres, go through buildWorkGrid
 * first, so the measuring functions get the kind of grid that function yields. Expected figures
 * are worked out independently of the code, hence tolerances of about one percent.
 */
import { expect, test } from 'vitest'
import { DEM, M_PER_DEG } from '../../core/state/dem'
import type { Extent } from '../../core/state/records'
import { slopesOf } from '../ground/slopes'
import { alongGround, groundSize } from './ground-size'
import { buildWorkGrid } from './work-grid'

/** Terrain whose cells are steps of so many degrees; flat, unless its heights are told by their place. */
function sheet(
  [west, south, east, north]: number[],
  step: number,
  heightAt = (_lon: number, _lat: number) => 0,
) {
  // Rounded because steps like 0.1 aren't exact in binary; 62 / 0.1 must give 620 whole columns.
  const [cols, rows] = [(east - west) / step, (north - south) / step].map(Math.round)
  const extent: Extent = { xll: west, yll: south, xur: east, yur: north }
  const about = { ...extent, cellSize: step * M_PER_DEG, inDegrees: true }
  // Heights are taken at cell centres, row by row from the north-west corner.
  const heights = Float32Array.from({ length: cols * rows }, (_, n) =>
    heightAt(west + ((n % cols) + 0.5) * step, north - (Math.floor(n / cols) + 0.5) * step),
  )
  return buildWorkGrid(new DEM(cols, rows, heights, about), 1024)
}

const china = sheet([73, 18, 135, 54], 0.1)
const world = sheet([-180, -90, 180, 90], 0.5)
const county = sheet([110, 26, 111, 27], 0.002)

/** Kilometres on the globe. */
test.each([
  ['50° N', china, [80, 50, 130, 50], 3574],
  ['20° N', china, [80, 20, 130, 20], 5224],
  ['a meridian', china, [105, 20, 105, 50], 3336],
  ['the equator', world, [-180, 0, 180, 0], 40_030],
  ['60° S', world, [0, -60, 90, -60], 5004],
  ['from pole to pole', world, [10, 90, 10, -90], 20_015],
  ['a county', county, [110, 26.5, 111, 26.5], 99.5],
])('a line along %s is as long as on the globe', (_, grid, [west, from, east, to], km) => {
  const { xll, yll, xur, yur } = grid.geo!
  const x = (lon: number) => ((lon - xll) / (xur - xll)) * grid.cols
  // Rows count from the north, so latitude is flipped: on the world sheet 90° N is row 0 and the
  // equator is half the rows.
  const y = (lat: number) => ((yur - lat) / (yur - yll)) * grid.rows
  const line = { ax: x(west), ay: y(from), bx: x(east), by: y(to) }
  const { length, places } = alongGround(grid, line, 300)
  expect(Math.abs(length / 1000 / km - 1)).toBeLessThan(0.01)
  expect([places[0], places.at(-1)]).toEqual([
    { x: expect.closeTo(line.ax), y: expect.closeTo(line.ay) },
    { x: expect.closeTo(line.bx), y: expect.closeTo(line.by) },
  ])
})

test('places on a slanting line lie equally far apart on the ground', () => {
  // Runs from the pole to the equator, where cell widths change most, so equal steps on the map
  // would be far from equal on the ground.
  const { places } = alongGround(world, { ax: 0, ay: 0, bx: 300, by: world.rows / 2 }, 200)
  // Place 100 of 200 should halve the line, so both parts measured anew must agree to a
  // thousandth.
  const half = { ax: 0, ay: 0, bx: places[100].x, by: places[100].y }
  const rest = { ax: half.bx, ay: half.by, bx: 300, by: world.rows / 2 }
  const [one, other] = [half, rest].map((line) => alongGround(world, line, 200).length)
  expect(Math.abs(one / other - 1)).toBeLessThan(0.001)
})

/** Its cells are square on the ground, though its edges are told in degrees. */
const projected = buildWorkGrid(
  new DEM(200, 100, new Float32Array(20_000), {
    ...{ xll: 100, yll: 50, xur: 102.9, yur: 50.9 },
    cellSize: 1000,
  }),
  1024,
)

/** Millions of square kilometres. */
test.each([
  ['the world', world, 510],
  ['a map of China', china, 21.95],
  ['a projected map', projected, 0.02],
])('%s has its true area', (_, grid, area) => {
  // For the projected grid the cell size alone counts: 200 × 100 cells of 1 km² make 20,000 km²,
  // the 0.02 expected above.
  const whole = groundSize(grid, { x0: 0, y0: 0, x1: grid.cols, y1: grid.rows })
  expect(Math.abs(whole.area / 1e12 / area - 1)).toBeLessThan(0.01)
})

test('a slope is as steep as on the globe in the north and in the south, and counts by its area', () => {
  // Up to 70° N the ground rises by 20 m every 100 m towards the east; beyond, it is level.
  const metresEast = (lon: number, lat: number) => lon * M_PER_DEG * Math.cos((lat * Math.PI) / 180)
  // The sheet is only 0.2° wide, which keeps the north-south slope caused by the narrowing of
  // degrees negligible.
  const rising = sheet([-0.1, 68, 0.1, 72], 0.004, (lon, lat) =>
    lat < 70 ? 2000 + 0.2 * metresEast(lon, lat) : 0,
  )
  // 70° N lies at half the rows; starting at 0.52 keeps the box clear of the cliff where the
  // heights drop to 0.
  const south = { x0: 0, x1: rising.cols, y0: 0.52 * rising.rows, y1: rising.rows }
  const { mean, max } = slopesOf(rising, south)
  // A rise of 20 m in 100 m is atan(0.2), or 11.31°.
  expect([mean, max]).toEqual([expect.closeTo(11.31, 1), expect.closeTo(11.31, 1)])
  // The level part is half of the rows but less of the ground: (sin 72° − sin 70°) / (sin 72° −
  // sin 68°) is about 0.476.
  expect(slopesOf(rising).shares[0]).toBeCloseTo(0.476, 2)
})
