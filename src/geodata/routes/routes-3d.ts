/*
 * Paints routes over the 3D terrain, the finished ones and the one being drawn, through one
 * `drawRoute`. Line, dots and name are scaled by `growth`, so that they keep their proportions: at
 * 1.5, a width of 2.8 becomes 4.2.
 */
import type { Route } from '../../core/state/records'
import { growth } from '../../mapview/contours/contour-labels'
import { LIFT, strokeGround } from '../../terrain3d/on-ground'
import { disc, type Overlay, type OverlayPainter, write } from '../../terrain3d/overlay'
import { d3PointVisible } from '../../terrain3d/sight'
import { routeBegun } from '../outline/begun'
import { middleOf } from './route-marks'

function drawRoute(overlay: Overlay, { pts, color, name }: Route, dash?: number[]) {
  const { pen, at, view } = overlay
  const scale = growth()
  // A single point makes no line, but the first click of a new route still gets its dot below.
  if (pts.length > 1) {
    const places = pts.map(([x, y]) => ({ x, y }))
    strokeGround(overlay, places, { color, width: 2.8 * scale, casing: 2.2 * scale, dash })
  }
  // Sight is tested for each point by itself, so a route can lose some dots behind a hill and keep
  // the others.
  const isSeen = ([x, y]: Route['pts'][number]) => d3PointVisible(view, x, y, LIFT)
  pts.forEach((point, n) => {
    const radius = scale * (n && n < pts.length - 1 ? 2.4 : 4.2)
    if (isSeen(point)) disc(pen, at(...point), radius, '#fff', { color, width: 2 * scale })
  })
  const middle = middleOf(pts)
  // The name depends on the middle point alone: if that is hidden, the name is left out even when
  // the rest is in sight.
  if (!name || !isSeen(middle)) return
  const [x, y] = at(...middle)
  write(pen, name, [x, y - 12 * scale], { size: 12 * scale, color: '#1a2432', halo: 3.6 * scale })
}

/** The routes on the land, as far as the terrain doesn't hide them. */
export const routes3d: OverlayPainter = {
  name: 'routes',
  paint(overlay) {
    const routes = overlay.layers.flatMap((layer) => layer.routes ?? [])
    for (const route of routes) if (!route.off) drawRoute(overlay, route)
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
