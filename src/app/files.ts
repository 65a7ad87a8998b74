import { existsSync } from 'node:fs'
import { access, constants } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import type { Readable } from 'node:stream'
import { app, dialog } from 'electron'
import type { Canceled, ChosenPlace, Failed, OtherState, WrittenFile } from './bridge-types'
import {
  beginRead,
  beginWrite,
  endRead,
  endWrite,
  hasOther,
  readPiece,
  writePiece,
} from './file-pieces'
import { receiveOnce } from './file-port'
import { hostState, rememberState } from './host-state'
import { logError, words } from './log'
import { mainWindow } from './window'

const ALL_FILES = { name: '所有文件 (*.*)', extensions: ['*'] }
const PROJECTS = [{ name: 'Tolvane 项目文件 (*.tolvane)', extensions: ['tolvane'] }, ALL_FILES]
const LESSONS = [{ name: 'HTML 课件 (*.html)', extensions: ['html'] }, ALL_FILES]

const KNOWN_FILES = 200

const failed = (error: unknown): Failed => ({ ok: false, error: words(error) })

/** The same of a file. One that was moved is told from a drive that isn't there. */
const failedAt = (path: string, error: unknown): Failed => ({
  ...failed(error),
  isGone: !existsSync(path) && existsSync(dirname(path)),
})

const safeName = (name: unknown, otherwise: string) =>
  String(name || otherwise).replace(/[\\/:*?"<>|]/g, '_')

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

/** A file that the user chose or dropped: from now on it may be read and saved without asking. */
export function chosen(filePath: string): ChosenPlace | Canceled {
  if (!filePath) return { canceled: true }
  rememberFile(filePath)
  return { ok: true, filePath, fileName: basename(filePath) }
}

export async function chooseProjectPlace(defName: unknown) {
  return chosen(await askPlace('项目另存为', `${safeName(defName, '项目')}.tolvane`, PROJECTS))
}

export async function chooseLessonPlace(defName: unknown) {
  return chosen(await askPlace('另存为 HTML 课件', `${safeName(defName, '课件')}.html`, LESSONS))
}

export async function saveLesson(asked: { text?: string; defName?: string }): Promise<Saved> {
  const filePath = await askPlace('另存为 HTML 课件', safeName(asked.defName, '课件'), LESSONS)
  if (!filePath) return { canceled: true }
  try {
    const id = await beginWrite(filePath)
    await writePiece(id, String(asked.text ?? ''))
    await endWrite(id)
    return { ok: true, filePath }
  } catch (error) {
    return failed(error)
  }
}

export async function chooseProjectFile(): Promise<ChosenPlace | Canceled> {
  const answer = await dialog.showOpenDialog(mainWindow()!, {
    title: '打开项目文件',
    properties: ['openFile'],
    filters: PROJECTS,
  })
  return chosen(answer.canceled ? '' : (answer.filePaths[0] ?? ''))
}

/** Why the document may not read or write a file: only those that the user chose before are its. */
function refusal(filePath: unknown): Failed | undefined {
  const known = hostState().files
  if (typeof filePath !== 'string' || !filePath || !known.length) {
    return { ok: false, error: '尚未绑定项目文件' }
  }
  if (known.includes(filePath)) return undefined
  return { ok: false, error: '这个路径不是当前项目绑定的文件，请用「另存为」重新选一次' }
}

/** A file on its way over the bridge, by a number. */
type Begun = { ok: true; id: number } | Failed | OtherState

async function begin(filePath: string, run: () => Promise<number>): Promise<Begun> {
  try {
    return refusal(filePath) ?? { ok: true, id: await run() }
  } catch (error) {
    return failedAt(filePath, error)
  }
}

export const beginReading = ({ filePath }: { filePath: string }) =>
  begin(filePath, () => beginRead(filePath))

/** What the layer for installed browsers can do beyond Electron. */
interface FieldHolder {
  putFile(path: string, field: string): Promise<void>
}

/** Puts a file into a field of the page, which reads it by itself. */
export async function putIntoField(asked: {
  filePath: string
  field: string
}): Promise<{ ok: true } | Failed> {
  const { filePath, field } = asked
  const refused = refusal(filePath)
  if (refused) return refused
  try {
    await access(filePath, constants.R_OK)
    await (mainWindow()!.webContents as unknown as FieldHolder).putFile(filePath, field)
    return { ok: true }
  } catch (error) {
    return failedAt(filePath, error)
  }
}

/** With `known` only a file that holds one of these states of a project is replaced. */
export async function beginWriting(asked: { filePath: string; known?: number[] }): Promise<Begun> {
  const { filePath, known } = asked
  if (known && !refusal(filePath) && hasOther(filePath, known)) {
    return { ok: false, error: '这个文件在别处改过', isOther: true }
  }
  return begin(filePath, () => beginWrite(filePath))
}

type Piece = { ok: true; text?: string } | Failed

/** The next piece of a file; no text at its end, or when no more is wanted. */
export async function read({ id, isEnough }: { id: number; isEnough?: boolean }): Promise<Piece> {
  try {
    const text = isEnough ? undefined : await readPiece(id)
    if (text === undefined) await endRead(id)
    return { ok: true, text }
  } catch (error) {
    return failed(error)
  }
}

/** Takes the next piece of a file. Without a text it is whole and takes the place of the old one. */
export async function write(asked: { id: number; text?: string | Readable }): Promise<Piece> {
  const { id, text } = asked
  try {
    await (text === undefined ? endWrite(id) : writePiece(id, text))
    return { ok: true }
  } catch (error) {
    return failed(error)
  }
}

/** Where the page can send all pieces at once. */
export async function openPort({ id }: { id: number }): Promise<{ address: string } | Failed> {
  try {
    return { address: await receiveOnce((text) => write({ id, text })) }
  } catch (error) {
    return failed(error)
  }
}
