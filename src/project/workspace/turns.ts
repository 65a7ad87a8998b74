/** Makes what does work when all that it was given before has ended. */
export function oneByOne() {
  let last: Promise<unknown> = Promise.resolve()
  return <T>(work: () => Promise<T>): Promise<T> => {
    const turn = last.then(work)
    last = turn.catch(() => {})
    return turn
  }
}

/**
 * For what saves or restores a project: a save that meets another project half-way would write one under
 * the name of the other.
 */
export const inTurn = oneByOne()

/**
 * For what writes where the next start looks: an autosave that takes long would put an older state over what
 * was saved meanwhile. Nobody is asked anything in such a turn.
 */
export const inSlotTurn = oneByOne()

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
