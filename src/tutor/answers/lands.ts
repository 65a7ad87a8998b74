import { typedTitle } from '../../cartography/around/settings'
import { provinceAt, shortName } from '../../cartography/atlas/country'
import { curLayer } from '../../core/state/layers'
import { S } from '../../core/state/state'
import { projName } from '../../project/workspace/current'
import { LANDS, NO_NAMES, OTHERS } from './land-names'
import { OTHER_SUBJECTS } from './other-subjects'
import { IS_WORD } from './school-words'

/** Exercises make mountains up: where a question points at the map, a name that nobody knows is a place on it. */
const POINTS_AT_MAP = /这里|图中|甲/

/** Other lands and subjects that a question names, but for lands whose names layer, title or lesson bear. */
export function namedElsewhere(question: string): string[] {
  const text = question.replace(NO_NAMES, ' ')
  const titles = [curLayer()?.name, typedTitle(), projName].join(' ')
  const unknown = POINTS_AT_MAP.test(question) ? [] : (text.match(OTHERS) ?? [])
  const lands = [...LANDS.filter((name) => text.includes(name)), ...unknown]
    .filter((name) => !IS_WORD.test(name))
    .map((name) => name.replace(/(?<=..)[省市县]$/, ''))
  return [...new Set(lands)]
    .filter((name) => !titles.includes(name))
    .concat(question.match(OTHER_SUBJECTS) ?? [])
}

/** The province that the middle of the map lies in. */
export function provinceOfMap(): string | undefined {
  const geo = S.work?.geo
  const province = geo && provinceAt((geo.xll + geo.xur) / 2, (geo.yll + geo.yur) / 2)
  return province && shortName(province.n)
}
