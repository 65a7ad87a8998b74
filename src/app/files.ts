import { readFileSync, realpathSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import { app, dialog } from 'electron'
import type { Canceled, Failed, OpenedFile, WrittenFile } from './bridge-types'
import { hostState, rememberState } from './host-state'
import { logError, words } from './log'
import { mainWindow } from './window'

const ALL_FILES = { name: '所有文件 (*.*)', extensions: ['*'] }
const PROJECTS = [{ name: 'Tolvane 项目文件 (*.tolvane)', extensions: ['tolvane'] }, ALL_FILES]
const LESSONS = [{ name: 'HTML 课件 (*.html)', extensions: ['html'] }, ALL_FILES]

const KNOWN_FILES = 200

/** Refusals of a file beside the old one; a full disk is none, the old file must survive it. */
const NOT_BESIDE = ['EACCES', 'EPERM', 'EBUSY', 'EROFS', 'EXDEV', 'ENAMETOOLONG']

const failed = (error: unknown): Failed => ({ ok: false, error: words(error) })

const safeName = (name: unknown, otherwise: string) =>
  String(name || otherwise).replace(/[\\/:*?"<>|]/g, '_')

function realPath(path: string): string {
  try {
    return realpathSync(path)
  } catch {
    return path
  }
}

/** Writes a whole file so that a crash or a full disk leaves the old one as it was. */
function writeWhole(path: string, text: string) {
  const target = realPath(path)
  const half = join(dirname(target), `.${basename(target)}.${process.pid}.new`)
  try {
    const mode = statSync(target, { throwIfNoEntry: false })?.mode
    writeFileSync(half, text, { mode, flush: true })
    renameSync(half, target)
  } catch (error) {
    rmSync(half, { force: true })
    if (!NOT_BESIDE.includes((error as NodeJS.ErrnoException).code ?? '')) throw error
    writeFileSync(target, text)
  }
}

/** The user opened, saved or was handed this file: from now on it may be saved without asking. */
export function rememberFile(path: string) {
  const files = [path, ...hostState().files.filter((other) => other !== path)]
  try {
    rememberState({ files: files.slice(0, KNOWN_FILES) })
  } catch (error) {
    logError('rememberFile', error)
  }
}

async function askPlace(title: string, name: string, filters: Electron.FileFilter[]) {
  const defaultPath = join(app.getPath('documents'), name)
  const answer = await dialog.showSaveDialog(mainWindow()!, { title, defaultPath, filters })
  return answer.canceled ? '' : answer.filePath
}

type Saved = WrittenFile | Canceled | Failed

export async function saveProject(asked: { json?: string; defName?: string }): Promise<Saved> {
  const name = `${safeName(asked.defName, '项目')}.tolvane`
  const filePath = await askPlace('项目另存为', name, PROJECTS)
  if (!filePath) return { canceled: true }
  try {
    writeWhole(filePath, String(asked.json ?? ''))
    rememberFile(filePath)
    return { ok: true, filePath }
  } catch (error) {
    return failed(error)
  }
}

export async function saveLesson(asked: { text?: string; defName?: string }): Promise<Saved> {
  const filePath = await askPlace('另存为 HTML 课件', safeName(asked.defName, '课件'), LESSONS)
  if (!filePath) return { canceled: true }
  try {
    writeWhole(filePath, String(asked.text ?? ''))
    return { ok: true, filePath }
  } catch (error) {
    return failed(error)
  }
}

export async function openProject(): Promise<OpenedFile | Canceled | Failed> {
  const answer = await dialog.showOpenDialog(mainWindow()!, {
    title: '打开项目文件',
    properties: ['openFile'],
    filters: PROJECTS,
  })
  const [filePath] = answer.filePaths
  if (answer.canceled || !filePath) return { canceled: true }
  try {
    const text = readFileSync(filePath, 'utf8')
    rememberFile(filePath)
    return { ok: true, filePath, fileName: basename(filePath), text }
  } catch (error) {
    return failed(error)
  }
}

/** The document's plain "save": no dialog, so only to files that the user chose before. */
export function writeProject(asked: { json?: string; filePath?: unknown }): WrittenFile | Failed {
  const { filePath } = asked
  const known = hostState().files
  if (typeof filePath !== 'string' || !filePath || !known.length) {
    return { ok: false, error: '尚未绑定项目文件' }
  }
  if (!known.includes(filePath)) {
    return { ok: false, error: '这个路径不是本工程绑定的文件，请用「另存为」重新选一次' }
  }
  try {
    writeWhole(filePath, String(asked.json ?? ''))
    return { ok: true, filePath }
  } catch (error) {
    return failed(error)
  }
}
