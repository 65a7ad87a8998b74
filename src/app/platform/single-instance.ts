import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  watch,
  writeFileSync,
} from 'node:fs'
import { join, parse } from 'node:path'
import { isRunning, nameOf } from './processes'

/** How long the running program may take to answer a second start before it counts as gone. */
const ANSWER_LIMIT = 10000
const STEP = 40

const self = nameOf(process.pid)

const sleep = (ms: number) => Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, ms)

/** Whether the disk has no room, or none for this user. */
const isFull = (error: unknown) =>
  ['ENOSPC', 'EDQUOT'].includes((error as NodeJS.ErrnoException).code ?? '')

/** On a full disk the lock is there all the same, without a name. */
function claim(lock: string): boolean {
  try {
    writeFileSync(lock, self, { flag: 'wx' })
    return true
  } catch (error) {
    return isFull(error)
  }
}

/** Whose lock it is; empty while nobody has it. */
function holderOf(lock: string): string {
  try {
    return readFileSync(lock, 'utf8')
  } catch {
    return ''
  }
}

/** Removes the lock of this holder, not that of another start which was quicker. */
function removeLock(lock: string, holder: string) {
  const aside = `${lock}.${process.pid}`
  try {
    renameSync(lock, aside)
    if (holderOf(aside) === holder) rmSync(aside)
    else renameSync(aside, lock)
  } catch {
    // It is gone already.
  }
}

/** A command line and the folder that it was given in. */
type Letter = [argv: string[], folder: string]

/** False on a full disk. */
function writeLetter(letter: string): boolean {
  const content: Letter = [process.argv, process.cwd()]
  try {
    writeFileSync(`${letter}.new`, JSON.stringify(content))
  } catch (error) {
    rmSync(`${letter}.new`, { force: true })
    if (isFull(error)) return false
    throw error
  }
  renameSync(`${letter}.new`, letter)
  return true
}

/** Without a letter: takes the lock unless its holder is known to run. True when it does. */
function giveWay(lock: string): boolean {
  const holder = holderOf(lock)
  if (holder && isRunning(holder)) return true
  removeLock(lock, holder)
  return !claim(lock)
}

/**
 * Leaves the command line for the running program. True when it took it; otherwise that one has ended
 * or doesn't answer, and the lock is ours.
 */
function handOver(letters: string, lock: string): boolean {
  const letter = join(letters, `${process.pid}.json`)
  if (!writeLetter(letter)) return giveWay(lock)
  let holder = ''
  for (let waited = 0; !claim(lock); waited += STEP) {
    if (holderOf(lock) !== holder) {
      holder = holderOf(lock)
      waited = 0
    }
    if ((holder && !isRunning(holder)) || waited > ANSWER_LIMIT) removeLock(lock, holder)
    else sleep(STEP)
    if (!existsSync(letter)) return true
  }
  rmSync(letter, { force: true })
  return false
}

function readLetters(letters: string, onStart: (...letter: Letter) => void) {
  for (const name of readdirSync(letters).filter((file) => file.endsWith('.json'))) {
    const text = readFileSync(join(letters, name), 'utf8')
    // Who wrote it waits until it is gone. A start that was killed has nobody who waits.
    const isAwaited = isRunning(parse(name).name)
    rmSync(join(letters, name))
    if (isAwaited) onStart(...(JSON.parse(text) as Letter))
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
  const name = holderOf(lock)
  const read = () => readLetters(letters, onStart)
  const watcher = watch(letters, read)
  // Who started a moment later may have written before anybody watched.
  setImmediate(read)
  return {
    stopHearing: () => watcher.close(),
    release: () => removeLock(lock, name),
  }
}
