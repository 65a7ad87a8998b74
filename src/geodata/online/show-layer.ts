import { redraw } from '../../core/joints/redraw'
import { S } from '../../core/state/state'
import { roomFor, showGround } from '../../mapview/hand/fits'
import {
  demToScreen,
  featureBox,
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
  const ground = featureBox(feat)
  if (!ground) return
  const { x0, y0, x1, y1 } = roomFor(1, ...stageSize())
  const [left, top] = demToScreen(ground.x0, ground.y0)
  const [right, bottom] = demToScreen(ground.x1, ground.y1)
  const isSeen =
    areBorders && mapModeOn()
      ? left >= x0 && right <= x1 && top >= y0 && bottom <= y1
      : right > x0 && left < x1 && bottom > y0 && top < y1
  if (isSeen) return
  showGround(ground, 0.9, (S.view.k * metresPerPixel()) / CLOSEST)
  redraw()
}
