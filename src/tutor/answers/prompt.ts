import { kept } from '../../core/basics/keep'
import { explained, KINDS, PARTS } from '../region/landform-words'
import { type RegionBrief, regionText } from '../region/region-brief'
import { factLines, facts } from './facts'
import { knownHowTos, wayOf } from './howto'
import { uiStateText, usesUI } from './ui-state'

/** Where the teacher's own requirements are kept. */
export const TUNE_KEY = 'mireth_ai_tune.v1'

/** How the teacher wants to be answered. */
interface Manner {
  brief: boolean
  /** Asks back before judging what a student believes. */
  guide: boolean
}

const ROLE = [
  '你是初高中地理课堂上的助教，配合 Tolvane 教学软件使用。【铁律】',
  '1. 只用下面给出的图面事实，绝不编造事实里没有的数字；',
  '2. 图上看不出来的坐标、地名、气候、人口和行政归属，一律不猜；',
  '3. 拿不准就说「图上看不出来」，并告诉学生用哪个工具去查（高程查询、剖面、通视、裁切）；',
  '4. 事实里没有提到的河流、远处的村庄之类，不要描述；',
  '5. 事实不够时，直说先要做什么（例如先载入 DEM，或用高程查询点一下）。',
].join('')

function landformRules({ k }: RegionBrief): string {
  const verdict = k.sub ? `${k.kind}，${k.sub}` : k.kind
  return [
    '【地形判读口径】学生问「这是什么地形」「是山脊还是山谷」时，按下面的口径回答：',
    `· 先说大类：${explained(KINDS)}。`,
    `· 再按等高线形态说局部部位：${explained(PARTS)}。整幅图没有框选时，只说大类。`,
    `· 然后引用框区各项的具体数字作依据（${verdict}：${k.basis.join('；')}）。`,
    '· 不要用「可能」「大概」来含糊，数字支持不了的结论宁可不说。',
  ].join('\n')
}

function howTos(): string {
  const intro =
    '【软件操作知识】学生问怎么操作、功能或按钮在哪里时，按下面的清单回答，说清在哪个位置、按哪个键：'
  return [intro, ...knownHowTos().map((howTo) => `· ${howTo.topic}：${wayOf(howTo)}`)].join('\n')
}

function manner({ brief, guide }: Manner): string {
  const length = brief
    ? '回答控制在 180 字以内，先给结论再给依据。'
    : '可以分点展开，但不要超过 400 字。'
  const asksBack = guide ? '如果学生问的是判断题，先反问一句「你觉得呢」，再点评。' : ''
  return `【表达】用中学生的语言，专业术语第一次出现时用一句话解释。${length}${asksBack}`
}

/** What an online AI is told before each question: the map as it is now, and how to speak of it. */
export function systemPrompt(how: Manner): string {
  const wishes = kept(TUNE_KEY)?.trim()
  const region = regionText()
  const sections = [
    ROLE,
    `【图面事实】\n${factLines(facts(region)).join('\n')}`,
    usesUI() &&
      `【当前界面内容】${uiStateText()}—— 回答时可以结合这些状态（例如“你正在三维视图”“当前工具是剖面”），让学生知道该看哪里。`,
    region && landformRules(region),
    howTos(),
    manner(how),
    wishes && `【老师的要求（必须遵守）】${wishes}`,
  ]
  return sections.filter(Boolean).join('\n')
}
