/*
 * Says in a sentence how steep the open map is: where it is steepest, how flat it is on the whole,
 * and how the ground falls away from its highest cell. The exported figures go through `sloping`,
 * which puts the test of `showsSlopes` behind the checks of `told`, so a grid that fails either
 * gives an empty string. Two of them read slopes from `slopesOf(groundShown())`, while the last
 * one works from the heights in `grid.data`.
 */
import { fmt } from '../../core/basics/numbers'
import type { WorkGrid } from '../../core/state/records'
import { cellHeight, cellWidth, ifAssumed } from '../../terrain/grid/ground-size'
import { showsSlopes, slopesOf } from '../../terrain/ground/slopes'
import { wholeGrid } from '../region/heights'
import { percent, regionKind } from '../region/landform'
import { steepText } from '../region/region-brief'
import { groundShown, regionStats } from '../region/region-stats'
import { told } from './map-figures'
import { extremesOf, partOf, whereIs } from './map-places'

/** What the open map says of slopes, which wide cells don't show. */
const sloping = (tell: (grid: WorkGrid, question: string) => string | false | null) =>
  told((grid, question) => showsSlopes(grid) && tell(grid, question))

export const steepest = sloping((grid) => {
  const { at, max } = slopesOf(groundShown())
  const cliff = max < 45 ? '，看不出陡崖' : ''
  const degrees = `${steepText(max)}${ifAssumed(grid.dem)}`
  // A negative `at` makes this false, which `told` turns into an empty answer.
  return at >= 0 && `最陡的地方在${whereIs(grid, at)}，坡度约 ${degrees}${cliff}`
})

/** The ninth of the map with the gentlest slopes; the sea is none. */
function gentlest(grid: WorkGrid, hasSea?: boolean): string {
  const { x1, y1 } = wholeGrid(grid)
  // Takes the last index, not a count: 10 gives 0–3, 4–6 and 7–10. Where it divides by three,
  // neighbours share a border row or column.
  const thirds = (last: number) =>
    [0, 1, 2].map((n) => [Math.ceil((n * last) / 3), Math.floor(((n + 1) * last) / 3)])
  const parts = thirds(y1).flatMap(([y0, y1]) =>
    thirds(x1).map(([x0, x1]) => ({
      isSea: hasSea && regionStats({ x0, y0, x1, y1 })?.hasSea,
      mean: slopesOf(groundShown(), { x0, y0, x1, y1 }).mean,
      at: Math.round((y0 + y1) / 2) * grid.cols + Math.round((x0 + x1) / 2),
    })),
  )
  // The test `mean >= 0` also drops NaN, which would upset the sort.
  const [least] = parts
    .filter(({ mean, isSea }) => mean >= 0 && !isSea)
    .sort((a, b) => a.mean - b.mean)
  return least ? `；${partOf(grid, least.at)}最平缓` : ''
}

export const flatness = sloping((grid) => {
  const { mean, shares } = slopesOf(groundShown())
  const [flat, , , sheer] = shares.map(percent)
  const all = regionStats(wholeGrid(grid))
  const isHilly = /丘陵|山地/.test(regionKind(all)?.kind ?? '')
  const mixed = shares[0] > 0.3 ? '有平地，也有坡地' : '大部分是坡地'
  // With 70% flat ground, a hilly kind still gets the mixed wording.
  const most = shares[0] > 0.6 && !isHilly ? '大部分平坦' : mixed
  return `${most}：平均坡度 ${fmt(mean)}°，坡度小于 5° 的地面占 ${flat}，25° 以上的占 ${sheer}${ifAssumed(grid.dem)}${gentlest(grid, all?.hasSea)}`
})

/** How steeply the ground falls from the highest place to each side, over an eighth of the map. */
export const sides = sloping((grid) => {
  const { cols, rows, data } = grid
  const top = extremesOf(grid, wholeGrid(grid)).highest
  const [x, y] = [top % cols, Math.floor(top / cols)]
  // Rounding up keeps this at one cell or more, so the division below never meets zero.
  const far = Math.ceil(Math.min(cols, rows) / 8)
  const ways: [string, number, number, number][] = [
    ['东', far, 0, cellWidth(grid, y)],
    ['西', -far, 0, cellWidth(grid, y)],
    ['南', 0, far, cellHeight(grid)],
    ['北', 0, -far, cellHeight(grid)],
  ]
  const falls = ways.flatMap(([side, dx, dy, metres]) => {
    const isInside = x + dx >= 0 && x + dx < cols && y + dy >= 0 && y + dy < rows
    // NaN marks a side beyond the edge, and unknown heights give it too; both drop out below.
    const fall = isInside ? data![top] - data![top + dy * cols + dx] : Number.NaN
    // A fall of 50 m over 10 cells of 10 m gives atan(0.5), about 26.6°.
    const degrees = (Math.atan(fall / (far * metres)) * 180) / Math.PI
    return Number.isNaN(degrees) ? [] : [{ side, degrees }]
  })
  falls.sort((a, b) => b.degrees - a.degrees)
  if (falls.length < 2 || falls[0].degrees < 1) return '地面平坦，各侧都不陡'
  const list = falls.map(({ side, degrees }) => `${side}坡 ${steepText(degrees)}`)
  return `从最高点往下，平均坡度是${list.join('，')}${ifAssumed(grid.dem)}`
})
