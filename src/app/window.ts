import { join } from 'node:path'
import { BrowserWindow, dialog, type Session, screen } from 'electron'
import { guardDevices, guardNavigation } from './guards'
import { logError } from './log'
import { isPlain, isSelfTest, probe } from './modes'

/** The folder of the built program: document, bridge, phone page and icon lie beside the host. */
export const HOST_FOLDER = import.meta.dirname

/** A load that another one overtook, such as a reload. */
const ABORTED = -3

/** Map tiles that the document draws into pictures; their servers don't all allow that. */
const TILES = ['*://*/appmaptile*', '*://*/elevation-tiles-prod/*']

let main: BrowserWindow | undefined

/** The document runs and has subscribed to what the host tells it. */
let isHearing = false

export function mainWindow(): BrowserWindow | undefined {
  return main && !main.isDestroyed() ? main : undefined
}

/** Sends to the document, when there is one. */
export function tellDocument(channel: string, payload: unknown) {
  mainWindow()?.webContents.send(channel, payload)
}

/** The document runs from now on, until it is loaded anew. */
export function noteRunning() {
  isHearing = true
}

export const documentHears = () => isHearing && !!mainWindow()

/** Runs a script in the document, also while its load still waits for pictures. */
export async function runInDocument(code: string): Promise<unknown> {
  return mainWindow()?.webContents.mainFrame.executeJavaScript(code)
}

/** Loads the document again, after a last script in the old one. */
export async function reloadAfter(code: string) {
  isHearing = false
  await runInDocument(code).catch((error) => logError('reloadAfter', error))
  mainWindow()?.webContents.reload()
}

export function pushWinState() {
  tellDocument('tol-win-state', mainWindow()?.isMaximized() ? 1 : 0)
}

export function bringToFront() {
  const window = mainWindow()
  if (window?.isMinimized()) window.restore()
  if (!window?.isVisible()) window?.show()
  window?.focus()
}

/** What the document's own window buttons ask for. */
export function controlWindow(act: unknown) {
  const window = mainWindow()
  if (act === 'min') window?.minimize()
  else if (act === 'close') window?.close()
  else if (act === 'max') {
    if (window?.isMaximized()) window.unmaximize()
    else window?.maximize()
  }
}

function showWhenReady(window: BrowserWindow) {
  const show = () => !isSelfTest && window.show()
  window.once('ready-to-show', show)
  window.webContents.on('did-fail-load', (_event, code, description, _url, isMain) => {
    if (code === ABORTED || !isMain) return
    logError('did-fail-load', `${code} ${description}`)
    show()
  })
}

function allowTiles({ webRequest }: Session) {
  webRequest.onHeadersReceived({ urls: TILES }, ({ responseHeaders = {} }, answer) => {
    const kept = Object.entries(responseHeaders).filter(
      ([name]) => name.toLowerCase() !== 'access-control-allow-origin',
    )
    answer({
      responseHeaders: { ...Object.fromEntries(kept), 'Access-Control-Allow-Origin': ['*'] },
    })
  })
}

/** How soon after a new start another crash has the same reason. */
const REVIVAL_PAUSE = 60000

/**
 * The document's process can end by itself, for want of memory: the window would stay empty. What it
 * restores may end it again, so then the user says when to go on.
 */
function reviveDocument(window: BrowserWindow) {
  let last = Number.NEGATIVE_INFINITY
  window.webContents.on('render-process-gone', async (_event, { reason }) => {
    isHearing = false
    logError('render-process-gone', reason)
    if (isSelfTest) return
    if (performance.now() - last < REVIVAL_PAUSE) {
      await dialog.showMessageBox(window, {
        type: 'warning',
        title: 'Tolvane 又出错了',
        message: '刚打开的内容让程序再次停了下来',
        detail: '可能是内存不够。请先关掉别的程序，再重新打开。',
        buttons: ['重新打开'],
      })
    }
    last = performance.now()
    setImmediate(() => mainWindow()?.webContents.reload())
  })
}

/** The one window of the program, frameless; the document draws its title bar. */
export function createWindow(): BrowserWindow {
  const area = screen.getPrimaryDisplay().workAreaSize
  const window = new BrowserWindow({
    width: Math.min(1500, area.width),
    height: Math.min(940, area.height),
    minWidth: Math.min(1120, area.width),
    minHeight: Math.min(700, area.height),
    title: 'Tolvane · 综合性教学 GIS 平台',
    backgroundColor: '#eef1f5',
    frame: false,
    show: false,
    icon: join(HOST_FOLDER, 'icon.ico'),
    webPreferences: {
      preload: join(HOST_FOLDER, 'bridge.cjs'),
      contextIsolation: true,
      nodeIntegration: false,
      // The bridge script tells of presses in models; the bridge itself is the document's alone.
      nodeIntegrationInSubFrames: true,
      sandbox: !isPlain,
      spellcheck: false,
      // As browsers have it: the copy of a model on its card can't be pressed, and stays silent.
      autoplayPolicy: 'document-user-activation-required',
      additionalArguments: probe ? ['--collect-errors'] : [],
    },
  })
  main = window
  showWhenReady(window)
  window.on('maximize', pushWinState)
  window.on('unmaximize', pushWinState)
  guardNavigation(window.webContents, () => {
    isHearing = false
  })
  reviveDocument(window)
  allowTiles(window.webContents.session)
  guardDevices(window.webContents)
  return window
}
