import { S } from '../../core/state'
import { growth } from '../../mapview/contour-labels'
import { mapInnerBox } from '../../mapview/fits'
import type { HitTest } from '../../mapview/hit-tests'
import { stageSize } from '../../mapview/view'
import type { Place } from './pieces'

/** A stage pixel in pixels of a plain page, which all is measured in on the sheet. */
export const toSheet = (sx: number, sy: number): Place => ({ x: sx / growth(), y: sy / growth() })

/** Whether the sheet around the map covers a stage pixel. */
function isCovered(sx: number, sy: number): boolean {
  if (!S.mapMode) return false
  const { x0, y0, x1, y1 } = mapInnerBox(...stageSize())
  return sx < x0 || sy < y0 || sx > x1 || sy > y1
}

/** A hit test of something on the map: what the sheet covers can't be hit. */
export const belowSheet = (test: HitTest): HitTest => ({
  ...test,
  hit: (sx, sy) => (isCovered(sx, sy) ? undefined : test.hit(sx, sy)),
})
