import { isStudentEdition } from '../../core/outside/edition'
import { KINDS } from '../region/landform-words'
import { howtoAnswer } from './howto'
import { otherLands, provinceOfMap } from './lands'
import * as map from './map-answers'
import type { Answer } from './pieces'
import { FORMS, GROUND, LESSONS, OTHER_SUBJECTS, SITES, WORDS, wordsIn } from './school-words'

const NAMED = Object.keys(KINDS).join('|')
const BUILT = SITES.map(([words]) => words.source).join('|')

/** Exercises name places of the map by letters. */
const PLACE = '([甲乙丙丁①-⑨]|[A-Za-z](?=[处点地]))'

/** Words that point at the open map. */
const HERE = `家乡|这[里儿片块张幅座是附]|这[条个][地图区山坡河谷岛]|([该此]|(?<!基)本)[地图区处]|(?<![形线面])图[中上里示](?!.*(表示|代表))|[框圈]|${PLACE}`

/** Questions that don't: they are about the words of school books. */
const GENERAL = `^(?!.*(${HERE})).*`

const ASKS_WHAT =
  '什么[是叫]|^.{2,4}是什么$|从哪.*算|负|意思|区[别分]|怎[么样](计?算|[分求])|公式|[异不相]同|一样|均匀|线之间.*海拔|相等|特[点征]|为什么[^？]|关系|作用|影响|越.+说明|好处'

const meaning = (question: string) => map.meanings(wordsIn(question))
const kinds = () => map.meanings([...GROUND, ...Object.entries(KINDS)])

/** What stands in a question for a word that only school books explain: 阳坡 doesn't ask for slopes. */
const LESSON = '※'

/** What questions are about: the first whose words one has answers it. */
const SUBJECTS: [words: string, answer: (question: string) => Answer | undefined][] = [
  [`${GENERAL}(${LESSON}|(?=.*(${ASKS_WHAT})).*(${NAMED}))`, meaning],
  [OTHER_SUBJECTS.source, () => undefined],
  ['(?<!我)适|发展|开发|利用(?!等高线)|开垦|退耕|布局|[建修盖搭]|优势', map.use],
  ['选[址在线]|[放设]在?哪|[能以]种|种[植什]|[农林牧产]业', map.use],
  [`^(?!.*(看(?!日)|[见望低陡${LESSON}]|高(?!线)|方向|海拔|距离)).*(${BUILT})`, map.use],
  ['通视|(?<!图上)看[得不]?([见清]|到(?!的))|望见|挡', map.sight],
  ['陡崖.*(高(?!线)|差)', map.cliff],
  [
    `^(?!.*(${HERE}|${NAMED}|之间|等高线|部位|河))(.*[高低陡缓平绕大小].*(地.?[是叫为]|什么地)|.*([几五哪][种类]|什么是|[和有]).*地[形貌势]|.*地[形貌].*([几五][种类]|种类|哪些|怎么(?!样)|变化|因素|形成|原因)|怎.*判断.*地形)`,
    kinds,
  ],
  [`(?=.*(${ASKS_WHAT}|${NAMED}))${GENERAL}(${WORDS})`, meaning],
  [`部位|地形名称|${PLACE}[处地]?(是什么|.*地[形貌])|[凸凹弯]|越往`, map.signs],
  ['重[合叠]|闭合|等高线.*(什么地|四周)|山.*([之中]间.*(什么|哪)|中间低)', map.signs],
  ['等高距|等高线.*[差隔]', map.interval],
  ['最[陡密]|坡度最大|哪[里儿].*陡', map.steepest],
  ['海拔|高程|高[差度]|[高低深]多少|落差|[爬上]升|升高|哪[^个]*[高低]', map.height],
  ['最[高低]的?[地点处峰山位在多]|山[顶峰].*在.*哪|[山峰点处在坝].*多少米|多深', map.height],
  [`${PLACE}.*哪.*[高低]|[山峰点处地顶里岛].*(多高|高不高)|(中间|四周).*[高低]`, map.height],
  ['流[向到往去]|[水河溪流].*([往向朝从].*[哪流]|方向|怎么流)', map.flow],
  [LESSON, meaning],
  ['坡|陡(?!崖)|[平和]缓|平坦|平([不吗]|$)|[疏密]|线.*[远近]|省力', map.spacing],
  ['(?<!山)上山|条路|路线|线路', map.spacing],
  [`([这此本框圈]|(?<!应)该).*(${FORMS})|属于|地形(?!图|高低)|地貌|地势|起伏|平地`, map.landform],
  ['平的|这[张幅].*等高线', map.landform],
  [`(${HERE}|[哪找]|发育).*[河湖溪泉水]|[河湖溪泉水].*(哪里|在|出现)`, map.water],
  [WORDS, meaning],
  [`${HERE}|选区|屏幕|范围|[图区]域?.*面积|面积.*[图区]`, map.everything],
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
  const [land, ...others] = otherLands(question, new RegExp(HERE).test(question))
  const isElsewhere = others.length > 0 || (land && land !== provinceOfMap())
  if (isElsewhere) return undefined
  const asked = question.replaceAll('山区', '山地')
  const text = asked.replace(new RegExp(LESSONS, 'g'), LESSON)
  const answer = SUBJECTS.find(([words]) => new RegExp(words).test(text))?.[1](asked)
  return answer && land ? [`下面说的是这张图，不一定是整个${land}。\n`, ...answer] : answer
}

/** An answer without any online AI: from what the workbench has measured. */
export const localAnswer = (question: string): Answer =>
  howtoAnswer(question) ??
  (ASKS_FOR_HELP.test(question) ? overview() : (ofMap(question) ?? beyond()))
