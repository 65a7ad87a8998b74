import type { Command } from '../core/joints/commands'
import type { objectKinds } from '../lesson/records/objects'
import { startExitBar } from './inner/exit-bar'
import { innerCommand, innerKind } from './inner/inner-page'
import { innerWindow } from './inner/inner-window'
import { startMapContents } from './inner/map-content'
import { liveKind } from './live/live'
import { liveWindow, startLiveBoxes } from './live/live-window'
import { modelModules } from './models/entries'
import { modelKind, modelWindow } from './models/model-window'
import { worldCommand } from './models/world'
import { startInside } from './windows/inside'
import type { windowKinds } from './windows/windows'

/** Pages and models inside a page. */
export const embedModules: Record<string, () => void> = {
  'maps in windows': startInside,
  'maps of inner pages': startMapContents,
  'live map boxes': startLiveBoxes,
  'open inner page': startExitBar,
  ...modelModules,
}

export const embedCommands: Command[] = [innerCommand, worldCommand]

/** The types of page objects that are windows, by the name that their records have. */
export const embedKinds: typeof objectKinds = { page: innerKind, live: liveKind, model: modelKind }

/** What makes the content of their windows. */
export const embedWindows: typeof windowKinds = {
  page: innerWindow,
  live: liveWindow,
  model: modelWindow,
}
