import { fmt, inMetres } from '../../core/basics/numbers'
import type { Facts } from '../../core/markup/facts'
import { S } from '../../core/state/state'
import { groundSize, ifAssumed } from '../../terrain/grid/ground-size'
import { type Landform, lineSpacing, percent, regionKind } from './landform'
import { type RegionStats, regionStats, regionWindow } from './region-stats'

export interface RegionBrief {
  s: RegionStats
  k: Landform
  items: Facts
}

/** An interval as it was set: many are no whole metres. */
export const intervalText = (metres: number) =>
  `${metres.toLocaleString('zh-CN', { maximumFractionDigits: 2 })} m`

/** The steepest slope: a small one needs its decimal, or it seems less than the mean. */
export const steepText = (degrees: number) => `${fmt(degrees, degrees < 10 ? 1 : 0)}°`

const SPACINGS = {
  dense: '密，坡陡',
  moderate: '中等',
  sparse: '疏，坡缓',
  'narrow interval': '坡缓，线密是因为等高距小',
  'wide interval': '坡陡，线疏是因为等高距大',
}

function contourText(s: RegionStats): string {
  if (!s.iv) return '图上还没生成等高线，无法按密度判读'
  const interval = `（等高距 ${intervalText(s.iv)}）`
  return `平均每公里穿过 ${fmt(s.dens)} 条等高线${ifAssumed(S.dem)}${interval}→ ${SPACINGS[lineSpacing(s)]}`
}

function describe(s: RegionStats, k: Landform, isFramed: boolean): Facts {
  const { mn, mx, mean, relief, meanSlope, maxSlope, flat, steep, ctr, edge } = s
  const { width, height } = groundSize(S.work!, S.boxSel)
  const km = (metres: number) => `${fmt(metres / 1000, 2)} km`
  const part = k.sub && `；局部部位：${k.sub}`
  const shares = `平缓(<5°) ${percent(flat)}，中等(5~25°) ${percent(1 - flat - steep)}，陡(>25°) ${percent(steep)}`
  const slopes: Facts = [
    [
      '框区坡度',
      `平均 ${fmt(meanSlope)}°，最陡 ${steepText(maxSlope)}；${shares}${ifAssumed(S.dem)}`,
    ],
    ['框区等高线', contourText(s)],
  ]
  return [
    [
      '框选范围',
      `约 ${km(width)} × ${km(height)}${ifAssumed(S.dem)}（${isFramed ? '学生框出的区域' : '整幅图，未框选'}）`,
    ],
    [
      '框区高程',
      `最低 ${inMetres(mn)}，最高 ${inMetres(mx)}，平均 ${inMetres(mean)}，相对高差 ${inMetres(relief)}`,
    ],
    ...(s.hasSlopes ? slopes : []),
    [
      '框区形态',
      `局部高点 ${s.peaks} 个、低点 ${s.pits} 个；中间比四周${ctr >= edge ? '高' : '低'} ${inMetres(Math.abs(ctr - edge))}`,
    ],
    ['框区判读', `${k.kind}${part}（依据：${k.basis.join('；')}）`],
  ]
}

/** Measures and reads a piece of the map: what the user has framed, else all of it; null without enough terrain. */
export function regionText(win = regionWindow()): RegionBrief | null {
  const s = win && regionStats(win)
  const k = regionKind(s)
  return s && k && { s, k, items: describe(s, k, !!win.sel) }
}

/** The same for callers from outside. */
export function aiRegionBrief() {
  const brief = regionText()
  return brief && { kind: brief.k.kind, sub: brief.k.sub, items: brief.items, stats: brief.s }
}
