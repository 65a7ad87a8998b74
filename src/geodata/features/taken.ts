import { isLayerShown } from '../../core/state/layers'
import type { Box } from '../../core/state/records'
import { S } from '../../core/state/state'
import { growth } from '../../mapview/contours/contour-labels'
import { viewAffine } from '../../mapview/view/view'
import { letterBoxes } from './draw-names'
import { type FeatureLayer, featureLayers } from './feature-layer'
import { boxAround, shapesOf } from './shapes'
import { isOn } from './tiles'

/** With more points than this they cover the map anyway: numbers then stand among them. */
const MANY_POINTS = 300
/** Pixels from the middle of a point's marker to its edge, at the plain size. */
const MARKER = 5

function markerBoxes(layer: FeatureLayer): Box[] {
  const { items } = layer.feat
  const to = isLayerShown(layer) && items[0].t === 'point' ? viewAffine(layer) : null
  const shapes = to && items.length <= MANY_POINTS && shapesOf(layer.feat)
  if (!shapes) return []
  const { points, starts } = shapes
  const reach = (MARKER * growth()) / S.view.k
  return items.flatMap(({ kind }, index) => {
    const at = 2 * starts[index]
    const place = [to.ox + points[at], to.oy + points[at + 1]] as const
    return isOn(layer, kind, index) ? [boxAround(...place, reach)] : []
  })
}

/** What elevation numbers would hide: names, and the markers of places. */
export const takenByFeatures = (): Box[] => [
  ...letterBoxes(),
  ...featureLayers().flatMap(markerBoxes),
]
