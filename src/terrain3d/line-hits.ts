import { nearestOn } from '../core/basics/corners'
import { curLayer, isLayerShown } from '../core/state/layers'
import type { Segment } from '../core/state/records'
import { S } from '../core/state/state'
import { profileWindow } from '../mapview/analysis/profile-window'
import { sightWindow } from '../mapview/analysis/sight-panel'
import type { HitTest } from '../mapview/hand/hit-tests'
import { stageSize } from '../mapview/view/view'
import { groundNow } from './ground-places'

/** Pixels from its line within which a chart's line is hit. */
const REACH = 9

/** A profile follows the ground in so many pieces; a line of sight runs straight through the air. */
const PIECES = { profile: 60, sight: 1 }

/** Whether a line passes a stage pixel, on the map or in the 3D view. */
function isOnLine({ ax, ay, bx, by }: Segment, pieces: number, sx: number, sy: number): boolean {
  const [W, H] = stageSize()
  const at = groundNow({ W, H })
  if (!at) return false
  const places = Array.from({ length: pieces + 1 }, (_, n) => {
    const share = n / pieces
    return at(ax + share * (bx - ax), ay + share * (by - ay))
  })
  return places.slice(1).some((end, n) => {
    const [x, y] = nearestOn(sx, sy, ...places[n], ...end)
    return Math.hypot(x - sx, y - sy) <= REACH
  })
}

/** A tap on a line opens its chart. */
function chartLine(
  kind: keyof typeof PIECES,
  lineOf: () => Segment | undefined,
  openChart: () => void,
): HitTest {
  const hit = (sx: number, sy: number) => {
    const layer = curLayer()
    const ref = layer && isLayerShown(layer) ? lineOf() : undefined
    return ref && isOnLine(ref, PIECES[kind], sx, sy) ? { kind, ref } : undefined
  }
  return { kind, hit, hit3d: hit, tap: openChart }
}

export const lineHits = [
  chartLine(
    'profile',
    () => S.profile,
    () => profileWindow.open(),
  ),
  chartLine(
    'sight',
    () => (S.losLine?.off ? undefined : S.losLine),
    () => sightWindow.open(),
  ),
]
