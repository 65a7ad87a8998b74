import { clamp } from '../../core/basics/numbers'
import { redraw } from '../../core/joints/redraw'
import { featureExtent } from '../../core/state/features'
import { S } from '../../core/state/state'
import {
  demToScreen,
  lonLatToView,
  metresPerPixel,
  scaleLimits,
  stageSize,
} from '../../mapview/view/view'
import type { FeatureLayer } from '../features/feature-layer'

/** Metres a pixel. Closer than this, the map around a single place would be empty. */
const CLOSEST = 10

/** Turns the map to new features when it shows nothing of them. */
export function bringIntoView({ feat }: FeatureLayer) {
  const { xll, yll, xur, yur } = featureExtent(feat)!
  const corner = lonLatToView(xll, yur)
  const end = lonLatToView(xur, yll)
  if (!corner || !end) return
  const [W, H] = stageSize()
  const [left, top] = demToScreen(...corner)
  const [right, bottom] = demToScreen(...end)
  if (right > 0 && left < W && bottom > 0 && top < H) return
  const [width, height] = [end[0] - corner[0], end[1] - corner[1]]
  const closest = (S.view.k * metresPerPixel()) / CLOSEST
  const k = clamp(Math.min((0.9 * W) / width, (0.9 * H) / height, closest), ...scaleLimits())
  const [x, y] = [(corner[0] + end[0]) / 2, (corner[1] + end[1]) / 2]
  S.view = { ...S.view, x, y, k }
  redraw()
}
