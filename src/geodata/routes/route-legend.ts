/*
 * Builds the legend rows for the routes on the current page's layers, hidden routes included, each
 * with a line sample and a switch that can be undone.
 */
import { isLineIn } from '../../cartography/legend/in-sight'
import type { LegendRow } from '../../cartography/legend/parts'
import { isLayerShown } from '../../core/state/layers'
import type { Route } from '../../core/state/records'
import { type Layer, S } from '../../core/state/state'
import { pushUndo } from '../../mapview/undo/history'
import { viewAffine } from '../../mapview/view/view'

function rowOf(layer: Layer, route: Route, index: number): LegendRow {
  const { color, off } = route
  const name = route.name || '路线批注'
  return {
    key: `route:${layer.id}:${index}`,
    name,
    sample: { type: 'line', color, width: 2.8 },
    isOff: !!off,
    toggle() {
      pushUndo(layer)
      // `off` is the value from when the row was built, not the present one. A row is therefore
      // good for one switch, after which the rows must be built anew; the message reads the old
      // value too.
      route.off = !off
      return `${name} 已${off ? '显示' : '隐藏'}`
    },
    onMap: off || !isLayerShown(layer) || !viewAffine(layer) ? undefined : `route:${color}:${name}`,
    isIn: (area) => isLineIn(layer, route.pts, area),
  }
}

/** A row for each route of the page. */
export const routeLegend = () =>
  S.layers
    .filter((layer) => layer.page === S.curPage)
    .flatMap((layer) => (layer.routes ?? []).map((route, n) => rowOf(layer, route, n)))
