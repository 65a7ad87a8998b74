import { pushUndoRaw } from '../mapview/history'
import { type MapSnapshot, snapMap } from '../mapview/undo-map'

/**
 * The state before a drag or another edit of page objects that takes a while. Hand it to
 * `commitGesture` when it ends.
 */
export function takeGesture(): MapSnapshot {
  return snapMap()
}

/** Records the whole gesture as one undo step. */
export function commitGesture(before: MapSnapshot) {
  pushUndoRaw(before)
}

/** How long a run of small edits waits for the next one, in ms. */
const RUN_MS = 600

let run: { before: MapSnapshot; timer: ReturnType<typeof setTimeout> } | undefined

/**
 * Call it before each of a row of small edits, such as moves by arrow keys: together they become
 * one undo step, which ends before any other edit, undo or page change.
 */
export function continueRun() {
  clearTimeout(run?.timer)
  run = { before: run?.before ?? takeGesture(), timer: setTimeout(endRun, RUN_MS) }
}

export function endRun() {
  if (!run) return
  const { before, timer } = run
  run = undefined
  clearTimeout(timer)
  commitGesture(before)
}
