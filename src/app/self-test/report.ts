import { writeFileSync } from 'node:fs'
import { isSelfTest } from '../modes'
import { mainWindow } from '../window'

/** Prints one finding of the self-test. The file holds the last one, for starts without a console. */
export function report(keyword: string, payload: string) {
  if (!isSelfTest) return
  const line = `${keyword} ${payload}`
  console.log(line)
  const file = process.env.SMOKE_OUT
  if (!file) return
  try {
    writeFileSync(file, `${line}\n`)
  } catch {
    // The standard output has it.
  }
}

/** What a press of a window button led to. */
export function reportWindow(act: unknown) {
  if (!isSelfTest) return
  setTimeout(() => report('SMOKE_WIN', `${act} max=${mainWindow()?.isMaximized() ? 1 : 0}`), 220)
}
