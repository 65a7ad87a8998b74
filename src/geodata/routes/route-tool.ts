/*
 * Connects the drawing of routes to the user's hand: clicks on the flat map and on the terrain
 * both end in `routeAddPoint`, and the command switches the tool. `startRoutes` ties the bar to
 * the facts that change its content, and must run once the bar's elements exist.
 */
import routeSvg from 'lucide-static/icons/route.svg?raw'
import { on } from '../../core/joints/announce'
import type { Command } from '../../core/joints/commands'
import { $, setText } from '../../core/markup/element'
import { curLayer } from '../../core/state/layers'
import { S } from '../../core/state/state'
import { tip } from '../../core/windows/messages'
import { type MapTool, tapTool } from '../../mapview/hand/pointer'
import { setTool } from '../../mapview/hand/tools'
import type { GroundTool } from '../../terrain3d/ground-tools'
import { clearAllRoutes, routeAddPoint } from './routes'

export const routeTool: MapTool = tapTool(({ x, y }) => routeAddPoint(x, y))

/** The same on the terrain of the 3D view. */
export const routeTool3d: GroundTool = {
  again: '点一下',
  isPoint: true,
  press({ x, y }) {
    routeAddPoint(x, y)
    return undefined
  },
}

export const routeCommand: Command = {
  act: 'tRoute',
  label: '路线批注',
  title: '路线批注：在二维或三维图上依次点击，画出一条路线（R）',
  icon: routeSvg,
  hint: 'R',
  run() {
    // Running the command again while the tool is active goes back to selecting.
    if (S.tool === 'route') return setTool('select')
    setTool('route')
    tip('路线批注：在二维或三维图上依次点击落点，双击 / 回车结束', 3200)
  },
  on: () => S.tool === 'route',
  needs: 'map',
}

/** The bar below the side tools tells what the current layer has, while the tool is active. */
function updateRouteBar() {
  $('routeBar').hidden = S.tool !== 'route'
  const routes = curLayer()?.routes ?? []
  // Counts hidden routes too, but not the one being drawn, which isn't on the layer yet. Routes of
  // 3 and 5 points give 2 routes and 8 points.
  const points = routes.reduce((sum, { pts }) => sum + pts.length, 0)
  setText($('routeN'), routes.length ? `${routes.length} 条 · 共 ${points} 个落点` : '还没有路线')
}

export function startRoutes() {
  for (const fact of ['tool', 'layers', 'selection'] as const) on(fact, updateRouteBar)
  $('btnRouteClear').addEventListener('click', clearAllRoutes)
  // Fills the bar at the start, before one of the facts is announced.
  updateRouteBar()
}
