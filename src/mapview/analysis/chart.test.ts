/*
 * Checks the charts and the reckoning of profiles on small made-up grids, whose heights can be
 * worked out by hand. Axes are read back from the texts of the drawing, and the ground from its
 * path data. The main case runs one line over a hole in the data, first through computeProfile and
 * then through drawGround, so that figures and drawing are held to the same land.
 */
import { expect, test } from 'vitest'
import { mk } from '../../core/markup/element'
import type { Grid } from '../../core/state/records'
import { drawGround, openChart } from './chart'
import { computeProfile, knownStretches, pfDist } from './profile'

const margins = { left: 52, right: 16, top: 14, bottom: 26 }

test.each<[string, [number, number], [number, number], string]>([
  ['a ridge of 300 m', [0, 4160], [85, 415], '100 200 300 400 | 0 km 1 km 2 km 3 km 4 km'],
  [
    'one of 3,000 m',
    [0, 21_130],
    [1800, 5100],
    '2,000 3,000 4,000 5,000 | 0 km 5 km 10 km 15 km 20 km',
  ],
  ['a short line below the sea', [0, 640], [-4.2, 3.1], '-4 -2 0 2 | 0 m 200 m 400 m 600 m'],
  [
    'a piece of a long line',
    [8401, 8512],
    [85, 415],
    '100 200 300 400 | 8,425 m 8,450 m 8,475 m 8,500 m',
  ],
])('the axes of %s have round figures', (_, distances, heights, expected) => {
  // The size is given in the frame, so the drawing needs no layout and is never put into the page.
  const drawing = mk('svg') as SVGSVGElement
  openChart(drawing, { width: 440, height: 130, margins, distances, heights })
  const texts = [...drawing.querySelectorAll('text')]
  // Figures of height stand 6 pixels left of the plot, at x = 46; a text at any other x belongs to
  // the distances.
  const told = (anchor: boolean) =>
    texts
      .filter((text) => (text.getAttribute('x') === String(margins.left - 6)) === anchor)
      .map(({ textContent }) => textContent)
      .join(' ')
  expect(`${told(true)} | ${told(false)}`).toBe(expected)
})

/** Heights by their columns, which are 100 m wide; between them the land rises or falls evenly. */
const LAND = [[0, 100], [40, 100], [60, 300], [72, 240], [90, 150], [100, 100], [116, 180], [160, 180]] // biome-ignore format: pairs
/** Nothing is known of the ground between these. */
const HOLE = [72, 90]

function landWithHole(): Grid {
  const heightAt = (column: number) => {
    // The borders themselves are known: column 72 still has 240 m and column 90 has 150 m.
    if (column > HOLE[0] && column < HOLE[1]) return Number.NaN
    // The first corner beyond the column ends its slope. Column 45 lies between 40 and 60, so it
    // gets 100 + 5/20 × 200 = 150 m. The last corner, 160, is past the last column, so one is
    // always found.
    const next = LAND.findIndex(([to]) => to > column)
    const [[from, low], [to, high]] = [LAND[next - 1], LAND[next]]
    return low + ((column - from) / (to - from)) * (high - low)
  }
  const [cols, rows] = [160, 50]
  const data = Float32Array.from({ length: cols * rows }, (_, n) => heightAt(n % cols))
  return { cols, rows, data, cellSize: 100 }
}

test('a profile over a hole tells the land on either side, and its chart has a gap there', () => {
  const grid = landWithHole()
  // The line follows a row, so only its columns matter: 75 of them at 100 m make 7500 m.
  const line = { ax: 45, ay: 20, bx: 120, by: 20 }
  const profile = computeProfile(grid, line)!
  const { dist, eA, eB, hi, lo, climb, drop, slopeAvg, maxSlope, pts } = profile
  const near = (value: number, by = 6) => expect.toSatisfy((told) => Math.abs(told - value) < by)
  // Climb is 150 m up to column 60 and 80 m after column 100; drop is 60 m before the hole and 50
  // m behind it. The 90 m between the borders of the hole count for neither.
  expect([dist, eA, eB, climb, drop]).toEqual(
    [7500, 150, 180, 230, 110].map((value) => near(value)),
  )
  expect([hi.e, hi.d, lo.e, lo.d]).toEqual([near(300), near(1500, 40), near(100), near(5500, 40)])
  // Only what is known of the way counts.
  expect([slopeAvg, maxSlope]).toEqual([near(340 / 5700, 0.003), near(0.1, 0.005)])
  // The outer ends are exactly those of the line. At the hole a stretch may end a little beside
  // the border, by less than 1.2 columns.
  const ends = knownStretches(grid, line).map((stretch) => stretch.map(({ x }) => x))
  expect(ends).toEqual([
    [45, near(HOLE[0], 1.2)],
    [near(HOLE[1], 1.2), 120],
  ])

  const drawing = mk('svg') as SVGSVGElement
  const distances: [number, number] = [0, dist]
  const chart = openChart(drawing, {
    width: 668,
    height: 240,
    margins,
    distances,
    heights: [0, 400],
  })
  drawGround(drawing, chart, pts, 'profile')
  // A line's path is one M and then places parted by L, so without its first letter it splits into
  // pairs of numbers.
  const lines = [...drawing.querySelectorAll('.profile-line')].map((path) =>
    path
      .getAttribute('d')!
      .slice(1)
      .split('L')
      .map((place) => place.split(',').map(Number)),
  )
  const [first, second] = lines.map((places) => [places[0], places.at(-1)!])
  // The plot is 600 pixels wide and 200 high.
  const place = (metres: number, height: number) => [
    near(margins.left + metres * (600 / 7500), 10),
    near(margins.top + 200 - height / 2, 3),
  ]
  // Column 72 is 2700 m along and column 90 is 4500 m. With 0.08 pixels to the metre, the gap runs
  // from x = 268 to x = 412.
  expect([lines.length, first, second]).toEqual([
    2,
    [place(0, 150), place(2700, 240)],
    [place(4500, 150), place(7500, 180)],
  ])
})

test('land that is nearly level rises or falls by what lies between its ends', () => {
  // Each column is only 0.02 m higher than the one before. Such small steps must still add up: 60
  // columns make 1.2 m, and the other direction stays at exactly 0.
  const data = Float32Array.from({ length: 1000 }, (_, n) => 100 + (n % 100) / 50)
  const grid = { cols: 100, rows: 10, data, cellSize: 100 }
  const ways = [
    [10, 70],
    [70, 10],
  ].map(([ax, bx]) => {
    // biome-ignore format: pairs
    const { climb, drop } = computeProfile(grid, { ax, ay: 5, bx, by: 5 })!
    return [climb, drop]
  })
  expect(ways).toEqual([[expect.closeTo(1.2), 0], [0, expect.closeTo(1.2)]]) // biome-ignore format: pairs
})

test('distances are told in metres, then in kilometres with few decimals', () => {
  // Three figures are kept from 1 km on: two decimals at 9990 m, one at 10,000 m.
  const told = [999, 1000, 9990, 10_000].map(pfDist)
  expect(told).toEqual(['999 m', '1.00 km', '9.99 km', '10.0 km'])
})
