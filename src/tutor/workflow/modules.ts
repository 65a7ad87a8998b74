/** A part of the program that a lesson needs or doesn't, and where it stands on the screen. */
export interface Module {
  id: string
  /** The group and the name by which the editor shows it. */
  g: string
  n: string
  /** Commands, wherever their buttons stand. */
  acts?: string[]
  /** Data windows, with the commands that open them. */
  windows?: string[]
  /** Other parts of the screen, as a selector. */
  parts?: string
}

const BASEMAPS = ['bmNone', 'bmStreet', 'bmSat', 'bmLabelOn', 'bmRoadOn', 'bmFix']

export const WF_MODS: Module[] = [
  {
    id: 'src',
    g: '数据',
    n: '数据源（示例 / 本地 DEM / 中国 DEM）',
    acts: ['openDEM', 'sample'],
    windows: ['src', 'cn'],
  },
  { id: 'find', g: '数据', n: '地名检索' },
  {
    id: 'base',
    g: '数据',
    n: '底图处理（路网 / 影像 / 纠偏）',
    acts: BASEMAPS,
    windows: ['bm'],
    parts: '#psGcj',
  },
  { id: 'ct', g: '处理', n: '等高线处理（等高距 / 配色）', windows: ['ct'] },
  { id: 'd3', g: '处理', n: '三维设置（夸张 / 配色 / 卫星底图）', windows: ['d3'] },
  { id: 'map', g: '处理', n: '制图整饰（图名 / 图例 / 符号库）', windows: ['map'] },
  { id: 'tools', g: '工具', n: '制图工具条（整条）', windows: ['tools'] },
  { id: 'stPf', g: '工具', n: '剖面', acts: ['tPf'], parts: '#stGrid [data-tool="pf"]' },
  { id: 'stLos', g: '工具', n: '通视', acts: ['tLos'], parts: '#stGrid [data-tool="los"]' },
  { id: 'stBox', g: '工具', n: '框选裁剪', acts: ['tBox'], parts: '#stGrid [data-tool="box"]' },
  { id: 'stRoute', g: '工具', n: '路线批注', acts: ['tRoute'] },
  { id: 'stAnno', g: '工具', n: '标注绘制', acts: ['tAnno'], parts: '#stGrid [data-tool="anno"]' },
  { id: 'stMark', g: '工具', n: '高度标记', acts: ['tMark'] },
  { id: 'stLand', g: '工具', n: '用地类型', acts: ['tLand'] },
  { id: 'stClear', g: '工具', n: '一键清除批注', parts: '#btnClearAll' },
  { id: 'query', g: '工具', n: '高程查询（Q）', acts: ['tQuery'] },
  { id: 'page', g: '图层', n: '页面（单页 / 双页 / 四页）' },
  { id: 'lyr', g: '图层', n: '图层管理', parts: '#lyrSec' },
  { id: 'dem', g: '图层', n: 'DEM 信息', parts: '#demSec' },
  { id: 'terr', g: '图层', n: '地形统计', parts: '#terrSec' },
  { id: 'export', g: '输出', n: '导出图片', acts: ['exportPNG'] },
  { id: 'ai', g: '辅助', n: 'AI 助教面板' },
  { id: 'aitop', g: '辅助', n: '顶栏 AI 助教入口', acts: ['tAi'] },
]

export const isModule = (id: unknown) => WF_MODS.some((module) => module.id === id)
