import type { Box } from '../../core/state/records'
import type { AtlasSubArea } from './base-data'
import { ringsOf } from './country'
import { boxAt, findRoom, isFree, isWithin } from './label-box'
import type { Point } from './rings'

const NATIONS = '土家族苗族|苗族土家族|土家族|苗族|蒙古族|满族|回族|朝鲜族'
const KINDS = [`(${NATIONS})?自治县$`, '(自治旗|新区|林区|矿区)$', '(地区|自治州|盟|区|县|市)$']

/** "渝中区" is "渝中", "石柱土家族自治县" is "石柱"; "忠县" stays, as on every map. */
function shortSub(name: string): string {
  const short = KINDS.reduce((rest, kind) => rest.replace(new RegExp(kind), ''), name)
  return short.length > 1 ? short : name
}

/** The name of an area; its population stands below it where there is room. */
interface SubLabel {
  area: AtlasSubArea
  text: string
  /** The middle of the name. */
  at: Point
  /** Stands outside the area: a line leads there. */
  isFar: boolean
  number: string
}

/** Type sizes in design pixels. */
export const SUB_SIZE = 10.6
export const SUB_NUMBER_SIZE = 9.1
const SUB_LINE = 1.1 * SUB_NUMBER_SIZE

/**
 * Finds room for the names of a province's parts. The smallest come first: the large ones have other
 * places within their area.
 */
export function placeSubAreas(
  areas: AtlasSubArea[],
  popOf: (name: string) => number,
  px: number,
): SubLabel[] {
  const taken: Box[] = []
  const named = areas.filter(({ n, x }) => n && x).sort((one, other) => one.a - other.a)
  const labels = named.map((area): SubLabel => {
    const text = shortSub(area.n)
    const size: Point = [(text.length * SUB_SIZE + 3) * px, 1.2 * SUB_SIZE * px]
    const rings = ringsOf(area.d)
    const at = findRoom([area.x, area.y], size, rings, taken)
    taken.push(boxAt(at, ...size))
    return { area, text, at, isFar: !isWithin(at, rings), number: '' }
  })
  for (const label of labels) {
    const people = popOf(label.area.n)
    const number = `${people.toFixed(1)} 万`
    const [x, y] = label.at
    const middle: Point = [x, y + (0.62 * SUB_SIZE + 0.5 * SUB_LINE) * px]
    const box = boxAt(middle, (number.length * SUB_NUMBER_SIZE * 0.62 + 2) * px, SUB_LINE * px)
    if (!people || label.isFar || !isFree(box, taken)) continue
    taken.push(box)
    label.number = number
  }
  return labels
}
