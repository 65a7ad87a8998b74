import { typedTitle } from '../../cartography/around/settings'
import { CN_ATLAS } from '../../cartography/atlas/base-data'
import { provinceAt, shortName } from '../../cartography/atlas/country'
import { TERRAIN } from '../../cartography/atlas/relief'
import { curLayer } from '../../core/state/layers'
import { S } from '../../core/state/state'
import { projName } from '../../project/workspace/current'
import letters from './common-letters.txt?raw'
import { MEANINGS } from './school-words'
import world from './world-lands.txt?raw'

/** Cities whose short names are ordinary words, too: they count with 市. */
const ORDINARY =
  /^(中山|日照|东方|山南|朝阳|大同|安康|安顺|白银|白山|黑河|红河|河源|河池|江门|天水|丽水|海口|海东|北海|南平|四平|大连|长治|开封|内江|阳江)市$/

/** "甘孜藏族自治州" is "甘孜"; districts and counties keep their full names. */
const cityName = (name: string) =>
  ORDINARY.test(name) ? name : name.replace(/(市|盟|地区)$|(?<=^..).*自治州$/, '')

const NAMES = [
  ...world.trim().split(/\s+/),
  ...TERRAIN.map(([name]) => name),
  ...CN_ATLAS.provinces.map(({ n }) => shortName(n)),
  ...Object.values(CN_ATLAS.cityPop).flatMap((cities) => Object.keys(cities).map(cityName)),
]

/** Words in which others seem to meet as a name: 图上海拔, 山东坡, 河南岸. */
const NO_NAMES = /海拔|海岸|非常|[山河江湖海岛][东南西北](?=[坡岸侧面边麓])/g

/**
 * Any other name before 山 and the like. Letters that are common in ordinary words and rare in such names
 * end it: 莫干山 is one, 翻越这座山 is none.
 */
const OTHER_NAMES = new RegExp(
  `(?:(?![${letters.replace(/\s/g, '')}])\\p{Script=Han}){2,}(?:${[
    '山(?![脊谷顶峰地脚坡区体麓间腰洪崖丘])',
    '[河江](?![流谷道床口岸段水源边])',
    '湖(?![泊水边岸])',
    '岛(?!屿)',
    '国(?![家内外])',
    '[省市县]',
  ].join('|')})`,
  'gu',
)

function landsIn(question: string): string[] {
  const text = question.replace(NO_NAMES, ' ')
  const named = NAMES.filter((name) => text.includes(name))
  return [...named, ...(text.match(OTHER_NAMES) ?? [])]
    .filter((name) => !(name in MEANINGS))
    .map((name) => name.replace(/(?<=..)[省市县]$/, ''))
}

/** The province in the atlas that the middle of the map lies in. */
function provinceOfMap(): string | undefined {
  const geo = S.work?.geo
  const province = geo && provinceAt((geo.xll + geo.xur) / 2, (geo.yll + geo.yur) / 2)
  return province && shortName(province.n)
}

/**
 * The lands that a question names, unless layer, title or lesson bear their names: the map is of these.
 * It is a part of those `around` it.
 */
export function otherLands(question: string): { around: string[]; elsewhere: string[] } {
  const titles = [curLayer()?.name, typedTitle(), projName].join(' ')
  const others = landsIn(question).filter((land) => !titles.includes(land))
  const province = provinceOfMap()
  return {
    around: others.filter((land) => land === province),
    elsewhere: others.filter((land) => land !== province),
  }
}
