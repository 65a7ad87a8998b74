import { pushUndo } from '../mapview/history'

/**
 * Has a series of input events (typing, a dragged slider) recorded as one undo step: call `begin`
 * before each of its changes and `end` at the change event.
 */
export function editSeries() {
  let isRunning = false
  return {
    begin() {
      if (!isRunning) pushUndo()
      isRunning = true
    },
    end() {
      isRunning = false
    },
  }
}
