import type { Message } from '../chat/provider'
import { isModule, WF_MODS } from './modules'
import type { Workflow } from './workflows'

/** What a sentence about a lesson leads to. */
export interface Plan {
  name: string
  view: Workflow['view']
  mods: string[]
  /** Why these modules, in a line. */
  why: string
}

/** What nearly every lesson needs. */
export const BASIC_MODULES = ['src', 'ct', 'tools', 'lyr', 'ai', 'aitop']

/** Words of a sentence, and the modules that they ask for. */
const RULES: [words: RegExp, modules: string][] = [
  [/剖面|切面|横切/, 'src ct tools stPf lyr'],
  [/通视|视线|遮挡|瞭望|看得见/, 'src ct tools stLos lyr'],
  [/等高线|判读|山脊|山谷|鞍部|陡|缓|坡度/, 'src ct d3 tools stMark lyr dem'],
  [/三维|立体|沙盘|模型/, 'src ct d3 lyr'],
  [/用地|土地|规划|耕地|聚落|城镇|乡村|农业|选址/, 'src base ct tools stLand lyr'],
  [/制图|出图|地图|符号|图例|比例尺|成图/, 'src ct map tools stAnno lyr export'],
  [/查询|测量|读高程|高程点/, 'src ct tools stMark lyr dem'],
  [/导入|数据|DEM|地形数据/, 'src lyr'],
  [/底图|影像|卫星|路网/, 'src base lyr'],
  [/批注|标注|路线|讲解/, 'tools stAnno stRoute'],
]

const NAMES: [words: RegExp, name: string][] = [
  [/等高线|判读/, '等高线判读'],
  [/剖面/, '剖面分析'],
  [/通视/, '通视与选址'],
  [/用地|土地/, '土地利用'],
  [/制图|出图/, '地图制图'],
  [/三维|立体/, '三维地形'],
  [/(?:)/, '自定义工作流'],
]

function viewFor(text: string): Plan['view'] {
  if (/制图|出图|成图/.test(text)) return 'map'
  return /三维|立体|沙盘/.test(text) ? '3d' : '2d'
}

/** A plan by the words of the sentence alone. */
export function wfLocalPlan(text: string): Plan {
  const asked = RULES.filter(([words]) => words.test(text)).flatMap(([, ids]) => ids.split(' '))
  const mods = [...new Set([...BASIC_MODULES, ...asked])]
  const name = NAMES.find(([words]) => words.test(text))![1]
  const why = `按关键词从「${mods.length} 个模块」里挑的（未配置 AI 接口，用的是本地规则）。`
  return { name, view: viewFor(text), mods, why }
}

const isView = (view: unknown): view is Plan['view'] =>
  ['2d', '3d', 'map', 'auto'].includes(view as string)

const FORM = JSON.stringify({
  name: '不超过14字的工作流名',
  view: '2d|3d|map|auto',
  mods: ['id1', 'id2'],
  why: '一句话说明取舍',
})

/** What an AI is asked for a plan. */
export function planRequest(text: string): Message[] {
  const system =
    '你是中学地理教学软件的功能裁剪助手。根据老师的课堂描述，从给定模块里挑出这节课真正要用到的，不要多给。只输出 JSON，不要解释，不要代码块。'
  const modules = WF_MODS.map(({ id, n }) => `${id} = ${n}`).join('\n')
  const user = `老师的描述：${text}\n\n可选模块（id = 名称）：\n${modules}\n\n输出格式：${FORM}`
  return [
    { role: 'system', content: system },
    { role: 'user', content: user },
  ]
}

/** The plan in an AI's answer, which may have words and marks around it. */
export function wfParsePlan(text: string): Plan | undefined {
  try {
    const { mods, view, name, why } = JSON.parse(
      text.slice(text.indexOf('{'), text.lastIndexOf('}') + 1),
    )
    const known = Array.isArray(mods) ? [...new Set(mods.filter(isModule))] : []
    if (!known.length) return undefined
    return {
      name: String(name || 'AI 工作流').slice(0, 18),
      view: isView(view) ? view : 'auto',
      mods: known,
      why: String(why ?? '').slice(0, 120),
    }
  } catch {
    return undefined
  }
}
