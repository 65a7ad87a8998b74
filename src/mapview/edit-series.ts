import { pushUndo } from './history'

/**
 * Has a series of input events (typing, a dragged slider) recorded as one undo step: call `begin`
 * before each of its changes and `end` at the change event.
 */
export function editSeries() {
  let isRunning = false
  const end = () => {
    isRunning = false
  }
  return {
    begin() {
      if (isRunning) return
      pushUndo()
      isRunning = true
      // A slider that is let go where it was taken tells no change.
      window.addEventListener('pointerup', end, { once: true, capture: true })
    },
    end,
  }
}
