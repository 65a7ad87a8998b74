let last: Promise<unknown> = Promise.resolve()

/**
 * Does what saves or restores a project when all such work before it has ended: a save that meets
 * another project half-way would write one under the name of the other.
 */
export function inTurn<T>(work: () => Promise<T>): Promise<T> {
  const turn = last.then(work)
  last = turn.catch(() => {})
  return turn
}

/** Settles when nothing is being saved or restored. */
export const allDone = () => inTurn(async () => {})

let restoring = 0

/** Until a project is restored, nothing may be written in place of the last autosave. */
export const isRestoring = () => restoring > 0

/** Does what ends in a restore, in its turn. */
export async function restoreInTurn<T>(work: () => Promise<T>): Promise<T> {
  restoring++
  try {
    return await inTurn(work)
  } finally {
    restoring--
  }
}
