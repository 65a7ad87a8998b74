/*
 * Opens built documents in Chromium with the program's script cut off, looks at what is seen or
 * pressed at that stage, then adds the script and checks what follows. One build and one browser
 * serve both tests, while each opened document gets a page of its own.
 */
import { readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { type Browser, chromium, type Page } from 'playwright'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { buildProgram } from '../test/host'
import { chromiumPath } from './chromium'

const ADDRESS = 'http://tolvane.test/'
const PROGRAM = '<script id="tolvaneProgram">'

let folder: string
let browser: Browser

beforeAll(async () => {
  folder = buildProgram()
  browser = await chromium.launch({ executablePath: chromiumPath() })
})

afterAll(async () => {
  await browser.close()
  rmSync(folder, { recursive: true })
})

/** A document as it is seen before its program runs, and what runs the program. */
async function openEarly(text: string, theme = '') {
  // The markup ends right before the program's tag, so the scripts that stand earlier in the
  // document still run on loading.
  const [markup, rest] = text.split(PROGRAM)
  const page = await browser.newPage({ viewport: { width: 1366, height: 768 } })
  await page.route('**', (route) =>
    route.request().url() === ADDRESS
      ? route.fulfill({ contentType: 'text/html; charset=utf-8', body: markup })
      : route.abort(),
  )
  // Init scripts run before the page's own, so the theme is already stored when the first of those
  // runs.
  await page.addInitScript((name) => localStorage.setItem('tolvane.theme.v1', name), theme)
  await page.goto(ADDRESS)
  const run = () =>
    page.evaluate(
      (program) => {
        // An inline script made this way runs during `append`, so the program's synchronous part
        // is done when `run` resolves.
        const script = document.createElement('script')
        script.id = 'tolvaneProgram'
        script.textContent = program
        document.body.append(script)
      },
      rest.slice(0, rest.lastIndexOf('</script>')),
    )
  return { page, run }
}

const read = (name: string) => readFileSync(join(folder, name), 'utf8')
const isHomeSeen = (page: Page) => page.locator('#home').isVisible()

test('the home page looks the same before the program runs, and a press on it waits', async () => {
  const { page, run } = await openEarly(read('app.html'), 'sea')
  const early = await page.screenshot()
  await run()
  // Compares the PNG files byte for byte, so a single pixel that changes fails the test.
  expect(early.equals(await page.screenshot())).toBe(true)
  await page.close()

  const pressed = await openEarly(read('app.html'))
  // Nothing of the program is there yet; `prep-mode` can only follow if the press is kept until
  // `run`.
  await pressed.page.getByRole('button', { name: '教师备课' }).dblclick()
  await pressed.run()
  await pressed.page.locator('body.prep-mode').waitFor()
})

test('neither pupils nor a class see the home page first', async () => {
  const pupil = await openEarly(read('student.html'))
  expect(await isHomeSeen(pupil.page)).toBe(false)

  const teacher = await openEarly(read('app.html'))
  await teacher.run()
  const courseware = await teacher.page.evaluate(() =>
    (window as unknown as { __deckHTMLPreview(): string }).__deckHTMLPreview(),
  )
  // The courseware is a whole document as text and must hold the same program tag, or `openEarly`
  // can't split it.
  const lesson = await openEarly(courseware)
  expect(await isHomeSeen(lesson.page)).toBe(false)
  await lesson.run()
  await lesson.page.locator('body.teach-mode, body.prep-mode').waitFor()
})
