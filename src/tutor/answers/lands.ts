import { typedTitle } from '../../cartography/around/settings'
import { provinceAt, shortName } from '../../cartography/atlas/country'
import { curLayer } from '../../core/state/layers'
import { S } from '../../core/state/state'
import { projName } from '../../project/workspace/current'
import { LANDS, NO_NAMES, OTHERS } from './land-names'
import { WORDS } from './school-words'

const IS_WORD = new RegExp(`^(${WORDS})$`)

/**
 * The lands that a question names, but for those whose names layer, title or lesson bear. Exercises make
 * mountains up: where the question points at the map, a name that nobody knows is a place on it.
 */
export function otherLands(question: string, isHere: boolean): string[] {
  const text = question.replace(NO_NAMES, ' ')
  const titles = [curLayer()?.name, typedTitle(), projName].join(' ')
  const names = [
    ...LANDS.filter((name) => text.includes(name)),
    ...((!isHere && text.match(OTHERS)) || []),
  ]
    .filter((name) => !IS_WORD.test(name))
    .map((name) => name.replace(/(?<=..)[省市县]$/, ''))
  return [...new Set(names)].filter((name) => !titles.includes(name))
}

/** The province that the middle of the map lies in. */
export function provinceOfMap(): string | undefined {
  const geo = S.work?.geo
  const province = geo && provinceAt((geo.xll + geo.xur) / 2, (geo.yll + geo.yur) / 2)
  return province && shortName(province.n)
}
