import { isStudentEdition } from '../../core/outside/edition'
import { KINDS } from '../region/landform-words'
import { howtoAnswer } from './howto'
import { otherLands, provinceOfMap } from './lands'
import {
  cliff,
  everything,
  flow,
  height,
  interval,
  landform,
  meanings,
  sight,
  signs,
  spacing,
  steepest,
  use,
  water,
} from './map-answers'
import type { Answer } from './pieces'
import { GROUND, LANDFORMS, MEANINGS, OTHER_SUBJECTS, SITES, TAUGHT } from './school-words'

const any = (words: object) => Object.keys(words).join('|')
const [WORDS, FORMS] = [any(MEANINGS), any(LANDFORMS)]
const BUILT = SITES.map(([words]) => words.source).join('|')

const meaning = (question: string) =>
  meanings(Object.entries(MEANINGS).filter(([word]) => question.includes(word)))
const kinds = () => meanings([...GROUND, ...Object.entries(KINDS)])

/** What a map with terrain, contours and land use tells: the first whose words a question has answers it. */
const SUBJECTS: [words: string, answer: (question: string) => Answer][] = [
  [any(TAUGHT), meaning],
  ['陡崖.*[高差]', cliff],
  // Exercises name places by letters: A 处, 甲地, ①.
  ['部位|地形名称|[A-Za-z甲乙丙丁①-⑨](处是什么|.*地[形貌])', signs],
  ['凸|越往里|重[合叠]|闭合|等高线.*弯', signs],
  ['[几五]种.*地|地.*[几五]种|什么是地|和地形|哪种地形[海中四]|的是什么地形', kinds],
  [`什么[是叫](${WORDS})`, meaning],
  [`^[^这该此本]*(${WORDS}).*(意思|区[别分]|怎么分|[异不相]同|特[点征]|相等|一般)`, meaning],
  ['等高距|等高线.*[差隔]', interval],
  ['通视|看[得不]?见|能.*看到|挡', sight],
  ['[地里儿处山原陵图坡区谷岸游].*(适|合适|发展|利用|[建修盖搭]|[能以]种)', use],
  ['开发|退耕|适.*[坡处]|(地[形势]对|山区|[平高]原).*(业|优势|好处)', use],
  [`^(?=.*(哪|处|能|选|建|修|沿|为什么|分布|影响|条件)).*(${BUILT})`, use],
  ['最陡|哪[里儿].*陡', steepest],
  ['坡|陡(?!崖)|[平和]缓|平坦|[疏密]|线.*[远近]|省力|[登爬上]山(?!.*多)|滑雪', spacing],
  ['海拔|高程|高[差度]|落差|[爬上]升|哪[^个]*[高低]|(中间|四周).*[高低]', height],
  ['最[高低]的?[地点处峰山位在多]|[山峰点处地顶里].*(多高|高不高)', height],
  ['[山峰点处在坝].*多少米|[谷沟峡].*多深', height],
  ['流[向到往去]|[水河溪流].*([往向朝从].*[哪流]|方向)', flow],
  ['发源|源头|[上下]游|入海口|河口', flow],
  ['[河湖溪泉洪淹]|水[流系力]|[有雨积涨分]水|支流|汇[合入集到成]|瀑布|漂流', water],
  [`(这|(?<!应)该|此|本|框|圈).*(${FORMS})`, landform],
  [FORMS, meaning],
  ['地形(?!图|高低)|地貌|地势|起伏|平地|平的|山区|这[张幅].*等高线', landform],
  [WORDS, meaning],
  ['这[里儿片块张幅]|这是什么地|这个?(地|图|区)|[该此本][地图区处]|图[上中里示]', everything],
  ['[框圈]|选区|屏幕|范围|[图区]域?.*面积|面积.*[图区]', everything],
]

const overview = (): Answer => [
  '这套工具的主要用法：\n',
  '· 在「数据源」里载入 DEM，或在「地形」里按省、市、县获取\n',
  '· 等高距、颜色和注记在「等高线处理」里改\n',
  '· 剖面、通视、框选、路线、标注和用地都在「制图工具」里\n',
  '· 窗口底部切换二维、三维和制图，图例在画布左下角\n',
  '想让我讲哪一块？',
]

const ASKS_FOR_HELP =
  /^(帮助|功能|怎么用|怎么使用|有[什哪]些?么?功能)|(软件|程序|工具|助教|你).*(怎么用|使用|功能|做什么|会什么)/

/** What only an online AI knows. Pupils can't set one up. */
const beyond = (): Answer =>
  isStudentEdition()
    ? ['这个问题我答不上来，请问问老师。这张图的地形、高程和坡度，可以问我。']
    : [
        '这个问题要由在线大模型来回答，现在还没有接好。请到主页「AI助教」→「AI 配置」里设置，再来问我。',
        '\n',
        {
          muted:
            '这张图的地形、高程和坡度现在就可以问我。找不到功能时，在窗口顶部的搜索框里搜它的名称。',
        },
      ]

/** A question is about the open map when it asks for what that tells, and names no land but the one it is of. */
function ofMap(question: string): Answer | undefined {
  const [land, ...others] = otherLands(question)
  const isElsewhere = others.length > 0 || (land && land !== provinceOfMap())
  if (isElsewhere || OTHER_SUBJECTS.test(question)) return undefined
  const answer = SUBJECTS.find(([words]) => new RegExp(words).test(question))?.[1](question)
  return answer && land ? [`下面说的是这张图，不一定是整个${land}。\n`, ...answer] : answer
}

/** An answer without any online AI: from what the workbench has measured. */
export const localAnswer = (question: string): Answer =>
  howtoAnswer(question) ??
  (ASKS_FOR_HELP.test(question) ? overview() : (ofMap(question) ?? beyond()))
