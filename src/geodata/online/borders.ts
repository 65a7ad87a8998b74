import type { Feature } from '../../core/state/records'
import { type Area, type AreaName, outlinesOf } from '../../terrain/online/online-areas'
import { thinLine } from './thin'

/** Borders keep their bends: at a closer look they have to lie on those of the basemap. */
const MOST_PLACES = 4000

/** The outlines of areas as features. Uncorrected ones show what the datum of the service does. */
export function borderFeatures(areas: Area[], isCorrected: boolean): Feature[] {
  return areas.flatMap(({ name, geom }) =>
    outlinesOf(geom, isCorrected)
      .filter((outline) => outline.length > 3)
      .map((outline) => ({
        kind: 'admin',
        t: 'poly',
        name,
        sub: true,
        coords: thinLine(outline.flat(), MOST_PLACES),
      })),
  )
}

/** What the list writes for an area that shares its name with others. */
const withCode = ({ name, adcode }: AreaName) => `${name}（${adcode}）`

/** What can be chosen for each area: its name, with the code where that alone doesn't tell. */
export function areaChoices(areas: AreaName[]): string[] {
  const counts = new Map<string, number>()
  for (const { name } of areas) counts.set(name, (counts.get(name) ?? 0) + 1)
  return areas.map((area) => (counts.get(area.name)! > 1 ? withCode(area) : area.name))
}

/**
 * The areas that a text may mean: those of that name, else the first whose name begins with it, else
 * the first whose name begins the text.
 */
export function areasNamed(areas: AreaName[], typed: string): AreaName[] {
  const text = typed.trim()
  if (!text) return []
  const exact = areas.filter((area) => area.name === text || withCode(area) === text)
  if (exact.length) return exact
  const named = areas.filter(({ name }) => name)
  const near =
    named.find(({ name }) => name.startsWith(text)) ??
    named.find(({ name }) => text.startsWith(name))
  return near ? [near] : []
}
