/*
 * Presents the first page of the running browser as a desktop window. Commands such as `maximize`
 * go through `place` to the browser, and `noteState` reads the state back and emits what changed.
 * After a crash `replacePage` ties the same object to a new page, so its listeners stay. `close`
 * lets listeners object and `destroy` doesn't; both finish in `end`.
 */
import { EventEmitter } from 'node:events'
import type { CDPSession, Dialog, Page } from 'playwright-core'
import { app, openWindows } from './app'
import { closeBrowser, firstPage, workArea } from './browser'
import { dialog } from './dialog'
import { type Preferences, WebContents } from './web-contents'

type State = 'normal' | 'minimized' | 'maximized' | 'fullscreen'

interface Bounds {
  left?: number
  top?: number
  width?: number
  height?: number
  windowState?: State
}

interface Options {
  width: number
  height: number
  webPreferences: Preferences
}

/** The room that the system's frame takes around the page. */
const FRAME = 40

/** The one window of the program. The system draws its frame here. */
export class BrowserWindow extends EventEmitter {
  readonly webContents: WebContents
  page!: Page
  /**
   * Kept as a promise because the constructor can't wait for the session; whoever needs it awaits
   * it.
   */
  private cdp!: Promise<CDPSession>
  private readonly size: { width: number; height: number }
  private state: State = 'normal'
  private isGone = false

  constructor({ width, height, webPreferences }: Options) {
    super()
    this.size = { width, height }
    this.webContents = new WebContents(webPreferences)
    this.webContents.session.askPlace = (options) => dialog.showSaveDialog(this, options)
    // The user can maximize by the system's frame without a call from here, so a new size is the
    // sign to read the state again.
    this.webContents.on('resized', () => this.noteState())
    this.takePage()
    openWindows.add(this)
  }

  /**
   * Runs at the start and again after a crash. `isCrashed` belongs to one page: closing the
   * crashed one must not end the window, while closing its successor must.
   */
  private takePage() {
    const page = firstPage()
    let isCrashed = false
    this.page = page
    this.cdp = page.context().newCDPSession(page)
    page.once('domcontentloaded', () => this.emit('ready-to-show'))
    page.on('close', () => isCrashed || this.end())
    page.on('dialog', (dialog) => this.answerDialog(dialog).catch(() => {}))
    page.on('crash', () => {
      isCrashed = true
      // Dialogs await `isThere` before they use `page`, so they open in the new one.
      this.webContents.isThere = this.replacePage()
    })
    this.webContents.takePage(page)
    this.placeFirst()
  }

  /** A crashed page can't be loaded again: another browser takes its place. */
  private async replacePage() {
    try {
      await closeBrowser()
      await app.whenReady()
      this.takePage()
    } catch {
      app.exit(1)
    }
  }

  /**
   * In an area of 1280x800, a window of 1200x780 needs a height of 820 with its frame and is
   * maximized. One of 1000x700 is centred at left 140, top 30.
   */
  private async placeFirst() {
    const { width, height } = this.size
    const area = workArea()
    if (width >= area.width || height + FRAME > area.height) return this.maximize()
    // The browser remembers how its window was last time.
    await this.restore()
    const left = Math.round(area.x + (area.width - width) / 2)
    const top = Math.round(area.y + (area.height - height - FRAME) / 2)
    return this.place({ left, top, width, height })
  }

  private async place(bounds: Bounds) {
    const cdp = await this.cdp
    const { windowId } = await cdp.send('Browser.getWindowForTarget')
    await cdp.send('Browser.setWindowBounds', { windowId, bounds })
    await this.noteState()
  }

  /**
   * The state is stored before the events go out, so listeners already get the new one from
   * `isMaximized`. Going from maximized to minimized also emits `unmaximize`.
   */
  private async noteState() {
    const { bounds } = await (await this.cdp).send('Browser.getWindowForTarget')
    const before = this.state
    this.state = bounds.windowState ?? 'normal'
    if (this.state === before) return
    if (this.state === 'maximized') this.emit('maximize')
    else if (before === 'maximized') this.emit('unmaximize')
  }

  /**
   * `destroy` calls this directly and the page's close event may call it again; the flag lets only
   * the first through.
   */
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
    // Dismissing keeps the page open while the listeners of `close` decide. If none objects,
    // `destroy` closes it without raising beforeunload again.
    await dialog.dismiss()
    this.close()
  }

  /**
   * Events are emitted synchronously, so a listener has to call `preventDefault` before it
   * returns.
   */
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
  focus = () => this.page.bringToFront().catch(() => {})
}
