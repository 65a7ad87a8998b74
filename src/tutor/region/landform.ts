import { fmt, inMetres } from '../../core/numbers'
import type { RegionStats } from './region-stats'

/** What kind of ground a region is, by the rules of school geography. */
export interface Landform {
  kind: string
  /** The part of a landform that it is. */
  sub: string
  /** Why, in words. */
  basis: string[]
  /** The ground rises all around its middle. */
  basinish: boolean
}

export const percent = (share: number) => `${Math.round(share * 100)}%`

/** How much higher or lower the middle must be to count: by the relief of the region. */
const margin = ({ relief }: RegionStats) => Math.max(3, 0.06 * relief)

function mountains(mean: number): string {
  if (mean < 1000) return '山地（低山）'
  return mean < 3500 ? '山地（中山）' : '山地（高山）'
}

type Verdict = Pick<Landform, 'kind' | 'basis'>

function basin({ ctr, edge, mn, pits, mean }: RegionStats): Verdict {
  const low = `最低 ${inMetres(mn)}`
  return {
    kind: mean < 500 ? '盆地（低地）' : '盆地 / 山间谷地',
    basis: [
      `中间平均 ${inMetres(ctr)}，四周平均 ${inMetres(edge)}，中间比四周低 ${inMetres(edge - ctr)}`,
      pits ? `区内有 ${pits} 处局部低点（${low}）` : low,
    ],
  }
}

function byRelief(s: RegionStats): Verdict {
  const { relief, mean, meanSlope, maxSlope, flat, peaks, mx, mn } = s
  const slope = `平均坡度 ${fmt(meanSlope)}°`
  if (relief < 50) {
    return {
      kind: '平原',
      basis: [
        `相对高差只有 ${inMetres(relief)}，平均海拔 ${inMetres(mean)}`,
        `${slope}，${percent(flat)} 的地面坡度小于 5°`,
      ],
    }
  }
  if (relief < 200) {
    const isHills = mean < 500
    const rule = isHills
      ? '（丘陵一般 <200 m）'
      : `，平均海拔 ${inMetres(mean)}（500 m 以上算山地）`
    return {
      kind: isHills ? '丘陵' : mountains(mean),
      basis: [
        `相对高差 ${inMetres(relief)}${rule}`,
        `区内 ${peaks} 个局部高点，最高 ${inMetres(mx)}，${slope}`,
      ],
    }
  }
  return {
    kind: mountains(mean),
    basis: [
      `相对高差 ${inMetres(relief)}，最高 ${inMetres(mx)}、最低 ${inMetres(mn)}`,
      `${slope}，最陡 ${fmt(maxSlope, 0)}°`,
    ],
  }
}

const isPlateau = ({ mean, flat, relief }: RegionStats) => mean > 800 && flat > 0.55 && relief < 400

const plateau = ({ mean, flat, relief }: RegionStats): Verdict => ({
  kind: '高原',
  basis: [
    `平均海拔 ${inMetres(mean)}（高）`,
    `${percent(flat)} 的地面坡度小于 5°（顶面平坦）`,
    `相对高差仅 ${inMetres(relief)}`,
  ],
})

function partOfLandform(s: RegionStats, basinish: boolean): string {
  const { peaks, pits, steep, lap, meanSlope, ctr, edge } = s
  if (basinish) return '谷地（等高线向高处凸出，沟谷处可能有河流）'
  if (peaks && ctr - edge > margin(s) && steep > 0.25) return '山顶与陡坡'
  if (peaks > 1) return '山脊（多个高点连成脊线）'
  if (peaks) return '山顶（闭合等高线的最内圈）'
  if (pits && lap < 0) return '山谷 / 洼地'
  if (meanSlope >= 25) return '陡坡 / 陡崖'
  return meanSlope >= 12 ? '缓坡' : '平缓地面'
}

export function regionKind(s: RegionStats | null): Landform | null {
  if (!s) return null
  const basinish = s.hollow > margin(s)
  const verdict = isPlateau(s) ? plateau(s) : basinish ? basin(s) : byRelief(s)
  return { ...verdict, sub: partOfLandform(s, basinish), basinish }
}

/**
 * What the spacing of the contours says of the ground. With a narrow interval gentle ground has many
 * lines, too, and with a wide one steep ground has few: then they mislead.
 */
type Spacing = 'dense' | 'sparse' | 'narrow interval' | 'wide interval'

/** Degrees beyond which ground counts as steep: that decides, not the number of lines. */
const STEEP = 15

export function lineSpacing({ meanSlope, dens }: RegionStats): Spacing {
  if (meanSlope > STEEP) return dens < 2.5 ? 'wide interval' : 'dense'
  return dens < 6 ? 'sparse' : 'narrow interval'
}
