/*
 * Checks that the built document has no `color-mix()` left and that its `--mixed-N` variables are
 * the colours Chromium would mix itself. The mixtures come from the source style sheets and the
 * variables from the built one. `readIn` reads both lists in the same page and theme, and sorts
 * them, since their orders may differ.
 */
import { readdirSync, readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { chromium } from 'playwright'
import { expect, test } from 'vitest'
import { buildProgram } from '../test/host'
import { chromiumPath } from './chromium'

const source = fileURLToPath(new URL('../src', import.meta.url))
/**
 * Allows one level of inner parentheses, as in `color-mix(in srgb, var(--a) 40%, white)`.
 */
const MIXTURE = /color-mix\((?:[^()]|\([^()]*\))*\)/g

/** All mixtures of the style sheets, each once. */
function mixtures(): string[] {
  const sheets = readdirSync(source, { recursive: true, encoding: 'utf8' })
  const texts = sheets
    .filter((file) => file.endsWith('.css'))
    .map((file) => readFileSync(join(source, file), 'utf8'))
  return [...new Set(texts.join('').match(MIXTURE))]
}

/** The colours as a browser reads them in a theme: red, green, blue from 0 to 255, opacity in percent. */
function readIn([theme, colours]: [string, string[]]): string[] {
  // This function runs inside the page, so it can use only its argument and what the browser
  // offers.
  document.documentElement.dataset.theme = theme
  const { style } = document.body
  const read = colours.map((colour) => {
    style.color = colour
    const text = getComputedStyle(document.body).color
    const [red, green, blue, alpha = 1] = text.match(/[\d.]+/g)!.map(Number)
    // A colour given as `color(srgb 0.5 0.2 0 / 0.4)` has parts from 0 to 1 and becomes
    // `128,51,0,40`; one given as `rgb()` already counts to 255.
    const full = text.startsWith('color(') ? 255 : 1
    // What is halfway between two steps goes up, though it comes as a little less.
    const parts = [red, green, blue].map((part) => Math.round(part * full + 0.001))
    return [...parts, Math.round(alpha * 100)].join()
  })
  return read.sort()
}

test('in each theme the built document has plain colours that are what a browser would mix', async () => {
  const folder = buildProgram()
  const document = readFileSync(join(folder, 'app.html'), 'utf8')
  rmSync(folder, { recursive: true })
  // The slice ends before the closing tag, which is added again when the page is filled.
  const style = document.slice(document.indexOf('<style>'), document.indexOf('</style>'))
  expect(style).not.toContain('color-mix(')

  const browser = await chromium.launch({ executablePath: chromiumPath() })
  const page = await browser.newPage()
  await page.setContent(`${style}</style>`)
  const plain = [...new Set(style.match(/--mixed-\d+/g))].map((name) => `var(${name})`)
  for (const theme of ['', 'minimal', 'eye', 'sea', 'warm']) {
    const mixed = await page.evaluate(readIn, [theme, mixtures()] as [string, string[]])
    expect(await page.evaluate(readIn, [theme, plain] as [string, string[]])).toEqual(mixed)
  }
  await browser.close()
})
