import type { DropHandler } from '../../core/input/incoming'
import type { PointerHandler } from '../../core/input/input'
import { $ } from '../../core/markup/element'
import { isInClass } from '../../core/state/mode'
import { S, type Tool } from '../../core/state/state'
import { tip } from '../../core/windows/messages'
import { growth } from '../../mapview/contours/contour-labels'
import { mapInnerBox } from '../../mapview/hand/fits'
import { type HitTest, hitAt } from '../../mapview/hand/hit-tests'
import { evPos } from '../../mapview/hand/pointer'
import { stageSize } from '../../mapview/view/view'
import { findPlaced, ON_SHEET } from './draw'
import type { Place } from './pieces'

/** A stage pixel in pixels of a plain page, which all is measured in on the sheet. */
export const toSheet = (sx: number, sy: number): Place => ({ x: sx / growth(), y: sy / growth() })

/** Whether the sheet covers a stage pixel, or a plate that lies on the map. */
function isCovered(sx: number, sy: number): boolean {
  if (!S.mapMode || S.mapHidden) return false
  const { x0, y0, x1, y1 } = mapInnerBox(...stageSize())
  if (sx < x0 || sy < y0 || sx > x1 || sy > y1) return true
  const at = toSheet(sx, sy)
  return (['legend', 'scale'] as const).some((key) => {
    const { x, y, w, h } = findPlaced(key)?.rect ?? { x: 0, y: 0, w: 0, h: 0 }
    return at.x > x && at.y > y && at.x < x + w && at.y < y + h
  })
}

/** A hit test of something on the map: what the sheet covers can't be hit. */
export const belowSheet = (test: HitTest): HitTest => ({
  ...test,
  hit: (sx, sy) => (isCovered(sx, sy) ? undefined : test.hit(sx, sy)),
})

/** Tools that set or begin something where they are pressed. */
const SETTING: Tool[] = [
  ...(['pin', 'symbol', 'mark', 'text'] as const),
  ...(['draw', 'line', 'arrow', 'rect', 'ellipse'] as const),
]

/** What is set below the sheet would be lost from sight. */
function refusesCovered(event: MouseEvent): boolean {
  const isRefused = isCovered(...evPos(event))
  if (isRefused) tip('这里放了会被挡住，请放在地图露出来的地方', 2400)
  return isRefused
}

/** Hears presses before whoever sets something on the map. */
export const sheetPointer: PointerHandler = {
  press(event) {
    if (event.button || !SETTING.includes(S.tool) || event.target !== $('cv2d')) return false
    return refusesCovered(event)
  },
  // These tools set nothing on the sheet, so its texts can be typed over without leaving them.
  double(event) {
    if (!SETTING.includes(S.tool) || event.target !== $('cv2d') || isInClass()) return false
    const [test, hit] = hitAt(...evPos(event)) ?? []
    if (hit?.kind !== ON_SHEET) return false
    test!.edit!(hit, event)
    return true
  },
}

export const sheetDrop: DropHandler = (event) => !!S.symDrag && refusesCovered(event)
