/** What a benchmark can measure. Every call prints one line. `tools/bench.mjs` runs them. */

type Work = () => unknown

const page = window as unknown as {
  gc(): void
  peakMemory(): Promise<number | null>
  slowDown(rate: number): Promise<void>
}

/** From now on the page runs as on a computer that is so many times slower. */
export const slowDown = (times: number) => page.slowDown(times)

const median = (values: number[]) => values.sort((a, b) => a - b)[values.length >> 1]
const ms = (value: number) => `${value.toFixed(value < 10 ? 1 : 0)} ms`
const verdict = (value: number, most: number) => (value <= most ? 'reached' : 'MISSED')

/** How long the work takes, in ms. */
export async function once(work: Work): Promise<number> {
  page.gc()
  const start = performance.now()
  await work()
  return performance.now() - start
}

/** Tells the middle one of some times. `most` is the goal in milliseconds. */
export function report(title: string, times: number[], most?: number) {
  const took = median(times)
  const goal = most === undefined ? '' : `   goal ${most} ms ${verdict(took, most)}`
  console.log(`  ${title}: ${ms(took)}${goal}`)
}

/** Runs the work a few times. `most` is the goal in milliseconds. */
export async function time(title: string, work: Work, most?: number, rounds = 7) {
  await work()
  const times: number[] = []
  for (let n = 0; n < rounds; n++) times.push(await once(work))
  report(title, times, most)
}

/** Tells the middle ones of some times and of others. `most` is the goal for the share of these. */
export function reportShare(title: string, times: number[], others: number[], most: number) {
  const [own, other] = [times, others].map(median)
  const ratio = own / other
  console.log(
    `  ${title}: ${ms(own)}, peer ${ms(other)}, ratio ${ratio.toFixed(3)}   ` +
      `goal ${most} ${verdict(ratio, most)}`,
  )
}

/** Runs both in turn on the same data. `most` is the goal for our time as a share of the peer's. */
export async function compare(title: string, ours: Work, peer: Work, most: number, rounds = 5) {
  await ours()
  await peer()
  const times: [number[], number[]] = [[], []]
  for (let n = 0; n < rounds; n++) {
    times[0].push(await once(ours))
    times[1].push(await once(peer))
  }
  reportShare(title, ...times, most)
}

/** The longest time that the page could not answer while the work ran. */
export async function longestBlock(title: string, work: Work, most?: number) {
  let longest = 0
  let last = performance.now()
  const timer = setInterval(() => {
    const now = performance.now()
    longest = Math.max(longest, now - last)
    last = now
  }, 1)
  await work()
  await new Promise((resolve) => setTimeout(resolve, 20))
  clearInterval(timer)
  const goal = most === undefined ? '' : `   goal ${most} ms ${verdict(longest, most)}`
  console.log(`  ${title}: page blocked for ${ms(longest)} at most${goal}`)
}

/** How much the page's memory grows at its peak while the work runs. `most` is the goal in MB. */
export async function memory(title: string, work: Work, most?: number) {
  page.gc()
  await new Promise((resolve) => setTimeout(resolve, 1000))
  await page.peakMemory()
  const before = await page.peakMemory()
  await work()
  const after = await page.peakMemory()
  if (before === null || after === null) return
  const grown = (after - before) / 1e6
  const goal = most === undefined ? '' : `   goal ${most.toFixed(0)} MB ${verdict(grown, most)}`
  console.log(`  ${title}: ${grown.toFixed(0)} MB at its peak${goal}`)
}
