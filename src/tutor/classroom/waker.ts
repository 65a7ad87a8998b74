const BEAT = 'setInterval(() => postMessage(0), 200)'

/**
 * Calls several times a second, also while the window isn't seen: the page's own timers then run once
 * a minute. Answers the call that ends it.
 */
export function keepAwake(run: () => void): () => void {
  const address = URL.createObjectURL(new Blob([BEAT], { type: 'text/javascript' }))
  const worker = new Worker(address)
  URL.revokeObjectURL(address)
  worker.onmessage = run
  return () => worker.terminate()
}
