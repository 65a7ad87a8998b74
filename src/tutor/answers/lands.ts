import { typedTitle } from '../../cartography/around/settings'
import { provinceAt, shortName } from '../../cartography/atlas/country'
import { curLayer } from '../../core/state/layers'
import { S } from '../../core/state/state'
import { projName } from '../../project/workspace/current'
import { LANDS, NO_NAMES, OTHERS } from './land-names'
import { OTHER_SUBJECTS, strangeLetters } from './other-subjects'
import { IS_WORD } from './school-words'

/** Exercises make mountains up: where a question points at the map, a name that nobody knows is a place on it. */
const POINTS_AT_MAP = /这里|图中|甲/

/** Other lands and subjects that a question names, but for lands whose names layer, title or lesson bear. */
export function namedElsewhere(question: string): string[] {
  const text = question.replace(NO_NAMES, ' ')
  const titles = [curLayer()?.name, typedTitle(), projName].join(' ')
  const known = LANDS.filter((name) => text.includes(name) && !IS_WORD.test(name))
  const unknown = [...(text.match(OTHERS) ?? []), ...strangeLetters(text)]
  const lands = known.length || POINTS_AT_MAP.test(question) ? known : unknown
  const subjects = question.match(OTHER_SUBJECTS) ?? []
  return [...lands.filter((name) => !titles.includes(name)), ...subjects]
}

/** The province that the middle of the map lies in. */
export function provinceOfMap(): string | undefined {
  const geo = S.work?.geo
  const province = geo && provinceAt((geo.xll + geo.xur) / 2, (geo.yll + geo.yur) / 2)
  return province && shortName(province.n)
}
