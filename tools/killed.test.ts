/*
 * Checks what is left of somebody's work when the browser dies without warning, and that two
 * windows of one profile don't mix their work. `startProgram` spawns Chromium on a profile folder
 * and connects to it, and `kill` ends it, so a second start finds the data of the first. Both
 * tests share that profile and `browser`: the second one kills what the first left running and
 * goes on with its two pages.
 */
import { type ChildProcess, execFileSync, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'
import { chromium, type Page } from 'playwright'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { chromiumPath } from './chromium'

const folder = mkdtempSync(join(tmpdir(), 'tolvane-killed-'))
let browser: ChildProcess

const build = fileURLToPath(new URL('build.mjs', import.meta.url))

beforeAll(() => void execFileSync(process.execPath, [build, folder]))
afterAll(async () => {
  await kill()
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
})

/** Ends the browser with all its processes, as a power cut does. */
async function kill() {
  // A process that has ended won't emit `exit` again, and waiting for it below would never finish.
  if (browser.exitCode !== null || browser.signalCode !== null) return
  // A negative number addresses a whole process group. The browser leads one of its own because it
  // is spawned with `detached`.
  if (process.platform === 'win32') browser.kill()
  else process.kill(-browser.pid!, 'SIGKILL')
  await once(browser, 'exit')
}

/**
 * Port 0 lets the system choose a free port, and the resolver rule makes host names fail.
 */
const OPTIONS = [
  ...['--headless=new', '--no-sandbox', '--no-first-run', '--remote-debugging-port=0'],
  ...['--host-resolver-rules=MAP * ~NOTFOUND', `--user-data-dir=${join(folder, 'profile')}`],
]

const address = pathToFileURL(join(folder, 'app.html')).href

/** Starts the program in a browser that keeps its data. */
async function startProgram(): Promise<Page> {
  browser = spawn(chromiumPath(), [...OPTIONS, 'about:blank'], { stdio: 'pipe', detached: true })
  // Chromium reports its debugging address on stderr, and the whole WebSocket address is taken,
  // not just the port.
  const port = await new Promise<string>((resolve) => {
    browser.stderr!.on('data', (text) => {
      const found = /listening on (ws:\S+)/.exec(text)
      if (found) resolve(found[1])
    })
  })
  // The first context is the browser's default one, which stores its data in the profile.
  const [context] = (await chromium.connectOverCDP(port)).contexts()
  const [page] = context.pages()
  await page.goto(address, { waitUntil: 'domcontentloaded' })
  return page
}

test('a killed program loses no more than the edits of the last seconds', async () => {
  const page = await startProgram()
  await page.click('#btnStart')
  await page.click('#spAdd')
  await expect.poll(() => page.textContent('#ptDirty'), { timeout: 10_000 }).toBe('已自动保存')
  await kill()

  const again = await startProgram()
  await expect.poll(() => again.textContent('#ptPageAll')).toBe('2')
})

test('each open window keeps a workspace of its own', async () => {
  await kill()
  const first = await startProgram()
  await first.click('#btnStart')
  const second = await first.context().newPage()
  await second.goto(address)
  await second.click('#btnStart')
  for (let n = 0; n < 3; n++) await second.click('#spAdd')
  await second.evaluate('projAutosave(true)')
  await second.close()
  await first.click('#spAdd')
  await first.reload({ waitUntil: 'domcontentloaded' })
  // The first window had two pages from the test before and got one more, which makes 3; the
  // second had one and got three, which makes the 4 expected below.
  await expect.poll(() => first.textContent('#ptPageAll')).toBe('3')

  await first.click('#btnStart')
  // Each try opens the list afresh. `waitFor` also rejects when several cards match, so true means
  // exactly one.
  const isListed = async () => {
    await first.keyboard.press('Escape')
    await first.click('[data-act="projOpen"]')
    const card = first.locator('.pl-card').waitFor({ timeout: 1000 })
    return card.then(
      () => true,
      () => false,
    )
  }
  await expect.poll(isListed, { timeout: 10_000 }).toBe(true)
  await first.dblclick('.pl-card')
  await first.click('#pndPlain')
  await expect.poll(() => first.textContent('#ptPageAll')).toBe('4')
})
