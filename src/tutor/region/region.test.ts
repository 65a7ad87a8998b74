/*
 * Holds the figures and landform names that regionText tells against made-up terrain whose answer
 * follows from its formula. Each test builds a height grid, loads it as the current terrain,
 * frames a part through S.boxSel where it needs one, and then reads the result. Terrain, contours
 * and frame are shared state in S, so the order counts: load first, then frame or interval, then
 * regionText. Several tests gather their results in a list and compare it once, so that a failure
 * shows every wrong row.
 */
import { beforeAll, expect, test } from 'vitest'
import { load } from '../../../test/ridge'
import { openWorkbench } from '../../../test/workbench'
import { $ } from '../../core/markup/element'
import { DEM, M_PER_DEG } from '../../core/state/dem'
import { S } from '../../core/state/state'
import { genTerrain } from '../../terrain/files/sample-terrain'
import { quizGen } from '../classroom/quiz-questions'
import { tolStatsShow } from '../classroom/stats'
import { regionText } from './region-brief'

beforeAll(openWorkbench)

/**
 * Odd, so that cell 60 lies at place 0 exactly; and 120 steps across make takeSamples use step 1,
 * so every cell of the whole ground is a sample.
 */
const SIDE = 121

/** Ground of 6 km by 6 km, or wider; `height` gets places from -1 to 1, and tells metres. */
function ground(height: (x: number, y: number) => number, cellSize = 50): DEM {
  // Goes row by row: cell 0 is at -1, cell 60 at 2 * 60 / 120 - 1 = 0 and cell 120 at 1. y grows
  // with the row number.
  const data = Float32Array.from({ length: SIDE * SIDE }, (_, n) => {
    const place = (cells: number) => (2 * cells) / (SIDE - 1) - 1
    return height(place(n % SIDE), place(Math.floor(n / SIDE)))
  })
  return new DEM(SIDE, SIDE, data, { cellSize, name: '测试' })
}

const hill = (x: number, y: number) => 60 + 300 * Math.exp(-6 * (x * x + y * y))

/** Hills around the sea, which goes on beyond the map. */
const bay = (floor: number) => (x: number, y: number) =>
  Math.hypot(x, y) < 0.5 || (y > 0 && Math.abs(x) < 0.1) ? floor : 200 + 90 * Math.sin(20 * x)

/**
 * The last number is how many highs stand out. A high on the border has a rise of 0, so bowls and
 * tilts have none. In the plain six highs come near 608 m, but the three near x = ±0.94 lie only
 * about 0.3 m above the border, less than the 2 m that any needs; three remain. In the mountains
 * the sines have 4 by 4 turning points, half of them highs: 8.
 */
const GROUNDS: [
  name: string,
  height: (x: number, y: number) => number,
  kind: string,
  peaks: number,
][] = [
  ['smooth bowl', (x, y) => 100 + 200 * (x * x + y * y), '盆地', 0],
  ['flat-floored basin', (x, y) => (Math.hypot(x, y) < 0.5 ? 400 : 700), '盆地', 0],
  ['bay', bay(-20), '丘陵', 0],
  ['bay without its floor', bay(0), '丘陵', 0],
  ['bay with a deep floor', bay(-900), '海和陆地', 0],
  ['valley', (x, y) => 100 + 150 * Math.abs(x) + 10 * y, '丘陵', 0],
  ['plain at 600 m', (x, y) => 600 + 8 * Math.sin(5 * x) * Math.cos(4 * y), '平原', 3],
  ['high plain', (x) => 3000 + 90 * x, '高原', 0],
  ['smooth hill', hill, '丘陵', 1],
  ['hill on an island', (x, y) => (Math.hypot(x, y) < 0.8 ? hill(x, y) : Number.NaN), '丘陵', 1],
  // Falls by 100 m from end to end, as the great plains do.
  ['gentle tilt', (x) => 650 + 50 * x, '平原', 0],
  ['lake', (x) => 3200 + 0.2 * x, '水面或很平的地面', 0],
  ['mountains', (x, y) => 2500 + 900 * Math.sin(6 * x) * Math.sin(6 * y), '山地（中山）', 8],
  ['high mountains', (x, y) => 4000 + 900 * Math.sin(6 * x) * Math.sin(6 * y), '山地（高山）', 8],
]

test('landforms are those of school books', async () => {
  const found: unknown[] = []
  for (const [name, height] of GROUNDS) {
    await load(ground(height))
    const { s, k } = regionText()!
    found.push([name, k.kind, s.peaks])
  }
  expect(found).toEqual(GROUNDS.map(([name, , kind, peaks]) => [name, kind, peaks]))
})

/** Land that rises and falls around a height by so much, and why it has its name. */
const REASONS: [height: number, swing: number, kind: string, reason: string][] = [
  [250, 150, '丘陵', '最高处不到 500 m'],
  [450, 60, '丘陵', '起伏不到 200 m'],
  [1500, 60, '高原', '起伏不到 200 m，海拔在 800 m 以上'],
  [600, 250, '山地（低山）', '起伏大，最高处不到 1,000 m'],
  [900, 250, '山地（中山）', '起伏大，最高处在 1,000 m 到 3,500 m 之间'],
  [600, 8, '平原', '地面平坦'],
  [900, 8, '高原', '地面平坦，海拔在 800 m 以上'],
]

test('the tutor reads why land has its name', async () => {
  const told: unknown[] = []
  for (const [height, swing] of REASONS) {
    // The product of the sines comes close to 1 and -1, so the relief is about twice the swing:
    // 450 and 60 give a top near 510 m, but a relief of only 120 m.
    await load(ground((x, y) => height + swing * Math.sin(6 * x) * Math.sin(6 * y)))
    const { kind, basis } = regionText()!.k
    told.push([height, swing, kind, basis[1]])
  }
  expect(told).toEqual(REASONS)
})

test('the spacing of lines is read by the slope, and the middle beside its rim', async () => {
  // Place 1 is 3,000 m from the middle, so 3,000 m times the tangent is the rise that gives this
  // very slope.
  const tilt = (degrees: number) => (x: number) =>
    1500 + 3000 * x * Math.tan((degrees * Math.PI) / 180)
  // Density alone can't decide: 20° rises 364 m in a kilometre, 18 lines of 20 m; 1° rises 17 m,
  // 17 lines of 1 m. Columns run along the lines and cross none, so lineDensity halves both to
  // about 9.
  const spacings = [
    [20, 20, '密，坡陡'],
    [20, 100, '坡陡，线疏是因为等高距大'],
    [10, 20, '中等'],
    [1, 10, '疏，坡缓'],
    [1, 1, '坡缓，线密是因为等高距小'],
  ] as const
  const told: unknown[] = []
  for (const [degrees, interval] of spacings) {
    await load(ground(tilt(degrees)))
    S.contours = { ...S.contours!, interval }
    const lines = Object.fromEntries(regionText()!.items).框区等高线
    told.push([degrees, interval, `${lines}`.split('→ ')[1]])
  }
  expect(told).toEqual(spacings)
  // On wide cells mountains seem gentle.
  await load(ground((x) => 1000 + 180 * Math.cos(6 * Math.PI * x), 500))
  expect(Object.fromEntries(regionText()!.items).框区等高线).toContain('→ 中等')
  // The hill upside down, 140 m in the middle and about 440 m at the borders, must swap high for
  // low.
  const forms = [hill, (x: number, y: number) => 500 - hill(x, y)]
  const middles: unknown[] = []
  for (const form of forms) {
    await load(ground(form))
    middles.push(Object.fromEntries(regionText()!.items).框区形态)
  }
  expect(middles).toEqual([
    expect.stringMatching(/^局部高点 1 个、低点 0 个；中间比四周高 \d+ m$/),
    expect.stringMatching(/^局部高点 0 个、低点 1 个；中间比四周低 \d+ m$/),
  ])
})

test('a basin can be so wide that it is as flat as a plain', async () => {
  // From 0.6 outwards the rim climbs at 1,500 m in 96 km, less than 1°, so slopes alone would tell
  // a plain.
  await load(ground((x, y) => 400 + 1500 * Math.max(0, Math.hypot(x, y) - 0.6), 1600))
  expect(regionText()!.k.kind).toBe('盆地')
})

test('wide land has the name of school books, and none where its cells are too wide to tell', async () => {
  // Neighbouring cells are 1 / 60 apart, so 60 * x moves on by one radian a cell: a wave every six
  // cells or so, up to 500 m from trough to crest.
  const rugged = (height: number) => (x: number, y: number) =>
    height + 250 * Math.sin(60 * x) * Math.cos(60 * y)
  const found: unknown[] = []
  for (const [height, cellSize] of [
    [4800, 3000],
    [4800, 9000],
    [40, 9000],
  ]) {
    await load(ground(rugged(height), cellSize))
    const { k, items } = regionText()!
    found.push([k.kind, items.some(([name]) => name === '框区坡度')])
    // Mean slope and line density aren't those of the ground on such cells, so the quiz must not
    // ask for them either.
    expect(quizGen().map(({ q }) => q)).not.toContainEqual(
      expect.stringMatching(/平均坡度|条等高线 \/ km/),
    )
  }
  expect(found).toEqual([
    ['高原', false],
    ['图幅太宽，分不出来', false],
    ['图幅太宽，分不出来', false],
  ])
})

test('a province with highlands and a basin is no plateau', async () => {
  await load(
    ground((x, y) => (x < 0 ? 3600 : 400) + 150 * Math.sin(60 * x) * Math.cos(60 * y), 4000),
  )
  expect(regionText()!.k.kind).toBe('好几种地形')
})

test('a small frame belongs to the land around it', async () => {
  const floor = (x: number) => Math.max(0, Math.abs(x) - 0.1)
  // 90 m deep, with its middle at place (0, 0.5), which is column 60 and row 90; 12 cells away it
  // has all but ended.
  const pit = (x: number, y: number) => 90 * Math.exp(-150 * (x * x + (y - 0.5) ** 2))
  await load(ground((x, y) => 1500 + 900 * floor(x) + 10 * y - pit(x, y)))
  const frames = [
    ['pit in a valley', 60, 90, 12],
    ['floor of a valley', 60, 40, 4],
    ['slope', 100, 60, 8],
  ] as const
  const found = frames.map(([name, x, y, half]) => {
    S.boxSel = { x0: x - half, y0: y - half, x1: x + half, y1: y + half }
    return [name, regionText()!.k.kind]
  })
  expect(found).toEqual(frames.map(([name]) => [name, '山地（中山）']))
  expect(regionText()!.k.basis[0]).toMatch(/^周围最高/)
  // A level floor that lies low is a plain, also between mountains.
  await load(ground((x, y) => 100 + 900 * floor(x) + 10 * y))
  // Columns 56 to 64 lie within the level strip, which reaches from 54 to 66, so the frame holds
  // nothing of the sides.
  S.boxSel = { x0: 56, y0: 36, x1: 64, y1: 44 }
  expect(regionText()!.k.kind).toBe('平原')
})

/** Forms around the middle of the ground; a careless frame has it somewhere else, and turned. */
const FORMS: [form: string, height: (x: number, y: number) => number][] = [
  ['山谷', (x, y) => 400 + 900 * Math.min(0.5, Math.abs(x)) + 60 * y],
  ['山谷', (x, y) => 800 - 400 * Math.exp(-40 * x * x) + 40 * y],
  ['山脊', (x, y) => 900 - 700 * Math.abs(x) - 60 * y],
  ['山脊', (x, y) => 900 - 350 * y - (900 * x * x) / (0.4 + Math.abs(x))],
  ['山顶', (x, y) => 300 + 500 * Math.exp(-6 * (x * x + y * y))],
  // Broad, and not in the middle: the frame cuts most of the lines around it.
  [
    '山顶',
    (x, y) => 900 - 900 * Math.max(0, Math.hypot(x - 0.15, y) - 0.15) - 20 * Math.hypot(x, y),
  ],
  ['洼地', (x, y) => 800 - 400 * Math.exp(-6 * (x * x + y * y))],
  ['鞍部', (x, y) => 700 + 700 * x * x - 900 * y * y],
  // Both tops stand within the frame: the way down between them is not the lowest one.
  [
    '鞍部',
    (x, y) =>
      300 +
      400 * Math.exp(-40 * ((x - 0.2) ** 2 + y * y)) +
      350 * Math.exp(-40 * ((x + 0.2) ** 2 + y * y)),
  ],
  ['陡崖', (x, y) => 300 + (x > 0.05 * Math.sin(6 * y) ? 200 : 0) + 40 * y],
  ['缓坡', (x) => 500 + 500 * x],
  ['平缓地面', (x) => 500 + 50 * x],
  // The foot of mountains: a plain and a steep slope.
  ['好几种地形', (x) => 50 + 900 * Math.max(0, x)],
]

test('a framed landform has its name, however carelessly the frame is drawn', async () => {
  const found: unknown[] = []
  // A turn of 0.6 radians, about 34°, so that no valley or ridge runs along rows or columns.
  const [c, s] = [Math.cos(0.6), Math.sin(0.6)]
  for (const [form, height] of FORMS) {
    // A set keeps one name when all three frames agree; a second name makes the row in `found`
    // longer, and the comparison fails.
    const names = new Set<string>()
    await load(ground((x, y) => height(c * x + s * y, c * y - s * x)))
    for (const [x, y, half] of [
      [60, 60, 32],
      [66, 55, 28],
      [53, 64, 40],
    ]) {
      S.boxSel = { x0: x - half, y0: y - half, x1: x + half, y1: y + half }
      names.add(regionText()!.k.sub.split('（')[0])
    }
    found.push([form, ...names])
  }
  expect(found).toEqual(FORMS.map(([form]) => [form, form]))
})

test('a ridge is no pass in a frame that is a few cells wide', async () => {
  await load(ground((x, y) => 900 - 700 * Math.abs(x) - 60 * y))
  const found = [3, 4, 6].map((half) => {
    S.boxSel = { x0: 60 - half, y0: 60 - half, x1: 60 + half, y1: 60 + half }
    return regionText()!.k.sub.split('（')[0]
  })
  expect(found).toEqual(['山脊', '山脊', '山脊'])
})

test('on a map of the world ground counts by its area, in all figures', async () => {
  // Land of 1,000 m beyond 60° N and 60° S is a third of the map, and 13.4 % of the globe.
  const [cols, rows] = [360, 180]
  // Row 0 has its centre at 89.5° N. Rows 0 to 29 and 150 to 179 pass 60°: 60 of 180, but 1 - sin
  // 60° = 0.134 of the area, hence a mean of 134 m and not 333 m.
  const data = Float32Array.from({ length: cols * rows }, (_, n) =>
    Math.abs(89.5 - Math.floor(n / cols)) > 60 ? 1000 : 0,
  )
  const extent = { xll: -180, yll: -90, xur: 180, yur: 90 }
  await load(new DEM(cols, rows, data, { ...extent, cellSize: M_PER_DEG, inDegrees: true }))
  tolStatsShow()
  const heights = () => Object.fromEntries(regionText()!.items).框区高程
  const whole = heights()
  // Rows 0 to 89, both included, are the northern half, which has the same share of high land; x1
  // lies one past the last column and is clamped.
  S.boxSel = { x0: 0, y0: 0, x1: cols, y1: rows / 2 - 1 }
  expect([$('terrainStat').textContent, $('statsFacts').textContent, whole, heights()]).toEqual([
    expect.stringContaining('平均高程134.0 m'),
    expect.stringContaining('平均海拔134.0 m'),
    expect.stringContaining('平均 134 m'),
    expect.stringContaining('平均 134 m'),
  ])
})

test('the figures are those that the workbench shows, and a framed piece has its own', async () => {
  await load(genTerrain('mountain'))
  const slope = /平均坡度([\d.]+) °/.exec($('terrainStat').textContent!)![1]
  const texts = () => Object.fromEntries(regionText()!.items)
  expect(texts().框区坡度).toContain(`平均 ${slope}°`)
  expect(texts().框区高程).toContain('最高 1,496 m')
  // Corners in reverse order and between cells: regionWindow sorts and rounds them to columns 20
  // to 90 and rows 30 to 100.
  S.boxSel = { x0: 90.4, y0: 100, x1: 20, y1: 30 }
  expect(texts().框选范围).toMatch(/学生框出的区域/)
  expect(texts().框区判读).toContain(`；局部部位：${regionText()!.k.sub}（依据：`)
  // Columns 20 and 21 differ by 1, and regionWindow needs at least 2, so there is nothing to
  // describe.
  S.boxSel = { x0: 20, y0: 30, x1: 21, y1: 100 }
  expect(regionText()).toBeNull()
})
