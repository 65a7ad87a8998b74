import { putLooks } from '../stores/library-store'
import { settleClass } from '../workspace/class-edits'
import { isIn, lastState } from '../workspace/copies'
import { projFile, projId } from '../workspace/current'
import { hasGaps } from '../workspace/restore'
import { takeWorkspace } from '../workspace/snapshot'

/**
 * Before a lesson of the library is left, its record learns how the pages were seen last: that is no edit, and
 * nobody is asked. Work that isn't saved stays out.
 */
export async function keepLooks() {
  settleClass()
  const state = lastState()
  if (!projId || projFile || state === undefined || !isIn('library') || hasGaps()) return
  const { snapshot, parts } = takeWorkspace()
  try {
    await putLooks({ snapshot: { ...snapshot, id: projId }, parts }, state)
  } catch (error) {
    console.error('How the pages were seen was not kept', error)
  }
}
