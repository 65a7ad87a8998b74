import { EventEmitter } from 'node:events'
import type { CDPSession, Dialog, Page } from 'playwright-core'
import { app, openWindows } from './app'
import { firstPage } from './browser'
import { type Preferences, WebContents } from './web-contents'

type State = 'normal' | 'minimized' | 'maximized' | 'fullscreen'

interface Options {
  width: number
  height: number
  webPreferences: Preferences
}

/** The one window of the program. The system draws its frame here. */
export class BrowserWindow extends EventEmitter {
  readonly webContents: WebContents
  readonly page: Page
  private readonly cdp: Promise<CDPSession>
  private state: State = 'normal'
  private isGone = false

  constructor({ width, height, webPreferences }: Options) {
    super()
    this.page = firstPage()
    this.cdp = this.page.context().newCDPSession(this.page)
    this.webContents = new WebContents(this.page, webPreferences)
    this.webContents.on('resized', () => this.noteState())
    this.page.once('domcontentloaded', () => this.emit('ready-to-show'))
    this.page.on('close', () => this.end())
    this.page.on('dialog', (dialog) => this.answerDialog(dialog).catch(() => {}))
    this.place({ width, height })
    openWindows.add(this)
  }

  private async place(bounds: { width?: number; height?: number; windowState?: State }) {
    const cdp = await this.cdp
    const { windowId } = await cdp.send('Browser.getWindowForTarget')
    await cdp.send('Browser.setWindowBounds', { windowId, bounds })
    await this.noteState()
  }

  private async noteState() {
    const { bounds } = await (await this.cdp).send('Browser.getWindowForTarget')
    const before = this.state
    this.state = bounds.windowState ?? 'normal'
    if (this.state === before) return
    if (this.state === 'maximized') this.emit('maximize')
    else if (before === 'maximized') this.emit('unmaximize')
  }

  private end() {
    if (this.isGone) return
    this.isGone = true
    openWindows.delete(this)
    this.emit('closed')
    app.emit('window-all-closed')
  }

  /** The user closes the window by its frame: the page asks back, and the host decides. */
  private async answerDialog(dialog: Dialog) {
    if (dialog.type() !== 'beforeunload' || this.webContents.isOwnLoad) return dialog.accept()
    await dialog.dismiss()
    this.close()
  }

  private mayClose(): boolean {
    let isPrevented = false
    const preventDefault = () => {
      isPrevented = true
    }
    this.emit('close', { preventDefault })
    return !isPrevented
  }

  close() {
    if (this.mayClose()) this.destroy()
  }

  destroy() {
    this.page.close().catch(() => {})
    this.end()
  }

  loadFile = (file: string) => this.webContents.loadFile(file)
  isDestroyed = () => this.isGone
  isVisible = () => !this.isGone
  isMaximized = () => this.state === 'maximized'
  isMinimized = () => this.state === 'minimized'
  maximize = () => this.place({ windowState: 'maximized' })
  unmaximize = () => this.place({ windowState: 'normal' })
  minimize = () => this.place({ windowState: 'minimized' })
  restore = () => this.place({ windowState: 'normal' })
  show() {}
  focus = () => this.page.bringToFront()
}
