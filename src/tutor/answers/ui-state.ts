/*
 * Puts the state of the workbench into one Chinese line, for answers that may refer to the screen.
 * Fixed tables turn the ids of tool, view and base map into words, and uiStateText joins the parts
 * that apply.
 */
import { $ } from '../../core/markup/element'
import { curLayer, settingsNow } from '../../core/state/layers'
import { S, type Tool, type ViewName } from '../../core/state/state'
import { intervalText } from '../region/region-brief'

const TOOLS: Record<Tool, string> = {
  select: '选择',
  pan: '平移',
  mouse: '鼠标',
  sel: '选择',
  box: '框选',
  query: '查询高程',
  observer: '观察点',
  los: '通视',
  profile: '剖面',
  draw: '画笔',
  line: '直线',
  arrow: '箭头',
  rect: '矩形',
  ellipse: '椭圆',
  text: '文字',
  erase: '删除标注',
  mark: '高度标记',
  route: '路线批注',
  flabel: '要素标注',
  pin: '地图钉',
  symbol: '放置符号',
}

const VIEWS: Record<ViewName, string> = {
  '2d': '二维等高线',
  '3d': '三维地形',
  map: '制图',
  atlas: '专题地图',
  flat: '二维等高线',
}

const BASEMAPS: Record<string, string> = { none: '无', street: '路网', sat: '影像' }

function layerText(): string {
  const { length } = S.layers
  if (!length) return '图层：无'
  const others = length > 1 ? `（还有 ${length - 1} 个）` : ''
  // With 3 layers the current one is named and the bracket says 还有 2 个; with a single layer there
  // is no bracket.
  return `图层 ${length} 个，当前「${curLayer()?.name || '?'}」${others}`
}

/** Whether answers may tell of what else is on the screen. */
export const usesUI = () => $<HTMLInputElement>('aiUseUI').checked

/** What the user is doing, in one line. */
export function uiStateText(): string {
  const { bmStyle } = settingsNow()
  const parts = [
    `视图：${VIEWS[S.shown]}`,
    `正在用的工具：${TOOLS[S.tool]}`,
    layerText(),
    S.contours && `等高距 ${intervalText(S.contours.interval)}`,
    `底图：${BASEMAPS[bmStyle]}`,
    S.settings.d3Sat && '三维卫星底图：开',
    S.land.items.length && `已圈用地 ${S.land.items.length} 块`,
  ]
  // Missing contours, a satellite setting that is off and a land count of 0 are falsy, so they
  // leave no empty place between the separators.
  return parts.filter(Boolean).join('；')
}
