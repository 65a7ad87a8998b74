import { fmt, inMetres } from '../../core/basics/numbers'
import { SLOPE_CLASSES } from '../../terrain/relief/slopes'
import { PARTS } from './landform-words'
import type { RegionStats } from './region-stats'

/** What kind of ground a region is, by the rules of school geography. */
export interface Landform {
  kind: string
  /** The part of a landform that it is, and its sign; empty for a whole map. */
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

/**
 * Whether wide land is flat, whatever its relief: a plain falls by hundreds of metres from end to end.
 * Cells wider than 5 km don't tell: in them the highest mountains are flat.
 */
const isLevel = ({ meanSlope, ds, step }: RegionStats) => meanSlope < 1 && ds / step <= 5000

function byRelief(s: RegionStats): Verdict {
  const { relief, mean, meanSlope, maxSlope, flat, peaks, mx, mn } = s
  const slope = `平均坡度 ${fmt(meanSlope)}°`
  if (isLevel(s)) {
    return {
      kind: mean > 800 ? '高原' : '平原',
      basis: [`${slope}，地面平坦`, `平均海拔 ${inMetres(mean)}，相对高差 ${inMetres(relief)}`],
    }
  }
  if (relief < 50 && meanSlope < SLOPE_CLASSES[0]) {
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

const partText = ({ form }: RegionStats): string => {
  if (form === 'several') return '好几种地形（请框小一点，只框其中一处再问）'
  return form ? `${form}（${PARTS[form]}）` : ''
}

export function regionKind(s: RegionStats | null): Landform | null {
  if (!s) return null
  const basinish = s.hollow > margin(s)
  const verdict = isPlateau(s) ? plateau(s) : basinish ? basin(s) : byRelief(s)
  return { ...verdict, sub: partText(s), basinish }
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
