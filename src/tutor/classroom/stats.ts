/*
 * Fills a floating window with the key figures of the current terrain: heights, mean slope, shares
 * of slope classes and the landform with its grounds. The command writes the figures first and
 * then opens the window. After that, announcements about layers, terrain and pages lead to a check
 * that closes the window, rewrites it or leaves it alone. The check compares the ground now shown
 * with the one remembered at the last writing, so every writing has to go through the function
 * that remembers it.
 */
import { fmt, toldDifference } from '../../core/basics/numbers'
import { on } from '../../core/joints/announce'
import { $, h, setText } from '../../core/markup/element'
import { type Facts, renderFacts } from '../../core/markup/facts'
import type { Grid, WorkGrid } from '../../core/state/records'
import { S } from '../../core/state/state'
import { toast } from '../../core/windows/messages'
import { type FloatingWindow, floatingWindow } from '../../core/windows/windows'
import { ifAssumed } from '../../terrain/grid/ground-size'
import { showsSlopes, slopesOf } from '../../terrain/ground/slopes'
import { heightRange } from '../answers/facts'
import { wholeGrid } from '../region/heights'
import { percent, regionKind } from '../region/landform'
import { groundShown, regionStats } from '../region/region-stats'

let panel: FloatingWindow | undefined

/** The figures of the whole map: those that the workbench shows beside it. */
function figures(grid: WorkGrid, slopes: Facts): Facts {
  const [low, high] = heightRange(grid)
  return [
    ['最高海拔', `${fmt(high)} m`],
    ['最低海拔', `${fmt(low)} m`],
    ['平均海拔', `${fmt(grid.dem.mean)} m`],
    ['相对高差', `${fmt(toldDifference(high, low, 1))} m`],
    ...slopes,
  ]
}

/** The ground that the figures in the window are of. */
let told: Grid | undefined

/**
 * Slopes are measured on the ground that is shown, but heights and landform come from the work
 * grid. Where slopes can't be told, the row, the bar and the shares all go.
 */
function write(grid: WorkGrid) {
  told = groundShown()
  const { mean, shares } = slopesOf(told)
  const hasSlopes = showsSlopes(told)
  const assumed = ifAssumed(grid.dem)
  const slope: Facts = [['平均坡度', `${fmt(mean || 0)}°${assumed}`]]
  renderFacts('statsFacts', figures(grid, hasSlopes ? slope : []))
  for (const id of ['statsBar', 'statsShares']) $(id).hidden = !hasSlopes
  const [flat, gentle, steep, sheer] = shares
  // Four slope classes become three parts: shares of 0.4, 0.3, 0.2 and 0.1 give widths of 40.0%,
  // 50.0% and 10.0%.
  const parts: [name: string, share: number][] = [
    ['平缓 <5°', flat],
    ['缓~陡 5~25°', gentle + steep],
    ['很陡 >25°', sheer],
  ]
  // Widths go by position, so the bar needs a child for each part, in the same order.
  const bars = $('statsBar').children
  for (const [at, [, share]] of parts.entries()) {
    ;(bars[at] as HTMLElement).style.width = `${(share * 100).toFixed(1)}%`
  }
  $('statsShares').replaceChildren(
    ...parts.map(([name, share]) => h('li', {}, `${name}　${percent(share)}${assumed}`)),
  )
  const landform = regionKind(regionStats(wholeGrid(grid)))
  $('statsForm').hidden = !landform
  setText($('statsKind'), landform?.kind ?? '')
  setText($('statsBasis'), landform?.basis.join('；') ?? '')
}

/** The window tells of the terrain that is shown, and goes where none is. */
function follow() {
  if (!panel?.isOpen()) return
  if (!S.dem || S.mapHidden) panel.close()
  // New terrain is still being computed.
  else if (S.work?.data && groundShown() !== told) write(S.work)
}

/** Shows the key figures of the current terrain. */
export function tolStatsShow() {
  if (!S.work?.data) return toast('先载入 DEM 数据', 2400)
  write(S.work)
  panel?.open()
}

export function startStats() {
  panel = floatingWindow($('statsPanel'), { name: 'stats' })
  on('pupil gone', panel.close)
  for (const fact of ['layers', 'terrain', 'page'] as const) on(fact, follow)
}
