import { keep, kept } from '../../core/basics/keep'
import type { ViewName } from '../../core/state/state'
import { isModule, WF_MODS } from './modules'

export interface Workflow {
  id: string
  name: string
  /** What it switches to; `auto` stays in the view that is shown. */
  view: Exclude<ViewName, 'atlas' | 'flat'> | 'auto'
  /** Ids of the modules that it keeps, or `*` for all. */
  mods: string[] | '*'
  /** What it is for, in a line. */
  d: string
  /** A title for what the class works with; only presets have one. */
  lt?: string
}

const list = (ids: string) => ids.split(' ')

export const WF_PRESETS: Workflow[] = [
  {
    id: 'all',
    name: '全部功能',
    view: 'auto',
    mods: '*',
    lt: '数据导入与基础处理',
    d: '不做精简，所有面板与工具都在。备课和排查问题时用这个。',
  },
  {
    id: 'teach',
    name: '课堂讲授',
    view: 'auto',
    mods: list('ct d3 tools stPf stLos stRoute stAnno stMark stClear lyr ai aitop export'),
    lt: '课堂工具与等高线',
    d: '老师演示为主：只留已导入的项目内容、等高线与三维设置、批注工具和图层。',
  },
  {
    id: 'explore',
    name: '学生探究',
    view: '2d',
    mods: list(
      'src find base ct d3 tools stPf stLos stRoute stAnno stMark stLand stClear lyr page dem terr ai aitop',
    ),
    lt: '数据与探究工具',
    d: '学生自己动手：能载入数据、查询、画剖面、圈用地，引导式探索。',
  },
  {
    id: 'contour',
    name: '等高线判读',
    view: '2d',
    mods: list('src ct d3 tools stPf stMark stRoute lyr dem terr ai aitop'),
    lt: '等高线与判读工具',
    d: '必修一：山峰 / 山脊 / 山谷 / 鞍部，等高线疏密与坡度陡缓。',
  },
  {
    id: 'section',
    name: '剖面与通视',
    view: '2d',
    mods: list('src ct tools stPf stLos stAnno stMark stRoute lyr dem terr ai aitop'),
    lt: '剖面与通视工具',
    d: '必修一：地形剖面图的绘制、通视判断与选址（瞭望塔 / 公路）。',
  },
  {
    id: 'land',
    name: '土地利用',
    view: '2d',
    mods: list(
      'src find base ct tools stLand stAnno stMark stRoute lyr page dem terr ai aitop export',
    ),
    lt: '数据与用地工具',
    d: '必修二：地形与人类活动，圈出农业用地 / 生态用地 / 居住用地并比较。',
  },
  {
    id: 'carto',
    name: '地图制图',
    view: 'map',
    mods: list('src base ct map tools stAnno stMark stRoute lyr dem aitop export'),
    lt: '制图与符号',
    d: '地理实践力：图名、指北针、比例尺、图例、图廓与成图导出。',
  },
]

const OWN_KEY = 'mireth_wf_custom.v1'

function readWorkflow({ id, name, view, mods }: Partial<Workflow>): Workflow[] {
  if (!id || !name || typeof id !== 'string' || typeof name !== 'string') return []
  const known = Array.isArray(mods) ? mods.filter(isModule) : []
  const isView = view === '2d' || view === '3d' || view === 'map'
  return [{ id, name, view: isView ? view : 'auto', mods: known, d: ownNote(known) }]
}

export const ownNote = (mods: string[]) => `自定义 · ${mods.length} 个模块`

/** The teacher's own workflows, in the order in which they were made. */
export function wfCustoms(): Workflow[] {
  try {
    const list: unknown = JSON.parse(kept(OWN_KEY) ?? '[]')
    return Array.isArray(list) ? list.flatMap((item) => readWorkflow(item ?? {})) : []
  } catch {
    return []
  }
}

/** False when the browser keeps them only as long as the program is open. */
export const wfSaveCustoms = (list: Workflow[]): boolean => keep(OWN_KEY, JSON.stringify(list))

export function wfGet(id: string | null | undefined): Workflow | undefined {
  return [...WF_PRESETS, ...wfCustoms()].find((workflow) => workflow.id === id)
}

/** The modules that a workflow keeps. */
export const modulesOf = ({ mods }: Workflow): string[] =>
  mods === '*' ? WF_MODS.map(({ id }) => id) : mods
