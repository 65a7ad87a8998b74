import {
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  watch,
  writeFileSync,
} from 'node:fs'
import { join } from 'node:path'

/** How long the running program may take to answer a second start before it counts as gone. */
const ANSWER_LIMIT = 4000
const STEP = 40

const sleep = (ms: number) => Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, ms)

function claim(lock: string): boolean {
  try {
    writeFileSync(lock, String(process.pid), { flag: 'wx' })
    return true
  } catch {
    return false
  }
}

/** A command line and the folder that it was given in. */
type Letter = [argv: string[], folder: string]

/**
 * Leaves the command line for the running program. True when it took it; otherwise that one has ended
 * or doesn't answer, and the lock is ours.
 */
function handOver(letters: string, lock: string): boolean {
  const name = `${process.pid}.json`
  const letter: Letter = [process.argv, process.cwd()]
  writeFileSync(join(letters, `${name}.new`), JSON.stringify(letter))
  renameSync(join(letters, `${name}.new`), join(letters, name))
  for (let waited = 0; waited < ANSWER_LIMIT && !claim(lock); waited += STEP) {
    sleep(STEP)
    if (!readdirSync(letters).includes(name)) return true
  }
  rmSync(join(letters, name), { force: true })
  writeFileSync(lock, String(process.pid))
  return false
}

function readLetters(letters: string, onStart: (...letter: Letter) => void) {
  for (const name of readdirSync(letters).filter((file) => file.endsWith('.json'))) {
    const letter: Letter = JSON.parse(readFileSync(join(letters, name), 'utf8'))
    rmSync(join(letters, name))
    onStart(...letter)
  }
}

/**
 * Makes this process the one that works in `folder`, or hands its command line to the one that
 * does: nothing is answered then. Otherwise two steps to the end: from `stopHearing` on other
 * starts wait, and after `release` one of them goes on.
 */
export function takeLock(folder: string, onStart: (...letter: Letter) => void) {
  const lock = join(folder, 'host.lock')
  const letters = join(folder, 'starts')
  mkdirSync(letters, { recursive: true })
  if (!claim(lock) && handOver(letters, lock)) return undefined
  const watcher = watch(letters, () => readLetters(letters, onStart))
  return {
    stopHearing: () => watcher.close(),
    release: () => rmSync(lock, { force: true }),
  }
}
