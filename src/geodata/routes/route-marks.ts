/*
 * Draws finished routes and the one being drawn as SVG on the flat map. Both painters share
 * `drawRoute`, which differs only by the `Look` it is given: finished routes bring the affine of
 * their layer and may be selected, while the pending one is dashed and brings no affine.
 */
import { mk } from '../../core/markup/element'
import { isLayerShown } from '../../core/state/layers'
import type { Affine, Route } from '../../core/state/records'
import { S } from '../../core/state/state'
import { growth } from '../../mapview/contours/contour-labels'
import { cornerPath } from '../../mapview/marks/path-text'
import type { ScreenPainter } from '../../mapview/screen/screen-layer'
import { markText } from '../../mapview/screen/screen-marks'
import { placesOnStage, viewAffine } from '../../mapview/view/view'
import { routeBegun } from '../outline/begun'

/** The point that bears the name of a route. */
export const middleOf = <T>(points: T[]): T => points[Math.floor(points.length / 2)]

interface Look {
  width: number
  dash?: string
  isSelected?: boolean
  /** How the layer of the route lies in the view. */
  to?: Affine
}

/** Draws a route with the sizes of a plain page. */
function drawRoute(group: SVGGElement, route: Route, { width, dash = '', isSelected, to }: Look) {
  const { color, name } = route
  const scale = growth()
  // Divides the places by the scale that the group multiplies by again, so positions stay put
  // while widths, dots and text grow. At a scale of 1.5, a point at 300 is written as 200 and
  // lands on 300, but a width of 2.6 shows as 3.9.
  const points = placesOnStage(route.pts, to).map(([x, y]): [number, number] => [
    x / scale,
    y / scale,
  ])
  const host = mk('g', { transform: `scale(${scale})` }, group)
  const d = cornerPath(points)
  const line = { d, fill: 'none', 'stroke-linecap': 'round', 'stroke-linejoin': 'round' }
  const casing = { stroke: 'rgba(255,255,255,.92)', 'stroke-width': width + 2.6 }
  // The pale casing goes in first, so that the coloured line covers its middle and leaves a rim of
  // 1.3 on either side.
  mk('path', { ...line, ...casing }, host)
  const dashes: Record<string, string> = dash ? { 'stroke-dasharray': dash } : {}
  mk('path', { ...line, stroke: color, 'stroke-width': width, ...dashes }, host)
  points.forEach(([cx, cy], n) => {
    // The first index is 0 and so falsy: both ends get the large dot, the corners between them the
    // small one.
    const r = n && n < points.length - 1 ? 2.6 : 4.2
    mk('circle', { cx, cy, r, fill: '#fff', stroke: color, 'stroke-width': 2 }, host)
  })
  if (isSelected) {
    const [cx, cy] = points[0]
    const ring = { fill: 'none', stroke: '#1a6fd4', 'stroke-width': 1.3, 'stroke-dasharray': '4 3' }
    mk('circle', { cx, cy, r: 10, ...ring, 'data-ui': 1 }, host)
  }
  if (!name) return
  // With four points the name sits at index 2, a corner of the route and not half of its length.
  const [x, y] = middleOf(points)
  markText(host, x, y - 8, name, '#1a2432', { size: 11.5, edge: 3.4, anchor: 'middle' })
}

export const routeMarks: ScreenPainter = {
  name: 'routes',
  paint(group) {
    for (const layer of S.layers) {
      const to = isLayerShown(layer) ? viewAffine(layer) : null
      if (!to) continue
      for (const route of layer.routes ?? []) {
        const isSelected = S.selObj?.ref === route
        if (!route.off) drawRoute(group, route, { width: 2.6, isSelected, to })
      }
    }
  },
}

export const newRouteMark: ScreenPainter = {
  name: 'route being drawn',
  ofStage: true,
  paint(group) {
    const route = routeBegun()
    if (route?.pts.length) drawRoute(group, route, { width: 2.4, dash: '7 5' })
  },
}
