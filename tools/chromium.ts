import { execFileSync } from 'node:child_process'

/** The Chromium that tests and benchmarks run in: `CHROMIUM`, or the installed one. */
export function chromiumPath(): string {
  if (process.env.CHROMIUM) return process.env.CHROMIUM
  return execFileSync('sh', ['-c', 'command -v chromium || command -v google-chrome'], {
    encoding: 'utf8',
  }).trim()
}
