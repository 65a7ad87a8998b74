/*
 * Runs the built program through hangups, crashes, kills and a full disk, and checks that it comes
 * back with the lesson. The first three tests share one computer and depend on their order: the
 * first leaves two pages, and the later ones look for that number again. The last uses a computer
 * of its own, because its program is started with a changed file system module.
 */
import { existsSync, mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'playwright'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { buildProgram, newComputer } from '../../test/host'

/** What happens to the program in daily use, one after the other on the same computer. */
let program: string
let computer: ReturnType<typeof newComputer>

beforeAll(() => {
  program = buildProgram()
  computer = newComputer(program, {}, true)
})

afterAll(async () => {
  await computer.remove()
  rmSync(program, { recursive: true })
})

const pages = (page: Page) => expect.poll(() => page.textContent('#ptPageAll'), { timeout: 30_000 })

async function crash(page: Page) {
  // Listening starts before the crash is sent, or the disconnection could be missed. The command
  // itself isn't awaited, as a crashed page may never answer it; a rejection is expected and
  // dropped.
  const ended = new Promise((resolve) => page.context().browser()!.once('disconnected', resolve))
  const cdp = await page.context().newCDPSession(page)
  cdp.send('Page.crash').catch(() => {})
  await ended
}

test('the last edit outlives the terminal that the program was started from', async () => {
  computer.start()
  const page = await computer.openPage()
  await page.click('#btnStart')
  await page.click('#spAdd')
  computer.signal('SIGHUP')
  await computer.end('SIGHUP')
  computer.start()
  await pages(await computer.openPage()).toBe('2')
})

test('a crashed page is opened anew, and soon after that only when the user says so', async () => {
  await crash(await computer.openPage())
  const page = await computer.openPage()
  await pages(page).toBe('2')
  // The second crash follows closely on the first, so this time a window with a button has to
  // appear instead of the page.
  await crash(page)
  const window = await computer.openWindow()
  await window.getByRole('button', { name: '重新打开' }).click()
  await pages(window).toBe('2')
})

test('after a killed program, impatient starts open one window with the lesson', async () => {
  const lesson = join(computer.home, '课.tolvane')
  // A lone brace isn't valid JSON, so opening this lesson must end in the message about a damaged
  // project, while the two pages from before stay.
  writeFileSync(lesson, '{')
  computer.signal('SIGKILL')
  // The starts aren't awaited one by one, so all three compete.
  const starts = [1, 2, 3].map(() => computer.start(lesson))
  const ended: (number | null)[] = []
  for (const start of starts) start.then((code) => ended.push(code))
  const page = await computer.openPage()
  await page.click('#pndPlain')
  await page.getByText('课堂项目已损坏，打不开').first().waitFor()
  await pages(page).toBe('2')
  // Two starts have given way with code 0. The third is missing from the list because it still
  // runs and holds the window.
  expect(ended).toEqual([0, 0])
})

/** Files can still be made, but hold nothing. */
const FULL_DISK = `const fs = require('node:fs'), write = fs.writeFileSync
fs.writeFileSync = (path, content, options) => {
  write(path, '', options)
  throw Object.assign(new Error('full'), { code: 'ENOSPC' })
}`

test('the program opens on a full disk, also after it was killed', async () => {
  const full = join(program, 'full.cjs')
  writeFileSync(full, FULL_DISK)
  // NODE_OPTIONS loads the replacement of writeFileSync before the program's own code runs.
  const crowded = newComputer(program, { NODE_OPTIONS: `--require "${full}"` }, true)
  const lock = join(crowded.home, 'settings', 'host.lock')
  mkdirSync(join(crowded.home, 'settings'))
  // The lock is there before the start, as a killed program would leave it. It must neither keep
  // the program from opening nor remain after it closes.
  writeFileSync(lock, '999999999 0')
  const ended = crowded.start()
  const page = await crowded.openPage()
  // With void the call returns nothing to wait for; the exit code tells when the window has
  // closed.
  await page.evaluate(() => void window.Tolvane!.winControl('close'))
  expect(await ended).toBe(0)
  expect(existsSync(lock)).toBe(false)
  rmSync(crowded.home, { recursive: true, maxRetries: 10 })
})
