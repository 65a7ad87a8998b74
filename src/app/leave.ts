import { app, type BrowserWindow, dialog } from 'electron'
import { pendingProject } from './hand-over'
import { isProjectArgument, selfExePath } from './launch'
import { logError } from './log'
import { isSelfTest } from './modes'
import { runInDocument } from './window'

/** The longest that a start of the update or a closing window waits for the document. */
const SAVE_LIMIT = 8000

/**
 * Runs in the document. `always` writes with "自动保存" switched off, too. Answers whether there is
 * work that was not written.
 */
const SAVE = (always: boolean) => `(async () => {
  if (typeof projAutosave !== 'function') return
  const kept = window.TOLVANE_AUTOSAVE
  if (${always}) window.TOLVANE_AUTOSAVE = true
  try { await projAutosave(true) } finally { window.TOLVANE_AUTOSAVE = kept }
  return typeof hasUnsavedWork === 'function' && hasUnsavedWork()
})()`

/** Lets the document write its workspace, which the next start restores. False when it didn't. */
async function saveDocument(always = false): Promise<boolean> {
  if (isSelfTest) return true
  const limit = new Promise((resolve) => setTimeout(resolve, SAVE_LIMIT))
  const isUnsaved = await Promise.race([runInDocument(SAVE(always)), limit]).catch((error) =>
    logError('saveDocument', error),
  )
  return isUnsaved !== true
}

/** With "自动保存" switched off, or a full disk, only the user knows what may be lost. */
async function isLossAccepted(window: BrowserWindow): Promise<boolean> {
  const { response } = await dialog.showMessageBox(window, {
    type: 'warning',
    title: '还没有保存',
    message: '有内容还没有保存，关闭后就找不回来了。',
    buttons: ['不保存，直接关闭', '返回'],
    defaultId: 1,
    cancelId: 1,
  })
  return response === 0
}

/** Closing waits until the document has written. */
export function saveBeforeClosing(window: BrowserWindow) {
  let isClosing = false
  window.on('close', async (event) => {
    event.preventDefault()
    if (isClosing) return
    isClosing = true
    isClosing = (await saveDocument()) || (await isLossAccepted(window))
    if (isClosing) window.destroy()
  })
}

/** Ends the program without further questions. */
export async function leave() {
  await saveDocument(true)
  app.exit(0)
}

/**
 * Starts the program anew. A project that was already opened from the command line isn't opened
 * again: the restored workspace is newer than its file.
 */
export async function restart() {
  await saveDocument(true)
  const args = process.argv.slice(1).filter((argument) => !isProjectArgument(argument))
  const waiting = pendingProject()
  app.relaunch({ execPath: selfExePath(), args: waiting ? [...args, waiting] : args })
  app.exit(0)
}
