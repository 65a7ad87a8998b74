/*
 * Puts the current layer's profile into words: a status line, a subtitle with the zoom, and groups
 * of statistics. writeProfile reads the result from S and hands it to the others, which build
 * texts or write them. The subtitle also depends on the zoom in S, so it is right only if
 * writeProfile runs again after a zoom.
 */
import { fmt } from '../../core/basics/numbers'
import { $, h, setText } from '../../core/markup/element'
import type { Profile, ProfileSample } from '../../core/state/records'
import { S } from '../../core/state/state'
import { ifAssumed } from '../../terrain/grid/ground-size'
import { pfDist, slopeText } from './profile'

const metres = (value: number, digits = 0) => `${fmt(value, digits)} m`

/** Writes the line of the tool page that tells of the profile. */
function writeStatus(profile: Profile | undefined) {
  const status = $('pfStat')
  if (!profile) {
    // A line without a result is told as too short; without a line, nothing has been drawn yet.
    return setText(status, S.profile ? '剖面线太短，请拖长一些' : '尚未绘制剖面线')
  }
  const { dist, eA, eB, eMin, eMax } = profile
  const parts = [
    ['水平距离 ', pfDist(dist) + ifAssumed(S.dem)],
    ['，高差 ', metres(Math.abs(eB - eA))],
    ['，最高 ', metres(eMax)],
    ['，最低 ', metres(eMin)],
  ]
  // Each pair is flattened into a plain label and a bold value, side by side in one row of nodes.
  status.replaceChildren(...parts.flatMap(([label, value]) => [label, h('b', {}, value)]))
}

function subtitle(profile: Profile | undefined): string {
  if (!profile) return '—'
  const ends = `A ${metres(profile.eA)} → B ${metres(profile.eB)} · ${pfDist(profile.dist)}${ifAssumed(S.dem)}`
  const shown = S.pfX1 - S.pfX0
  // The zoom is left out while the whole line is shown and the stretching is within 0.02 of 1.
  if (shown >= 0.999 && Math.abs(S.pfYExag - 1) <= 0.02) return ends
  // A quarter of the line gives ×4.0. The lower limit keeps the division finite.
  const across = (1 / Math.max(shown, 0.001)).toFixed(1)
  return `${ends} · 横向 ×${across} 竖向 ×${S.pfYExag.toFixed(1)}`
}

/**
 * Each inner list becomes one row in writeProfile. The overall distance and the slopes carry the
 * ifAssumed note, the heights don't.
 */
function statistics(profile: Profile): [label: string, value: string][][] {
  const { dist, eA, eB, hi, lo, climb, drop, slopeAvg, maxSlope, maxSlopeAt } = profile
  const extreme = ({ e, d }: ProfileSample) => `${metres(e, 1)}（距起点 ${pfDist(d)}）`
  const sign = eB >= eA ? '+' : eB < eA ? '−' : ''
  // The sign is put before an absolute amount, so a fall from 180 to 150 is a minus followed by
  // 30.
  const rise = sign + metres(Math.abs(eB - eA), 1)
  const place = `${slopeText(maxSlope)}，距起点 ${pfDist(maxSlopeAt)}`
  // The slope is a ratio of height to distance: 0.1 is told as 10 percent.
  const steepest = `${fmt(maxSlope * 100, 1)}%（${place}）`
  return [
    [
      ['水平距离', pfDist(dist) + ifAssumed(S.dem)],
      ['起点', metres(eA, 1)],
      ['终点', metres(eB, 1)],
      ['高差', rise],
    ],
    [
      ['最高点', extreme(hi)],
      ['最低点', extreme(lo)],
    ],
    [
      ['累计爬升', metres(climb)],
      ['累计下降', metres(drop)],
      ['平均坡度', slopeText(slopeAvg) + ifAssumed(S.dem)],
      ['最陡', steepest + ifAssumed(S.dem)],
    ],
  ]
}

/** Writes everything that tells of the current layer's profile in words. */
export function writeProfile() {
  const profile = S.profileResult
  writeStatus(profile)
  setText($('pfSub'), subtitle(profile))
  // The two texts above cope with a missing profile themselves; statistics can't, so it is left
  // out here.
  if (!profile) return setText($('pfStats'), '暂无剖面数据')
  const lines = statistics(profile).map((items) =>
    h('div', {}, ...items.map(([label, value]) => h('span', {}, h('b', {}, label), ` ${value}`))),
  )
  $('pfStats').replaceChildren(...lines)
}
