/*
 * Finds the route of the current layer under the pointer and offers dragging and deletion for it.
 * `hit` answers the route together with its layer, and `remove` relies on that layer as the owner.
 */
import { deleteEntry } from '../../cartography/objects/hits'
import { hold } from '../../cartography/objects/moves'
import { nearestOn } from '../../core/basics/corners'
import { curLayer, isLayerShown } from '../../core/state/layers'
import type { Route } from '../../core/state/records'
import type { Layer } from '../../core/state/state'
import { toast } from '../../core/windows/messages'
import type { HitTest } from '../../mapview/hand/hit-tests'
import { pushUndo } from '../../mapview/undo/history'
import { placesOnStage, viewAffine } from '../../mapview/view/view'
import { refusesTools } from '../../terrain/layer/locked'

/** Pixels from its line within which a route is hit. */
const REACH = 8

function isOnRoute(route: Route, sx: number, sy: number): boolean {
  const points = placesOnStage(route.pts)
  // `slice(1)` shifts the list by one, so `points[n]` is the start of the segment that ends at
  // `end`: for three points, 0–1 and then 1–2. A route of one point has no segment and is never
  // hit.
  return points.slice(1).some((end, n) => {
    const [x, y] = nearestOn(sx, sy, ...points[n], ...end)
    return Math.hypot(x - sx, y - sy) <= REACH
  })
}

/** Routes of the current layer, as far as they are shown. */
export const routeHits: HitTest = {
  kind: 'route',
  hit(sx, sy) {
    const layer = curLayer()
    const routes = layer && isLayerShown(layer) && viewAffine(layer) ? (layer.routes ?? []) : []
    // Searches from the end, so where routes cross the one added last wins.
    const ref = routes.findLast((route) => !route.off && isOnRoute(route, sx, sy))
    return ref && { kind: 'route', ref, layer }
  },
  press: (hit, at) => hold(hit, at),
  menu: () => [deleteEntry('删除该路线')],
  remove({ ref, layer }) {
    const owner = layer as Layer
    if (refusesTools()) return false
    pushUndo(owner)
    // Compares by identity, so another route with equal points stays.
    owner.routes = owner.routes?.filter((route) => route !== ref)
    toast('已删除该路线')
  },
}
