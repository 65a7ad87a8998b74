import { EventEmitter } from 'node:events'
import { statSync } from 'node:fs'
import type { Download } from 'playwright-core'

type Headers = Record<string, string[]>
export type HeaderListener = (
  details: { responseHeaders: Headers },
  answer: (changed: { responseHeaders: Headers }) => void,
) => void

class DownloadItem extends EventEmitter {
  private readonly download: Download
  private path = ''
  private state = 'progressing'

  constructor(download: Download) {
    super()
    this.download = download
  }

  getFilename = () => this.download.suggestedFilename()
  getSavePath = () => this.path
  getReceivedBytes = () => statSync(this.path, { throwIfNoEntry: false })?.size ?? 0
  getState = () => this.state

  setSavePath(path: string) {
    this.path = path
  }

  async finish() {
    try {
      await this.download.saveAs(this.path)
      this.state = 'completed'
    } catch {
      // The browser calls it cancelled, too, when the disk is full.
      this.state = 'interrupted'
    }
    this.emit('done', {}, this.state)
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

  /** The browser itself asks the user. */
  setPermissionRequestHandler() {}

  store(download: Download) {
    const item = new DownloadItem(download)
    this.emit('will-download', {}, item)
    item.finish()
  }
}
