import { nearestOn } from '../../core/basics/corners'
import { isLayerShown } from '../../core/state/layers'
import { S } from '../../core/state/state'
import { screenToDem, viewAffine } from '../../mapview/view/view'
import { clipBox, isInside } from './clip'
import { type FeatureLayer, featureLayers } from './feature-layer'
import { shapesOf } from './shapes'
import { isOn } from './tiles'

/** A feature under the pointer. */
interface FeatureHit {
  layer: FeatureLayer
  /** Index of the feature, and of its place next to the pointer. */
  index: number
  place: number
}

/** Pixels beside a feature that still mean it. */
const REACH = 14

/** The feature next to a stage pixel, among those that can be seen there. */
export function featureAt(sx: number, sy: number): FeatureHit | undefined {
  const [X, Y] = screenToDem(sx, sy)
  let least = REACH / S.view.k
  let best: FeatureHit | undefined
  for (const layer of featureLayers()) {
    const to = isLayerShown(layer) && viewAffine(layer)
    const shapes = to && shapesOf(layer.feat)
    if (!shapes) continue
    const [x, y] = [X - to.ox, Y - to.oy]
    if (!isInside(x, y, clipBox(layer))) continue
    const { points, starts } = shapes
    layer.feat.items.forEach(({ kind }, index) => {
      if (!isOn(layer, kind, index)) return
      const [first, last] = [starts[index], starts[index + 1] - 1]
      for (let n = first; n <= last; n++) {
        const next = Math.min(last, n + 1)
        const [nearX, nearY] = nearestOn(
          x,
          y,
          points[2 * n],
          points[2 * n + 1],
          points[2 * next],
          points[2 * next + 1],
        )
        const away = Math.hypot(nearX - x, nearY - y)
        if (away >= least) continue
        least = away
        best = { layer, index, place: n - first }
      }
    })
  }
  return best
}
