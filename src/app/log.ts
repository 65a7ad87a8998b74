import { appendFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/** The packaged program has no console: this file tells why a start showed nothing. */
const LOG_FILE = join(tmpdir(), 'mirethworks-error.log')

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
