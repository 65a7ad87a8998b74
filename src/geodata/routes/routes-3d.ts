import type { Route } from '../../core/records'
import { growth } from '../../mapview/contour-labels'
import {
  disc,
  type Overlay,
  type OverlayPainter,
  polyline,
  stroke,
  write,
} from '../../terrain3d/overlay'
import { d3PointVisible, type Point } from '../../terrain3d/sight'
import { routeBegun } from '../outline/begun'
import { middleOf } from './route-marks'

/** Cells of the 3D grid between two looks whether the terrain hides a route, and how many at most. */
const STEP = 1.6
const MOST = 180

/** Metres that a route lies above the ground. */
const LIFT = 2

/** The stretches of a route that can be seen: where a hill hides it, the line breaks off. */
function visibleRuns({ view, at, live }: Overlay, pts: Route['pts']): Point[][] {
  const lengths = pts.slice(1).map(([x, y], n) => Math.hypot(x - pts[n][0], y - pts[n][1]))
  const length = lengths.reduce((sum, part) => sum + part, 0)
  const step = Math.max((STEP * live!.work.cols) / view.grid.cols, length / MOST)
  const runs: Point[][] = [[]]
  lengths.forEach((part, n) => {
    const [[ax, ay], [bx, by]] = [pts[n], pts[n + 1]]
    const count = Math.max(1, Math.ceil(part / step))
    for (let k = n ? 1 : 0; k <= count; k++) {
      const x = ax + ((bx - ax) * k) / count
      const y = ay + ((by - ay) * k) / count
      if (d3PointVisible(view, x, y, LIFT)) runs.at(-1)!.push(at(x, y))
      else if (runs.at(-1)!.length) runs.push([])
    }
  })
  return runs.filter((run) => run.length > 1)
}

function drawRoute(overlay: Overlay, { pts, color, name }: Route, dash?: number[]) {
  const { pen, at, view } = overlay
  const scale = growth()
  if (pts.length > 1) {
    const line = new Path2D()
    for (const run of visibleRuns(overlay, pts)) line.addPath(polyline(run))
    stroke(pen, line, { color, width: 2.8 * scale, casing: 2.2 * scale, dash })
  }
  const isSeen = ([x, y]: Route['pts'][number]) => d3PointVisible(view, x, y, LIFT)
  pts.forEach((point, n) => {
    const radius = scale * (n && n < pts.length - 1 ? 2.4 : 4.2)
    if (isSeen(point)) disc(pen, at(...point), radius, '#fff', { color, width: 2 * scale })
  })
  const middle = middleOf(pts)
  if (!name || !isSeen(middle)) return
  const [x, y] = at(...middle)
  write(pen, name, [x, y - 12 * scale], { size: 12 * scale, color: '#1a2432', halo: 3.6 * scale })
}

/** The routes of the current layer, as far as the terrain doesn't hide them. */
export const routes3d: OverlayPainter = {
  name: 'routes',
  paint(overlay) {
    for (const route of overlay.live?.routes ?? []) if (!route.off) drawRoute(overlay, route)
  },
}

export const newRoute3d: OverlayPainter = {
  name: 'route being drawn',
  isTool: true,
  paint(overlay) {
    const route = overlay.live && routeBegun()
    if (route?.pts.length) drawRoute(overlay, route, [8, 6])
  },
}
