import { KINDS, PARTS } from '../region/landform-words'

const MEANINGS: Record<string, string> = { ...KINDS, ...PARTS }
const WORDS = Object.keys(MEANINGS)

/** Whether a question asks what landform something is. */
export const terrainAsk = (question: string) =>
  /[什哪]么?种?(地形|地貌)|地形类型|地貌类型|地形部位|山丘/.test(question) ||
  WORDS.some((word) => question.includes(word))

/** Whether nothing of a question is left without these words. What is left may name another land. */
export const isAllOf = (question: string, words: RegExp) =>
  question.replace(words, '').replace(/[\s，。、？?！!]/g, '') === ''

const OF_MEANINGS =
  /什么|叫做?|意思|是指|指的?|是|怎么样?|怎样|如何|看出|[看认找]|识别|辨认|判断|判读|区分|区别|不同|特[点征]|解释|一下|等高线|图|上|有|在|哪[里儿]?|和|与|跟|的|呢|吗|请问?/g

/** The landform words whose meaning is asked for, each with its meaning. */
export function askedWords(question: string): [word: string, meaning: string][] {
  const found = WORDS.filter((word) => question.includes(word))
  const rest = found.reduce((text, word) => text.replaceAll(word, ''), question)
  return isAllOf(rest, OF_MEANINGS) ? found.map((word) => [word, MEANINGS[word]]) : []
}

const POINTS_AT_MAP =
  /这[里儿片块张幅座些是]|这个?(地方|地区|区域|范围|位置|山|图|地形)|此处|本[图区]|(?<!(世界|中国|全国)地?)图[上中里]|[框圈选](选|出|起|中|的|了)|选区|屏幕上/

const OF_MEASURES =
  /最|等高距|海拔|高程|高度|高差|落差|相对|平均|坡度?|地势|等高线|地图|全图|整幅图?|[疏密高低大小陡缓]|平坦?|稀疏|密集|山?[点处峰山]|地[方点]|位置|哪一?[里儿座边个面]?|什么|为何|怎么样?|越|不同|不一样|不|说明|代表|表示|在|是|有|多少?|几|米|度|的|和|与|及|跟|分别|差|呢/g

const RIVERS = '(这条)?(河[流水]?|[溪雨]水|小[河溪]|溪流|水流?)'
const WHERE = '在?(哪[里儿]|哪(一?些?个?)(地方|块|片|边|处)|什么地方)'
const BUILDINGS = '(村[庄子落]|房[子屋]|城[市镇]|居民点|学校|工厂|水库|[农梯]田)'
const USES = '(建|修(?!改)|盖|造|种|耕|住|开[发垦]|发展)'

/** What people ask of the map before them: it begins so when no river and no land has a name. */
const NAMES_NO_LAND = [
  `${RIVERS}的?(会|将|要|应该|可能|大概|最[后终])*(流[向到往去]|[往向朝从]|方向|在哪)`,
  `${WHERE}有${RIVERS}`,
  `${WHERE}(的?(地形|地面|土地))?(最|更|比较)?(适合|适宜|能|可以)?${USES}`,
  `${BUILDINGS}(应该|最好|适合|可以)?${USES}在哪`,
  `(最|更|比较)?适[合宜]${USES}`,
].map((start) => new RegExp(`^(请问)?${start}`))

/**
 * Whether a question is about the open map: it points at it, or it asks for what is measured and
 * names no land at all.
 */
export const asksOfMap = (question: string) =>
  POINTS_AT_MAP.test(question) ||
  NAMES_NO_LAND.some((start) => start.test(question)) ||
  (/最|高|低|坡|陡|[疏密]|海拔|平坦/.test(question) &&
    isAllOf(question.replace('为什么', ''), OF_MEASURES))

/** What no terrain tells, also where the question points at the map. */
export const isBeyondMap = (question: string) =>
  /气候|气温|温度|降[水雨]|下雨|天气|人口|名[字称]|叫什么|哪个?[省市县国]|属于(?!.*(地形|地貌))|历史|经济|植被|土壤|地震|矿/.test(
    question,
  )
