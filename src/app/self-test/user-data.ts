import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

const TRIES = 20

const sleep = (ms: number) => Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, ms)

/** Parts of the window may still be writing when the host ends. */
function remove(folder: string) {
  for (let i = 0; i < TRIES; i++) {
    try {
      rmSync(folder, { recursive: true, force: true })
      return
    } catch {
      sleep(100)
    }
  }
}

/** The self-test works through the program's storage: it gets one of its own, not the user's. */
export function freshUserData(): string {
  const folder = mkdtempSync(join(tmpdir(), 'tolvane-selftest-'))
  process.on('exit', () => remove(folder))
  return folder
}
