import { EventEmitter } from 'node:events'
import { statSync } from 'node:fs'
import type { Download } from 'playwright-core'
import type { FileOptions } from './dialog'
import { openOutside } from './outside-addresses'

type Headers = Record<string, string[]>
export type HeaderListener = (
  details: { responseHeaders: Headers },
  answer: (changed: { responseHeaders: Headers }) => void,
) => void

type RequestHandler = (
  contents: object,
  permission: string,
  answer: (isAllowed: boolean) => void,
  details: { isMainFrame: boolean; externalURL: string },
) => void

type AskPlace = (options: FileOptions) => Promise<{ filePath: string }>

class DownloadItem extends EventEmitter {
  private readonly download: Download
  private readonly askPlace: AskPlace
  private path = ''
  private options?: FileOptions
  private state = 'progressing'

  constructor(download: Download, askPlace: AskPlace) {
    super()
    this.download = download
    this.askPlace = askPlace
  }

  getFilename = () => this.download.suggestedFilename()
  getSavePath = () => this.path
  getReceivedBytes = () => statSync(this.path, { throwIfNoEntry: false })?.size ?? 0
  getState = () => this.state

  setSavePath(path: string) {
    this.path = path
  }

  setSaveDialogOptions(options: FileOptions) {
    this.options = options
  }

  async finish() {
    // Without a path the platform asks for one.
    this.path ||= (await this.askPlace(this.options ?? {})).filePath
    try {
      if (!this.path) return await this.cancel()
      await this.download.saveAs(this.path)
      this.state = 'completed'
    } catch {
      // The browser calls it cancelled, too, when the disk is full.
      this.state = 'interrupted'
    }
    this.emit('done', {}, this.state)
  }

  async cancel() {
    this.state = 'cancelled'
    await this.download.cancel()
    await this.download.delete()
  }
}

/** What the window's page fetches and stores. */
export class Session extends EventEmitter {
  /** The answers whose headers the host changes. */
  rules: { urls: string[]; listener: HeaderListener }[] = []

  webRequest = {
    onHeadersReceived: ({ urls }: { urls: string[] }, listener: HeaderListener) => {
      this.rules.push({ urls, listener })
    },
  }

  private answerRequest?: RequestHandler

  /** Most it never asks: the browser itself asks the user, and lets no frame ask. */
  setPermissionRequestHandler(handler: RequestHandler) {
    this.answerRequest = handler
  }

  /** A frame goes to an address that another program opens. */
  openOutside(contents: object, externalURL: string) {
    const answer = (isAllowed: boolean) => {
      if (isAllowed) openOutside(externalURL).catch(() => {})
    }
    this.answerRequest?.(contents, 'openExternal', answer, { isMainFrame: false, externalURL })
  }

  setPermissionCheckHandler() {}

  /** Where the user wants a file. */
  askPlace: AskPlace = async () => ({ filePath: '' })

  async store(download: Download, contents: object, frame: object | null) {
    const item = new DownloadItem(download, this.askPlace)
    let isPrevented = false
    const preventDefault = () => {
      isPrevented = true
    }
    this.emit('will-download', { preventDefault }, item, contents, frame)
    await (isPrevented ? item.cancel() : item.finish())
  }
}
