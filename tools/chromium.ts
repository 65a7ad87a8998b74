import { findBrowser } from '../src/app/platform/find-browser.ts'

/** The Chromium that tests and benchmarks run in: `CHROMIUM`, or the installed one. */
export function chromiumPath(): string {
  const found = findBrowser()
  if (found) return found
  throw new Error('No Chromium was found. Install one, or name its program in CHROMIUM.')
}
