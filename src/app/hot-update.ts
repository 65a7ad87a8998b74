import { mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { app, dialog } from 'electron'
import type { HotAnswer, HotInfo } from './bridge-types'
import { hostState, rememberState } from './host-state'
import { isDocument, isStudentEdition, pageVer, revOf, verLess } from './hot-document'
import { leave, restart } from './leave'
import { logError, words } from './log'
import { isSelfTest, probe } from './modes'
import { request } from './network'
import { beginTrial, endTrial, isPutAside, putAside } from './trial'
import { HOST_FOLDER, mainWindow, reloadAfter, runInDocument } from './window'

const ATTEMPTS = 2
const SHIPPED = join(HOST_FOLDER, 'app.html')

/** Which document runs, and what the server said about newer ones. */
const HOT = {
  file: SHIPPED,
  /** Digest of the downloaded copy in use; empty while the shipped document is. */
  rev: '',
  /** The server's name for that copy's version. */
  ver: '',
  bundledRev: '',
  bundledVer: undefined as ReturnType<typeof pageVer>,
  isStudent: false,
  /** The user is signed out once at this start. */
  relogin: false,
  /** The server still announces the interface that did not run here. */
  failedHere: false,
  checked: false,
  busy: false,
  /** The server address that the document last told. */
  base: '',
}

interface Meta {
  rev: string
  ver: string
  at: number
  size: number
  needRelogin?: string
}

type Checked =
  | { ok: true; same: string }
  | { ok: true; downloaded: string }
  | { ok: false; why: string; err?: string }

const folder = () => join(app.getPath('userData'), 'hot')
const cacheFile = () => join(folder(), HOT.isStudent ? 'app-student.html' : 'app.html')
const metaFile = () => join(folder(), 'meta.json')
const page = () => (HOT.isStudent ? 'student.html' : 'index.html')
const isSecure = (base: string) => /^https:\/\//i.test(base)
const isSilent = () => !!probe || process.env.TOLVANE_HOT_SILENT === '1'

function hotOff(): boolean {
  if (process.env.TOLVANE_NO_HOT === '1') return true
  return !probe && (isSelfTest || hostState().updatesOff)
}

/** The user's switch. While it is off, the next start loads the shipped document. */
export function hotAllow(isAllowed: unknown) {
  const updatesOff = isAllowed === false
  if (updatesOff !== hostState().updatesOff) rememberState({ updatesOff })
}

export const hotInfo = (): HotInfo => ({
  file: HOT.file,
  rev: HOT.rev,
  bundledRev: HOT.bundledRev,
  ver: HOT.ver,
  cached: HOT.file !== SHIPPED,
  failedHere: HOT.failedHere,
})

const readMeta = (): Meta => JSON.parse(readFileSync(metaFile(), 'utf8'))

function forgetCache() {
  Object.assign(HOT, { rev: '', ver: '', file: SHIPPED, relogin: false })
  try {
    for (const file of [cacheFile(), metaFile()]) rmSync(file, { force: true })
  } catch (error) {
    // Another program may hold it. It is as unwanted at the next start.
    logError('forgetCache', error)
  }
}

function useCache() {
  const meta = readMeta()
  const bytes = readFileSync(cacheFile())
  if (!meta.rev || revOf(bytes) !== meta.rev) return
  if (isPutAside(meta.rev)) {
    logError('hotInit', `${meta.rev} never came to run: the shipped interface takes its place`)
    forgetCache()
    return
  }
  if (verLess(pageVer(bytes.toString('utf8')), HOT.bundledVer)) {
    forgetCache()
    return
  }
  const { rev, ver = '' } = meta
  Object.assign(HOT, { file: cacheFile(), rev, ver, relogin: meta.needRelogin === rev })
  beginTrial(rev)
}

/** Decides which document this start loads, and answers its path. */
export function hotInit(): string {
  const shipped = readFileSync(SHIPPED)
  const text = shipped.toString('utf8')
  HOT.bundledRev = revOf(shipped)
  HOT.bundledVer = pageVer(text)
  HOT.isStudent = isStudentEdition(text)
  if (hotOff()) return HOT.file
  try {
    useCache()
  } catch {
    // No downloaded copy, or a damaged one: the shipped document serves.
  }
  return HOT.file
}

/** Every release has this name on its window, as soon as it runs. */
const RUNS = `'S' in window`

/**
 * Asked when the document has been read: by then the program runs, or never will. In place of a downloaded one
 * that failed, this loads the shipped document.
 */
export async function documentRuns(): Promise<boolean> {
  const { rev } = HOT
  if (!rev) return true
  const runs = await runInDocument(RUNS).catch(() => undefined)
  if (runs) endTrial(rev)
  // Without an answer the window has gone, or loads anew and is asked again.
  if (runs !== false) return !!runs
  logError('documentRuns', `${rev} failed as it started: the shipped interface takes its place`)
  putAside(rev)
  forgetCache()
  mainWindow()
    ?.loadFile(SHIPPED)
    .catch(() => {})
  return false
}

async function hotGet(url: string, timeoutMs: number): Promise<Buffer> {
  const { status, body } = await request(url, {
    timeoutMs,
    headers: { 'Cache-Control': 'no-cache' },
  })
  if (status < 200 || status > 299) throw new Error(`HTTP ${status}`)
  return body
}

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

/** The announced document, byte for byte; otherwise why it can't be had. */
async function download(root: string, rev: string): Promise<Buffer | string> {
  let why = ''
  for (let attempt = 1; attempt <= ATTEMPTS; attempt++) {
    try {
      const bytes = await hotGet(`${root}/app/html?page=${page()}`, 15000)
      if (!isDocument(bytes.toString('utf8'))) why = 'bad-body'
      else if (revOf(bytes) !== rev) why = 'bad-digest'
      else return bytes
    } catch (error) {
      why = words(error)
    }
    if (attempt < ATTEMPTS) await pause(800)
  }
  return why
}

function keep(bytes: Buffer, rev: string, ver: string) {
  mkdirSync(folder(), { recursive: true })
  const half = join(folder(), 'app.html.tmp')
  writeFileSync(half, bytes)
  renameSync(half, cacheFile())
  const size = bytes.toString('utf8').length
  const meta: Meta = { rev, ver, at: Date.now(), size, needRelogin: rev }
  writeFileSync(metaFile(), JSON.stringify(meta))
  Object.assign(HOT, { rev, ver, file: cacheFile() })
}

async function check(base: string): Promise<Checked> {
  const root = base.replace(/\/+$/, '').replace(/(\/api)?$/i, '/api')
  const version = await hotGet(`${root}/app/version?page=${page()}`, 5000)
  const { rev = '', ver = '' } = JSON.parse(version.toString('utf8')) ?? {}
  if (!rev) return { ok: false, why: 'no-version' }
  if (rev === HOT.bundledRev) {
    if (HOT.rev) forgetCache()
    return { ok: true, same: 'bundled' }
  }
  if (rev === HOT.rev) return { ok: true, same: 'cache' }
  HOT.failedHere = isPutAside(String(rev))
  if (HOT.failedHere) return { ok: false, why: 'put-aside' }

  const bytes = await download(root, String(rev))
  if (bytes === 'bad-digest') {
    // The server contradicts itself; a restart would only bring the same again.
    logError('hotCheck', `${root} announces ${rev} but serves another document`)
    return { ok: false, why: 'bad-digest' }
  }
  if (typeof bytes === 'string') return { ok: false, why: 'must-update', err: bytes }
  if (verLess(pageVer(bytes.toString('utf8')), HOT.bundledVer)) {
    forgetCache()
    return { ok: true, same: 'remote-older' }
  }
  keep(bytes, String(rev), String(ver))
  return { ok: true, downloaded: String(rev) }
}

/** Asks the server once a start for a newer document, and brings it in. */
async function hotCheck(): Promise<Checked> {
  if (hotOff() || HOT.checked || HOT.busy) return { ok: false, why: 'skip' }
  if (!isSecure(HOT.base)) return { ok: false, why: 'no-base' }
  HOT.checked = true
  HOT.busy = true
  try {
    const result = await check(HOT.base)
    if ('downloaded' in result) hotForceUpdate()
    return result
  } catch (error) {
    return { ok: false, why: words(error) }
  } finally {
    HOT.busy = false
  }
}

const IS_IN_CLASS = `typeof LESSON === 'object' && LESSON.mode === 'teach'`

/** Settles when nobody teaches: a download ends long after the start, perhaps in front of a class. */
async function classIsOver() {
  while (await runInDocument(IS_IN_CLASS).catch(() => false)) await pause(1000)
}

async function hotForceUpdate() {
  if (isSilent()) return
  await classIsOver()
  const window = mainWindow()
  const version = HOT.ver ? `（v${HOT.ver}）` : ''
  const told = window
    ? dialog.showMessageBox(window, {
        type: 'info',
        title: 'Tolvane 需要更新',
        message: `发现新版本${version}，正在切换到新版`,
        detail: [
          '新版界面已经下载好了，软件会自动重启一次，不用重新下载安装包。',
          '更新后需要用账号重新登录一次 —— 界面权限要跟账号对一次，这是有意的。',
          '你的项目、设置都还在，不会丢。',
        ].join('\n'),
        buttons: ['立即更新'],
        defaultId: 0,
      })
    : Promise.resolve()
  await told.catch((error) => logError('hotForceUpdate', error))
  await restart()
}

async function hotUpdateFailed(reason: string) {
  if (isSilent()) return
  await classIsOver()
  const window = mainWindow()
  if (!window) return leave()
  const { response } = await dialog.showMessageBox(window, {
    type: 'warning',
    title: 'Tolvane 需要更新',
    message: '发现新版本，但没下载下来',
    detail: [
      '服务器上有比本机更新的版本。可以先用现在的版本上课，下次打开时会再试。',
      '想现在更新，请检查网络，然后点「重试」。',
      '',
      `技术信息：${reason}`,
    ].join('\n'),
    buttons: ['重试', '先用现在的版本', '退出'],
    defaultId: 0,
    cancelId: 1,
  })
  if (response === 2) return leave()
  if (response !== 0) return
  HOT.checked = false
  return checkReported()
}

async function checkReported() {
  const result = await hotCheck()
  if (!result.ok && result.why === 'must-update') await hotUpdateFailed(result.err ?? result.why)
}

/** The document tells the server address that it uses, at its start and after each sign-in. */
export function hotReport(base: unknown) {
  HOT.base = String(base ?? '')
  checkReported().catch((error) => logError('hotReport', error))
}

/** The user asks for an update now. */
export async function hotCheckNow(): Promise<HotAnswer> {
  const refuse = (why: string, msg: string): HotAnswer => ({ ok: false, why, msg })
  if (hotOff()) return refuse('hot-off', '本机把「界面自动更新」关掉了（帮助 → 界面自动更新）')
  if (!isSecure(HOT.base)) return refuse('no-base', '还没连上服务器，先登录一次再试')
  if (HOT.busy) return refuse('busy', '正在更新，请稍候')
  HOT.checked = false
  const result = await hotCheck()
  if (!result.ok) return { ok: false, why: result.why, must: result.why === 'must-update' }
  if ('downloaded' in result) return { ok: true, updated: true, ver: HOT.ver }
  return { ok: true, updated: false, same: result.same }
}

/** Each edition keeps its sign-in under names of its own, which begin alike. */
const FORGET_SIGN_IN = `Object.keys(localStorage)
  .filter((name) => name.startsWith('tolvane.tok.'))
  .forEach((name) => localStorage.removeItem(name))`

/** On the first start with a new document: signs the user out, once, and loads it again. */
export function signOutOnce() {
  if (!HOT.relogin || isSelfTest || probe) return
  HOT.relogin = false
  try {
    const { needRelogin: _done, ...meta } = readMeta()
    writeFileSync(metaFile(), JSON.stringify(meta))
  } catch (error) {
    logError('signOutOnce', error)
  }
  reloadAfter(FORGET_SIGN_IN)
}
