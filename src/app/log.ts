import { appendFileSync, renameSync, statSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/** The packaged program has no console: this file tells why a start showed nothing. */
const LOG_FILE = join(tmpdir(), 'mirethworks-error.log')

/** A web page in the window can fail without end. So large, in bytes, the file grows; the one before stays. */
const LARGEST = 1_000_000
/** Characters of one record. */
const LONGEST = 20_000

/** What the system says of files in words of its own, by its codes. */
const FAILURES: Record<string, string> = {
  ENOSPC: '磁盘空间不够',
  ENOENT: '文件或文件夹不在原来的位置了',
  EACCES: '没有读写这个位置的权限',
  EPERM: '没有读写这个位置的权限',
  EROFS: '这个磁盘只能读，不能写',
  EBUSY: '文件正被别的程序使用',
  EDQUOT: '磁盘空间不够',
  EIO: '磁盘读写出错，U 盘可能已经拔掉了',
  EISDIR: '这是一个文件夹',
}

/** The words of a failure, for a message or an answer. */
export function words(error: unknown): string {
  if (!(error instanceof Error)) return String(error)
  return FAILURES[(error as NodeJS.ErrnoException).code ?? ''] ?? error.message
}

function attempt(write: () => void) {
  try {
    write()
  } catch {
    // Nothing is left to tell it to.
  }
}

function makeRoom() {
  if (statSync(LOG_FILE).size > LARGEST) renameSync(LOG_FILE, `${LOG_FILE}.old`)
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
  const text = `${record.join('\n').slice(0, LONGEST)}\n\n`
  attempt(makeRoom)
  attempt(() => appendFileSync(LOG_FILE, text))
  attempt(() => process.stderr.write(text))
}
