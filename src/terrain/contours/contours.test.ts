/*
 * Runs made-up terrains through the same chain as the program, from a `DEM` to its work grid, a
 * chosen interval and traced contours. `linesOf` boils each result down to four heights that can
 * be checked by hand. Further tests compare coloured heights, the 3D factor, refusals and
 * smoothing on the same lands, so changing a land's formula shifts expectations in several of
 * them.
 */
import { expect, test } from 'vitest'
import { DEM } from '../../core/state/dem'
import { genTerrain } from '../files/sample-terrain'
import { buildWorkGrid } from '../grid/work-grid'
import { colouredHeights } from '../ground/height-colours'
import { chooseExaggeration, chooseInterval } from './auto-params'
import {
  type ContourParams,
  computeContours,
  computeContoursAsync,
  isIndexLevel,
  smoothGrid,
} from './contours'

/** 200 x 200 cells with heights by their distance from the middle, and some that are faulty. */
function terrain(heightAt: (distance: number) => number, ...faults: number[]) {
  // The middle lies between cells: the nearest, column 100 and row 100, is hypot(0.3, 0.4) = 0.5
  // cells away. So the mountain peaks at 4115 - 15 = 4100 m and the island at 755 m.
  const data = Float32Array.from({ length: 40_000 }, (_, n) =>
    heightAt(Math.hypot((n % 200) - 100.3, Math.floor(n / 200) - 99.6)),
  )
  faults.forEach((fault, n) => {
    data[5050 + 7000 * n] = fault
  })
  return new DEM(200, 200, data, { cellSize: 60 })
}

const mountain = (distance: number) => 4115 - 30 * distance
/**
 * It meets the sea 800 / 90 = 8.9 cells out. That is some 250 of 40,000 cells, less than a
 * hundredth, so the middle heights hold nothing but sea.
 */
const island = (distance: number) => Math.max(0, 800 - 90 * distance)
/** Its lower slopes are more than a hundredth of the map. */
const largeIsland = (distance: number) => Math.max(0, 800 - 60 * distance)
const plain = (distance: number) => 12 + Math.sin(distance / 30)

/** Much wider than high, with slopes of 1 in 2. */
const ridges = new DEM(
  600,
  100,
  Float32Array.from({ length: 60_000 }, (_, n) => 30 * Math.abs((n % 100) - 50)),
  { cellSize: 60 },
)

/** 600 m wide and nearly half as high. */
const hill = new DEM(
  20,
  20,
  Float32Array.from({ length: 400 }, (_, n) => 15 * (n % 20)),
  { cellSize: 30 },
)

/** Interval, first and last line as the program chooses them, or by what was typed. */
function linesOf(dem: DEM, typed: { interval?: number; base?: number; top?: number } = {}) {
  const work = buildWorkGrid(dem, 1024)
  const { interval = chooseInterval(work) } = typed
  const contours = computeContours(work, { ...typed, interval, smooth: 1, indexEvery: 5 })!
  // Levels that cross no cell stay in `levels` with an empty `seg`; they must go before the first
  // and last drawn line are read.
  const live = contours.levels.filter(({ seg }) => seg.length)
  const heavy = live.filter(({ isIndex }) => isIndex).map(({ elev }) => elev)
  for (const { elev, isIndex } of live) expect(isIndexLevel(contours, elev, 5)).toBe(isIndex)
  return [interval, live[0].elev, live.at(-1)!.elev, heavy[0]]
}

// Expected are the interval, the first line, the last line and the first index line. The hill
// rises 285 m on under 1 km, so six lines at most: 285 / 6 = 47.5 gives 50. On the ridges a pixel
// is 50 m and the slope 0.5, which needs 1.1 * 50 * 0.5 / 0.35 = 79 m, so 50 would widen to 100.
test.each([
  ['a mountain', terrain(mountain), [200, 0, 4000, 0]],
  ['the sample terrain', genTerrain('mountain'), [50, 350, 1450, 500]],
  ['a plain', terrain(plain), [0.5, 11.5, 12.5, 12.5]],
  ['a small steep hill', hill, [50, 50, 250, 250]],
  ['long ridges', ridges, [100, 100, 1400, 500]],
  ['an island in a flat sea', terrain(island), [100, 0, 700, 0]],
  ['a larger island', terrain(largeIsland), [100, 0, 700, 0]],
])('the lines of %s reach from its lowest to its highest ground', (_, dem, expected) => {
  expect(linesOf(dem)).toEqual(expected)
})

test.each([[mountain], [island], [largeIsland], [plain]])(
  'a few faulty cells neither bring lines nor take them away',
  (heightAt) => {
    const sound = linesOf(terrain(heightAt))
    // 3e38 still fits a Float32 and is finite, so a check for NaN or infinity alone would let it
    // through.
    expect(linesOf(terrain(heightAt, -9999, 9999, 3e38))).toEqual(sound)
  },
)

test('colours leave out the last hundredth of all heights, unless nearly all ground is flat', () => {
  const reaches = [mountain, island].map((land) => {
    const work = buildWorkGrid(terrain(land), 1024)
    const [low, high] = colouredHeights(work)
    // False can mean that almost nothing is left out or far too much; for the island's upper end
    // the last expectation settles which.
    return [low - work.min, work.max - high].map((metres) => metres > 20 && metres < 400)
  })
  expect(reaches).toEqual([[true, true], [false, false]]) // biome-ignore format: pairs
  expect(colouredHeights(buildWorkGrid(terrain(island), 1024))[1]).toBeGreaterThan(700)
})

test('in 3D a terrain is about half as high as it is wide; flat land is never more than 100 times as high', () => {
  // 11,860 m wide and 3,800 m high, and 2 m high.
  const factors = [mountain, plain].map((land) =>
    chooseExaggeration(buildWorkGrid(terrain(land), 1024)),
  )
  // The mountain spans about -125 to 4100 m, so 6600 / 4225 gives 1.6, within the 0.5 that zero
  // digits allow around 1.61. The plain's 6600 / 2 is cut to 100.
  expect(factors).toEqual([expect.closeTo((0.55 * 12_000) / 4100, 0), 100])
})

test('what was typed holds: index lines are counted from there, and an island stays readable', () => {
  // Counted from zero the first index line would be 1500; a typed base makes it 1250 itself.
  expect(linesOf(terrain(mountain), { interval: 100, base: 1250 })).toEqual([100, 1250, 4050, 1250])
  // Up to the summit there would be 755 levels, over the limit of 100, so the plan falls back to
  // the middle heights and keeps levels 0 and 1.
  expect(linesOf(terrain(island), { interval: 1 })).toEqual([1, 0, 1, 0])
})

// The limit applies to `kMax`, not to the count of levels: 0 to 4000 by 1 passes with 4001 levels,
// one metre more is refused. No interval at all is no error and gives no message.
test.each<[Partial<ContourParams>, told: string, lines: number]>([
  [{ interval: undefined }, '', 0],
  [{ interval: 0 }, '等高距必须大于 0', 0],
  [{ interval: 10, base: 600, top: 600 }, '终止高程必须大于起始高程', 0],
  [{ interval: 1, base: 0, top: 4001 }, '等高距过小，将生成 4001 条等高线，已中止', 0],
  [{ interval: 1, base: 0, top: 4000 }, '', 4001],
])('lines that can not be drawn are refused: %j', async (typed, message, lines) => {
  let told = ''
  const work = buildWorkGrid(terrain(mountain), 1024)
  const params = { smooth: 0, indexEvery: 5, ...typed }
  const contours = await computeContoursAsync(work, params, (words) => {
    told = words
  })
  expect([told, contours?.levels.length ?? 0]).toEqual([message, lines])
})

test('ground is as smooth as is asked, whatever was asked before', () => {
  const work = buildWorkGrid(terrain(mountain), 1024)
  // Asking for 1 again after 3 catches a memory that ignores the number of passes. With 0 passes
  // the heights are untouched, so the summit equals the grid's maximum.
  const summits = [1, 3, 1, 0].map((passes) => Math.max(...smoothGrid(work, passes).data!))
  expect(summits[1]).toBeLessThan(summits[0])
  expect(summits.slice(2)).toEqual([summits[0], work.max])
})
