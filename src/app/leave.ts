import { app, type BrowserWindow } from 'electron'
import { pendingProject } from './hand-over'
import { isProjectArgument, selfExePath } from './launch'
import { logError } from './log'
import { isSelfTest } from './modes'
import { runInDocument } from './window'

/** The longest that a start of the update or a closing window waits for the document. */
const SAVE_LIMIT = 8000

/** Runs in the document. `always` writes with "自动保存" switched off, too. */
const SAVE = (always: boolean) => `(async () => {
  if (typeof projAutosave !== 'function') return
  const kept = window.TOLVANE_AUTOSAVE
  if (${always}) window.TOLVANE_AUTOSAVE = true
  try { await projAutosave(true) } finally { window.TOLVANE_AUTOSAVE = kept }
})()`

/** Lets the document write its workspace, which the next start restores. */
export async function saveDocument(always = false) {
  if (isSelfTest) return
  const limit = new Promise((resolve) => setTimeout(resolve, SAVE_LIMIT))
  await Promise.race([runInDocument(SAVE(always)), limit]).catch((error) =>
    logError('saveDocument', error),
  )
}

/** Closing waits until the document has written. */
export function saveBeforeClosing(window: BrowserWindow) {
  let isClosing = false
  window.on('close', (event) => {
    event.preventDefault()
    if (isClosing) return
    isClosing = true
    saveDocument().then(() => window.destroy())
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
