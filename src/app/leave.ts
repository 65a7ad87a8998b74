import { once } from 'node:events'
import { app, type BrowserWindow, dialog } from 'electron'
import { pendingProject } from './hand-over'
import { isProjectArgument, selfExePath } from './launch'
import { logError } from './log'
import { isSelfTest } from './modes'
import { mainWindow, runInDocument } from './window'

/**
 * The longest that a start of the update or a closing window waits for the document: large terrain takes its
 * time.
 */
const SAVE_LIMIT = 20_000

/** What closing would leave behind. */
interface Left {
  /** Work that is written nowhere. */
  isUnsaved: boolean
  /** The project's file when it lacks edits, which the next start finds on this computer. */
  file: string
}

/** Runs in the document, which stays until it is done. `always` writes with "自动保存" switched off, too. */
const SAVE = (always: boolean) => `(async () => {
  if (typeof projAutosave !== 'function') return
  const kept = window.TOLVANE_AUTOSAVE
  if (${always}) window.TOLVANE_AUTOSAVE = true
  try { await projAutosave() } finally { window.TOLVANE_AUTOSAVE = kept }
  return {
    isUnsaved: typeof hasUnsavedWork === 'function' && hasUnsavedWork(),
    file: typeof outdatedFile === 'function' ? outdatedFile() : '',
  }
})()`

/** Lets the document write its workspace, which the next start restores. */
async function saveDocument(always = false): Promise<Left | undefined> {
  if (isSelfTest) return undefined
  const limit = new Promise((resolve) => setTimeout(resolve, SAVE_LIMIT))
  const left = await Promise.race([runInDocument(SAVE(always)), limit]).catch((error) =>
    logError('saveDocument', error),
  )
  return left as Left | undefined
}

/** With "自动保存" switched off, or a full disk, only the user knows what may be lost. */
async function isLossAccepted(window: BrowserWindow, signal?: AbortSignal): Promise<boolean> {
  const { response } = await dialog.showMessageBox(window, {
    signal,
    type: 'warning',
    title: '还没有保存',
    message: '有内容还没有保存，关闭后就找不回来了。',
    buttons: ['不保存，直接关闭', '返回'],
    defaultId: 1,
    cancelId: 1,
  })
  return response === 0
}

/** The file may go to class on a stick. True when it has the edits, or does without them. */
async function isFileSettled(
  window: BrowserWindow,
  file: string,
  signal: AbortSignal,
): Promise<boolean> {
  const { response } = await dialog.showMessageBox(window, {
    signal,
    type: 'warning',
    title: '文件未更新',
    message: `「${file}」里还没有新的改动。`,
    detail: '这些改动只保存在这台电脑上，在别的电脑上打开这个文件看不到它们。',
    buttons: ['写入文件并关闭', '不写入，直接关闭', '返回'],
    defaultId: 0,
    cancelId: 2,
  })
  if (response !== 0) return response === 1
  return (await runInDocument('projSave()')) === true
}

/** Whether the user lets the window close. The questions go when the program is ended. */
async function isAllowed(window: BrowserWindow, quit: AbortSignal): Promise<boolean> {
  const left = await saveDocument()
  if (left?.isUnsaved) return isLossAccepted(window, quit)
  return !left?.file || isFileSettled(window, left.file, quit)
}

/** Lets the document write all it has. False when it can't and the user wants to go on with it. */
async function isSettled(): Promise<boolean> {
  const left = await saveDocument(true)
  const window = mainWindow()
  return !left?.isUnsaved || !window || isLossAccepted(window)
}

/** The time that the document has to write a file, or to ask about it, once the program is ended. */
async function lastMoment(quit: AbortSignal) {
  await once(quit, 'abort')
  await new Promise((resolve) => setTimeout(resolve, SAVE_LIMIT))
}

/**
 * The system ends the program when its user signs out, who isn't there to answer then: all work is kept
 * for the next start, also when the user was just being asked.
 */
async function mayClose(window: BrowserWindow, quit: AbortSignal): Promise<boolean> {
  if (!quit.aborted) {
    const answer = await Promise.race([isAllowed(window, quit), lastMoment(quit)])
    if (!quit.aborted) return !!answer
  }
  return isSettled()
}

/** Closing waits until the document has written. */
export function saveBeforeClosing(window: BrowserWindow) {
  let isClosing = false
  let quit = new AbortController()
  app.on('before-quit', () => quit.abort())
  window.on('close', async (event) => {
    event.preventDefault()
    if (isClosing) return
    isClosing = true
    isClosing = await mayClose(window, quit.signal).catch((error) => {
      logError('mayClose', error)
      return false
    })
    quit = new AbortController()
    if (isClosing) window.destroy()
  })
}

/** Ends the program. Only work that can't be written makes it ask. */
export async function leave() {
  if (await isSettled()) app.exit(0)
}

/**
 * Starts the program anew. A project that was already opened from the command line isn't opened
 * again: the restored workspace is newer than its file.
 */
export async function restart() {
  if (!(await isSettled())) return
  const args = process.argv.slice(1).filter((argument) => !isProjectArgument(argument))
  const waiting = pendingProject()
  app.relaunch({ execPath: selfExePath(), args: waiting ? [...args, waiting] : args })
  app.exit(0)
}
