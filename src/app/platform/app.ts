import { spawn } from 'node:child_process'
import { EventEmitter } from 'node:events'
import { readFileSync } from 'node:fs'
import { homedir, tmpdir } from 'node:os'
import { join } from 'node:path'
import { closeBrowser, openBrowser } from './browser'
import { takeLock } from './single-instance'

/** A folder of the user under its name in the user's language. */
function userFolder(kind: 'DOCUMENTS' | 'DOWNLOAD', usual: string): string {
  try {
    const names = readFileSync(join(homedir(), '.config', 'user-dirs.dirs'), 'utf8')
    const found = new RegExp(`^XDG_${kind}_DIR="(.+)"`, 'm').exec(names)
    if (found) return found[1].replace('$HOME', homedir())
  } catch {
    // The usual name serves.
  }
  return join(homedir(), usual)
}

function settingsFolder(): string {
  if (process.platform === 'win32') return process.env.APPDATA ?? homedir()
  if (process.platform === 'darwin') return join(homedir(), 'Library', 'Application Support')
  return process.env.XDG_CONFIG_HOME ?? join(homedir(), '.config')
}

const paths: Record<string, string> = {
  exe: process.execPath,
  temp: tmpdir(),
  userData: join(settingsFolder(), 'Tolvane'),
  documents: userFolder('DOCUMENTS', 'Documents'),
  downloads: userFolder('DOWNLOAD', 'Downloads'),
}

const switches: string[] = []
let lock: ReturnType<typeof takeLock>
let next: { execPath: string; args: string[] } | undefined

/** Windows by their close request, which answers whether the window is gone. */
export const openWindows = new Set<{ close(): void; isDestroyed(): boolean }>()

class App extends EventEmitter {
  private ending?: Promise<void>

  commandLine = {
    appendSwitch: (name: string, value?: string) => {
      switches.push(value === undefined ? `--${name}` : `--${name}=${value}`)
    },
  }

  disableHardwareAcceleration() {
    switches.push('--disable-gpu')
  }

  getPath(name: string) {
    return paths[name]
  }

  setPath(name: string, path: string) {
    paths[name] = path
  }

  requestSingleInstanceLock(): boolean {
    lock = takeLock(paths.userData, (...start) => this.emit('second-instance', {}, ...start))
    return !!lock
  }

  async whenReady() {
    await openBrowser(join(paths.userData, 'browser'), switches)
  }

  relaunch({ execPath = process.execPath, args = process.argv.slice(1) } = {}) {
    next = { execPath, args }
  }

  quit() {
    this.emit('before-quit', {})
    for (const window of openWindows) window.close()
    if (openWindows.size) return
    this.emit('will-quit', {})
    this.exit()
  }

  /**
   * The last window asks for the end as well, while it closes. Only the first time counts: a second one would
   * kill the browser before it has written what pages keep.
   */
  exit(code = 0) {
    this.ending ??= this.end(code)
    return this.ending
  }

  private async end(code: number) {
    lock?.stopHearing()
    await closeBrowser()
    lock?.release()
    if (next) spawn(next.execPath, next.args, { detached: true, stdio: 'inherit' }).unref()
    process.exit(code)
  }
}

export const app = new App()

// A closed terminal sends its signal twice.
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => app.quit())
