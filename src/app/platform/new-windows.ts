import { EventEmitter } from 'node:events'
import { setTimeout as sleep } from 'node:timers/promises'
import type { CDPSession, Page } from 'playwright-core'
import type { FrameMain } from './frames'

export type OpenHandler = (details: { url: string }) => { action: 'allow' | 'deny' }

interface Opener extends EventEmitter {
  mainFrame: FrameMain
  answerOpen: OpenHandler
}

/** A window that the page has opened. */
class Popup {
  readonly webContents: EventEmitter & { opener: FrameMain | null; setWindowOpenHandler(): void }
  readonly destroy: () => void

  constructor(opener: FrameMain | null, destroy: () => void) {
    this.webContents = Object.assign(new EventEmitter(), { opener, setWindowOpenHandler() {} })
    this.destroy = destroy
  }

  show() {}

  /** The browser tells of other addresses when it is there. */
  wentTo(url: string) {
    this.webContents.emit('will-navigate', { preventDefault: this.destroy }, url)
  }
}

/** The longest that frames take to tell what they want a window for, in ms. */
const TOLD = 400
const STEP = 20

/** Asks the host about each window that the page or a frame in it opens, and closes those that are refused. */
export class NewWindows {
  private readonly opener: Opener
  /** Addresses that windows were asked for with, and no window has come so far. */
  private readonly asked: string[] = []
  private readonly popups = new Map<string, Popup>()

  constructor(page: Page, opener: Opener) {
    this.opener = opener
    this.watch(page).catch(() => {})
  }

  /** Frames tell what they ask for, each by its own session. */
  hear(session: CDPSession) {
    session.on('Page.windowOpen', ({ url, userGesture }) => {
      // Without a press the browser opens nothing.
      if (userGesture) this.asked.push(url)
    })
  }

  private async watch(page: Page) {
    const browser = await page.context().browser()!.newBrowserCDPSession()
    const own = await page.context().newCDPSession(page)
    const { targetInfo } = await own.send('Target.getTargetInfo')
    const { frameTree } = await own.send('Page.getFrameTree')
    browser.on(
      'Target.targetCreated',
      async ({ targetInfo: { targetId, type, openerFrameId } }) => {
        if (type !== 'page' || targetId === targetInfo.targetId) return
        const isOwn = openerFrameId === frameTree.frame.id
        const close = () => void browser.send('Target.closeTarget', { targetId }).catch(() => {})
        const popup = new Popup(isOwn ? this.opener.mainFrame : null, close)
        this.popups.set(targetId, popup)
        // One that a model opens would go on to its address meanwhile.
        if (!isOwn) close()
        if (await this.isAllowed()) this.opener.emit('did-create-window', popup)
        else close()
      },
    )
    browser.on('Target.targetInfoChanged', ({ targetInfo: { targetId, url } }) => {
      if (url && url !== 'about:blank') this.popups.get(targetId)?.wentTo(url)
    })
    browser.on('Target.targetDestroyed', ({ targetId }) => void this.popups.delete(targetId))
    await browser.send('Target.setDiscoverTargets', { discover: true })
  }

  private async isAllowed(): Promise<boolean> {
    for (let waited = 0; !this.asked.length && waited < TOLD; waited += STEP) await sleep(STEP)
    const url = this.asked.shift()
    return url !== undefined && this.opener.answerOpen({ url }).action === 'allow'
  }
}
