import { setTimeout as sleep } from 'node:timers/promises'
import type { CDPSession, Frame, Page } from 'playwright-core'
import { tellPresses } from '../tell-presses'
import { ipcMain } from './ipc'
import { holdMail } from './outside-addresses'

let count = 0

/** A frame of the page, as the desktop platform has it. */
export class FrameMain {
  readonly frameTreeNodeId = ++count
  private readonly frame: Frame

  constructor(frame: Frame) {
    this.frame = frame
  }

  get parent(): FrameMain | null {
    const parent = this.frame.parentFrame()
    return parent && frameMain(parent)
  }

  get frames(): FrameMain[] {
    return this.frame.childFrames().map(frameMain)
  }

  executeJavaScript = (code: string): Promise<unknown> => this.frame.evaluate(code)
}

const known = new WeakMap<Frame, FrameMain>()

export function frameMain(frame: Frame): FrameMain {
  const found = known.get(frame) ?? new FrameMain(frame)
  known.set(frame, found)
  return found
}

/** Scripts of the page don't reach what is in there. */
const WORLD = 'host'
const BINDING = 'tellHost'

/** The longest that the browser takes to tell which frame began a download, in ms. */
const TOLD = 1000
const STEP = 20

/** What the browser tells of the frames inside the page: presses, windows and downloads. */
export class Frames {
  private readonly page: Page
  private readonly sender: object
  private readonly onWindow: (session: CDPSession) => void
  private readonly onMail: (address: string) => void
  private readonly sessions = new WeakMap<Frame, CDPSession>()
  /** Which frame began the download of an address. */
  private readonly begun = new Map<string, FrameMain>()

  constructor(
    page: Page,
    sender: object,
    onWindow: (session: CDPSession) => void,
    onMail: (address: string) => void,
  ) {
    this.page = page
    this.sender = sender
    this.onWindow = onWindow
    this.onMail = onMail
    // Some have no session of their own. Those are the document's, and hold no model.
    page.on('framenavigated', (frame) => this.watch(frame).catch(() => {}))
  }

  private async watch(frame: Frame) {
    const isMain = frame === this.page.mainFrame()
    const before = this.sessions.get(frame)
    if (isMain && before) return
    const cdp = await this.page.context().newCDPSession(isMain ? this.page : frame)
    this.sessions.set(frame, cdp)
    before?.detach().catch(() => {})
    const { frameTree } = await cdp.send('Page.getFrameTree')
    cdp.on('Page.downloadWillBegin', ({ url, frameId }) => {
      // Frames that the document shares its session with are none of its own.
      if (!isMain || frameId === frameTree.frame.id) this.begun.set(url, frameMain(frame))
    })
    this.onWindow(cdp)
    await cdp.send('Page.enable')
    if (isMain) return
    await holdMail(cdp, this.onMail)
    await cdp.send('Runtime.enable')
    cdp.on('Runtime.bindingCalled', ({ name, payload }) => {
      if (name !== BINDING) return
      const event = { sender: this.sender, senderFrame: frameMain(frame) }
      ipcMain.emit('tol-model', event, payload === 'true')
    })
    await cdp.send('Runtime.addBinding', { name: BINDING, executionContextName: WORLD })
    const source = `(${tellPresses})((isPressed) => ${BINDING}(String(isPressed)))`
    const how = { worldName: WORLD, runImmediately: true }
    await cdp.send('Page.addScriptToEvaluateOnNewDocument', { source, ...how })
  }

  async whichBegan(url: string): Promise<FrameMain | null> {
    for (let waited = 0; !this.begun.has(url) && waited < TOLD; waited += STEP) await sleep(STEP)
    const frame = this.begun.get(url) ?? null
    this.begun.delete(url)
    return frame
  }
}
