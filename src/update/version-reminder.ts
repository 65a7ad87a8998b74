/*
 * Asks the server for its version, paints each stage into the version dialog and carries out the
 * update. Checks come from the user's press, some seconds after the start, from window focus and
 * from the `user` announcement. They share `result`, which decides whether an update may begin,
 * and `shown`, the view that the dialog takes up when it opens. A desktop host with `hotCheckNow`
 * exchanges the document in place, another desktop host leads to the website, and a browser loads
 * the page again.
 */
import infoSvg from 'lucide-static/icons/info.svg?raw'
import type { HotAnswer } from '../app/bridge-types'
import { on } from '../core/joints/announce'
import type { Command } from '../core/joints/commands'
import { carriesLesson } from '../core/outside/courseware'
import { openOutside } from '../core/outside/open-outside'
import { askServer } from '../core/outside/server'
import { serverAddress } from '../core/outside/server-address'
import { localVersion } from '../core/outside/version'
import { reason, toast } from '../core/windows/messages'
import { LESSON } from '../lesson/records/state'
import { areUpdatesAllowed } from './hot-switch'
import { compareVersions, hotWhy } from './version'
import { openVersionDialog, renderVersion, type VersionView } from './version-dialog'

/** Release date of this build; it changes together with the version in the home page's footer. */
const REL = '2026-11-30'

/**
 * These limits and the pause are in milliseconds: 8 seconds for an answer, 25 for a download, ten
 * minutes between checks on focus.
 */
const CHECK_LIMIT = 8000
const UPDATE_LIMIT = 25000
const FOCUS_PAUSE = 600000
const RETRIES = 4

interface Health {
  version?: unknown
  released?: unknown
}

interface Result {
  has: boolean
  latest?: string
  rel?: string
  err?: string
}

/**
 * Stays undefined until the first check ends; a failed check also leaves a result, with `err` set.
 */
let result: Result | undefined
let released = REL
let isChecking = false
let retries = 0
let focusCheck = 0

/**
 * Read from the window at each call, so the answer follows the host that is there at that moment.
 */
const isDesktop = () => window.Tolvane?.isDesktop === true
const updatesInPlace = () => isDesktop() && !!window.Tolvane?.hotCheckNow

let shown: VersionView = { tone: 'muted', lines: ['点击「检查更新」看看有没有新版本。'] }

function paint(view: VersionView) {
  // Kept even when no dialog has been built, so that a silent check is visible once the user opens
  // it.
  shown = view
  renderVersion(view, { version: localVersion(), released })
}

function howToUpdate(): string {
  if (updatesInPlace()) {
    return '点「立即更新」直接在本机换上最新界面（约 1 MB），装完软件会自己重启一次，不用重新下载安装包。'
  }
  if (isDesktop()) return '桌面版需要下载新的安装包；装好后打开就是新版。'
  return '重新载入页面即可用上最新版本，当前内容不会丢失。'
}

function viewOf(found: Result): VersionView {
  if (found.err) return { tone: 'error', lines: ['暂时连不上服务器，稍后再试。'] }
  if (!found.has) return { tone: 'good', lines: ['已是最新版本'] }
  const date = found.rel ? [`发布日期 ${found.rel}`] : []
  const label = isDesktop() && !updatesInPlace() ? '前往官网下载' : '立即更新'
  return {
    title: `发现新版本 v${found.latest}`,
    lines: [...date, howToUpdate()],
    canWait: true,
    go: { label, run: goUpdate },
  }
}

async function askVersion(): Promise<Result> {
  const answer = await askServer<Health>('/health', { limit: CHECK_LIMIT })
  const latest = String(answer.version ?? '').trim()
  const rel = String(answer.released ?? '').trim()
  // An answer without a version counts as equal, and so never as an update.
  const newer = latest ? compareVersions(latest, localVersion()) : 0
  // The dialog shows this date beside the local version, so the server's date is taken over only
  // when both versions are the same. The date of a newer one travels in `rel`.
  if (latest && newer === 0 && rel) released = rel
  return { has: newer > 0, latest, rel }
}

/** Asks the server for its version. Only a check that the user asked for says what it does. */
async function checkVersion(isManual = false): Promise<Result | undefined> {
  // Only one check runs at a time. A second caller gets the result of the previous check at once,
  // or undefined if there was none.
  if (isChecking) {
    if (isManual) toast('正在检查，请稍候…', 1600)
    return result
  }
  isChecking = true
  paint({ tone: 'muted', lines: ['正在检查更新…'], isBusy: true, isLocked: true })
  try {
    result = await askVersion()
  } catch (error) {
    // A failure becomes a result too, so `isChecking` is cleared below and the dialog leaves its
    // busy state.
    result = { has: false, err: reason(error) }
    if (isManual) toast('暂时连不上服务器，稍后再试', 3000, true)
  }
  isChecking = false
  paint(viewOf(result))
  return result
}

function openSite() {
  const base = serverAddress()
  if (!base) return toast('还没连上服务器，不知道官网在哪里', 3000, true)
  // Only the origin of the server's address is kept: a path such as `/api` gives way to `/`.
  openOutside(new URL('/', base).href)
  toast('已在浏览器打开官网，下载新安装包后安装', 3600)
}

const retry = { label: '重试', run: () => hotRun() }
const toSite = { label: '前往官网下载', run: openSite }

function viewOfRefusal({ why }: { why: string }): VersionView {
  const lines = [`原因：${hotWhy(why)}。`, '也可以点「前往官网下载」，装一次完整安装包。']
  return { tone: 'error', title: '自动更新没成功', lines, go: toSite }
}

function afterUpdate(answer: HotAnswer) {
  if (!answer.ok) return paint(viewOfRefusal(answer))
  // Otherwise the host tells the user and starts the program anew.
  if (answer.updated) return
  // The host found nothing to bring in. Its answer replaces the server's, so `goUpdate` has
  // nothing to start until a check finds a version again.
  result = { has: false }
  paint(viewOf(result))
}

/** Lets the host bring in the newer document. Ends in exactly one state. */
async function hotRun() {
  const lines = ['约 1 MB，通常几秒；超过 25 秒会提示超时。下完软件会自己重启一次，请别关窗口。']
  const isLocked = true
  paint({ title: '正在下载新版界面…', lines, isBusy: true, isLocked, go: { label: '更新中…' } })
  let isLate = false
  // The request can't be called back after the limit, only its answer ignored: `isLate` keeps the
  // view with "重试" from being painted over. If the host was busy, this timer goes on running and
  // shows the same view unless the program restarts first.
  const timer = setTimeout(() => {
    isLate = true
    const text = '主进程可能还在后台下载。请稍等十几秒看软件是否自动重启；没重启就点「重试」。'
    paint({ tone: 'error', title: '更新超时', lines: [text], go: retry })
  }, UPDATE_LIMIT)
  try {
    const answer = await window.Tolvane!.hotCheckNow()
    // The host has begun by itself: it tells the user when it is done.
    if (!answer.ok && answer.why === 'busy') return
    if (!isLate) afterUpdate(answer)
  } catch (error) {
    const text = `原因：${reason(error)}。`
    if (!isLate) paint({ tone: 'error', title: '自动更新没成功', lines: [text], go: retry })
  }
  clearTimeout(timer)
}

function goUpdate() {
  if (!result?.has) return
  if (updatesInPlace()) return hotRun()
  if (isDesktop()) return openSite()
  toast(`正在更新到 v${result.latest}…`)
  setTimeout(() => location.reload(), 600)
}

function openVersion() {
  openVersionDialog(() => checkVersion(true))
  // The dialog must exist before this, since painting without one reaches no screen. The last view
  // comes first; a check follows only if none has ended yet.
  paint(shown)
  if (!result) checkVersion(true)
}

/** Looks for a newer version without a word, and speaks up only when there is one. */
async function autoCheck() {
  if (carriesLesson()) return
  if (!serverAddress()) {
    // The address may become known later. The first four calls without one each try again after 6
    // seconds, the fifth gives up; finding an address sets the count back.
    if (retries++ < RETRIES) setTimeout(autoCheck, 6000)
    return
  }
  retries = 0
  const found = await checkVersion()
  // Never in front of a class.
  if (!found?.has || LESSON.mode === 'teach') return
  // Without a host, or without `hotInfo`, this is undefined and the dialog opens.
  if ((await window.Tolvane?.hotInfo?.())?.failedHere) return
  openVersion()
  // The dialog is opened first so that the download is seen in it. Where updates are switched off,
  // it waits for the user's press.
  if (updatesInPlace() && areUpdatesAllowed()) setTimeout(hotRun, 700)
}

function checkOnFocus() {
  // Zero means that no focus has led to a check yet, so the first one passes at any time.
  if (focusCheck && performance.now() - focusCheck < FOCUS_PAUSE) return
  focusCheck = performance.now()
  autoCheck()
}

/** For the modules that sign in to the server, and for a look from outside. */
export const tolVer = {
  open: openVersion,
  check: checkVersion,
  autoCheck,
  _state: () => ({ local: localVersion(), rel: released, result, busy: isChecking }),
}

export const aboutCommand: Command = {
  act: 'about',
  label: '关于 Tolvane',
  title: '版本信息：查看当前版本、发布日期，并检测更新',
  icon: infoSvg,
  run: openVersion,
  keepsAtlas: true,
}

export function startVersionReminder() {
  setTimeout(autoCheck, 5500)
  window.addEventListener('focus', checkOnFocus)
  on('user', () => setTimeout(autoCheck, 1000))
}
