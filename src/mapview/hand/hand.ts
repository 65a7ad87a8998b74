import { isInClass } from '../../core/state/mode'
import { S } from '../../core/state/state'
import { hitTests, tapAt } from './hit-tests'
import { isDragged, type MapPoint, type MapTool, panFrom } from './pointer'
import { clearAllSel } from './tools'

/** In class all that stands on the map is part of it: only taps are heard. */
const offered = () => (S.tool === 'box' || isInClass() ? [] : hitTests)

/**
 * The hand: takes hold of what the hit tests offer under the pointer, else moves the map. A tap
 * beside all of them drops the selection, and may be for a thing that hears nothing else.
 */
export const handTool: MapTool = (press) => {
  for (const test of offered()) {
    const hit = (test.press ?? test.tap) && test.hit(press.sx, press.sy)
    if (hit && test.tap) break
    const started = hit && test.press?.(hit, press)
    if (started) return started === true ? undefined : started
  }
  const isTap = (at: MapPoint) => !press.event.button && !isDragged(press, at)
  return {
    ...panFrom(press),
    end(at) {
      if (!isTap(at)) return
      if (S.selObj) clearAllSel()
      if (S.tool !== 'box') tapAt(press.sx, press.sy)?.()
    },
  }
}
