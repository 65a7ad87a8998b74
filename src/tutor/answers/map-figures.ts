import { fmt, inMetres, toldDifference } from '../../core/basics/numbers'
import type { Box, WorkGrid } from '../../core/state/records'
import { S } from '../../core/state/state'
import { cellHeight, cellWidth, ifAssumed } from '../../terrain/grid/ground-size'
import { showsSlopes, slopesOf } from '../../terrain/ground/slopes'
import { cellHeights, heightsOf, wholeGrid } from '../region/heights'
import { isTooWide, percent, regionKind } from '../region/landform'
import { intervalText, steepText } from '../region/region-brief'
import { groundShown, regionStats } from '../region/region-stats'
import { facts, heightRange } from './facts'
import { extremesOf, partOf, whereIs } from './map-places'

/** What the open map says to a question, in a sentence; empty where it doesn't tell. */
export type Figure = (question: string) => string

const told =
  (tell: (grid: WorkGrid, question: string) => string | false | null | undefined): Figure =>
  (question) => {
    const grid = S.work
    return (
      (grid?.data && extremesOf(grid, wholeGrid(grid)).highest >= 0 && tell(grid, question)) || ''
    )
  }

/** The same of slopes, which wide cells don't show. */
const sloping = (tell: (grid: WorkGrid, question: string) => string | false | null) =>
  told((grid, question) => showsSlopes(grid) && tell(grid, question))

export const interval = told(() => S.contours && `等高距是 ${intervalText(S.contours.interval)}`)

export const highest = told((grid) => {
  const at = extremesOf(grid, wholeGrid(grid)).highest
  return `最高点在${whereIs(grid, at)}，海拔 ${inMetres(heightRange(grid)[1])}`
})

export const lowest = told((grid) => {
  const at = extremesOf(grid, wholeGrid(grid)).lowest
  return `最低点在${whereIs(grid, at)}，海拔 ${inMetres(heightRange(grid)[0])}`
})

export const relief = told((grid) => {
  const [low, high] = heightRange(grid)
  return `海拔 ${fmt(low, 0)}~${inMetres(high)}，相对高差 ${inMetres(toldDifference(high, low))}`
})

export const mean = told((grid) => {
  const { mean } = heightsOf(grid, wholeGrid(grid))
  return `平均海拔 ${inMetres(mean)}`
})

/** School books let the air cool by 0.6 °C every 100 m. */
export const cooling = told((grid) => {
  const [low, high] = heightRange(grid)
  const metres = toldDifference(high, low)
  return `相对高差 ${inMetres(metres)}，最高处比最低处约冷 ${fmt((metres * 0.6) / 100)}℃`
})

export const steepest = sloping((grid) => {
  const { at, max } = slopesOf(groundShown())
  return (
    at >= 0 && `最陡的地方在${whereIs(grid, at)}，坡度约 ${steepText(max)}${ifAssumed(grid.dem)}`
  )
})

/** The ninth of the map with the gentlest slopes. */
function gentlest(grid: WorkGrid): string {
  const { x1, y1 } = wholeGrid(grid)
  const thirds = (last: number) =>
    [0, 1, 2].map((n) => [Math.ceil((n * last) / 3), Math.floor(((n + 1) * last) / 3)])
  const parts = thirds(y1).flatMap(([y0, y1]) =>
    thirds(x1).map(([x0, x1]) => ({
      mean: slopesOf(groundShown(), { x0, y0, x1, y1 }).mean,
      at: Math.round((y0 + y1) / 2) * grid.cols + Math.round((x0 + x1) / 2),
    })),
  )
  const [least] = parts.filter(({ mean }) => mean >= 0).sort((a, b) => a.mean - b.mean)
  return partOf(grid, least.at)
}

export const flatness = sloping((grid) => {
  const { mean, shares } = slopesOf(groundShown())
  const [flat, , , sheer] = shares.map(percent)
  const most =
    shares[0] > 0.6 ? '大部分平坦' : shares[0] > 0.3 ? '有平地，也有坡地' : '大部分是坡地'
  return `${most}：平均坡度 ${fmt(mean)}°，坡度小于 5° 的地面占 ${flat}，25° 以上的占 ${sheer}${ifAssumed(grid.dem)}；${gentlest(grid)}最平缓`
})

export const landform = told((grid) => {
  const s = regionStats(wholeGrid(grid))
  return s && !isTooWide(s) && `整幅图是${regionKind(s)!.kind}`
})

export const peaks = told((grid) => {
  const s = regionStats(wholeGrid(grid))
  return s && `比四周高出一截的局部高点有 ${s.peaks} 个`
})

/** Where the ground lies higher on the whole, by the mean heights of the outer thirds. */
export const trend = told((grid) => {
  const { x1, y1 } = wholeGrid(grid)
  const [low, high] = heightRange(grid)
  const mean = (part: Partial<Box>) => cellHeights(grid, { x0: 0, y0: 0, x1, y1, ...part }).mean
  const [west, east] = [mean({ x1: Math.floor(x1 / 3) }), mean({ x0: Math.ceil((2 * x1) / 3) })]
  const [north, south] = [mean({ y1: Math.floor(y1 / 3) }), mean({ y0: Math.ceil((2 * y1) / 3) })]
  const compare = (one: string, a: number, other: string, b: number) => {
    if (Math.abs(a - b) < 0.05 * (high - low)) return `${one}${other}相差不大`
    return a > b ? `${one}高${other}低` : `${other}高${one}低`
  }
  const means = Object.entries({ 东部: east, 西部: west, 南部: south, 北部: north })
    .filter(([, height]) => !Number.isNaN(height))
    .map(([part, height]) => `${part} ${inMetres(height)}`)
  return `${compare('西', west, '东', east)}，${compare('北', north, '南', south)}（平均海拔：${means.join('，')}）`
})

/** How steeply the ground falls from the highest place to each side, over an eighth of the map. */
export const sides = sloping((grid) => {
  const { cols, rows, data } = grid
  const top = extremesOf(grid, wholeGrid(grid)).highest
  const [x, y] = [top % cols, Math.floor(top / cols)]
  const far = Math.ceil(Math.min(cols, rows) / 8)
  const ways: [string, number, number, number][] = [
    ['东', far, 0, cellWidth(grid, y)],
    ['西', -far, 0, cellWidth(grid, y)],
    ['南', 0, far, cellHeight(grid)],
    ['北', 0, -far, cellHeight(grid)],
  ]
  const falls = ways.flatMap(([side, dx, dy, metres]) => {
    const isInside = x + dx >= 0 && x + dx < cols && y + dy >= 0 && y + dy < rows
    const fall = isInside ? data![top] - data![top + dy * cols + dx] : Number.NaN
    const degrees = (Math.atan(fall / (far * metres)) * 180) / Math.PI
    return Number.isNaN(degrees) ? [] : [{ side, degrees }]
  })
  falls.sort((a, b) => b.degrees - a.degrees)
  const list = falls.map(({ side, degrees }) => `${side}坡 ${steepText(degrees)}`)
  return falls.length > 1 && `从最高点往下，平均坡度是${list.join('，')}${ifAssumed(grid.dem)}`
})

/** How much of the ground lies between two heights, and where most of it is. */
function between(grid: WorkGrid, low: number, high: number): string {
  const parts = new Map<string, number>()
  let [all, found] = [0, 0]
  for (let at = 0; at < grid.data!.length; at++) {
    const height = grid.data![at]
    if (Number.isNaN(height)) continue
    const width = cellWidth(grid, Math.floor(at / grid.cols))
    all += width
    if (height < low || height >= high) continue
    found += width
    const part = partOf(grid, at)
    parts.set(part, (parts.get(part) ?? 0) + width)
  }
  if (!found) return '在本图上没有'
  const [most] = [...parts].sort(([, a], [, b]) => b - a)
  const share = found / all
  return `${share < 0.01 ? '不到本图的 1%' : `约占本图的 ${percent(share)}`}，${most[0]}最多`
}

const numbersIn = (question: string) =>
  (question.replaceAll(',', '').match(/\d+(\.\d+)?/g) ?? []).map(Number).sort((a, b) => a - b)

/** The ground above, below or between the heights that the question names. */
export const levels = told((grid, question) => {
  const [one, other] = numbersIn(question)
  if (other !== undefined) return `海拔 ${one}~${other} m 的地面${between(grid, one, other)}`
  return /以下|低于|不到|小于|不足/.test(question)
    ? `海拔 ${one} m 以下的地面${between(grid, Number.NEGATIVE_INFINITY, one)}`
    : `海拔 ${one} m 以上的地面${between(grid, one, Number.POSITIVE_INFINITY)}`
})

/** What a rise of the water covers that begins at the lowest place. */
export const flood = told((grid, question) => {
  const [rise] = numbersIn(question)
  const [low] = heightRange(grid)
  return (
    rise !== undefined &&
    `水面从最低处（${inMetres(low)}）上涨 ${rise} m，海拔低于 ${inMetres(low + rise)} 的地面会被淹，${between(grid, Number.NEGATIVE_INFINITY, low + rise)}`
  )
})

const fact = (name: string): Figure => told(() => Object.fromEntries(facts(null))[name])
export const size = fact('范围')
export const lines = fact('等高距')
export const edges = fact('四至')
