/*
 * Starts the program nine times, one after another, and reports when the home page is seen as a
 * share of when the program is ready.
 */
import { reportShare } from '../tools/bench-page'

interface Start {
  seen: number
  ready: number
}

const { startProgram } = window as unknown as { startProgram(): Promise<Start> }

const starts: Start[] = []
for (let n = 0; n < 9; n++) starts.push(await startProgram())
reportShare(
  'the home page is seen, against the program being ready',
  starts.map(({ seen }) => seen),
  starts.map(({ ready }) => ready),
  0.5,
)
