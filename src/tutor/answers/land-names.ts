import { CN_ATLAS } from '../../cartography/atlas/base-data'
import { shortName } from '../../cartography/atlas/country'
import { TERRAIN } from '../../cartography/atlas/relief'
import letters from './common-letters.txt?raw'
import world from './world-lands.txt?raw'

/** Cities whose short names are ordinary words, too: they count with 市. */
const ORDINARY =
  /^(中山|日照|东方|山南|朝阳|大同|安康|安顺|白银|白山|黑河|红河|河源|河池|江门|天水|海口|海东|北海|南平|四平|大连|长治|开封|内江|阳江)市$/

/** "甘孜藏族自治州" is "甘孜"; districts and counties keep their full names. */
const cityName = (name: string) =>
  ORDINARY.test(name) ? name : name.replace(/(市|盟|地区)$|(?<=^..).*自治州$/, '')

/** The lands of the world that school books name, and all that the atlas has. */
export const LANDS = [
  ...world.trim().split(/\s+/),
  ...TERRAIN.map(([name]) => name),
  ...CN_ATLAS.provinces.map(({ n }) => shortName(n)),
  ...Object.values(CN_ATLAS.cityPop).flatMap((cities) => Object.keys(cities).map(cityName)),
]

/** Words in which others seem to meet as a name: 图上海拔, 山东坡, 河南岸. */
export const NO_NAMES =
  /海拔|海岸|非常|(冲积|大陆|珊瑚)岛|[山河江湖海岛][东南西北](?=[坡岸侧面边麓])/g

/** What ends a name. The letters that follow it make another word of it: 山谷, 河流. */
const ENDS =
  '山(?![脊谷顶峰地脚坡区体麓间腰洪崖丘])|河(?![流谷道床口岸段水源边网])|江(?![水岸边])|湖(?![泊水边岸])|[群半]?岛(?!屿)|[山海]?峡(?!谷)|水库|国(?![家内外])|[省市县]'

/** Other names. Letters that are common in ordinary words, and rare in names, are none of it. */
export const OTHERS = new RegExp(
  `(?:(?![${letters.replace(/\s/g, '')}])\\p{Script=Han}){2,}(?:${ENDS})`,
  'gu',
)
