import { fmt, inMetres } from '../../core/basics/numbers'
import { S } from '../../core/state/state'
import { ifAssumed } from '../../terrain/grid/ground-size'
import { SLOPE_CLASSES } from '../../terrain/ground/slopes'
import type { Land } from './land'
import { PARTS } from './landform-words'
import type { RegionStats } from './region-stats'
import { isHollow } from './samples'

/** What kind of ground a region is, by the rules of school geography. */
export interface Landform {
  kind: string
  /** The part of a landform that it is, and its sign; empty for a whole map. */
  sub: string
  /** Why, in words: the figures that decided, and what follows from them. */
  basis: [figures: string, reason: string]
  /** The ground rises all around its middle. */
  basinish: boolean
}

export const percent = (share: number) => `${Math.round(share * 100)}%`

/** Metres from which on flat and hilly land is a plateau, by its mean height. */
const PLATEAU = 800

/** The signs of mountains: hills lack one of them. */
const RUGGED = 200
const HIGH = 500
export const isRugged = ({ relief }: Land) => relief >= RUGGED
export const isHigh = ({ top }: Land) => top >= HIGH

/** Whole provinces: here land is a plateau with its mountains, or holds several landforms. */
const isWide = ({ wKm, hKm }: RegionStats) => Math.min(wKm, hKm) >= 300

/**
 * Whether wide land is a plateau, mountains and all: it lies high, and rises and falls by much less than that.
 */
const isHighland = (s: RegionStats) => isWide(s) && s.mean > 1000 && s.land.relief < s.mean / 3

/** Whether wide land holds high mountains and low ground: no single name fits both. */
const isVaried = (s: RegionStats) => isWide(s) && s.highTenth - s.lowTenth > 1500

type Verdict = Pick<Landform, 'kind' | 'basis'>

/** Whether land is flat: wide plains fall by hundreds of metres from end to end. */
const isFlat = ({ meanSlope, relief }: RegionStats) =>
  meanSlope < 1 || (relief < 50 && meanSlope < SLOPE_CLASSES[0])

const basin = ({ ctr, edge }: RegionStats): Verdict => ({
  kind: '盆地',
  basis: [`中间平均 ${inMetres(ctr)}，四周平均 ${inMetres(edge)}`, '中间比四周都低'],
})

function flatLand({ mean, meanSlope, hasSlopes }: RegionStats): Verdict {
  const isPlateau = mean > PLATEAU
  const slope = hasSlopes ? `平均坡度 ${fmt(meanSlope)}°${ifAssumed(S.dem)}，` : ''
  return {
    kind: isPlateau ? '高原' : '平原',
    basis: [
      `${slope}平均海拔 ${inMetres(mean)}`,
      `${hasSlopes ? '地面平坦' : '整体起伏小'}${isPlateau ? `，海拔在 ${PLATEAU} m 以上` : ''}`,
    ],
  }
}

/** The figures by which hills and mountains differ. */
function rises({ land, mean }: RegionStats): string {
  const where = land.isWider ? '周围' : ''
  const square = `每 ${fmt(land.square, land.square < 2 ? 1 : 0)} km 见方内${ifAssumed(S.dem)}`
  return `${where}最高 ${inMetres(land.top)}，${where}${square}平均起伏 ${inMetres(land.relief)}，平均海拔 ${inMetres(mean)}`
}

function hills(s: RegionStats): Verdict {
  const why = isRugged(s.land) ? `最高处不到 ${HIGH} m` : `起伏不到 ${RUGGED} m`
  return s.mean > PLATEAU
    ? { kind: '高原', basis: [rises(s), `${why}，海拔在 ${PLATEAU} m 以上`] }
    : { kind: '丘陵', basis: [rises(s), why] }
}

/** Mountains by their highest ground, as school books have them. */
function heightClass({ top }: Land): [name: string, reason: string] {
  if (top < 1000) return ['低山', '最高处不到 1,000 m']
  if (top < 3500) return ['中山', '最高处在 1,000 m 到 3,500 m 之间']
  return ['高山', '最高处在 3,500 m 以上']
}

function mountains(s: RegionStats): Verdict {
  const [name, reason] = heightClass(s.land)
  return { kind: `山地（${name}）`, basis: [rises(s), `起伏大，${reason}`] }
}

const highland = (s: RegionStats): Verdict => ({
  kind: '高原',
  basis: [rises(s), '整体海拔高，起伏比海拔小得多'],
})

const varied = ({ highTenth, lowTenth }: RegionStats): Verdict => ({
  kind: '好几种地形',
  basis: [
    `一成地面低于 ${inMetres(lowTenth)}，一成地面高于 ${inMetres(highTenth)}`,
    '各处差别很大，框选其中一处就能判读',
  ],
})

/** Metres of relief up to which heights don't tell water from very flat ground: that is no landform. */
const LEAST_RELIEF = 1

const isSmooth = ({ mn, mx }: RegionStats) => mx - mn <= LEAST_RELIEF

const SMOOTH: Verdict = {
  kind: '水面或很平的地面',
  basis: [`高低相差不超过 ${LEAST_RELIEF} m`, '只看高程，分不出是水面还是平地'],
}

/** The names of landforms are those of land. */
const seaAndLand = ({ mean }: RegionStats): Verdict => ({
  kind: '海和陆地',
  basis: [`平均海拔 ${inMetres(mean)}`, '一大片在海面以下，框选陆地就能判读'],
})

/** In cells wider than 5 km the highest mountains are flat: nobody can tell what land it is. */
export const isTooWide = ({ ds, step }: RegionStats) => ds / step > 5000

const tooWide = ({ ds, step }: RegionStats): Verdict => ({
  kind: '图幅太宽，分不出来',
  basis: [`每格宽 ${fmt(ds / step / 1000)} km`, '在这样的格子里，高山看起来也是平的'],
})

const partText = ({ form }: RegionStats): string => {
  if (form === 'several') return '好几种地形（请框小一点，只框其中一处再问）'
  return form ? `${form}（${PARTS[form]}）` : ''
}

function verdictOf(s: RegionStats, basinish: boolean): Verdict {
  if (isSmooth(s)) return SMOOTH
  if (isTooWide(s)) return tooWide(s)
  if (s.hasSea && s.mean < 0) return seaAndLand(s)
  if (s.relief >= 50 && basinish) return basin(s)
  if (isVaried(s)) return varied(s)
  // A level floor between high mountains is no plateau.
  const isFloor = s.mean > PLATEAU && isRugged(s.land)
  if (isFlat(s) && !isFloor) return flatLand(s)
  if (!isRugged(s.land) || !isHigh(s.land)) return hills(s)
  return isHighland(s) ? highland(s) : mountains(s)
}

export function regionKind(s: RegionStats | null): Landform | null {
  if (!s) return null
  // A bay between hills is none.
  const basinish = isHollow(s.hollow, s.relief) && s.land.isHollow && !s.hasSea
  const sub = isSmooth(s) ? '' : partText(s)
  return { ...verdictOf(s, basinish), sub, basinish }
}

/** On wide cells mountains seem gentle: neither slopes nor lines tell what they are. */
export const seemsGentle = ({ meanSlope, relief, land }: RegionStats) =>
  meanSlope < SLOPE_CLASSES[0] && relief >= RUGGED && isRugged(land)

/**
 * What the spacing of the contours says of the ground. With a narrow interval gentle ground has many
 * lines, too, and with a wide one steep ground has few: then they mislead.
 */
type Spacing = 'dense' | 'moderate' | 'sparse' | 'narrow interval' | 'wide interval'

/** How steep the ground is decides, not the number of lines. */
export function lineSpacing(s: RegionStats): Spacing {
  const { meanSlope, dens } = s
  const [gentle, steep] = SLOPE_CLASSES
  if (meanSlope > steep) return dens < 2.5 ? 'wide interval' : 'dense'
  if (meanSlope >= gentle || seemsGentle(s)) return 'moderate'
  return dens < 6 ? 'sparse' : 'narrow interval'
}
