type ToHost = (kind: 'invoke' | 'send' | 'next' | 'path', ...args: unknown[]) => Promise<unknown>
type Listener = (event: object, payload: unknown) => void

/**
 * Gives the bridge script what the desktop platform gives it, before the page's first script. The way
 * to the host is taken off the page, so that only the bridge has it. Runs inside the page, sent there
 * as text, so it sees nothing of this module.
 */
export function connectBridge(
  run: (require: () => object, process: object) => void,
  argv: string[],
) {
  const own = window as unknown as Record<string, unknown>
  const toHost = own.__toHost as ToHost
  delete own.__toHost
  if (window.top !== window || !toHost) return

  const listeners = new Map<string, Set<Listener>>()
  const ipcRenderer = {
    invoke: (channel: string, payload: unknown) => toHost('invoke', channel, payload),
    send: (channel: string, payload: unknown) => void toHost('send', channel, payload),
    on(channel: string, listener: Listener) {
      listeners.set(channel, (listeners.get(channel) ?? new Set()).add(listener))
    },
    removeListener: (channel: string, listener: Listener) => {
      listeners.get(channel)?.delete(listener)
    },
  }
  const contextBridge = {
    exposeInMainWorld: (name: string, value: unknown) =>
      Object.defineProperty(window, name, { value, enumerable: true }),
    executeInMainWorld: ({ func }: { func: () => void }) => func(),
  }
  let files = 0
  /** Answers later than the desktop platform: only the driver of the browser knows paths. */
  const webUtils = {
    async getPathForFile(file: File) {
      const name = `__file${++files}`
      own[name] = file
      try {
        return await toHost('path', name)
      } finally {
        delete own[name]
      }
    },
  }
  run(() => ({ contextBridge, ipcRenderer, webUtils }), { argv })

  async function hear() {
    for (let isFirst = true; ; isFirst = false) {
      const [channel, payload] = (await toHost('next', isFirst)) as [string, unknown]
      for (const listener of listeners.get(channel) ?? []) listener({}, payload)
    }
  }
  hear()

  // Closing the window asks the host first; another page or this one again doesn't.
  let isMoving = false
  interface Move extends Event {
    destination: { sameDocument: boolean }
    downloadRequest: string | null
  }
  const moves = (window as unknown as { navigation?: EventTarget }).navigation
  moves?.addEventListener('navigate', (event) => {
    const { destination, downloadRequest } = event as Move
    isMoving = !destination.sameDocument && downloadRequest === null
  })
  addEventListener('beforeunload', (event) => {
    if (!isMoving) event.preventDefault()
    isMoving = false
  })
  addEventListener('resize', () => toHost('send', 'window-resized'))
  // A desktop window has no key that loads its page again. Dialogs keep their keys to themselves.
  const holdReload = (event: KeyboardEvent) => {
    if (event.key === 'F5' || (event.ctrlKey && event.key === 'r')) event.preventDefault()
  }
  addEventListener('keydown', holdReload, true)
}
