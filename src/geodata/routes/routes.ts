/*
 * Keeps the life of a route from first click to removal. `routeAddPoint` gathers points in
 * `S.routePend`, and `routeFinish` moves them to the current layer as a selected route, or
 * discards them when there are fewer than two.
 */
import { curLayer } from '../../core/state/layers'
import type { Route } from '../../core/state/records'
import { S } from '../../core/state/state'
import { tolConfirm } from '../../core/windows/dialogs'
import { tip, toast } from '../../core/windows/messages'
import { addLayer, leaveWaiting } from '../../mapview/hand/current-layer'
import { clearAllSel, selectOnMap, setTool } from '../../mapview/hand/tools'
import { setCorner } from '../../mapview/undo/corners'
import { afterEditableChange, pushUndo } from '../../mapview/undo/history'
import { requestView } from '../../mapview/view/frame'
import { refusesTools } from '../../terrain/layer/locked'
import { isSamePlace } from '../../terrain3d/same-place'
import { beginHere, routeBegun } from '../outline/begun'
import type { Outline } from '../outline/outlines'

/** The routes of a layer take them in turn. */
const ROUTE_COLORS = ['#d94f2b', '#1a6fd4', '#1e8e4a', '#8e44ad', '#c9973f']

/** Sets the next point of the route being drawn, in the cells of the view. */
export function routeAddPoint(x: number, y: number) {
  // The first click begins the route, later ones continue it. The colour is provisional:
  // `routeFinish` chooses the final one.
  S.routePend = routeBegun() ?? { color: ROUTE_COLORS[0], name: '', ...beginHere() }
  const { pts } = S.routePend
  const last = pts.at(-1)
  if (isSamePlace(last && { x: last[0], y: last[1] }, { x, y })) return
  // `pts` was taken before this call, so the counts below hold only as long as `setCorner` extends
  // that same array.
  setCorner<Route['pts'][number]>(S.routePend, [x, y])
  if (pts.length === 1) tip('已落第一个点：继续点击加点，双击或回车结束，Esc 取消', 4200)
  else tip(`已加入第 ${pts.length} 个点（双击 / 回车结束）`, 1800)
}

/** Puts the route being drawn on the current layer. Answers it. */
function routeFinish(): Route | undefined {
  const pts = routeBegun()?.pts ?? []
  if (pts.length < 2) {
    S.routePend = undefined
    requestView()
    tip('至少要两个点才能连成一条线', 2400)
    return undefined
  }
  leaveWaiting()
  // When refused, `S.routePend` keeps its points.
  if (refusesTools()) return undefined
  pushUndo()
  const layer = curLayer() ?? addLayer('标注')
  const { routes = [] } = layer
  // The number of routes already there picks the colour: with five colours, the sixth route has
  // index 5 % 5 = 0 and takes the first again.
  const route = { pts, color: ROUTE_COLORS[routes.length % ROUTE_COLORS.length], name: '' }
  layer.routes = [...routes, route]
  S.routePend = undefined
  selectOnMap({ kind: 'route', ref: route, layer })
  if (S.tool === 'route') setTool('select')
  toast(
    `已生成路线批注（${pts.length} 个点）。右键可删除；要改名，先打开「视图 → 制图设置」，点选它，在左栏下方填名称`,
    5200,
  )
  return route
}

export const newRoute: Outline = {
  // A pending route without points doesn't count as begun.
  isBegun: () => !!routeBegun()?.pts.length,
  finish: routeFinish,
  drop() {
    S.routePend = undefined
  },
  dropped: '已取消当前路线',
}

/** Removes the routes of the current layer, after a question. */
export async function clearAllRoutes() {
  // Held from before the question, so the answer clears the layer that was asked about even if
  // another has become current meanwhile.
  const layer = curLayer()
  if (!layer) return
  const count = layer.routes?.length ?? 0
  if (!count) return toast('当前图层还没有路线', 1800)
  if (refusesTools()) return
  const question =
    `将删除当前图层全部 ${count} 条路线${newRoute.isBegun() ? '（含正在绘制的那条）' : ''}。\n` +
    '删除后可用「撤销」恢复。继续？'
  if (!(await tolConfirm(question))) return
  pushUndo(layer)
  layer.routes = []
  S.routePend = undefined
  clearAllSel()
  afterEditableChange(layer)
  toast(`已清除 ${count} 条路线（可撤销恢复）`, 2600)
}
