import { readFileSync } from 'node:fs'
import { basename } from 'node:path'
import { dialog } from 'electron'
import { rememberFile } from './files'
import { cliProjectPath } from './launch'
import { logError } from './log'
import { isSelfTest } from './modes'
import { report } from './self-test/report'
import { bringToFront, mainWindow, tellDocument } from './window'

const RETRIES = 40
const RETRY_AFTER = 120

/** The project file that waits for the document; empty when none does. */
let pending = ''

/** The document is about to be reloaded: the file waits for that load. */
let isHeld = false

export const pendingProject = () => pending

export function takeProjectFrom(argv?: string[]) {
  pending = cliProjectPath(argv) || pending
}

export function holdProjectOnce() {
  isHeld = true
}

function tellUnreadable(path: string, error: unknown) {
  logError('readPendingProject', error)
  const reason = error instanceof Error ? error.message : String(error)
  const window = mainWindow()
  if (!window || isSelfTest) return
  dialog.showMessageBox(window, {
    type: 'warning',
    title: '打不开工程文件',
    message: '这个工程文件读不出来：',
    detail: `${path}\n${reason}`,
    buttons: ['好'],
  })
}

function handOver(path: string) {
  let text = ''
  try {
    text = readFileSync(path, 'utf8')
    if (!text) throw new Error('文件是空的')
  } catch (error) {
    tellUnreadable(path, error)
    return
  }
  try {
    rememberFile(path)
    tellDocument('tol-open-project', { filePath: path, fileName: basename(path), text })
    report('SMOKE_CLI_SENT', `${path} bytes=${text.length}`)
  } catch (error) {
    logError('sendPendingProject', error)
  }
}

/** Hands the waiting project file to the document, once it has loaded. */
export function sendPendingProject(tries = 0) {
  if (isHeld) {
    isHeld = false
    return
  }
  const window = mainWindow()
  const loading = !!window?.webContents.isLoading()
  report('SMOKE_CLI', JSON.stringify({ pending, tries, loading }))
  if (!pending || !window) return
  if (loading && tries < RETRIES) {
    setTimeout(() => sendPendingProject(tries + 1), RETRY_AFTER)
    return
  }
  const path = pending
  pending = ''
  handOver(path)
}

/** Another start of the program: it ends, and this one comes to the front with its file. */
export function secondStart(argv: string[]) {
  bringToFront()
  const path = cliProjectPath(argv)
  if (!path) return
  pending = path
  if (mainWindow()) sendPendingProject()
}
