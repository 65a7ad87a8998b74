/**
 * node test/builds/compare.mjs OLD/app.html NEW/app.html [runs] [first seed] [lesson.json]
 *
 * The same random hands work in two builds of the program; after each step panels, ground, project
 * record and picture must be the same, and so must a lesson that both open before. For changes that nobody is to see. It tells the first
 * difference of each run, with all that was done before.
 */
import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import { createCanvas, loadImage } from '@napi-rs/canvas'
import { chromium } from 'playwright'
import { load } from '../../tools/setup.mjs'
import { installHands } from './hands.mjs'

const STEPS = 60

const [older, newer, runs = 20, first = 1, lesson] = process.argv.slice(2)
const project = lesson && JSON.parse(readFileSync(lesson, 'utf8'))
const { chromiumPath } = await load('tools/chromium.ts')
const browser = await chromium.launch({ executablePath: chromiumPath() })

async function open(file, seed) {
  const context = await browser.newContext({ viewport: { width: 1366, height: 768 } })
  const page = await context.newPage()
  const errors = []
  page.on('pageerror', ({ message }) => errors.push(message))
  await page.route(/^https?:/, (route) => route.abort())
  await page.clock.setFixedTime(new Date('2027-01-03T08:00:00'))
  await page.goto(pathToFileURL(resolve(file)).href, { waitUntil: 'domcontentloaded' })
  await page.addStyleTag({
    content: '* { animation: none !important; transition: none !important }',
  })
  await page.click('#btnStart')
  if (project) await page.evaluate((saved) => window.projRestore(saved, true), project)
  await page.evaluate(installHands, seed)
  return { page, errors }
}

/** Names of all values that differ, with both. */
function differences(before, now, name = '') {
  if (Object.is(before, now)) return []
  const isRecord = [before, now].every((value) => value && typeof value === 'object')
  if (!isRecord) return [`${name}: ${JSON.stringify(before)} → ${JSON.stringify(now)}`]
  const fields = new Set([...Object.keys(before), ...Object.keys(now)])
  return [...fields].flatMap((field) => differences(before[field], now[field], `${name}.${field}`))
}

async function pixelsOf(png) {
  const picture = await loadImage(png)
  const context = createCanvas(picture.width, picture.height).getContext('2d')
  context.drawImage(picture, 0, 0)
  return context.getImageData(0, 0, picture.width, picture.height).data
}

/** Whether nobody can tell two pictures apart. The edges of lines differ by a shade from run to run. */
async function lookTheSame(left, right) {
  if (left.equals(right)) return true
  const [before, now] = await Promise.all([left, right].map(pixelsOf))
  return before.length === now.length && before.every((value, n) => Math.abs(value - now[n]) < 12)
}

/** Both pictures of the stage, when they differ for longer than messages and page cards take. */
async function otherPictures(windows) {
  for (let tries = 1; ; tries++) {
    const pictures = await Promise.all(
      windows.map(({ page }) => page.locator('#stage').screenshot()),
    )
    if (await lookTheSame(...pictures)) return []
    if (tries === 4) return pictures
    await new Promise((resolve) => setTimeout(resolve, 1000))
  }
}

/** What differs in the two windows after a step. */
async function compare(windows) {
  const [before, now] = await Promise.all(windows.map(({ page }) => page.evaluate('hands.seen()')))
  const found = differences(before, now)
  if (found.length) return found
  const pictures = await otherPictures(windows)
  if (!pictures.length) return []
  const folder = mkdtempSync(join(tmpdir(), 'builds-'))
  for (const [n, name] of ['before.png', 'now.png'].entries()) {
    writeFileSync(join(folder, name), pictures[n])
  }
  return [`the stage looks different: ${folder}`]
}

/** The first difference of a run, with all that was done before. */
async function run(seed) {
  const windows = await Promise.all([older, newer].map((file) => open(file, seed)))
  const done = []
  let found = project ? await compare(windows) : []
  while (done.length < STEPS && !found.length) {
    const deeds = await Promise.all(windows.map(({ page }) => page.evaluate('hands.step()')))
    done.push(deeds[0] === deeds[1] ? deeds[0] : deeds.join(' / '))
    found = await compare(windows)
    if (windows[1].errors.length > windows[0].errors.length) found.push(...windows[1].errors)
  }
  await Promise.all(windows.map(({ page }) => page.context().close()))
  return found.length ? [...done, ...found.slice(0, 12)].join('\n  ') : ''
}

/** What comes late comes sooner or later: only what differs each time is a difference. */
async function differs(seed) {
  let told = ''
  for (let tries = 0; tries < 3; tries++) {
    told = await run(seed)
    if (!told) return false
  }
  console.log(`\nRun ${seed}\n  ${told}`)
  return true
}

let others = 0
for (let seed = Number(first); seed < Number(first) + Number(runs); seed++) {
  if (await differs(seed)) others++
  else console.log(`Run ${seed}: the same`)
}
await browser.close()
console.log(`\n${others} of ${runs} runs differ`)
process.exitCode = others ? 1 : 0
