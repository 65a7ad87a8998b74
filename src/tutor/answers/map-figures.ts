import { fmt, inMetres, toldDifference } from '../../core/basics/numbers'
import type { Box, WorkGrid } from '../../core/state/records'
import { S } from '../../core/state/state'
import { scaleText, shownBar } from '../../mapview/screen/scale-bar'
import { placeText } from '../../mapview/tools/point-query'
import { stageSize } from '../../mapview/view/view'
import { cellWidth } from '../../terrain/grid/ground-size'
import { hasSeaFloor } from '../../terrain/ground/sea-floor'
import { cellHeights, heightsOf, wholeGrid } from '../region/heights'
import { isTooWide, percent, regionKind } from '../region/landform'
import { intervalText } from '../region/region-brief'
import { regionStats } from '../region/region-stats'
import { facts, heightRange } from './facts'
import { extremesOf, partOf, whereIs } from './map-places'

/** What the open map says to a question, in a sentence; empty where it doesn't tell. */
export type Figure = (question: string) => string

export const told =
  (tell: (grid: WorkGrid, question: string) => string | false | null | undefined): Figure =>
  (question) => {
    const grid = S.work
    return (
      (grid?.data && extremesOf(grid, wholeGrid(grid)).highest >= 0 && tell(grid, question)) || ''
    )
  }

export const interval = told(() => S.contours && `等高距是 ${intervalText(S.contours.interval)}`)

export const highest = told((grid) => {
  const at = extremesOf(grid, wholeGrid(grid)).highest
  return `最高点在${whereIs(grid, at)}，海拔 ${inMetres(heightRange(grid)[1])}`
})

/** Nothing flows to the lowest place, and nobody builds there, where that is the bottom of the sea. */
export const lowest = told((grid) => {
  if (hasSeaFloor(grid.dem)) return undefined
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
  const isAtSea = hasSeaFloor(grid.dem)
  const metres = toldDifference(high, isAtSea ? 0 : low)
  const colder = `约冷 ${fmt((metres * 0.6) / 100)}℃`
  return isAtSea
    ? `最高处海拔 ${inMetres(metres)}，比海边${colder}`
    : `相对高差 ${inMetres(metres)}，最高处比最低处${colder}`
})

export const landform = told((grid) => {
  const s = regionStats(wholeGrid(grid))
  return s && !isTooWide(s) && `整幅图是${regionKind(s)!.kind}`
})

export const peaks = told((grid) => {
  const s = regionStats(wholeGrid(grid))
  if (!s?.hasSlopes) return undefined
  return s.peaks ? `比四周高出一截的局部高点有 ${s.peaks} 个` : '没有高出四周的山峰'
})

/** Where a piece of ground lies higher on the whole, by the mean heights of its parts. */
export function trendOf(grid: WorkGrid, win: Box): string {
  const { x0, y0, x1, y1 } = win
  const mean = (part: Partial<Box>) => cellHeights(grid, { ...win, ...part }).mean
  const [across, down] = [(x1 - x0) / 3, (y1 - y0) / 3]
  const west = mean({ x1: Math.floor(x0 + across) })
  const east = mean({ x0: Math.ceil(x1 - across) })
  const north = mean({ y1: Math.floor(y0 + down) })
  const south = mean({ y0: Math.ceil(y1 - down) })
  const { ctr = 0, edge = 0, relief = 0 } = regionStats(win) ?? {}
  const compare = (one: string, a: number, other: string, b: number) => {
    if (!(Math.abs(a - b) >= Math.max(1, 0.05 * relief))) return `${one}${other}相差不大`
    return a > b ? `${one}高${other}低` : `${other}高${one}低`
  }
  const means = Object.entries({ 东部: east, 西部: west, 南部: south, 北部: north })
    .filter(([, height]) => !Number.isNaN(height))
    .map(([part, height]) => `${part} ${inMetres(height)}`)
  const ways = [
    compare('东', east, '西', west),
    compare('南', south, '北', north),
    compare('中间', ctr, '四周', edge),
  ]
  return `${ways.join('，')}（平均海拔：${means.join('，')}）`
}

export const trend = told((grid) => trendOf(grid, wholeGrid(grid)))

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
  if (share > 0.99) return '几乎是整幅图'
  return `${share < 0.01 ? '不到本图的 1%' : `约占本图的 ${percent(share)}`}，${most[0]}最多`
}

const numbersIn = (question: string) =>
  (question.replaceAll(',', '').match(/\d+(\.\d+)?/g) ?? []).map(Number).sort((a, b) => a - b)

/** The ground above, below or between the heights that the question names. */
export const levels = told((grid, question) => {
  const [one, other] = numbersIn(question)
  if (other !== undefined)
    return `海拔 ${fmt(one, 0)}~${inMetres(other)} 的地面${between(grid, one, other)}`
  return /以下|低于|不到|小于|不足/.test(question)
    ? `海拔 ${inMetres(one)} 以下的地面${between(grid, Number.NEGATIVE_INFINITY, one)}`
    : `海拔 ${inMetres(one)} 以上的地面${between(grid, one, Number.POSITIVE_INFINITY)}`
})

/** What a rise of the water covers: of the sea, to a height, or by some metres from the lowest place. */
export const flood = told((grid, question) => {
  const [metres] = numbersIn(question)
  if (metres === undefined) return undefined
  const isLevel = /海|到\d/.test(question)
  const [low] = heightRange(grid)
  const level = isLevel ? metres : low + metres
  const rise = isLevel ? `升到海拔 ${metres} m` : `从最低处（${inMetres(low)}）上涨 ${metres} m`
  return `水面${rise}，会淹没海拔低于 ${inMetres(level)} 的地面：${between(grid, Number.NEGATIVE_INFINITY, level)}`
})

/** On the screen a map has the scale that it was zoomed to. */
export const scale = told(() => {
  const bar = !S.view3d && shownBar()
  return bar && `右下角的线段现在代表实地 ${scaleText(bar.metres, 0, stageSize()[1])}`
})

/** What the map shows, and where on Earth. */
export const place = told((grid) => {
  const { 图名, 范围 } = Object.fromEntries(facts(null))
  const middle = grid.geo
    ? `，中心是 ${placeText(grid, grid.cols / 2, grid.rows / 2).join('，')}`
    : ''
  return `「${图名}」，实地 ${范围}${middle}`
})

const fact = (name: string): Figure => told(() => Object.fromEntries(facts(null))[name])
export const size = fact('范围')
export const cells = told((grid) => `每格 ${inMetres(grid.cellSize)}`)
export const queried = told(() => {
  const height = Object.fromEntries(facts(null)).上次查询点高程
  return height && `上次查询的点，海拔 ${height}`
})
export const lines = fact('等高距')

/** Where the map begins and ends, on the globe. */
export const edges = told((grid) => {
  const [west, north] = placeText(grid, 0, 0)
  const [east, south] = placeText(grid, grid.cols, grid.rows)
  return grid.geo && `从 ${west} 到 ${east}，从 ${south} 到 ${north}`
})
