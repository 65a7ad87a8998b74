import { isInClass } from '../../core/state/mode'
import { S } from '../../core/state/state'
import { hitTests } from './hit-tests'
import { type MapPoint, type MapTool, panFrom, strayed, TAP_SLACK } from './pointer'
import { clearAllSel } from './tools'

/** In class all that stands on the map is part of it. */
const offered = () => (S.tool === 'box' || isInClass() ? [] : hitTests)

/**
 * The hand: takes hold of what the hit tests offer under the pointer, else moves the map. A tap
 * beside all of them drops the selection.
 */
export const handTool: MapTool = (press) => {
  for (const test of offered()) {
    const hit = test.press && test.hit(press.sx, press.sy)
    const started = hit && test.press?.(hit, press)
    if (started) return started === true ? undefined : started
  }
  const isTap = (at: MapPoint) => !press.event.button && !strayed(press, at, TAP_SLACK)
  return {
    ...panFrom(press),
    end(at) {
      if (S.selObj && isTap(at)) clearAllSel()
    },
  }
}
