import { clamp, fmt, inMetres } from '../../core/basics/numbers'
import { $ } from '../../core/markup/element'
import type { Cell, WorkGrid } from '../../core/state/records'
import { S } from '../../core/state/state'
import { demToScreen, screenToDem, stageSize } from '../../mapview/view/view'
import { SLOPE_CLASSES } from '../../terrain/ground/slopes'
import { wholeGrid } from '../region/heights'
import { isHigh, isRugged, lineSpacing, regionKind, seemsGentle } from '../region/landform'
import { intervalText } from '../region/region-brief'
import { type RegionStats, regionStats } from '../region/region-stats'

export interface Question {
  q: string
  opts: string[]
  /** Index of the right option. */
  ans: number
  exp: string
  /** The place on the map that is asked about. */
  at?: Cell
}

const shuffle = <T>(items: T[]): T[] =>
  items
    .map((item) => ({ item, at: Math.random() }))
    .sort((a, b) => a.at - b.at)
    .map(({ item }) => item)

/** Pixels that a place keeps from the edge of the map. */
const MARGIN = 40

/** What has to be seen of the mark, from its place: the middle and the edge of the ring, the top of "？". */
const MARK = [
  [0, 0],
  [-16, 0],
  [0, 16],
  [0, -16],
  [42, -30],
]

/** Whether nothing hides the mark of a place, the window of the quiz apart. */
function isBare({ x, y }: Cell): boolean {
  const surface = $('cv2d')
  const { left, top } = surface.getBoundingClientRect()
  const [sx, sy] = demToScreen(x, y)
  return MARK.every(([across, down]) => {
    const over = document.elementsFromPoint(left + sx + across, top + sy + down)
    return over.find((element) => !element.closest('.dialog-mask')) === surface
  })
}

/** A cell with a height somewhere in the part of the map that is seen. */
function cellInView({ cols, rows, data }: WorkGrid): (Cell & { e: number }) | undefined {
  const [W, H] = stageSize()
  const [left, top] = screenToDem(MARGIN, MARGIN)
  const [right, bottom] = screenToDem(W - MARGIN, H - MARGIN)
  const between = (from: number, to: number, count: number) => {
    const [low, high] = [clamp(from, 0, count - 1), clamp(to, 0, count - 1)]
    return Math.round(low + Math.random() * (high - low))
  }
  for (let tries = 0; tries < 60; tries++) {
    const cell = { x: between(left, right, cols), y: between(top, bottom, rows) }
    const e = data![cell.y * cols + cell.x]
    if (e >= -500 && e <= 9000 && isBare(cell)) return { ...cell, e }
  }
  return undefined
}

/** The wrong heights lie apart by more than a reader of the contours can be off. */
function askHeight(grid: WorkGrid, interval: number): Question[] {
  const cell = cellInView(grid)
  if (!cell) return []
  const right = Math.round(cell.e)
  const gap = Math.ceil((interval ? Math.max(80, 6 * interval) : 200) / 6)
  const wrong = shuffle([-3, -2, -1, 1, 2, 3]).slice(0, 3)
  const heights = [right, ...wrong.map((steps) => right + steps * gap)].sort((a, b) => a - b)
  return [
    {
      q: '图上「？」标出的这一点，高程最接近多少？',
      opts: heights.map(inMetres),
      ans: heights.indexOf(right),
      exp: `该点 DEM 高程值为 ${inMetres(right)}。读高程时先看等高线注记，再按等高距内插。`,
      at: { x: cell.x, y: cell.y },
    },
  ]
}

const SLOPES = ['< 5°（平缓）', '5° ~ 15°（缓坡）', '15° ~ 25°（陡坡）', '> 25°（很陡）']

function askSlope(s: RegionStats): Question[] {
  if (seemsGentle(s)) return []
  // The class goes by the figure that is shown. On the border of two of them both would be right.
  const shown = Math.round(s.meanSlope * 10) / 10
  if (SLOPE_CLASSES.some((begin) => begin === shown)) return []
  const ans = SLOPE_CLASSES.filter((begin) => shown > begin).length
  return [
    {
      q: `整幅图的平均坡度约 ${fmt(shown)}°，这属于哪一类？`,
      opts: SLOPES,
      ans,
      exp: `平均坡度 ${fmt(shown)}°：${SLOPES[ans]}。坡度看等高线疏密——密则陡，疏则缓。`,
    },
  ]
}

const LANDFORMS = ['平原', '丘陵', '山地', '高原', '盆地']

/** Landforms of which school books would accept either, and where that is so. */
const MATTERS_OF_TASTE: [one: string, other: string, where: (s: RegionStats) => boolean][] = [
  ['山地', '丘陵', ({ land }) => isHigh(land) !== isRugged(land)],
  ['平原', '丘陵', ({ meanSlope }) => meanSlope < 2],
  ['高原', '平原', ({ mean }) => mean >= 500 && mean <= 1000],
  ['高原', '丘陵', ({ mean }) => mean >= 500 && mean <= 1000],
  ['高原', '山地', ({ mean }) => mean > 1000],
]

function askLandform(s: RegionStats): Question[] {
  const verdict = regionKind(s)
  const right = LANDFORMS.find((name) => verdict?.kind.startsWith(name))
  if (!verdict || !right) return []
  const alike = MATTERS_OF_TASTE.filter((pair) => pair.includes(right) && pair[2](s)).flat()
  const wrong = LANDFORMS.filter((name) => name !== right && !alike.includes(name))
  if (wrong.length < 3) return []
  const opts = shuffle([right, ...shuffle(wrong).slice(0, 3)])
  const [figures, reason] = verdict.basis
  return [
    {
      q: `根据整幅图的地形特征（${figures}），这最可能是哪种地貌？`,
      opts,
      ans: opts.indexOf(right),
      exp: `${verdict.kind}。依据：${reason}。`,
    },
  ]
}

/** On maps with many lines only some of them bear their heights. */
function askInterval(interval: number): Question {
  const [one, five] = [interval, 5 * interval].map(intervalText)
  const way = '找相邻两条有注记的等高线，数它们之间隔几格，高差 ÷ 格数就是等高距'
  return {
    q: '本图的等高距（相邻两条等高线之间的高差）是多少？',
    opts: [0.5, 1, 2, 5].map((times) => intervalText(times * interval)),
    ans: 1,
    exp: `等高距 = ${one}。${way}：如相差 ${five}、隔 5 格，就是 ${one}。`,
  }
}

const SPACINGS = ['疏 → 坡缓', '密 → 坡陡', '一样密 → 平地', '没有规律']

/** Only asked where the number of lines doesn't mislead, and slopes are either gentle or steep. */
function askSpacing(s: RegionStats): Question[] {
  const ans = ['sparse', 'dense'].indexOf(lineSpacing(s))
  if (ans < 0) return []
  const lines = fmt(s.dens)
  // Where a line comes after tens of kilometres the figure says nothing.
  if (!Number(lines)) return []
  return [
    {
      q: `本图平均 ${lines} 条等高线 / km，这说明地势怎样？`,
      opts: SPACINGS,
      ans,
      exp: `每公里 ${lines} 条等高线，${SPACINGS[ans]}。等高线越密，单位距离内高差越大 → 坡越陡。`,
    },
  ]
}

/** Questions whose answers can be read from the map on the screen. */
export function quizGen(): Question[] {
  const { work, contours } = S
  if (!work?.data) return []
  const interval = contours?.interval ?? 0
  // Slopes, the spacing of lines and landforms go by lengths: nobody knows them without a scale.
  const s = work.dem.isUnscaled ? null : regionStats(wholeGrid(work))
  return [
    ...askHeight(work, interval),
    ...(s?.hasSlopes ? askSlope(s) : []),
    ...(s ? askLandform(s) : []),
    ...(interval ? [askInterval(interval)] : []),
    ...(s?.hasSlopes && interval ? askSpacing(s) : []),
  ]
}
