import { appendFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/** The packaged program has no console: this file tells why a start showed nothing. */
const LOG_FILE = join(tmpdir(), 'mirethworks-error.log')

/** The words of a failure, for a message or an answer. */
export function words(error: unknown): string {
  return error instanceof Error ? error.message : String(error)
}

function attempt(write: () => void) {
  try {
    write()
  } catch {
    // Nothing is left to tell it to.
  }
}

/** Adds one record to the error log. Never throws. */
export function logError(where: string, error: unknown) {
  const details = (error instanceof Error && error.stack) || String(error)
  const { electron = '-', chrome = '-' } = process.versions as Record<string, string>
  const record = [
    `[${new Date().toISOString()}] ${where}`,
    details,
    `electron=${electron} chrome=${chrome}`,
    `argv=${process.argv.join(' ')}`,
  ]
  const text = `${record.join('\n')}\n\n`
  attempt(() => appendFileSync(LOG_FILE, text))
  attempt(() => process.stderr.write(text))
}
