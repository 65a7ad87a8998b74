/** When the newest state of this window was taken. */
let newest = 0

/** A state was found that was taken then. */
export function noteState(ts: number) {
  newest = Math.max(newest, ts)
}

/** The time of a state that is taken now: later than all before, also when the clock was set back. */
export const timeOfState = () => (newest = Math.max(Date.now(), newest + 1))
