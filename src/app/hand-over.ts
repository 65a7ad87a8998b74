import { closeSync, fstatSync, openSync, readSync } from 'node:fs'
import { basename } from 'node:path'
import { dialog } from 'electron'
import { rememberFile } from './files'
import { cliProjectPath } from './launch'
import { logError, words } from './log'
import { isSelfTest } from './modes'
import { report } from './self-test/report'
import { bringToFront, documentHears, mainWindow, tellDocument } from './window'

/** The project file that waits for the document; empty when none does. */
let pending = ''

let tries = 0

export const pendingProject = () => pending

/** Takes the project that this start was given. */
export function takeOwnProject() {
  pending = cliProjectPath()
}

function tellUnreadable(path: string, error: unknown) {
  logError('readPendingProject', error)
  const window = mainWindow()
  if (!window || isSelfTest) return
  dialog.showMessageBox(window, {
    type: 'warning',
    title: '打不开课堂项目',
    message: '这个课堂项目读不出来：',
    detail: `${path}\n${words(error)}`,
    buttons: ['好'],
  })
}

/** The bytes of a file that can be read. Fails with what to tell. */
function sizeOf(path: string): number {
  const file = openSync(path, 'r')
  try {
    if (!readSync(file, Buffer.alloc(1))) throw new Error('文件是空的')
    return fstatSync(file).size
  } finally {
    closeSync(file)
  }
}

function handOver(path: string) {
  let size = 0
  try {
    size = sizeOf(path)
  } catch (error) {
    tellUnreadable(path, error)
    return
  }
  try {
    rememberFile(path)
    tellDocument('tol-open-project', { filePath: path, fileName: basename(path) })
    report('SMOKE_CLI_SENT', `${path} bytes=${size}`)
  } catch (error) {
    logError('sendPendingProject', error)
  }
}

/** Hands the waiting project file over. A document that doesn't hear yet gets it when it does. */
export function sendPendingProject() {
  const loading = !documentHears()
  report('SMOKE_CLI', JSON.stringify({ pending, tries: tries++, loading }))
  if (!pending || loading) return
  const path = pending
  pending = ''
  handOver(path)
}

/** Another start of the program: it ends, and this one comes to the front with its file. */
export function secondStart(argv: string[], folder: string) {
  bringToFront()
  const path = cliProjectPath(argv, folder)
  if (!path) return
  pending = path
  sendPendingProject()
}
