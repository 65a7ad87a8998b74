/*
 * Checks which cells a new `DEM` makes missing and which it leaves alone. Terrains are functions
 * of column and row; the helpers sample them into a square grid and put marks or holes in, and
 * building the `DEM` runs the search for faults. The first table expects exact counts of missing
 * cells, the second unchanged samples, the last one only bounds.
 */
import { expect, test } from 'vitest'
import { DEM } from './dem'

const SIDE = 160

type Heights = (x: number, y: number) => number

const land: Heights = (x, y) => 545 + 245 * Math.sin(x / 23) * Math.cos(y / 31)
/**
 * Falls from about 920 m to -8,660 m, just within the -9,000 m and 1,000 m that the first table
 * checks.
 */
const sea: Heights = (x, y) => 900 - 60 * x + 20 * Math.sin(y / 9)

const from = (middle: [number, number], x: number, y: number) =>
  Math.hypot(x - middle[0], y - middle[1])

const samples = (heightAt: Heights, side = SIDE) =>
  Float32Array.from({ length: side * side }, (_, n) => heightAt(n % side, Math.floor(n / side)))

function build(heightAt: Heights, faults: number[] = []) {
  const data = samples(heightAt)
  faults.forEach((fault, n) => {
    // Each fault lies in the middle of its share of the cells: a single one in cell 12,800, where
    // row 80 begins.
    data[Math.floor(((n + 0.5) * data.length) / faults.length)] = fault
  })
  return new DEM(SIDE, SIDE, data)
}

/** The same height in a sixth of all cells. */
const sixth = (mark: number, ground = land) =>
  build((x, y) => (x < SIDE / 3 && y < SIDE / 2 ? mark : ground(x, y)))

test.each<[string, DEM, number]>([
  ['one cell of 9,999 m', build(land, [9999]), 1],
  ['marks of several kinds', build(land, [9999, -9999, -32768, 32767, 3e38, -3.4028235e38]), 6],
  ...[-9999, 9999, -10000, -32767, -32768, 32767].map((mark): [string, DEM, number] => {
    const { invalid } = sixth(Number.NaN)
    return [`${mark} in a sixth of all cells`, sixth(mark), invalid]
  }),
  ['marks beside deep sea', build(sea, [-32768, 32767]), 2],
  ['heights that no ground has', build(land, [12000, 9500, -11500]), 3],
  ['means of ground and marks', build(land, [-9400, -6100, -2800, -700]), 4],
])('%s: these are missing', (_, { min, max, invalid, data }, faults) => {
  expect(invalid).toBe(faults)
  expect(data.filter((height) => Number.isNaN(height))).toHaveLength(faults)
  expect([min > -9000, max < 1000]).toEqual([true, true])
})

test.each<[string, Heights, number?]>([
  ['a lone steep summit', (x, y) => Math.max(300, 8848 - 4000 * from([80, 80], x, y))],
  [
    'one cell as a summit, in a small grid',
    (x, y) => Math.max(0, 500 - 100 * from([5, 5], x, y)),
    11,
  ],
  ['a small high island', (x, y) => Math.max(0, 3700 - 1500 * from([30, 30], x, y))],
  ['a trench', (x, y) => Math.min(-200, 4000 * from([80, 80], x, y) - 10900)],
  ['a deep lake', (x, y) => Math.max(-1180, 456 + 90 * (from([80, 80], x, y) - 30))],
  ['land below the sea', (x, y) => land(x, y) - 730],
  ['heights in feet', (x, y) => 29000 - 150 * from([80, 80], x, y)],
  ['heights in centimetres', (x, y) => 100 * land(x, y)],
  ['flat ground at 99.99 m in centimetres', (x) => 9999 + (x % 5)],
  ['a plateau in feet above a plain', (x) => (x < 80 ? 900 + x : 15000 + x)],
  [
    'a mountain at the edge of what was cut out',
    (x, y) => {
      const away = from([80, 80], x, y)
      return away > 62 ? Number.NaN : away > 60 ? 6000 : 100 + x
    },
  ],
  [
    'a steep island, cut out of the sea',
    (x, y) => (from([80, 80], x, y) > 7 ? Number.NaN : 900 - 40 * from([80, 80], x, y) ** 2),
  ],
  [
    'a steep coast of flat land, cut out of the sea',
    (x, y) => {
      const away = from([80, 80], x, y)
      // Flat at 5 m, then down by 900 m a cell from 60 cells on: -1,800 m right beside the hole.
      return away > 62 ? Number.NaN : Math.min(5, 900 * (60 - away))
    },
  ],
])('%s stays', (_, heightAt, side = SIDE) => {
  // The `DEM` clears cells in the very array it is given, so the expected samples must be made
  // anew.
  expect(new DEM(side, side, samples(heightAt, side)).data).toEqual(samples(heightAt, side))
})

test('what is cut out of sound terrain stays, too', () => {
  const coast = build((x, y) => (x + y < 6 ? -4000 : sea(x, y)))
  const corner = samples((x, y) => (x + y < 6 ? -4000 : 300 + x), 60)
  // Spreading `coast` hands on its `origin`, and with one the constructor skips the search for
  // faults. The 21 low cells are few and far below the other ground, which starts at 300 m.
  expect(new DEM(60, 60, corner, { ...coast }).min).toBe(-4000)
})

/** Makes a terrain with a hole anew on a finer grid, as other programs do: its edges become means. */
function resampled(mark: number, ground: Heights): Heights {
  const holed: Heights = (x, y) => (from([60, 70], x, y) < 25 ? mark : ground(x, y))
  return (x, y) => {
    const [left, above] = [Math.floor(x / 1.03), Math.floor(y / 1.03)]
    const [right, down] = [x / 1.03 - left, y / 1.03 - above]
    // Halfway between a mark of -9999 and ground at 500 m, a cell becomes -4,749.5.
    const across = (row: number) => holed(left, row) * (1 - right) + holed(left + 1, row) * right
    return across(above) * (1 - down) + across(above + 1) * down
  }
}

/** The same, by a program that knows the mark: what is left of it is named as missing. */
const named =
  (mark: number, ground: Heights): Heights =>
  (x, y) => {
    const height = resampled(mark, ground)(x, y)
    return Math.abs(height - mark) < 1 ? Number.NaN : height
  }

test.each<[string, Heights]>([
  ['marks', resampled(-9999, land)],
  ['-9999 named as missing', named(-9999, land)],
  ['-32768 named as missing', named(-32768, land)],
  ['32767 named as missing', named(32767, land)],
])('where terrain with %s was resampled, the means around its holes go', (_, heightAt) => {
  const { min, max, invalid } = build(heightAt)
  // The hole alone takes about 2,080 cells, with a radius of 25 × 1.03, so the limit leaves room
  // for a narrow ring around it.
  expect([min > 150, max < 800, invalid < 2500]).toEqual([true, true, true])
})
