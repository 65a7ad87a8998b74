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

/** Opens one window of the installed browser, without its tabs and address bar. */
export async function openBrowser(profile: string, switches: string[]) {
  const passed = process.argv.filter((argument) => argument.startsWith('--remote-debugging-port='))
  context = await chromium.launchPersistentContext(profile, {
    executablePath: findBrowser(),
    headless: isHeadless(),
    chromiumSandbox: !isRoot && !switches.includes('--no-sandbox'),
    viewport: null,
    acceptDownloads: true,
    handleSIGINT: false,
    handleSIGTERM: false,
    handleSIGHUP: false,
    ignoreDefaultArgs: ['--enable-automation', '--mute-audio', '--hide-scrollbars'],
    args: [
      '--app=about:blank',
      '--class=Tolvane',
      // The browser warns of a missing sandbox across the top of the window otherwise.
      ...(isRoot ? ['--test-type'] : []),
      ...switches,
      ...passed,
    ],
  })
}

export function firstPage(): Page {
  return context!.pages()[0]
}

export async function closeBrowser() {
  await context?.close().catch(() => {})
}
