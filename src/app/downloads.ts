import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { app, type DownloadItem, dialog, type Session, shell } from 'electron'
import { isSelfTest } from './modes'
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

/** Stores what the document hands out in the user's Downloads folder, without asking. */
export function storeDownloads(session: Session) {
  // A window that is opened again has the same session.
  if (session.listenerCount('will-download')) return
  const running = new Set<string>()
  session.on('will-download', (_event, item: DownloadItem) => {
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
  })
}
