import { hostState, rememberState } from './host-state'
import { logError } from './log'

/**
 * So many starts in a row a downloaded interface may end before it runs. One that hangs can't be asked, and
 * nothing else be loaded in its place: its user has to end the program.
 */
const MOST = 2

/** Whatever can't be written counts for this run. */
function note(trial?: { rev: string; starts: number }) {
  try {
    rememberState({ trial })
  } catch (error) {
    logError('trial', error)
  }
}

function startsOf(rev: string): number {
  const { trial } = hostState()
  return trial?.rev === rev ? trial.starts : 0
}

/** Whether it did not run here: it isn't tried again, until the server has another one. */
export const isPutAside = (rev: string) => startsOf(rev) >= MOST

export const putAside = (rev: string) => note({ rev, starts: MOST })

export const beginTrial = (rev: string) => note({ rev, starts: startsOf(rev) + 1 })

/** It runs. Whatever fails in it from now on, a corrected one can take its place. */
export function endTrial(rev: string) {
  if (startsOf(rev)) note()
}
