import type { OperationLayer } from '../../core/joints/operation'
import { $ } from '../../core/markup/element'
import { onStage } from '../../core/state/sheet'
import type { footRoom } from '../../mapview/view/foot-room'
import { LESSON } from '../records/state'

/** Pixels between the bar and what stands above it. */
const GAP = 8

/** The layer by which what floats over the map in class stands above the bar, where that would cover it. */
export const aboveBar: OperationLayer<Parameters<typeof footRoom>, number> =
  (below) => (height, left, right) => {
    const room = below(height, left, right)
    if (LESSON.mode !== 'teach' || !onStage()) return room
    const page = $('pageWrap').getBoundingClientRect()
    const bar = $('teachBar').getBoundingClientRect()
    const isBeside = bar.left > page.left + right + GAP || bar.right < page.left + left - GAP
    // The teacher can have moved it to the upper half.
    const isAway = !bar.width || bar.top < page.top + page.height / 2
    return isBeside || isAway ? room : Math.max(room, page.bottom - bar.top + GAP)
  }
