import { fmt } from '../../core/basics/numbers'
import { operation } from '../../core/joints/operation'
import { isLayerShown, settingsNow } from '../../core/state/layers'
import type { WorkGrid } from '../../core/state/records'
import type { Layer } from '../../core/state/state'
import { colouredHeights, groundRamp } from '../../terrain/relief/base-raster'
import type { Ramp } from '../../terrain/relief/schemes'

/** What the colours of the ground mean. Every legend says it in these words. */
export interface GroundKey {
  /** By this name the user's title for it is kept. */
  id: string
  title: string
  ramp: Ramp
  /** The values of its beginning, middle and end. */
  marks: [low: string, middle: string, high: string]
  /** They stand in place of the ground's own picture, and of the viewshed in that. */
  isOverGround?: boolean
}

/** The heights between which the colours spread. The ground may go on beyond them. */
export function heightMarks(work: WorkGrid): GroundKey['marks'] {
  const [low, high] = colouredHeights(work)
  const { min, max } = work.dem
  const say = (height: number) => fmt(height, high - low < 10 ? 1 : 0)
  const below = min < low && say(min) !== say(low) ? ' 以下' : ''
  const above = max > high && say(max) !== say(high) ? ' 以上' : ''
  return [say(low) + below, say((low + high) / 2), say(high) + above]
}

/** Whether the ground's own picture is drawn, with or without colours. */
export function isGroundSeen(layer: Layer): boolean {
  const opacity = layer.opacity * settingsNow().baseOpacity
  return isLayerShown(layer) && layer.sub.base && opacity > 0
}

/** Nothing when the ground of a layer has no colours. Higher folders put theirs on it. */
export const groundKey = operation((layer: Layer): GroundKey | undefined => {
  const ramp = groundRamp(layer.settings)
  if (!ramp || !layer.work?.data || !isGroundSeen(layer)) return undefined
  return { id: 'title', title: '高程 (m)', ramp, marks: heightMarks(layer.work) }
})
