import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { app, type DownloadItem, dialog, type Session, shell, type WebFrameMain } from 'electron'
import { isSelfTest } from './modes'
import { nameOfModel, takePress } from './presses'
import { mainWindow } from './window'

/** The first free name: "图.png", "图 (1).png", "图 (2).png" … */
export function freeName(name: string, isTaken: (name: string) => boolean): string {
  const dot = name.lastIndexOf('.')
  const base = dot > 0 ? name.slice(0, dot) : name
  const extension = dot > 0 ? name.slice(dot) : ''
  let free = name
  for (let n = 1; isTaken(free); n++) free = `${base} (${n})${extension}`
  return free
}

async function tellSaved(path: string) {
  const window = mainWindow()
  if (!window) return
  const { response } = await dialog.showMessageBox(window, {
    type: 'info',
    title: '保存完成',
    message: '文件已保存到：',
    detail: path,
    buttons: ['打开所在文件夹', '好'],
    defaultId: 1,
    cancelId: 1,
  })
  if (response === 0) shell.showItemInFolder(path)
}

function tellFailed(path: string) {
  const window = mainWindow()
  if (!window) return
  dialog.showMessageBox(window, {
    type: 'warning',
    title: '保存失败',
    message: '文件没有保存成功：',
    detail: `${path}\n请检查磁盘空间和「下载」文件夹的权限，再试一次。`,
    buttons: ['好'],
  })
}

/** A file of a model: one press in it lets one through, to where the user says. */
function askWhere(item: DownloadItem, frame: WebFrameMain | null): boolean {
  if (!frame || !takePress(frame)) return false
  const title = `模型「${nameOfModel(frame)}」要保存一个文件`
  const defaultPath = join(app.getPath('downloads'), item.getFilename())
  item.setSaveDialogOptions({ title, message: title, defaultPath })
  item.once('done', (_done, state) => state === 'interrupted' && tellFailed(item.getSavePath()))
  return true
}

/** Files that are being stored, by their names: they may not be in the folder so far. */
const running = new Set<string>()

/** A file of the document goes to the user's Downloads folder, without a question. */
function storeUnasked(item: DownloadItem) {
  const folder = app.getPath('downloads')
  const isTaken = (name: string) => running.has(name) || existsSync(join(folder, name))
  const name = freeName(item.getFilename(), isTaken)
  const path = join(folder, name)
  running.add(name)
  item.setSavePath(path)
  item.once('done', (_done, state) => {
    running.delete(name)
    if (isSelfTest || state === 'cancelled') return
    if (state === 'completed') tellSaved(path)
    else tellFailed(path)
  })
}

/** Stores what the document hands out. What models do by themselves stores nothing, and is told to nobody. */
export function storeDownloads(session: Session) {
  // A window that is opened again has the same session.
  if (session.listenerCount('will-download')) return
  session.on('will-download', (event, item, contents, frame) => {
    const isOwn = contents === mainWindow()?.webContents && frame?.parent === null
    if (isOwn) storeUnasked(item)
    else if (!askWhere(item, frame)) event.preventDefault()
  })
}
