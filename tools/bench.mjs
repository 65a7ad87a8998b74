// Runs the benchmarks: `npm run bench`, or `npm run bench -- readers` for bench/readers.ts alone.
//
// Each file in bench/ is a module that measures at its top level and awaits what it measures:
//
//   import { compare, time } from './bench-page'
//   import { computeContours } from '../src/terrain/contours/contours'
//
//   await compare('contours, 23 levels', () => computeContours(grid, params), () => peer(grid), 0.08)
//   await time('hillshade 2048²', () => shade(grid), 40)
//
// It is built like the product and runs in a Chromium page of its own, so it may import from src/,
// from the packages and from `virtual:document-body`. The whole program, as it is handed out, is at
// `/app.html`. tools/bench-page.ts tells what it can measure.
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { basename, join } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'
import { chromium } from 'playwright'
import { build, runnerImport } from 'vite'
import { buildDocument } from './build.mjs'

const root = fileURLToPath(new URL('..', import.meta.url))
const ADDRESS = 'http://localhost/'

const load = async (file) =>
  (await runnerImport(join(root, file), { root, logLevel: 'error' })).module

async function bundle(file, plugins) {
  const [{ output }] = await build({
    root,
    configFile: false,
    logLevel: 'error',
    plugins,
    build: {
      write: false,
      target: 'chrome120',
      assetsInlineLimit: Number.MAX_SAFE_INTEGER,
      lib: { entry: file, formats: ['es'] },
      rollupOptions: { output: { codeSplitting: false } },
    },
  })
  const style = output.find(({ fileName }) => fileName.endsWith('.css'))?.source ?? ''
  return { script: output.find((part) => part.type === 'chunk').code, style }
}

const folder = mkdtempSync(join(tmpdir(), 'tolvane-bench-'))

let building

/** The file of the whole program, which is built when a benchmark first asks for it. */
async function programFile() {
  building ??= buildDocument(folder)
  await building
  return join(folder, 'app.html')
}

/** When the home page was first seen and when the program was ready, on the page's own clock. */
function startMarks() {
  const [seen] = performance.getEntriesByName('first-contentful-paint')
  const [{ responseEnd, domContentLoadedEventStart: ready }] =
    performance.getEntriesByType('navigation')
  return seen && ready && { seen: seen.startTime - responseEnd, ready: ready - responseEnd }
}

/** Starts the program as a user does: in a process that doesn't know it yet. */
async function startProgram(browser) {
  const page = await browser.newPage({ viewport: { width: 1366, height: 768 } })
  await page.goto(pathToFileURL(await programFile()).href)
  const marks = await (await page.waitForFunction(startMarks)).jsonValue()
  await page.close()
  return marks
}

/** What is at an address of the page. */
async function answer(path, { script, style }) {
  if (path.endsWith('.js')) return { contentType: 'text/javascript', body: script }
  const body =
    path === '/app.html'
      ? readFileSync(await programFile())
      : `<!doctype html><style>${style}</style><body></body>`
  return { contentType: 'text/html', body }
}

/** Peak memory of the page's process in bytes since the last call; only Linux tells it. */
async function peakMemory(browser) {
  const session = await browser.newBrowserCDPSession()
  const { processInfo } = await session.send('SystemInfo.getProcessInfo')
  await session.detach()
  const peaks = processInfo
    .filter(({ type }) => type === 'renderer')
    .map(({ id }) => {
      const status = readFileSync(`/proc/${id}/status`, 'utf8')
      writeFileSync(`/proc/${id}/clear_refs`, '5')
      return Number(/VmHWM:\s+(\d+)/.exec(status)?.[1]) * 1024
    })
  return Math.max(...peaks)
}

async function run(browser, file, plugins) {
  console.log(`\n${basename(file, '.ts')}`)
  const code = await bundle(file, plugins)
  const page = await browser.newPage({ viewport: { width: 1366, height: 768 } })
  page.on('console', (message) => {
    // Outside services need not answer here, and the browser's own advice is none.
    if (!/^(Failed to load resource|\[DOM\])/.test(message.text())) console.log(message.text())
  })
  page.on('pageerror', (error) => console.error(error))
  await page.exposeFunction('peakMemory', () => peakMemory(browser).catch(() => null))
  await page.exposeFunction('startProgram', () => startProgram(browser))
  const session = await page.context().newCDPSession(page)
  await page.exposeFunction('slowDown', (rate) =>
    session.send('Emulation.setCPUThrottlingRate', { rate }),
  )
  await page.route(`${ADDRESS}**`, async (route) =>
    route.fulfill(await answer(new URL(route.request().url()).pathname, code)),
  )
  await page.goto(ADDRESS)
  await page.evaluate(() => import('/bench.js').then(() => {}))
  await page.close()
}

const wanted = process.argv.slice(2)
const files = readdirSync(join(root, 'bench')).filter(
  (name) => name.endsWith('.ts') && (!wanted.length || wanted.includes(basename(name, '.ts'))),
)
const { chromiumPath } = await load('tools/chromium.ts')
const { documentBody } = await load('tools/document.ts')
const browser = await chromium.launch({
  executablePath: chromiumPath(),
  args: ['--js-flags=--expose-gc'],
})
try {
  for (const name of files) {
    await run(browser, join(root, 'bench', name), [documentBody(join(root, 'src'))])
  }
} finally {
  await browser.close()
  rmSync(folder, { recursive: true })
}
