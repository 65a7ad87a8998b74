import { deleteEntry } from '../../cartography/objects/hits'
import { hold } from '../../cartography/objects/moves'
import { curLayer, isShown } from '../../core/layers'
import { toast } from '../../core/messages'
import type { Route } from '../../core/records'
import type { Layer } from '../../core/state'
import { pushUndo } from '../../mapview/history'
import type { HitTest } from '../../mapview/hit-tests'
import { refusesTools } from '../../mapview/pointer'
import { routeOnStage } from './route-marks'

type Place = [x: number, y: number]

/** Pixels from its line within which a route is hit. */
const REACH = 8

function distance([x, y]: Place, [ax, ay]: Place, [bx, by]: Place): number {
  const [dx, dy] = [bx - ax, by - ay]
  const along = ((x - ax) * dx + (y - ay) * dy) / (dx * dx + dy * dy || 1)
  const t = Math.min(1, Math.max(0, along))
  return Math.hypot(x - ax - t * dx, y - ay - t * dy)
}

function isOnRoute(route: Route, at: Place): boolean {
  const points = routeOnStage(route)
  return points.slice(1).some((end, n) => distance(at, points[n], end) <= REACH)
}

/** Routes of the current layer, as far as they are shown. */
export const routeHits: HitTest = {
  kind: 'route',
  hit(sx, sy) {
    const layer = curLayer()
    const routes = layer && isShown(layer) ? (layer.routes ?? []) : []
    const ref = routes.findLast((route) => !route.off && isOnRoute(route, [sx, sy]))
    return ref && { kind: 'route', ref, layer }
  },
  press: (hit, at) => hold(hit, at),
  menu: () => [deleteEntry('删除该路线')],
  remove({ ref, layer }) {
    const owner = layer as Layer
    if (refusesTools()) return false
    pushUndo(owner)
    owner.routes = owner.routes?.filter((route) => route !== ref)
    toast('已删除该路线')
  },
}
