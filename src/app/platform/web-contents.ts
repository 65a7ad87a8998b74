/*
 * Drives one Playwright page over the DevTools protocol and shows it to the host as events and
 * calls. Taking a page starts its preparation, which installs the bridge and opens the session;
 * each load waits for that, has requests paused and then navigates. Paused requests are refused,
 * let through or given other headers. Messages to the page wait in a queue until it asks for the
 * next one, and its own calls go to the ipc handlers.
 */
import { EventEmitter } from 'node:events'
import { readFileSync } from 'node:fs'
import { pathToFileURL } from 'node:url'
import type { CDPSession, Frame, Page } from 'playwright-core'
import { connectBridge } from './connect-bridge'
import { Frames, frameMain } from './frames'
import { handle, ipcMain } from './ipc'
import { NewWindows, type OpenHandler } from './new-windows'
import { Session } from './session'

type Message = [channel: string, payload: unknown]

export interface Preferences {
  preload?: string
  additionalArguments?: string[]
}

/**
 * One event serves both stages: an error reason or a status code marks the response stage, and
 * neither of them the request stage.
 */
interface Paused {
  requestId: string
  request: { url: string }
  frameId: string
  responseStatusCode?: number
  responseErrorReason?: string
  responseHeaders?: { name: string; value: string }[]
}

/** The page of the main window. */
export class WebContents extends EventEmitter {
  readonly session = new Session()
  private readonly preferences: Preferences
  private page!: Page
  private cdp!: Promise<CDPSession>
  private file = ''
  private mainFrameId = ''
  private isBusy = true
  /** The host itself loads a document, now. */
  isOwnLoad = false
  /** Waits while a crashed page is being replaced. */
  isThere = Promise.resolve()
  /** What the host says to a window that the page or a frame in it wants. */
  answerOpen: OpenHandler = () => ({ action: 'allow' })
  /**
   * At most one of these two is filled: a hearer is kept only when the queue is empty, and a
   * message is queued only when nobody hears.
   */
  private messages: Message[] = []
  private hearer?: (message: Message) => void

  constructor(preferences: Preferences) {
    super()
    this.preferences = preferences
  }

  get mainFrame() {
    return frameMain(this.page.mainFrame())
  }

  takePage(page: Page) {
    this.page = page
    this.cdp = this.prepare(this.preferences)
    page.on('domcontentloaded', () => {
      this.forgetPast().catch(() => {})
      this.emit('dom-ready', {})
    })
    page.on('load', () => {
      this.isBusy = false
      this.emit('did-finish-load', {})
    })
    const windows = new NewWindows(page, this)
    const frames = new Frames(
      page,
      this,
      (cdp) => windows.hear(cdp),
      (url) => this.session.openOutside(this, url),
    )
    page.on('download', async (download) => {
      const frame = await frames.whichBegan(download.url())
      this.session.store(download, this, frame).catch(() => {})
    })
    page.on('console', (message) => {
      const level = message.type() === 'log' ? 'info' : message.type()
      this.emit('console-message', { level, message: message.text() })
    })
    page.on('pageerror', (error) => {
      this.emit('console-message', { level: 'error', message: `Uncaught ${error.stack}` })
    })
    page.on('crash', () => this.emit('render-process-gone', {}, { reason: 'crashed' }))
  }

  private async prepare({ preload, additionalArguments = [] }: Preferences): Promise<CDPSession> {
    const { page } = this
    if (preload) {
      // The line break before the brace matters: a preload that ends in a `//` comment would
      // swallow it otherwise.
      const bridge = `function (require, process) {\n${readFileSync(preload, 'utf8')}\n}`
      await page.exposeBinding('__toHost', ({ frame }, ...call) => this.hear(frame, call))
      // The function goes over as source text, so `connectBridge` can use nothing from its module.
      // The script runs in each new document before the page's own scripts.
      await page.addInitScript(
        `(${connectBridge})(${bridge}, ${JSON.stringify(['--files-aside', ...additionalArguments])})`,
      )
    }
    const cdp = await page.context().newCDPSession(page)
    cdp.on('Fetch.requestPaused', (paused) => this.goOn(cdp, paused).catch(() => {}))
    await cdp.send('Page.enable')
    // Known before requests are paused, since `load` awaits this promise; `goOn` tells the page's
    // own navigation from a frame's by it.
    this.mainFrameId = (await cdp.send('Page.getFrameTree')).frameTree.frame.id
    return cdp
  }

  /** With a page before the document, the back button of a mouse would close the window. */
  private async forgetPast() {
    await (await this.cdp).send('Page.resetNavigationHistory')
  }

  /** A call of the bridge. Frames inside the page have none. */
  private hear(frame: Frame, [kind, ...args]: unknown[]): unknown {
    // The binding exists in the frames inside the page too, so the caller has to be checked here.
    if (frame !== this.page.mainFrame()) throw new Error('Refused')
    const event = { sender: this, senderFrame: this.mainFrame }
    const [channel, payload] = args as Message
    if (kind === 'next') return this.nextMessage(args[0] === true)
    if (kind === 'path') return this.pathOf(String(args[0]))
    if (kind === 'invoke') return handle(channel, event, payload)
    if (channel === 'window-resized') this.emit('resized')
    else ipcMain.emit(channel, event, payload)
  }

  /** Where a file lies that the page holds under this name; empty when the page made it. */
  private async pathOf(name: string): Promise<string> {
    const cdp = await this.cdp
    const expression = `window[${JSON.stringify(name)}]`
    // The result stays in the page as a remote object, whose `objectId` the next call needs. The
    // page must hold the file under that global until then.
    const { result } = await cdp.send('Runtime.evaluate', { expression })
    const { path } = await cdp.send('DOM.getFileInfo', { objectId: result.objectId! })
    return path
  }

  /** Waits for what the host sends. A newly loaded page hears nothing that was meant for the old. */
  private nextMessage(isFirst: boolean): Promise<Message> {
    if (isFirst) this.messages = []
    return new Promise((resolve) => {
      const message = this.messages.shift()
      if (message) resolve(message)
      else this.hearer = resolve
    })
  }

  send(channel: string, payload: unknown) {
    // A promise resolves only once, so the hearer is dropped before use; what comes before the
    // page asks again is queued.
    const hearer = this.hearer
    this.hearer = undefined
    if (hearer) hearer([channel, payload])
    else this.messages.push([channel, payload])
  }

  /** The page gets the file itself: text takes seconds for every few MB on its way over the driver. */
  async putFile(path: string, field: string) {
    await this.page.setInputFiles(`id=${field}`, path)
  }

  /** Requests that the host has a say in: where the page goes, and headers that it changes. */
  private async goOn(cdp: CDPSession, paused: Paused) {
    const { requestId, request, frameId, responseStatusCode, responseErrorReason } = paused
    if (responseErrorReason) {
      await cdp.send('Fetch.failRequest', { requestId, errorReason: 'Failed' })
    } else if (responseStatusCode !== undefined) {
      const responseHeaders = this.changedHeaders(paused)
      const responseCode = responseStatusCode
      await cdp.send('Fetch.continueResponse', { requestId, responseCode, responseHeaders })
    } else if (frameId === this.mainFrameId && !this.mayGoTo(request.url)) {
      await cdp.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' })
    } else await cdp.send('Fetch.continueRequest', { requestId })
  }

  /**
   * Listeners must call `preventDefault` while the event is being emitted; later it changes
   * nothing. The host's own loads are not announced, but they count as busy too.
   */
  private mayGoTo(url: string): boolean {
    let isPrevented = false
    const preventDefault = () => {
      isPrevented = true
    }
    if (!this.isOwnLoad) this.emit('will-navigate', { preventDefault }, url)
    if (!isPrevented) this.isBusy = true
    return !isPrevented
  }

  /**
   * Values are grouped by name and spread out again at the end, so a repeated header survives:
   * `Set-Cookie` with a and b becomes one entry with two values, then two headers.
   */
  private changedHeaders({ request, responseHeaders = [] }: Paused) {
    let headers: Record<string, string[]> = {}
    for (const { name, value } of responseHeaders) headers[name] = [...(headers[name] ?? []), value]
    const path = new URL(request.url).pathname
    // Listeners run in the order of their rules, each on the headers that the one before left.
    // They must answer before they return: a later answer misses the result.
    for (const { urls, listener } of this.session.rules) {
      const concerns = urls.some((url) =>
        path.startsWith(url.replace(/^\*:\/\/\*/, '').slice(0, -1)),
      )
      if (concerns)
        listener({ responseHeaders: headers }, (changed) => (headers = changed.responseHeaders))
    }
    return Object.entries(headers).flatMap(([name, values]) =>
      values.map((value) => ({ name, value })),
    )
  }

  private async load(run: () => Promise<unknown>) {
    await this.isThere
    const cdp = await this.cdp
    const rules = this.session.rules.flatMap(({ urls }) => urls)
    await cdp.send('Fetch.enable', {
      patterns: [
        { urlPattern: '*', resourceType: 'Document', requestStage: 'Request' },
        ...rules.map((urlPattern) => ({ urlPattern, requestStage: 'Response' as const })),
      ],
    })
    this.isOwnLoad = true
    try {
      await run()
    } catch (error) {
      if (this.page.isClosed()) return
      const text = error instanceof Error ? error.message : String(error)
      // An aborted navigation gives -3 and any other failure -2. Neither rejects: the event alone
      // tells of it.
      const code = /ERR_ABORTED/.test(text) ? -3 : -2
      this.emit('did-fail-load', {}, code, text, '', true)
    } finally {
      this.isOwnLoad = false
    }
  }

  loadFile(file: string) {
    this.file = file
    // Waiting only for the commit ends `isOwnLoad` early, so where the loaded page goes by itself
    // is announced again.
    return this.load(() => this.page.goto(pathToFileURL(file).href, { waitUntil: 'commit' }))
  }

  /**
   * Goes to the file last given to `loadFile`, wherever the page is now.
   */
  reload = () => this.loadFile(this.file)

  setWindowOpenHandler(handler: OpenHandler) {
    this.answerOpen = handler
  }

  getURL = () => this.page.url()
  isLoading = () => this.isBusy
  executeJavaScript = (code: string) => this.mainFrame.executeJavaScript(code)

  async capturePage() {
    const picture = await this.page.screenshot()
    return { toPNG: () => picture }
  }
}
