import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { stripVTControlCharacters } from 'node:util'
import { type BrowserContext, chromium, type Page } from 'playwright-core'
import { findBrowser } from './find-browser'
import { MAIL } from './outside-addresses'
import { isRunning, nameOf } from './processes'

/** The longest that a browser whose program was killed takes to end. */
const END_LIMIT = 5000
const STEP = 40

/** Where a screen has room for windows, in pixels of the page. */
export interface WorkArea {
  x: number
  y: number
  width: number
  height: number
}

let context: BrowserContext | undefined
let area: WorkArea

/** Names the process of the browser, while it runs. */
let note = ''

const isRoot = process.getuid?.() === 0

/** Without a display the window exists all the same, and scripts and pictures work. */
function isHeadless(): boolean {
  if (process.env.TOLVANE_HEADLESS === '1') return true
  const isLinux = process.platform === 'linux'
  return isLinux && !process.env.DISPLAY && !process.env.WAYLAND_DISPLAY
}

/** Saved files only keep their names in a UTF-8 locale. One that is set stays: input methods go by it. */
function locale() {
  const { LC_ALL, LC_CTYPE, LANG } = process.env
  const isKept = /utf-?8/i.test(LC_ALL || LC_CTYPE || LANG || '')
  return isKept ? {} : { LC_ALL: '', LC_CTYPE: 'C.UTF-8' }
}

/** What the browser itself said when it failed; its driver tells much more. */
function complaint(error: Error): Error {
  const said = stripVTControlCharacters(error.message).match(/(?<=\[err\] ).+/g)
  return said ? new Error(said.join('\n')) : error
}

/** The browser of a killed program ends by itself, but until then it writes to its profile. */
async function waitForLast() {
  if (!existsSync(note)) return
  const last = readFileSync(note, 'utf8')
  for (let waited = 0; waited < END_LIMIT && isRunning(last); waited += STEP) await sleep(STEP)
}

/** On a full disk the browser opens without the file, and the lessons come to light all the same. */
function writeIfRoom(file: string, content: string) {
  try {
    writeFileSync(file, content)
  } catch (error) {
    console.error(error)
  }
}

async function noteProcess() {
  const cdp = await context!.browser()!.newBrowserCDPSession()
  const { processInfo } = await cdp.send('SystemInfo.getProcessInfo')
  writeIfRoom(note, nameOf(processInfo.find(({ type }) => type === 'browser')!.id))
}

const SETTINGS = {
  // The browser's own list of finished downloads would hang half outside the window.
  download_bubble: { partial_view_enabled: false },
  // It would hand mail addresses to the system unasked, also when no one has pressed anything.
  custom_handlers: {
    enabled: true,
    registered_protocol_handlers: [
      { protocol: 'mailto', url: `${MAIL}%s`, title: 'Tolvane', default: true },
    ],
  },
}

/** Its driver has websites in frames share their storage, which it may refuse: models could keep nothing. */
const STORAGE = { cookie_controls_mode: 0 }

function applySettings(folder: string) {
  const file = join(folder, 'Default', 'Preferences')
  mkdirSync(dirname(file), { recursive: true })
  try {
    const own = existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : {}
    const profile = { ...own.profile, ...STORAGE }
    const isApplied = own.profile?.cookie_controls_mode === STORAGE.cookie_controls_mode
    if (!isApplied) writeIfRoom(file, JSON.stringify({ ...own, ...SETTINGS, profile }))
  } catch (error) {
    // The browser begins anew with what it can't read.
    console.error(error)
  }
}

/** Opens one window of the installed browser, without its tabs and address bar. */
export async function openBrowser(profile: string, switches: string[]) {
  note = join(profile, 'browser.pid')
  await waitForLast()
  applySettings(profile)
  const passed = process.argv.filter((argument) =>
    /^--(remote-debugging-port|screen-info)=/.test(argument),
  )
  const options = {
    executablePath: findBrowser(),
    headless: isHeadless(),
    chromiumSandbox: !isRoot && !switches.includes('--no-sandbox'),
    viewport: null,
    // The browser's own menus speak the language of the program.
    env: { ...process.env, ...locale(), LANGUAGE: 'zh_CN' },
    acceptDownloads: true,
    handleSIGINT: false,
    handleSIGTERM: false,
    handleSIGHUP: false,
    ignoreDefaultArgs: [
      '--enable-automation',
      '--mute-audio',
      '--hide-scrollbars',
      '--disable-popup-blocking',
      'about:blank',
    ],
    args: [
      // A window without tabs is only made for an address that holds something.
      '--app=data:text/html,<title>Tolvane</title>',
      '--class=Tolvane',
      '--lang=zh-CN',
      // Otherwise the browser throws all projects away when the disk is full: it takes them for a cache.
      '--unlimited-storage',
      // The screen that there isn't.
      ...(isHeadless() ? ['--screen-info={1920x1080}'] : []),
      // The browser warns of a missing sandbox across the top of the window otherwise.
      ...(isRoot ? ['--test-type'] : []),
      ...switches,
      ...passed,
    ],
  }
  context = await chromium.launchPersistentContext(profile, options).catch((error) => {
    throw complaint(error)
  })
  await noteProcess()
  area = await firstPage().evaluate<WorkArea>(`({
    x: screen.availLeft, y: screen.availTop, width: screen.availWidth, height: screen.availHeight
  })`)
}

export const workArea = () => area

export function firstPage(): Page {
  return context!.pages()[0]
}

export async function closeBrowser() {
  await context?.close().catch(() => {})
  rmSync(note, { force: true })
}
