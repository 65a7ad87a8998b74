import { spawn } from 'node:child_process'
import { createRequire } from 'node:module'
import { dirname } from 'node:path'
import { app } from './app'
import { BrowserWindow } from './browser-window'
import { dialog } from './dialog'
import { ipcMain } from './ipc'
import { net } from './net'

const OPENERS: Partial<Record<NodeJS.Platform, [command: string, ...args: string[]]>> = {
  win32: ['explorer.exe'],
  darwin: ['open'],
}

function openOutside(target: string): Promise<void> {
  const [command, ...args] = OPENERS[process.platform] ?? ['xdg-open']
  return new Promise((resolve, reject) => {
    spawn(command, [...args, target], { detached: true, stdio: 'ignore' })
      .on('error', reject)
      .on('spawn', resolve)
      .unref()
  })
}

/** The calls of the desktop platform that the host makes, on an installed browser. */
const platform = {
  app,
  BrowserWindow,
  dialog,
  ipcMain,
  Menu: { setApplicationMenu() {} },
  net,
  safeStorage: { isEncryptionAvailable: () => false },
  shell: {
    openExternal: openOutside,
    showItemInFolder: (path: string) => openOutside(dirname(path)).catch(() => {}),
  },
}

// The host asks for `electron` and gets this. It is the same file that runs on the real one.
const require = createRequire(import.meta.url)
const modules = require('node:module')
const load = modules._load
modules._load = (name: string, ...rest: unknown[]) =>
  name === 'electron' ? platform : load(name, ...rest)
require('./host.cjs')
