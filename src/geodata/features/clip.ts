import { findLayerById } from '../../core/layers'
import type { Box } from '../../core/records'
import type { Layer } from '../../core/state'
import { viewAffine, viewLayer } from '../../mapview/view'

/**
 * The terrain that features are cut to, in their own units: that which they are pinned to, or else the
 * one shown. Nothing when they are shown whole.
 */
export function clipBox(layer: Layer): Box | undefined {
  if (layer.featClip === false) return undefined
  const pinned = findLayerById(layer.pinToId)
  const terrain = pinned?.work?.geo ? pinned : viewLayer()
  const from = terrain?.work?.geo && viewAffine(terrain)
  const to = viewAffine(layer)
  if (!from || !to) return undefined
  const { cols, rows } = terrain!.work!
  const x0 = from.ox - to.ox
  const y0 = from.oy - to.oy
  return { x0, y0, x1: x0 + from.sx * cols, y1: y0 + from.sy * rows }
}

export const isInside = (x: number, y: number, box?: Box) =>
  !box || (x >= box.x0 && x <= box.x1 && y >= box.y0 && y <= box.y1)
