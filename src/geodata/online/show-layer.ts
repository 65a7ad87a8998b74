import { redraw } from '../../core/joints/redraw'
import { featureExtent } from '../../core/state/features'
import { S } from '../../core/state/state'
import { roomFor, showGround } from '../../mapview/hand/fits'
import {
  demToScreen,
  lonLatToView,
  mapModeOn,
  metresPerPixel,
  stageSize,
} from '../../mapview/view/view'
import type { FeatureLayer } from '../features/feature-layer'

/** Metres a pixel. Closer than this, the map around a single place would be empty. */
const CLOSEST = 10

/**
 * Turns the map to new features when it shows nothing of them. Borders are what a page without terrain
 * is about: there they are seen whole.
 */
export function bringIntoView({ feat }: FeatureLayer, areBorders = false) {
  const { xll, yll, xur, yur } = featureExtent(feat)!
  const corner = lonLatToView(xll, yur)
  const end = lonLatToView(xur, yll)
  if (!corner || !end) return
  const { x0, y0, x1, y1 } = roomFor(1, ...stageSize())
  const [left, top] = demToScreen(...corner)
  const [right, bottom] = demToScreen(...end)
  const isSeen =
    areBorders && mapModeOn()
      ? left >= x0 && right <= x1 && top >= y0 && bottom <= y1
      : right > x0 && left < x1 && bottom > y0 && top < y1
  if (isSeen) return
  const ground = { x0: corner[0], y0: corner[1], x1: end[0], y1: end[1] }
  showGround(ground, 0.9, (S.view.k * metresPerPixel()) / CLOSEST)
  redraw()
}
