/*
 * Builds the ordered table that pairs the wording of questions with the functions that answer
 * them: first what the map itself tells, then the lessons, then the meanings of words. `OF_WHOLE`
 * is looked up by the answer function, so an entry there reaches every topic of `OF_MAP` that
 * holds the same function. Lessons may gain one more pattern from `onMap` or `onLand` before
 * `TOPICS` wraps their text in a call of `map.lesson`. That text then sits inside a closure, which
 * `JSON.stringify` writes as null, so `other-subjects.ts` needs `TAUGHT` beside `TOPICS` to
 * collect its letters.
 */
import { KINDS } from '../region/landform-words'
import { CHINA } from './china'
import { RIVERS_OF_CHINA } from './china-rivers'
import { CONTOURS } from './contours'
import { FORCES } from './forces'
import { GLOBE } from './globe'
import { HAZARDS } from './hazards'
import { HEIGHTS } from './heights'
import { FORMS } from './landforms'
import { type Wording, wordings } from './lessons'
import { LETTERS } from './letters'
import { LIVING } from './living'
import * as map from './map-answers'
import { MAP_READING } from './map-reading'
import type { Answer } from './pieces'
import { RIVER_USES } from './river-uses'
import { RIVERS } from './rivers'
import { SCALE } from './scale'
import { WORDS } from './school-words'
import { SITES } from './sites'

/** Words that a question must hold, as patterns, and what answers it. */
export type Topic = [words: string, answer: (question: string) => Answer]

/**
 * Spaces part the patterns of a topic, and `|` parts the choices within one. This string has no
 * group around its choices, so it must stand as a pattern of its own, with a space after it, as it
 * does in `OF_MAP`. Set directly against other text, its first and last choices would merge with
 * that text and the middle one would match alone.
 */
const HERE = '这里|图中|[框圈]'
/** A piece of the map, by its place there. */
const PART = '[东西南北中上下左右]+[部角央]|(?<=(图中?|这里)的?)[东西南北中上下左右]+[边面间]'
/**
 * The names come from the keys of `KINDS`, so a kind added there is recognised here with no
 * further change. They go into the patterns unescaped: a key with a space would split a topic's
 * pattern in two, and one with a bracket or a dot would act as pattern syntax. Like `HERE`, this
 * has no group, so it is used only as a whole pattern or as further choices between bars.
 */
const KIND = Object.keys(KINDS).join('|')

/** What is told of the whole map doesn't answer for single places: no topic for questions that name these. */
const OF_WHOLE = new Map<Topic[1], string>([
  [map.height, '^(?!.*(甲|两端|营地|学校|村|[两三四五几][个处](地点|地方|点|地|$)))'],
  [map.landform, '^(?!.*甲)'],
  [map.goodAndBad, '^(?!.*甲)'],
])

/** What the open map answers by itself. */
const OF_MAP: Topic[] = [
  ['^(帮助|功能|怎么使?用|有什么功能|有哪些功能)[？?]?$', map.overview],
  ['软件|程序|工具|助教|你 怎么用|使用|功能|做什么|会什么', map.overview],
  [`${PART} 地形|地貌|地势|${KIND}|是什么|是山|平地 图中?|这里|$ 是什么|什么|还是|$`, map.landform],
  [`${PART} 海拔|高度|多高|最高|最低 图中?|这里|$ 多少|多高|哪里|$`, map.height],
  [`${HERE} 地形(?!图|雨)|地势|地貌 主要|是什么|什么|特点|怎么样|$`, map.landform],
  [`${HERE} 描述|简述|分析|概括 地势|地形|起伏 特点|状况|情况|起伏 ${KIND}`, map.landform],
  [`${HERE} 地形|地势|地貌 优势|好处|有利|利用|适合|发展`, map.use],
  ['地形类型|属于|描述|分析|概括|归纳|简述|判断|说说|总结 地形(?!图)|地貌|地势', map.landform],
  [
    '(这里?|图中|块|属于)是?(什么|哪[种类])(地形|地貌)|^(什么|哪[种类])地形$|地形类型|地[形势貌](有什么|的|主要)*(特点|怎么样|怎么$)',
    map.landform,
  ],
  [`${HERE} ${KIND}|高山|低山 是|属于|算|还是|吗|地形`, map.landform],
  [
    '甲 部位|地形名称|名称|叫什么|地形类型|地形$|地形(是|为|属)|地形|地貌|是什么|什么是|(?<!走.*|到)山[脊谷顶]|鞍部|陡崖',
    map.signs,
  ],
  ['甲(处|地|点)?的?(地形|地貌)(类型|部位|名称)?(?!图)', map.signs],
  ['([几一二三四五]种)?地形部位|部位名称|山体?.{0,3}部位', map.signs],
  [`^这是 ${KIND} 吗|还是`, map.landform],
  [`${HERE} 有?(哪些|什么|几种)(基本|主要)?的?地形(类型)?`, map.landform],
  [`${HERE} ${KIND} 有没有|有|存在|哪里`, map.hasKind],
  [
    '^(这里?|图中|我们)的?(是|在|画的?是?|位于|表示的?是?|属于|介绍的?是?|现在在?|地图是)(哪里(?!有)|哪个?[省市县区国]|(地球|中国|世界)的?(哪里|什么位置))|哪里的地?图',
    map.whereabouts,
  ],
  [
    '能否通视|通视|看[得不]?[见清到](?!什么|哪些)|望见|望到|俯瞰|远眺|眺望|挡(?!水汽|冷|风) 能不能|能|山顶|山脚|村庄?|甲|站在|鞍部|两边|远处|山谷|山脊|等高线|判断|怎么|为什么|$',
    map.sight,
  ],
  ['陡崖|重合|重叠 高度|相对高度|有?多高|高差|落差 图中|$', map.cliff],
  ['等高距 看出|读出|求|算|多少|几|多大|判断|怎么|这里|图中 等高线|$', map.interval],
  ['等高线|每条线|相邻.{0,3}线 差|隔 多少|几', map.interval],
  [
    '最[陡密]|坡度最大|最大的?坡度|(?<!甲.*)哪里.*陡 哪|等高线|多少度|几度|图中|位置|地方|在|$',
    map.steepest,
  ],
  [`${KIND} 海拔|高度 多少|一般|多高|以上|$`, map.meanings],
  [
    '海拔|高度|高差|高低差|相对高度|落差 多少|多大|多高|求|计算|算出|哪里|这里|图中|最|相差|几',
    map.height,
  ],
  [
    '最[高低大]的?(点|地方?|处|山?峰|山|位置|海拔|高度|相对高度|高差)|最[高低](和|与|在|是|有|差|到|$) 哪里|在|多少|海拔|相差|差|米|多高|是|$ 地势|海拔|$',
    map.height,
  ],
  ['最[高低] 多少 这里|图中|[框圈]', map.height],
  ['比海平面|很高|高不高|高吗|高不 这里|图中|多少|$', map.height],
  ['爬|上升|升高|登上 多高|多少米|几米', map.height],
  ['(山|峰|点|处|地|顶|里|岛|谷).?(有?多高|高不高|多深)', map.height],
  [
    '[自从由]哪一?[个边]?(方向)?流[向到往]哪一?[个边里]?(方向)?|流向|流去|流到|往哪|向哪|流往|(流|水).{0,4}方向|[东南西北]+(向|往|流向)[东南西北]+ 河流?|水|溪|流 这里|图中|哪里|$',
    map.flow,
  ],
  ['等高线|线 [密疏挤松稀]|间[距隔](?!相)', map.spacing],
  ['[疏密](?!通|度|西) 坡|陡|缓|为什么|关系', map.spacing],
  ['坡|陡(?!崖)', map.spacing],
  ['河|湖|溪|水(?![坝库平渠稻深土文系能电泥]) 哪里|图中|这里|找|出现|有没有|分布', map.water],
  ['(?<!我)适[合宜应]|发展|开发|利用(?!等高线)|优势|能(做|干)什么|产业', map.use],
  ['这里|图中 缺点|坏处|劣势|不足|资源|生活|优点|好处|利弊', map.goodAndBad],
  [
    '这里|图中|^读图 说明了?什么|看出(了|来)?什么|发现|规律|最有特点|特别|(描述|介绍).{0,4}山',
    map.landform,
  ],
  ['介绍|概况|说说|(?<=图中|这里)都?有(什么|哪些)$ 图|这里', map.everything],
]

/** What is built or grown may be asked of a piece of land. */
const onLand = ([words, ...rest]: Wording): Wording => [
  `${words} 陡崖|山坡|河边|注意|山[谷顶脚脊腰]|河谷|谷底|$`,
  ...rest,
]

/** Exercises say that they are about contours and maps, whatever they ask. */
const onMap = ([words, ...rest]: Wording): Wording => [
  `${words} 图中|等高线图?|地形图|等高距|地球仪?|$`,
  ...rest,
]

/** All that school books answer. */
export const TAUGHT = [
  ...[...CONTOURS, ...HEIGHTS, ...SCALE, ...GLOBE, ...MAP_READING].flatMap(wordings).map(onMap),
  ...LETTERS,
  ...[
    ...FORMS,
    ...HAZARDS,
    ...LIVING,
    ...FORCES,
    ...RIVERS,
    ...RIVER_USES,
    ...CHINA,
    ...RIVERS_OF_CHINA,
  ].flatMap(wordings),
  ...SITES.flatMap(wordings).map(onLand),
]

/** Of topics that fit a question equally well the first one answers it. */
export const TOPICS: Topic[] = [
  ...OF_MAP.map(
    ([words, answer]): Topic => [`${OF_WHOLE.get(answer) ?? ''} ${words}`.trim(), answer],
  ),
  ...TAUGHT.map(
    ([words, text, ofMap]): Topic => [words, (question) => map.lesson(text, ofMap?.(question))],
  ),
  ...WORDS.map((words): Topic => [words, map.meanings]),
]
