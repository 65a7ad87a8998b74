import { join } from 'node:path'
import { app, Menu } from 'electron'
import { startChannels } from './channels'
import { storeDownloads } from './downloads'
import { ensureProjAssoc } from './file-association'
import { secondStart, sendPendingProject, takeOwnProject } from './hand-over'
import { documentRuns, hotInit, signOutOnce } from './hot-update'
import { maybeSoftwareRender, withoutGpu } from './launch'
import { saveBeforeClosing } from './leave'
import { logError } from './log'
import { isPlain, isSelfTest, probe } from './modes'
import { hearPresses } from './presses'
import { remoteStop } from './remote/relay'
import { runSelfTest } from './self-test/run'
import { freshUserData } from './self-test/user-data'
import { createWindow, HOST_FOLDER, mainWindow, noteRunning, pushWinState } from './window'

function guarded<T>(name: string, step: () => T): T | undefined {
  try {
    return step()
  } catch (error) {
    logError(name, error)
  }
}

function chooseUserData() {
  const given = process.env.TOLVANE_USER_DATA
  if (given) app.setPath('userData', given)
  if (isSelfTest && !probe) app.setPath('userData', freshUserData())
}

/** Timers and frames of the hidden window run at full rate. */
function testSwitches() {
  app.commandLine.appendSwitch('disable-renderer-backgrounding')
  app.commandLine.appendSwitch('disable-background-timer-throttling')
  app.commandLine.appendSwitch('disable-backgrounding-occluded-windows')
}

/** The document works from here on. Its load ends later: it waits for map tiles on a slow network. */
async function beginWithDocument() {
  if (!(await documentRuns())) return
  noteRunning()
  pushWinState()
  signOutOnce()
  sendPendingProject()
}

function openWindow() {
  const file = guarded('hotInit', hotInit) ?? join(HOST_FOLDER, 'app.html')
  const window = createWindow()
  const { webContents } = window
  storeDownloads(webContents.session)
  if (!isSelfTest) saveBeforeClosing(window)
  webContents.on('dom-ready', beginWithDocument)
  if (isSelfTest) runSelfTest(window)
  window.loadFile(file).catch(() => {})
}

/** Also while only a printed page is open, a start of the program brings its window. */
const reopenWindow = () => !mainWindow() && openWindow()

async function start() {
  chooseUserData()
  if (isSelfTest) testSwitches()
  if (isPlain) {
    app.commandLine.appendSwitch('no-sandbox')
    withoutGpu()
  }
  if (!isSelfTest) {
    if (!app.requestSingleInstanceLock()) return app.quit()
    app.on('second-instance', (_event, argv, folder) => secondStart(argv, folder))
  }
  maybeSoftwareRender()
  takeOwnProject()
  startChannels()
  hearPresses()
  let isQuitting = process.platform !== 'darwin'
  app.on('before-quit', () => {
    isQuitting = true
  })
  app.on('window-all-closed', () => isQuitting && app.quit())
  app.on('will-quit', () => {
    remoteStop().catch(() => {})
  })

  await app.whenReady()
  Menu.setApplicationMenu(null)
  guarded('ensureProjAssoc', ensureProjAssoc)
  openWindow()
  app.on('activate', reopenWindow)
  app.on('second-instance', reopenWindow)
}

// Whoever started the program may have ended. Logged, a failure to write would bring the next one.
for (const output of [process.stdout, process.stderr]) output.on('error', () => {})
process.on('uncaughtException', (error) => logError('uncaughtException', error))
process.on('unhandledRejection', (reason) => logError('unhandledRejection', reason))
start().catch((error) => {
  // Without a window nobody could end it, and it would take every later start.
  logError('start', error)
  app.exit(1)
})
