/*
 * Shows message, save and open dialogs inside the window's page. Each makes a Question, which
 * `ask` sends into the page with `askInPage` to get a Reply. Both file dialogs share `chooseFile`,
 * which asks anew for each folder entered and carries the typed name along.
 */
import { existsSync, readdirSync } from 'node:fs'
import { homedir } from 'node:os'
import { basename, dirname, join, resolve } from 'node:path'
import { app } from './app'
import { askInPage, type Question, type Reply } from './ask-in-page'
import type { BrowserWindow } from './browser-window'

export interface FileOptions {
  title?: string
  defaultPath?: string
  /**
   * Only the first filter is used. Its extensions are lowercase and have no dot.
   */
  filters?: { extensions: string[] }[]
}

/** A window that closes meanwhile answers as if the user had cancelled. */
async function ask(
  window: BrowserWindow,
  question: Question,
  signal?: AbortSignal,
): Promise<Reply> {
  await window.webContents.isThere
  const canceled = { button: question.cancelId, name: '' }
  if (signal?.aborted) return canceled
  // Locators search when they are used and look into open shadow roots, so this one can be made
  // before its dialog exists.
  const dialogs = window.page.locator('dialog', { hasText: question.message })
  const cancel = (found: Element[]) => {
    for (const box of found) box.dispatchEvent(new Event('cancel'))
  }
  // Aborting goes through the dialog's own cancel listener: the dialog disappears and the
  // evaluation below resolves with `cancelId`.
  signal?.addEventListener('abort', () => dialogs.evaluateAll(cancel).catch(() => {}))
  return window.page.evaluate(askInPage, question).catch(() => canceled)
}

async function showMessageBox(
  window: BrowserWindow,
  options: Partial<Question> & { signal?: AbortSignal },
) {
  const { title = '', message = '', detail = '', buttons = ['好'] } = options
  const defaultId = options.defaultId ?? 0
  const cancelId = options.cancelId ?? defaultId
  const question = { title, message, detail, buttons, defaultId, cancelId }
  return { response: (await ask(window, question, options.signal)).button }
}

const isOfKind = (name: string, extensions: string[]) =>
  extensions.some((end) => name.toLowerCase().endsWith(`.${end}`))

/** Folders come first, then files of the kind. `hasOthers` lists all that is left, too. */
function entriesOf(folder: string, extensions: string[], hasOthers: boolean) {
  // With `pdf` wanted, a folder ranks 0, `a.PDF` 1 and `b.txt` 2. Saving leaves out rank 2;
  // without extensions that is every file.
  const rank = ({ name, isFolder }: { name: string; isFolder: boolean }) =>
    isFolder ? 0 : isOfKind(name, extensions) ? 1 : 2
  const found = readdirSync(folder, { withFileTypes: true })
    .filter((entry) => !entry.name.startsWith('.'))
    .map((entry) => ({ name: entry.name, isFolder: entry.isDirectory() }))
    .filter((entry) => hasOthers || rank(entry) < 2)
  found.sort((a, b) => rank(a) - rank(b) || a.name.localeCompare(b.name, 'zh'))
  // `join` resolves the two dots, and at the root it stays there.
  return [{ name: '..', isFolder: true }, ...found]
}

/** Lets the user go through folders and name a file. Empty when cancelled. */
async function chooseFile(window: BrowserWindow, options: FileOptions, button: '保存' | '打开') {
  // The dash is only a last part for `dirname` to take off, which leaves the documents folder.
  let folder = dirname(options.defaultPath ?? join(app.getPath('documents'), '-'))
  if (!existsSync(folder)) folder = homedir()
  let name = options.defaultPath ? basename(options.defaultPath) : ''
  for (;;) {
    // A file to open may have been renamed.
    const entries = entriesOf(folder, options.filters?.[0].extensions ?? [], button === '打开')
    const how = {
      message: '',
      detail: folder,
      buttons: ['取消', button],
      defaultId: 1,
      cancelId: 0,
    }
    const reply = await ask(window, { title: options.title ?? '', ...how, entries, name })
    name = reply.name.trim()
    // A folder comes first, as its button of -1 is neither answer. Confirming an empty name asks
    // again. A typed absolute path replaces the folder in `resolve`.
    if (reply.folder) folder = join(folder, reply.folder)
    else if (reply.button === 0) return ''
    else if (name) return resolve(folder, name)
  }
}

async function showSaveDialog(
  window: BrowserWindow,
  options: FileOptions,
): Promise<{ canceled: boolean; filePath: string }> {
  const chosen = await chooseFile(window, options, '保存')
  const extensions = options.filters?.[0].extensions ?? []
  // A name without the ending of its kind gets it, as in the dialogs of the system.
  const isWhole = !chosen || !extensions.length || isOfKind(chosen, extensions)
  // For `docx`, `notes` becomes `notes.docx` and `notes.txt` becomes `notes.txt.docx`. This
  // precedes the check for an existing file, so the question concerns the final path.
  const filePath = isWhole ? chosen : `${chosen}.${extensions[0]}`
  if (!filePath || !existsSync(filePath)) return { canceled: !filePath, filePath }
  const { response } = await showMessageBox(window, {
    title: options.title,
    message: '已经有同名的文件，要替换它吗？',
    detail: filePath,
    buttons: ['取消', '替换'],
    defaultId: 1,
    cancelId: 0,
  })
  // Refusing starts over with the first folder and name. If the window has closed, the next round
  // comes back cancelled, which ends it.
  return response === 1 ? { canceled: false, filePath } : showSaveDialog(window, options)
}

async function showOpenDialog(window: BrowserWindow, options: FileOptions) {
  const path = await chooseFile(window, options, '打开')
  return { canceled: !path, filePaths: path ? [path] : [] }
}

export const dialog = { showMessageBox, showSaveDialog, showOpenDialog }
