import { execFileSync, spawn } from 'node:child_process'
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { chromium, type Page } from 'playwright'
import { chromiumPath } from '../tools/chromium'

const root = fileURLToPath(new URL('..', import.meta.url))

/** Builds the program into a folder of its own, where it finds the packages. */
export function buildProgram(): string {
  const cache = join(root, 'node_modules', '.cache', 'tolvane')
  mkdirSync(cache, { recursive: true })
  const folder = mkdtempSync(join(cache, 'host-'))
  execFileSync(process.execPath, [join(root, 'tools', 'build.mjs'), folder], { stdio: 'inherit' })
  return folder
}

async function until<T>(what: string, look: () => T | Promise<T>): Promise<NonNullable<T>> {
  for (let i = 0; i < 400; i++) {
    const found = await look()
    if (found) return found
    await new Promise((resolve) => setTimeout(resolve, 50))
  }
  throw new Error(`Waited in vain for ${what}`)
}

const read = (file: string) => (existsSync(file) ? readFileSync(file, 'utf8') : '')

/**
 * A computer with its user: what the program keeps there outlives its runs. Nobody reads what a
 * `silent` one prints, as when whoever started it has ended.
 */
export function newComputer(program: string, settings: NodeJS.ProcessEnv = {}, silent = false) {
  const home = mkdtempSync(join(tmpdir(), 'tolvane-home-'))
  const userData = join(home, 'settings')
  const lock = join(userData, 'host.lock')
  const port = join(userData, 'browser', 'DevToolsActivePort')
  const env = {
    ...process.env,
    CHROMIUM: chromiumPath(),
    HOME: home,
    USERPROFILE: home,
    TMPDIR: home,
    TOLVANE_HEADLESS: '1',
    TOLVANE_USER_DATA: userData,
    ...settings,
  }

  /** Starts the program, as a double click does. Answers its exit code once it has ended. */
  function start(...args: string[]): Promise<number | null> {
    const host = join(program, 'browser-host.cjs')
    const command = [host, '--remote-debugging-port=0', ...args]
    const started = spawn(process.execPath, command, { env, stdio: silent ? 'pipe' : 'inherit' })
    for (const output of [started.stdout, started.stderr]) output?.destroy()
    return new Promise((resolve) => started.on('exit', resolve))
  }

  async function connect(): Promise<Page | undefined> {
    try {
      const address = `http://127.0.0.1:${read(port).split('\n')[0]}`
      // Settings of its own, such as where downloads go, would take the place of the host's.
      const browser = await chromium.connectOverCDP(address, { noDefaults: true })
      return browser.contexts()[0].pages()[0]
    } catch {
      // The window is still opening, or an old one has just closed.
      return undefined
    }
  }

  const openWindow = () => until('the window', connect)

  /** The document in the program's window. */
  async function openPage(): Promise<Page> {
    const page = await openWindow()
    await page.waitForFunction(() => 'Tolvane' in window && document.readyState !== 'loading')
    return page
  }

  function signal(name: NodeJS.Signals) {
    const pid = Number.parseInt(read(lock), 10)
    if (pid) process.kill(pid, name)
  }

  /** Ends the program, as the system does when the user signs out. */
  async function end(by: NodeJS.Signals = 'SIGTERM') {
    signal(by)
    await until('the end', () => !existsSync(lock))
  }

  async function remove() {
    await end()
    rmSync(home, { recursive: true, force: true, maxRetries: 10 })
  }

  return { home, start, openWindow, openPage, signal, end, remove }
}
