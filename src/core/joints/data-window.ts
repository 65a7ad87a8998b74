import { operation } from './operation'

/** The section that a data window of the left rail shows: its markup bears the window's key. */
export function windowSection(key: string): HTMLElement | null {
  return document.querySelector(`.data-section[data-window="${key}"]`)
}

/** Whether there is anything to show in this window. */
export function hasDataWindow(key: string): boolean {
  return !!document.querySelector(
    `.data-section[data-window="${key}"]:not([hidden]) :is(button, input, select)`,
  )
}

/** Opens a data window and shows it. The shell, which owns the rail, puts its own on it. */
export const openDataWindow = operation((_key: string) => {})
