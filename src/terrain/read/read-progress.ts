import { yieldFrame } from '../../core/basics/timing'

/** The longest time in milliseconds that a reader keeps the page waiting. */
const TURN = 40

/** What a reader says while it works and when it is done. */
export class Reading {
  /** What the user should know about the file although it was read. */
  readonly remarks: string[] = []
  private readonly tell: (share: number) => void
  private share = 0
  private turnEnds = performance.now() + TURN

  constructor(tell: (share: number) => void = () => {}) {
    this.tell = tell
  }

  /** Whether the page has waited long enough: `if (reading.due) await reading.pause(share)`. */
  get due(): boolean {
    return performance.now() > this.turnEnds
  }

  /** Lets the page draw and answer. `share` of the file is read, 0 to 1; absent, it is as before. */
  async pause(share = this.share) {
    this.share = share
    this.tell(share)
    await yieldFrame()
    this.turnEnds = performance.now() + TURN
  }
}
