import { startColumns } from './columns'
import { startCommandButtons } from './command-buttons'
import { startDataWindows } from './data-windows'
import { startPageFrame } from './page-frame'
import { startPageZoom } from './page-zoom'
import { startRibbon } from './ribbon'
import { startSaveMark } from './save-mark'
import { startSearch } from './search/search'
import { startSelectedParts } from './selected-parts'
import { startThemes } from './themes'
import { startWindowButtons } from './window-buttons'

/** The frame of the window: the page on the stage has its size from it. */
export const frameModules = {
  columns: startColumns,
  'page zoom': startPageZoom,
  'page frame': startPageFrame,
}

/** What stands around the stage. */
export const shellModules = {
  'data windows': startDataWindows,
  'command buttons': startCommandButtons,
  ribbon: startRibbon,
  'parts for what is selected': startSelectedParts,
  search: startSearch,
  'save mark': startSaveMark,
  'colour themes': startThemes,
  'window buttons': startWindowButtons,
}
