/*
 * Builds the program into a temporary folder and drives it in Chromium, to check what people hand
 * to each other: a lesson saved as one file, the student edition and a printed handout. Each call
 * of `computer` makes a browser context with storage of its own, and pages within one context
 * share that storage, so closing a page and opening another stands for a later visit. The tests
 * also share the folder: the first saves `lesson.html` and `again.html` there and the second opens
 * both, so their order matters.
 */
import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'
import { type Browser, type BrowserContext, chromium, type Page } from 'playwright'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { chromiumPath } from './chromium'

const folder = mkdtempSync(join(tmpdir(), 'tolvane-handed-out-'))
const build = fileURLToPath(new URL('build.mjs', import.meta.url))
const PROGRAM = 'app.html'
let browser: Browser

beforeAll(async () => {
  execFileSync(process.execPath, [build, folder])
  browser = await chromium.launch({ executablePath: chromiumPath() })
})
afterAll(async () => {
  // `browser` is still unset when the build or the launch failed; the folder is removed even then.
  await browser?.close()
  rmSync(folder, { recursive: true, force: true })
})

/** Somebody's computer, where outside services keep silent, or offline can't be reached. */
async function computer(isOffline?: boolean): Promise<BrowserContext> {
  const context = await browser.newContext({ viewport: { width: 1366, height: 768 } })
  context.setDefaultTimeout(30_000)
  // This matches http and https, but not the file addresses that the pages are opened from.
  // Online, the handler neither answers nor aborts, so a request stays pending; offline, it fails
  // at once.
  await context.route(/^http/, (route) => isOffline && route.abort())
  // Without the browser's dialogs a saved file is a download, and nothing waits for a printer.
  await context.addInitScript('delete window.showSaveFilePicker; window.print = () => {}')
  return context
}

async function open(context: BrowserContext, file: string): Promise<Page> {
  const page = await context.newPage()
  // The load event may wait for requests that are never answered, so opening waits only until the
  // document is parsed.
  await page.goto(pathToFileURL(join(folder, file)).href, { waitUntil: 'domcontentloaded' })
  return page
}

const texts = (page: Page) => page.evaluate('slideDeco().map(({ text }) => text)')
const isInClass = (page: Page) => page.waitForSelector('body.teach-mode', { state: 'attached' })

/**
 * The new text is expected to be the last `[data-obj]` in the document. Typing goes to whatever
 * has the focus after the double click. Tests leave class with Escape before they call this.
 */
async function addText(page: Page, text: string) {
  await page.click('[data-tab="insert"]')
  await page.click('[data-act="prepAddText"]')
  await page.locator('[data-obj]').last().dblclick({ force: true })
  await page.keyboard.type(text)
  await page.keyboard.press('Control+Enter')
}

async function exportTo(page: Page, file: string) {
  await page.click('[data-tab="home"]')
  // The wait begins before the click, so that a quick download isn't missed.
  const download = page.waitForEvent('download')
  await page.click('[data-pane="home"] [data-act="deckSave"]')
  await (await download).saveAs(join(folder, file))
}

/**
 * Written raw into a script element, this would break the page: a closing tag counts in any case
 * of letters, and `<!--` followed by `<script` keeps the next closing tag from ending the script.
 */
const ENDS = '</SCRIPT> <!-- <script'

test('a lesson in one file opens in class, also where storage keeps silent, with what was added', async () => {
  const first = await open(await computer(), PROGRAM)
  await first.click('#btnStart')
  await addText(first, ENDS)
  // It is saved at another page, with a map of its own.
  await first.click('#spAdd')
  await first.click('#lyrAdd')
  await exportTo(first, 'lesson.html')

  const second = await open(await computer(), 'lesson.html')
  await isInClass(second)
  expect(await texts(second)).toEqual([ENDS])
  expect(await second.evaluate('S.layers.length')).toBe(1)
  await second.keyboard.press('Escape')
  await addText(second, '补充')
  await exportTo(second, 'again.html')

  const strict = await computer()
  await strict.addInitScript(() => {
    // Opening the database gives an object on which neither success nor error ever fires. It must
    // be in place before the page's own scripts run.
    Object.defineProperty(window, 'indexedDB', { value: { open: () => ({}) } })
  })
  const third = await open(strict, 'again.html')
  await isInClass(third)
  expect(await texts(third)).toEqual([ENDS, '补充'])
  // `again.html` was exported from a page that was itself an exported lesson, and must still hold
  // one deck, not two.
  expect(await third.locator('#tolvaneDeck').count()).toBe(1)
})

test("a lesson that is opened leaves one's own work in place, and goes on with what was written into it", async () => {
  const colleague = await computer()
  // With `runBeforeUnload`, closing returns before the page is gone, so the context is polled
  // until it has no pages. This works only while a single page is open in it.
  const closing = async (page: Page) => {
    await page.close({ runBeforeUnload: true })
    await expect.poll(() => colleague.pages().length).toBe(0)
  }
  const own = await open(colleague, PROGRAM)
  await own.click('#btnStart')
  await addText(own, '自己的课')
  await closing(own)

  const lesson = await open(colleague, 'lesson.html')
  await isInClass(lesson)
  await lesson.keyboard.press('Escape')
  await addText(lesson, '改过')
  await lesson.reload({ waitUntil: 'domcontentloaded' })
  await isInClass(lesson)
  expect(await texts(lesson)).toEqual([ENDS, '改过'])
  await closing(lesson)

  const again = await open(colleague, 'lesson.html')
  await isInClass(again)
  expect(await texts(again)).toEqual([ENDS, '改过'])
  await again.keyboard.press('Escape')
  await again.click('[data-tab="home"]')
  // The click loads the document again. Both are started together because the event could pass
  // before a later wait begins.
  await Promise.all([again.waitForEvent('domcontentloaded'), again.click('[data-act="deckAnew"]')])
  await isInClass(again)
  expect(await texts(again)).toEqual([ENDS])
  await closing(again)

  const tomorrow = await open(colleague, PROGRAM)
  await expect.poll(() => texts(tomorrow)).toEqual(['自己的课'])
  await tomorrow.click('#btnStart')
  // The edited version that `deckAnew` put aside on the lesson's page is still in the program's
  // project list, and opens with both texts.
  await tomorrow.click('[data-pane="home"] [data-act="projOpen"]')
  await tomorrow.dblclick('.pl-card')
  await tomorrow.click('#pndPlain')
  await expect.poll(() => texts(tomorrow)).toEqual([ENDS, '改过'])
  await closing(tomorrow)

  // One that was made from it later has answers of its own.
  const later = await open(colleague, 'again.html')
  await isInClass(later)
  expect(await texts(later)).toEqual([ENDS, '补充'])
  await later.keyboard.press('Escape')
  await addText(later, '后来写的')
  await closing(later)
  // Both files come from the same lesson, yet what was just written into `again.html` doesn't show
  // up here.
  const earlier = await open(colleague, 'lesson.html')
  await isInClass(earlier)
  expect(await texts(earlier)).toEqual([ENDS, '改过'])
})

test('in one browser pupils find nothing of their teacher, and leave all of it as it was', async () => {
  const shared = await computer()
  const closing = async (page: Page) => {
    await page.close({ runBeforeUnload: true })
    await expect.poll(() => shared.pages().length).toBe(0)
  }
  const teacher = await open(shared, PROGRAM)
  await teacher.click('#btnStart')
  await addText(teacher, '答案')
  await closing(teacher)

  const pupil = await open(shared, 'student.html')
  await pupil.click('#trLater')
  await pupil.click('#btnStart')
  expect(await texts(pupil)).toEqual([])
  await pupil.click('[data-preset="mountain"]')
  // The `!!` sends back only a boolean, not the data itself.
  await expect.poll(() => pupil.evaluate('!!S.dem')).toBe(true)
  await closing(pupil)

  const pupilAgain = await open(shared, 'student.html')
  await expect.poll(() => pupilAgain.evaluate('!!S.dem')).toBe(true)
  await closing(pupilAgain)

  const tomorrow = await open(shared, PROGRAM)
  await expect.poll(() => texts(tomorrow)).toEqual(['答案'])
})

test('a handout has a sharp sheet for each page, hidden ones too', async () => {
  const page = await open(await computer(true), PROGRAM)
  await page.click('#btnStart')
  for (let n = 0; n < 2; n++) await page.click('#spAdd')
  await addText(page, '第三页')
  // Slides count from 0, so this hides the second of three pages; the footers below must still
  // number it.
  await page.evaluate('LESSON.slides[1].hidden = true')
  const opened = page.waitForEvent('popup')
  await page.evaluate('__exportPDF()')
  const handout = await opened
  await handout.waitForSelector('section')
  const places = await handout.locator('footer span').allTextContents()
  expect(places.map((text) => text.split(' · ').at(-1))).toEqual([
    ...['第 1 / 3 页', '第 2 / 3 页', '第 3 / 3 页'],
  ])
  expect(await handout.evaluate('document.images[2].naturalWidth')).toBe(3200)
  // Latin-1 turns each byte into one character, so the PDF can be searched as text. The `\b`
  // leaves out `/Type /Pages`, and three matches mean that no section runs over onto a further
  // sheet.
  const pdf = (await handout.pdf({ preferCSSPageSize: true })).toString('latin1')
  expect(pdf.match(/\/Type \/Page\b/g)).toHaveLength(3)
})
