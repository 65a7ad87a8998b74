import { existsSync } from 'node:fs'
import { dirname, join, resolve } from 'node:path'
import { app } from 'electron'

const PROJECT = /\.tolvane$/i
const SOFTWARE_MARKER = 'Tolvane-软件渲染.txt'

const plain = (argument: string) => argument.trim().replace(/^"/, '').replace(/"$/, '')

export function isProjectArgument(argument: string): boolean {
  const text = plain(argument)
  return PROJECT.test(text) && !text.startsWith('-')
}

/** The project file named on a command line that was given in this folder: the last one, even if it is gone. */
export function cliProjectPath(argv = process.argv, folder = process.cwd()): string {
  const named = argv.findLast(isProjectArgument)
  return named ? resolve(folder, plain(named)) : ''
}

/** The program file that the user started. The portable program runs from a temporary copy. */
export function selfExePath(): string {
  const portable = process.env.PORTABLE_EXECUTABLE_FILE ?? ''
  return /\.exe$/i.test(portable) && existsSync(portable) ? portable : app.getPath('exe')
}

/** Without the graphics processor, where a variable or a marker file beside the program says so. */
export function maybeSoftwareRender() {
  const folders = [dirname(app.getPath('exe')), process.env.PORTABLE_EXECUTABLE_DIR, process.cwd()]
  const isMarked = folders.some((folder) => folder && existsSync(join(folder, SOFTWARE_MARKER)))
  if (process.env.TOLVANE_SOFTWARE === '1' || isMarked) withoutGpu()
}

export function withoutGpu() {
  app.disableHardwareAcceleration()
  app.commandLine.appendSwitch('disable-gpu')
  app.commandLine.appendSwitch('disable-gpu-compositing')
}
