import { fmt } from '../../core/basics/numbers'
import { operation } from '../../core/joints/operation'
import { isLayerShown, settingsNow } from '../../core/state/layers'
import type { WorkGrid } from '../../core/state/records'
import type { Layer } from '../../core/state/state'
import {
  type HeightColours,
  hasShore,
  mapColours,
  type Spread,
} from '../../terrain/ground/height-colours'
import type { Ramp } from '../../terrain/ground/schemes'

/** What the colours of the ground mean. Every legend says it in these words. */
export interface GroundKey {
  /** By this name the user's title for it is kept. */
  id: string
  title: string
  ramp: Ramp
  /** The values of its beginning, middle and end. */
  marks: [low: string, middle: string, high: string]
  /** The colours change in the middle, at 0 m. */
  hasShore?: boolean
  /** They stand in place of the ground's own picture, and of the viewshed in that. */
  isOverGround?: boolean
}

/** What colours mean on a terrain. The ground may go on beyond the heights between which they spread. */
export function heightKey(
  work: WorkGrid,
  colours: HeightColours,
): Pick<GroundKey, 'ramp' | 'marks' | 'hasShore'> {
  const { sea, land } = colours
  const { min, max } = work.dem
  const say = (height: number) => fmt(height, land.high - sea.low < 10 ? 1 : 0)
  const below = min < sea.low && say(min) !== say(sea.low) ? ' 以下' : ''
  const above = max > land.high && say(max) !== say(land.high) ? ' 以上' : ''
  const [low, high] = [say(sea.low) + below, say(land.high) + above]
  if (!hasShore(colours)) {
    return { ramp: land.ramp, marks: [low, say((sea.low + land.high) / 2), high] }
  }
  const half = ({ ramp }: Spread, start: number) =>
    ramp.map(([position, color]): Ramp[number] => [start + position / 2, color])
  const ramp = [...half(sea, 0), ...half(land, 0.5)]
  return { ramp, marks: [sea.low < 0 ? low : '', '0', high], hasShore: true }
}

/** Whether the ground's own picture is drawn, with or without colours. */
export function isGroundSeen(layer: Layer): boolean {
  const opacity = layer.opacity * settingsNow().baseOpacity
  return isLayerShown(layer) && layer.sub.base && opacity > 0
}

/** Nothing when the ground of a layer has no colours. Higher folders put theirs on it. */
export const groundKey = operation((layer: Layer): GroundKey | undefined => {
  if (!layer.work?.data || !isGroundSeen(layer)) return undefined
  const colours = mapColours(layer.work, layer.settings)
  return colours && { id: 'title', title: '高程 (m)', ...heightKey(layer.work, colours) }
})
