import { holdsCtrl, isLetter, type KeyHandler } from '../core/input/input'
import { redrawObjects } from '../lesson/page/draw-objects'
import { duplicateObjects, removeObjects } from '../lesson/page/edit-objects'
import { selectedObjects } from '../lesson/page/selection'
import type { PageObject } from '../lesson/records/objects'
import { LESSON } from '../lesson/records/state'
import { editInSeries } from '../mapview/undo/edit-series'
import { groupSelected, ungroupSelected } from './group'
import { blockOf, moveBox, shiftBy } from './moves'

const ARROWS: Record<string, [across: number, down: number]> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
}

/** Moves objects by page pixels, as one block. A row of nudges is one undo step. */
function nudge(objects: readonly PageObject[], [across, down]: [number, number], step: number) {
  const block = blockOf(objects)
  const to = moveBox(block, [across * step, down * step], objects.length > 1)
  editInSeries(() => shiftBy(objects, to.across.at - block.x, to.down.at - block.y))
  redrawObjects()
}

/** The keys of the selected objects while preparing. */
export const objectKeys: KeyHandler = {
  key(event) {
    const { shiftKey, altKey } = event
    if (LESSON.mode !== 'prep' || altKey) return false
    const isCommand = holdsCtrl(event)
    const key = isCommand ? event.key.toLowerCase() : event.key
    const objects = selectedObjects()
    if (isCommand && key === 'g') shiftKey ? ungroupSelected() : groupSelected()
    else if (!objects.length) return false
    else if (isCommand && key === 'd') duplicateObjects(objects)
    else if (isCommand) return false
    else if (ARROWS[key]) nudge(objects, ARROWS[key], shiftKey ? 10 : 1)
    else if (key === 'Delete' || key === 'Backspace') removeObjects(objects)
    // Letters are for what is selected, and choose no tool or view of the map below it.
    else return isLetter(event) && key !== ' '
    return true
  },
}
