/*
 * Builds the object through which the page reaches the host, and exposes it to the topmost window
 * only. Questions go out by invoke and bring back a promise, notices go by send without an answer,
 * and messages from the host arrive through hear. Project files are left to fileBridge, which gets
 * the same ask and hear. Frames inside the page get no bridge; they merely report presses.
 */
import { contextBridge, ipcRenderer, webUtils } from 'electron'
import { fileBridge } from './bridge-files'
import type { NetText, TolvaneBridge } from './bridge-types'
import { tellPresses } from './tell-presses'

/** Hears a channel. What a listener throws stays with it. */
function hear<P>(channel: string, listener: (payload: P) => void): () => void {
  // The wrapper passes on the payload and keeps the Electron event back. It has a name because
  // removal needs the very function that was registered.
  const heard = (_event: unknown, payload: P) => {
    try {
      listener(payload)
    } catch (error) {
      console.error(channel, error)
    }
  }
  ipcRenderer.on(channel, heard)
  return () => ipcRenderer.removeListener(channel, heard)
}

const ask = (channel: string, payload?: unknown) => ipcRenderer.invoke(channel, payload)
const tell = (channel: string, payload: unknown) => ipcRenderer.send(channel, payload)

const bridge: TolvaneBridge = {
  getText: (url, opt) => ask('tol-net-text', { url, opt: opt ?? {} }),
  getB64: (url, opt) => ask('tol-net-b64', { url, opt: opt ?? {} }),
  async getJSON(url, opt) {
    // Uses the same channel as getText, but turns a failed answer into a rejection, so that
    // callers get either the parsed value or an error with a message to show.
    const answer: NetText | undefined = await ask('tol-net-text', { url, opt: opt ?? {} })
    if (!answer?.ok) throw new Error(answer?.error || '网络请求失败')
    try {
      return JSON.parse(answer.text)
    } catch {
      throw new Error('返回内容不是合法 JSON')
    }
  },
  isDesktop: true,
  // A missing action becomes an empty text, so the host receives a string in every case.
  winControl: (act) => tell('tol-win', String(act ?? '')),
  openOutside: (address) => tell('tol-open', address),
  // Only the number 1 counts as maximised; any other payload gives false.
  onWinState: (listener) => hear('tol-win-state', (state) => listener(state === 1)),
  ...fileBridge(ask, hear, process.argv.includes('--files-aside')),
  // The path comes from the platform, never from the page: the host will read and write there. An
  // installed browser tells it later.
  takeDroppedFile: async (file) => ask('tol-proj-dropped', await webUtils.getPathForFile(file)),
  saveTextFile: (text, defName, kind) => {
    return ask('tol-save-text', { text, defName, kind: kind || 'html' })
  },
  remoteStart: () => ask('tol-remote-start'),
  remoteStop: () => ask('tol-remote-stop'),
  remoteInfo: () => ask('tol-remote-info'),
  onRemoteAsk: (listener) => hear('tol-remote-ask', listener),
  remoteAnswer: (id, html, note) => tell('tol-remote-answer', { id, html, note }),
  hotReport: (base) => tell('tol-hot-base', String(base ?? '')),
  hotInfo: () => ask('tol-hot-info'),
  hotCheckNow: () => ask('tol-hot-check'),
  hotAllow: (isAllowed) => tell('tol-hot-allow', isAllowed),
  readSecret: (name) => ask('tol-secret-read', name),
  writeSecret: (name, secret) => ask('tol-secret-write', { name, secret }),
}

if (window.top === window) contextBridge.exposeInMainWorld('Tolvane', bridge)
else tellPresses((isPressed) => tell('tol-model', isPressed))

/** For a probe: keeps the page's script errors from its first line on. */
function collectErrors() {
  const stack: string[] = []
  // This function is carried over into the page's own world, so it can't use names from outside
  // its body. The list hangs on window, where a probe can read it.
  Object.assign(window, { __errStack: stack })
  addEventListener('error', ({ error, message, lineno }) => {
    // Without an error object, or one without a stack, the message and its line number are kept
    // instead.
    stack.push(error?.stack || `${message} @${lineno}`)
  })
}

if (process.argv.includes('--collect-errors')) {
  contextBridge.executeInMainWorld({ func: collectErrors })
}
