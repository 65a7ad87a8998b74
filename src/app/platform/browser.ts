import { stripVTControlCharacters } from 'node:util'
import { type BrowserContext, chromium, type Page } from 'playwright-core'
import { findBrowser } from './find-browser'

let context: BrowserContext | undefined

const isRoot = process.getuid?.() === 0

/** Without a display the window exists all the same, and scripts and pictures work. */
function isHeadless(): boolean {
  if (process.env.TOLVANE_HEADLESS === '1') return true
  const isLinux = process.platform === 'linux'
  return isLinux && !process.env.DISPLAY && !process.env.WAYLAND_DISPLAY
}

/** What the browser itself said when it failed; its driver tells much more. */
function complaint(error: Error): Error {
  const said = stripVTControlCharacters(error.message).match(/(?<=\[err\] ).+/g)
  return said ? new Error(said.join('\n')) : error
}

/** Opens one window of the installed browser, without its tabs and address bar. */
export async function openBrowser(profile: string, switches: string[]) {
  const passed = process.argv.filter((argument) => argument.startsWith('--remote-debugging-port='))
  const options = {
    executablePath: findBrowser(),
    headless: isHeadless(),
    chromiumSandbox: !isRoot && !switches.includes('--no-sandbox'),
    viewport: null,
    // The browser's own menus speak the language of the program.
    env: { ...process.env, LANGUAGE: 'zh_CN' },
    acceptDownloads: true,
    handleSIGINT: false,
    handleSIGTERM: false,
    handleSIGHUP: false,
    ignoreDefaultArgs: ['--enable-automation', '--mute-audio', '--hide-scrollbars', 'about:blank'],
    args: [
      // A window without tabs is only made for an address that holds something.
      '--app=data:text/html,<title>Tolvane</title>',
      '--class=Tolvane',
      '--lang=zh-CN',
      // The browser warns of a missing sandbox across the top of the window otherwise.
      ...(isRoot ? ['--test-type'] : []),
      ...switches,
      ...passed,
    ],
  }
  context = await chromium.launchPersistentContext(profile, options).catch((error) => {
    throw complaint(error)
  })
}

export function firstPage(): Page {
  return context!.pages()[0]
}

export async function closeBrowser() {
  await context?.close().catch(() => {})
}
