import type { BrowserWindow } from 'electron'

export function runSelfTest(_window: BrowserWindow) {}
