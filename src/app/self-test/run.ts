/*
 * Drives the self-test from the host process and turns its outcome into printed keywords and an
 * exit code. Once the page has loaded, it either runs the caller's own script or injects the test
 * tools and goes through the checks: readiness, exercise, then timing and export if the
 * environment asks for them. A check ends the run by throwing a Failure, which carries the keyword
 * to print, and any other error gets a general one. Timing is the exception: its errors are only
 * reported.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { basename, join } from 'node:path'
import { app, type BrowserWindow, type DownloadItem } from 'electron'
import { words } from '../log'
import { probe } from '../modes'
import { HOST_FOLDER } from '../window'
import { failures } from './expected'
import { report } from './report'

/**
 * Each attempt waits 250 ms before and 500 ms after the look, so the whole wait is about 90
 * seconds.
 */
const ATTEMPTS = 120
const EXPORT_LIMIT = 30000
const PNG = '89504e470d0a1a0a'

type Run = (code: string) => Promise<unknown>

/** Ends the test: what it found is not as it should be. */
class Failure extends Error {
  readonly keyword: string

  constructor(keyword: string, payload: string) {
    super(payload)
    this.keyword = keyword
  }
}

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

async function screenshot(window: BrowserWindow, file: string) {
  try {
    writeFileSync(file, (await window.webContents.capturePage()).toPNG())
    report('SMOKE_SHOT_OK', file)
  } catch (error) {
    report('SMOKE_SHOT_FAIL', words(error))
  }
}

/** Runs the caller's own script in the document and tells its result. */
async function runProbe(window: BrowserWindow) {
  const picture = process.env.SMOKE_SHOT
  // A picture of a hidden window comes out blank on Windows.
  if (picture) window.show()
  await wait(2500)
  // The line break lets a script end in a line comment without swallowing the closing bracket.
  // Errors it throws come back as a value; one that can't be parsed rejects instead and is
  // reported below.
  const script = `(async () => { ${probe}\n })().catch((error) => ({ error: String(error?.message ?? error) }))`
  try {
    const result = await window.webContents.executeJavaScript(script)
    // A script that returns nothing gives undefined, which stringify doesn't turn into text.
    report('SMOKE_PROBE', JSON.stringify(result) ?? 'null')
  } catch (error) {
    report('SMOKE_PROBE_FAIL', words(error))
  }
  if (picture) await screenshot(window, picture)
}

type Readiness = Record<string, unknown>

async function untilReady(run: Run) {
  let record: Readiness | undefined
  try {
    for (let attempt = 0; attempt < ATTEMPTS; attempt++) {
      await wait(250)
      // Presses for the example again after about 22 and 52 seconds, in case the earlier press
      // came too soon to take effect.
      if (attempt === 30 || attempt === 70) await run('startExample()')
      record = (await run('readiness()')) as Readiness
      if (record.probeError) throw new Failure('SMOKE_PROBE_ERROR', JSON.stringify(record))
      if (Number(record.paths) > 0 && record.loadingHidden) return record
      await wait(500)
    }
  } catch (error) {
    // A Failure already has its keyword and passes through. Other errors are reported here and
    // then end as missing contours, with the last record read.
    if (error instanceof Failure) throw error
    report('SMOKE_JS_FAIL', words(error))
  }
  throw new Failure('SMOKE_NO_CONTOURS', record ? JSON.stringify(record) : '')
}

async function checkReadiness(run: Run) {
  await wait(1500)
  // May come before the document is ready; an error is ignored, since untilReady asks again.
  await run('startExample()').catch(() => {})
  const record = await untilReady(run)
  const { strokeEff, fns, cv3d, stage } = record
  // Ten is the number of function names the page looks for, so both lists change together.
  const isComplete = strokeEff === 'non-scaling-stroke' && fns === 10 && cv3d && stage
  if (!isComplete) throw new Failure('SMOKE_PARTIAL', JSON.stringify(record))
  report('SMOKE_OK', JSON.stringify(record))
}

async function checkExercise(run: Run) {
  const record = (await run('exercise()').catch((error) => {
    // For a call that didn't come back at all; an error inside a stage arrives as exerciseError in
    // the record.
    throw new Failure('SMOKE_EXERCISE_FAIL', words(error))
  })) as Record<string, unknown>
  const text = JSON.stringify(record)
  if (record.exerciseError) throw new Failure('SMOKE_EXERCISE_ERROR', text)
  const failed = failures(record)
  if (failed.length) {
    console.error(`Not as it should be: ${failed.join(', ')}`)
    throw new Failure('SMOKE_EXERCISE_PARTIAL', text)
  }
  report('SMOKE_OK2', text)
}

async function measure(run: Run) {
  try {
    report('SMOKE_PERF', JSON.stringify(await run('measureFrames()')))
  } catch (error) {
    report('SMOKE_PERF_FAIL', words(error))
  }
}

function nextDownload(window: BrowserWindow): Promise<DownloadItem | undefined> {
  return new Promise((resolve) => {
    // Resolves with undefined when time runs out, also for a download that has begun but not
    // finished.
    const limit = setTimeout(resolve, EXPORT_LIMIT)
    window.webContents.session.once('will-download', (_event, item) => {
      item.once('done', () => {
        clearTimeout(limit)
        resolve(item)
      })
    })
  })
}

/** Width and height as the picture's own header has them. */
function sizeOfPng(path: string): string {
  try {
    const head = readFileSync(path)
    if (head.subarray(0, 8).toString('hex') !== PNG) return '?'
    // After the 8 bytes of signature come the first chunk's length and type, 4 bytes each, so the
    // width stands at 16 and the height at 20.
    return `${head.readUInt32BE(16)}x${head.readUInt32BE(20)}`
  } catch (error) {
    return `read-fail:${words(error)}`
  }
}

async function checkExport(window: BrowserWindow, run: Run) {
  // Listens before the export is started, or a quick download could begin unheard.
  const download = nextDownload(window)
  await run('exportPicture()').catch((error) => {
    throw new Failure('SMOKE_EXERCISE_FAIL', words(error))
  })
  const item = await download
  const path = item?.getSavePath() ?? ''
  const bytes = item?.getReceivedBytes()
  const state = item?.getState()
  if (!item || state !== 'completed') {
    throw new Failure('SMOKE_EXPORT_FAIL', JSON.stringify(item ? { state, path, bytes } : null))
  }
  report('SMOKE_EXPORT_OK', JSON.stringify({ file: basename(path), bytes, dim: sizeOfPng(path) }))
}

async function runChecks(window: BrowserWindow) {
  const tools = readFileSync(join(HOST_FOLDER, 'self-test.js'), 'utf8')
  await window.webContents.executeJavaScript(
    `${tools}\n;window.TolvaneSelfTest = TolvaneSelfTest; 0`,
  )
  const run: Run = (call) => window.webContents.executeJavaScript(`TolvaneSelfTest.${call}`)
  await checkReadiness(run)
  await checkExercise(run)
  if (process.env.MIRETH_PERF === '1') await measure(run)
  if (process.env.MIRETH_EXPORT === '1') await checkExport(window, run)
}

function fail(keyword: string, payload: string) {
  report(keyword, payload)
  app.exit(1)
}

/** Drives the document in its hidden window and ends the program: 0 when all is as it should be. */
export function runSelfTest(window: BrowserWindow) {
  const { webContents } = window
  // Warnings and errors of the page are printed for the reader but don't fail the test.
  webContents.on('console-message', ({ level, message }) => {
    if (level === 'warning' || level === 'error') report('SMOKE_CONSOLE', message)
  })
  webContents.on('render-process-gone', (_event, details) => {
    fail('SMOKE_RENDER_GONE', JSON.stringify(details))
  })
  webContents.on('did-fail-load', (_event, code, description, _url, isMain) => {
    // A frame inside the page that fails to load doesn't end the test.
    if (isMain) fail('SMOKE_FAIL', `${code} ${description}`)
  })
  webContents.once('did-finish-load', async () => {
    try {
      // A failing script is reported by runProbe itself and still ends with 0; only the checks
      // throw.
      await (probe ? runProbe(window) : runChecks(window))
      app.exit(0)
    } catch (error) {
      if (error instanceof Failure) fail(error.keyword, error.message)
      else fail('SMOKE_FAIL', words(error))
    }
  })
}
