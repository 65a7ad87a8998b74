import { dirname } from 'node:path'
import { workArea } from './browser'
import { openOutside } from './outside-addresses'

/**
 * The calls of the desktop platform that the host makes, on an installed browser of the Chromium
 * family. They go by the platform's own names; each does what the host relies on and no more.
 */
export { app } from './app'
export { BrowserWindow } from './browser-window'
export { dialog } from './dialog'
export { ipcMain } from './ipc'
export { net } from './net'

export const shell = {
  openExternal: openOutside,
  showItemInFolder: (path: string) => openOutside(dirname(path)).catch(() => {}),
}

export const screen = { getPrimaryDisplay: () => ({ workAreaSize: workArea() }) }

export const Menu = { setApplicationMenu() {} }

/** There is no store that the system protects: secrets stay in memory. */
export const safeStorage = { isEncryptionAvailable: () => false }
