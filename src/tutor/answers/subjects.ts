import { otherLands } from './lands'
import { LANDFORMS, MEANINGS, SITES } from './school-words'

/** The words that a question has, each with its meaning. */
export const wordsIn = (question: string): [word: string, meaning: string][] =>
  Object.entries(MEANINGS).filter(([word]) => question.includes(word))

const [WORDS, FORMS] = [MEANINGS, LANDFORMS].map((words) => Object.keys(words).join('|'))
const BUILT = SITES.map(([words]) => words.source).join('|')

/** Places of exercises: A 处, 甲地, ①. */
const PLACE = '[A-Za-z甲乙丙丁①-⑨]'

/** What can be asked of a map with terrain, contours and land use, in the words of questions. */
const SUBJECTS = {
  cliff: '陡崖.*[高差]',
  signs: `部位|${PLACE}(.*地[形貌]|处是什么)|越往里|^(?!.*河).*([凸弯重闭].*地形|等高线.*[凸弯重闭]|[凸弯重闭].*等高线)`,
  kinds: '[几五]种.*地形|地形.*[几五]种|(什么是|地[形势貌][和与跟])地[形势貌]',
  meaning: `^(?!.*[这该此本]).*(${WORDS}).*(意思|含义|区[别分]|怎么分|[异不相]同|特[点征]|相等|怎[么样]形成|怎么来|一般|通常)|什么[是叫](${WORDS})`,
  interval: '等高距|等高线.*[差隔]',
  sight: '通视|看[得不]?见|能.*看到|遮挡|挡住',
  use: `[地里儿处山原图坡区谷岸游].*(适[合宜]|合适|[开发]展|开发|利用|退耕|开垦|[建修盖搭]|[能以]种)|适[合宜].*[坡处]|地[形势]对.*业|^(?=.*(哪|处|能|选|建|修|沿|为什么|分布|影响|条件)).*(${BUILT})`,
  steepest: '最陡|哪[里儿].*陡',
  height:
    '海拔|高程|高[差度]|落差|高多少|[爬上]升|哪[^个]*[高低]|最[高低]的?[地点处峰山位在多]|[山峰点处地顶里].*多高|[山峰点处在].*多少米|[谷沟峡].*多深|(中间|四周).*[高低]',
  flow: '流[向到往去]|[水河溪流].*([往向朝从].*[哪流]|方向)|发源|源头|[上下]游|入海口|河口',
  water: '[河湖溪泉洪淹]|水[流系力能]|[有雨积涨分]水|支流|汇[合入集到成]|瀑布|漂流',
  which: `[这该此本框圈].*(${FORMS})`,
  word: FORMS,
  spacing: '坡|陡|[平和]缓|平坦|[疏密]|线.*[远近宽窄]|省力|[登爬上]山|滑雪',
  landform: '地形(?!图|高低)|地貌|地势|起伏|平地|平的|山区|这[张幅].*等高线',
  term: WORDS,
  everything:
    '这[里儿片块张幅]|这是什么地|这个?(地|图|区)|[该此本][地图区处]|图[上中里示]|[框圈]|选区|屏幕|范围|[图区]域?.*面积|面积.*[图区]',
}

export type Subject = keyof typeof SUBJECTS

/** What no terrain tells, also where the question points at the map. */
const BEYOND_MAP =
  /气候|气温|温度|降[水雨]|下雨(?!后)|天气|人口|(?<!(地形|地貌|部位).*)名[字称]|这.*叫什么|哪个?[省市县国]|历史|经济|植被|土壤|地震|矿|灾害|滑坡|泥石流|成因|喀斯特|丹霞|冰川|谁|什么时候|导[出入]|插入|电流|洋流|海水|股票|[浮重磁]力|密度|函数|方程|三角形|抛物线|小球|心理/

/** What a question asks of the open map, by the first words that fit; undefined when that can't tell. */
export function subjectOf(question: string): Subject | undefined {
  if (BEYOND_MAP.test(question) || otherLands(question).elsewhere.length) return undefined
  const subjects = Object.keys(SUBJECTS) as Subject[]
  return subjects.find((subject) => new RegExp(SUBJECTS[subject]).test(question))
}
