/*
 * Runs the built program on two simulated computers and carries a lesson file between them by
 * copying it. The tests share these computers and build on each other in order: the first leaves
 * the school's program running with a saved lesson, the second goes on in that window, and the
 * third copies the school's file. The page count shows which version of the lesson is open.
 */
import { copyFileSync, mkdirSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'playwright'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { buildProgram, newComputer } from '../../test/host'

/** A lesson travels between two computers, each with the real host and the built document. */
let program: string
let school: ReturnType<typeof newComputer>
let home: ReturnType<typeof newComputer>

beforeAll(() => {
  program = buildProgram()
  school = newComputer(program)
  home = newComputer(program)
})

afterAll(async () => {
  await Promise.all([school.remove(), home.remove()])
  rmSync(program, { recursive: true })
})

const answer = (page: Page, button: string) =>
  page.getByRole('button', { name: button, exact: true }).click()
const pages = (page: Page) => page.textContent('#ptPageAll')
/**
 * Polls, because a lesson may still be loading when the window is there already.
 */
const shows = (page: Page) => expect.poll(() => pages(page), { timeout: 30_000 })
const close = (page: Page) => page.evaluate(() => window.Tolvane!.winControl('close'))

async function save(page: Page) {
  // Until an opened lesson lies on this computer, the window takes no keys.
  await page.locator('#loading.show').waitFor({ state: 'hidden' })
  await page.keyboard.press('Control+s')
  await page.getByText('并写入 课.tolvane').waitFor()
}

test('a lesson goes home and back, and no edit is lost without a question', async () => {
  const [here, there] = [school, home].map((computer) => join(computer.home, '课.tolvane'))
  let running = school.start()
  let page = await school.openPage()
  await page.click('#btnStart')
  await page.click('#spAdd')
  // Not awaited yet: the save settles only after the dialog below is answered, so awaiting it here
  // would hang.
  const saved = page.evaluate('projSave(true)')
  await page.getByRole('dialog').getByRole('textbox').fill('课')
  await answer(page, '保存')
  expect(await saved).toBe(true)
  expect(await page.textContent('#ptDocName')).toBe('课')

  // An edit after the save, so closing has something to ask about. The first answer keeps the
  // window open with the edit still unsaved; the second writes it and ends the program.
  await page.click('#spAdd')
  await close(page)
  await answer(page, '返回')
  expect(await page.textContent('#ptDirty')).toBe('文件未更新')
  await close(page)
  await answer(page, '写入文件并关闭')
  expect(await running).toBe(0)

  copyFileSync(here, there)
  running = home.start(there)
  page = await home.openPage()
  await shows(page).toBe('3')
  await page.click('#spAdd')
  await save(page)
  await close(page)
  expect(await running).toBe(0)

  copyFileSync(there, here)
  school.start()
  page = await school.openPage()
  await page.click('#btnStart')
  // The file that came back has 4 pages, yet the school first shows its own 3. Saving then asks
  // which to keep, and taking the file's brings 4.
  await shows(page).toBe('3')
  await page.keyboard.press('Control+s')
  await answer(page, '打开文件里的')
  await shows(page).toBe('4')
  await save(page)
})

test('work is kept when the system ends the program while it asks about the file', async () => {
  const page = await school.openPage()
  await page.click('#spAdd')
  await close(page)
  await page.getByText('里还没有新的改动').waitFor()
  // Ended while the question is still open, so the fifth page was never written to the file by an
  // answer. The next start must bring it back: 4 and the one added make 5.
  await school.end()
  school.start()
  await shows(await school.openPage()).toBe('5')
})

/** Drops a file of this computer on the page, as its user does. */
async function drop(page: Page, path: string) {
  // Input goes through the protocol because a file made by page script has no path, as the test
  // below checks.
  const cdp = await page.context().newCDPSession(page)
  const data = { items: [], files: [path], dragOperationsMask: 1 }
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
    await cdp.send('Input.dispatchDragEvent', { type, x: 600, y: 400, data })
  }
}

test('a lesson that is dropped on the window is saved into its file', async () => {
  const stick = join(home.home, 'U 盘')
  const path = join(stick, '课.tolvane')
  mkdirSync(stick)
  copyFileSync(join(school.home, '课.tolvane'), path)
  home.start()
  const page = await home.openPage()
  // Only the user opens files: what the page itself makes has no place on the computer.
  const made = (name: string) => window.Tolvane!.takeDroppedFile(new File(['{}'], name))
  expect(await page.evaluate(made, path)).toEqual({ canceled: true })
  await drop(page, path)
  await page.getByText('已打开项目文件').waitFor()
  await page.click('#spAdd')
  await save(page)
})
